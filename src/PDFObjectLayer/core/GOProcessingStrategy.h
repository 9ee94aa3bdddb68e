#pragma once

#include "BasicFrameworkCoreLayer/core/GOObjectTypeSet.h"
#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "pdf-core/graph/GACloneReplace.h"

class GOClippingObject;
class GOResource;
class GOSoftMaskDict;
class GOVisitor;

// Goes with every visitor and tells the objects it meets how to walk: which kinds the visitor wants, in which order,
// and what was visited before. Fixes note here what they put in the place of what, so that every object that used the
// old one takes the new one when its turn comes.
class GOProcessingStrategy {
 public:
  virtual ~GOProcessingStrategy();

  // Whether the visitor wants any of these kinds; objects ask before they enter a content.
  virtual bool AcceptsTypes(const GOObjectTypeSet& types) const = 0;
  virtual const GOObjectTypeSet& GetTypeMask() const = 0;

  // Replaced PDF objects. The flag says that the object now being visited holds one.
  virtual bool HasReplacements() const = 0;
  virtual GAReplacementMap& GetReplacementMap() = 0;
  // With `forget` the old resource is visited again when it is met.
  virtual void AddReplacement(const GOResource& old, const GOResource& replacement, bool forget) = 0;
  virtual void ClearReplacedFlag() = 0;
  virtual void RequestRestart() = 0;
  virtual bool TakeRestartRequest() { return false; }

  // Each visits its object once.
  virtual void ReplaceObject(GOResource* resource, GOVisitor& visitor) = 0;
  virtual GSharedObject<GOClippingObject> RegisterObject(const GSharedObject<GOClippingObject>& object,
                                                         GOVisitor& visitor) = 0;  // the one to use from now on
  virtual void ProcessOnce(const GSharedObject<GOSoftMaskDict>& mask, GOVisitor& visitor) = 0;
  // An empty replacement removes the object wherever it is used.
  virtual void ReplaceResource(const GSharedObject<GOClippingObject>& old,
                               const GSharedObject<GOClippingObject>& replacement, bool forget) = 0;
  virtual void ClearProcessed() = 0;  // forgets the clips; pages do so at their end
  // For the next page of a run: patterns, Type 3 fonts, masks and colour spaces that it uses, too, are visited again,
  // but for those that the visitor has changed.
  virtual void ForgetSharedObjects() {}
  virtual void ClearTables() = 0;

  virtual bool GetOptionA() const = 0;             // objects of a content from the last to the first
  virtual bool GetParseWhileVisiting() const = 0;  // without keeping the content
  // Goes by how large images are shown. Of a pattern or soft mask that a page shows in several sizes, a fix changes a
  // copy for each, and a check gets the images in each.
  virtual bool GetGoesBySize() const { return false; }
  virtual bool GetOptionB() const { return fill_; }  // colour spaces of fills
  virtual bool GetOptionC() const { return stroke_; }
  virtual void SetOptionB(bool visitFillColours) { fill_ = visitFillColours; }
  virtual void SetOptionC(bool visitStrokeColours) { stroke_ = visitStrokeColours; }

 private:
  bool fill_ = true;
  bool stroke_ = true;
};
