#pragma once

#include <cstdint>
#include <functional>
#include <memory>

#include "pdf-core/file/GAXRef.h"

class GADocNativeImp;

// Finds the objects of a file whose cross-reference can't be trusted, by reading all of it once. What it found stays
// until the document is unloaded.
class GADocRepairScanner {
 public:
  GADocRepairScanner(GADocNativeImp& doc, GAPDFFile& file);
  ~GADocRepairScanner();

  // A new table of everything found; throws when nothing can be made of the file.
  std::unique_ptr<GAXRefOriginal> BuildXRef();
  // After decryption is set up: adds the objects inside the object streams found. The one later in the file wins.
  void AddCompressedObjects(GAXRefOriginal& table) {
    AddCompressedObjects(table, [](const GAObjRef&) { return true; });
  }
  // For a table that is right about what it knows: adds only the objects that it neither has nor calls deleted.
  void AddLostObjects(GAXRefOriginal& table);
  // Position of an object's header from the start of the file, or -1.
  std::int64_t GetObjectOffset(const GAObjRef& ref) const;
  // Whether the file breaks off inside an object, of which an older version may be there.
  bool EndsInObject() const;
  // Whether the table leaves out an object that others may refer to.
  bool HoldsObjectWithoutRow(const GAXRefOriginal& table) const;
  // Whether this can be what a catalog names as its pages; a damaged one may name a number that something else has now.
  static bool IsPageTree(const GAObject& pages);
  // The last catalog of the file, or None; one that has pages is preferred.
  GAObjRef GetCatalogRef();

 private:
  void AddCompressedObjects(GAXRefOriginal& table, const std::function<bool(const GAObjRef&)>& isWanted);

  struct Scan;
  std::unique_ptr<Scan> scan_;
};
