#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "pdf-core/objects/GAObjRef.h"
#include "pdf-core/objects/GAStream.h"

class GAProcessingStrategy;

// What GAObject::Traverse calls on its way through everything below an object. Each typed operation passes its object
// on to VisitObject unless overridden. Dictionary entries come in the reverse of the dictionary's order, array elements
// from first to last; a document's Info comes before its catalog. A visitor that changes a container in its begin event
// still gets the old children.
class GAVisitor {
 public:
  virtual ~GAVisitor();
  virtual void VisitObject(const GAObject& object) { static_cast<void>(object); }
  virtual void VisitNull(const GANull& object) { VisitObject(object); }
  virtual void VisitBool(const GABool& object) { VisitObject(object); }
  virtual void VisitNumber(const GANumber& object) { VisitObject(object); }
  virtual void VisitName(const GAName& object) { VisitObject(object); }
  virtual void VisitString(const GAString& object) { VisitObject(object); }
  virtual void VisitArray(const GAArray& object) { VisitObject(object); }
  virtual void VisitDict(const GADict& object) { VisitObject(object); }
  virtual void VisitStream(const GAStream& object) { VisitObject(object); }  // before its dictionary
  virtual void VisitDictKey(const GInternedName& key) { static_cast<void>(key); }
  virtual void VisitArrayIndex(std::int32_t index) { static_cast<void>(index); }
  virtual void EndArray(const GAArray& object) { static_cast<void>(object); }
  virtual void EndDict(const GADict& object) { static_cast<void>(object); }
  virtual void EndStream(const GAStream& object) { static_cast<void>(object); }
};

enum GATraversalState : std::uint32_t {
  kGABeginDict = 0,
  kGAEndDict = 1,
  kGABeginArray = 2,
  kGAEndArray = 3,
  kGABeginStream = 4,
  kGAEndStream = 5,
  kGABoolLeaf = 6,
  kGANameLeaf = 7,
  kGANullLeaf = 8,
  kGANumberLeaf = 9,
  kGAStringLeaf = 10,
  kGAEnter = 11,
  kGADictEntry = 12,
  kGAArrayElement = 13,
};

// One unit of pending work. An indirect member that has not been fetched yet stands as its reference beside its
// container: the walk fetches it when it gets there, so that a huge array does not load all it refers to at once.
struct GATraversalRecord {
  std::uint32_t state = 0;
  std::int32_t index = 0;
  GInternedName key;
  GAObject object;
  GAObjRef member = GAObjRef::None();  // to fetch; `object` is then the container
};

// Walks everything below the object with a fresh strategy that enters all; a GAbortException of the visitor ends it.
void GAVTraverseDeep(GAVisitor& visitor, const GAObject& object);
