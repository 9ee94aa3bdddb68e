/*
 * Declares a fix that visits the document, its pages, XObjects and annotations one by one, and
 * then searches the whole document once more at the end.
 */
#pragma once

#include "VisitorFrameworkLayer/kinds/GOVChange.h"
#include "pdf-core/objects/GAContainers.h"

// Mends XMP packets that are not well-formed, and on request removes those that can't be mended.
class GOVChangeRemoveNonWellFormedMetadata final
    : public GOVClass<GOVChangeRemoveNonWellFormedMetadata, GOVDefaultChange> {
 public:
  explicit GOVChangeRemoveNonWellFormedMetadata(bool removeIfUnfixable = true);
  Result ChangeDocument(GODocument& document) override;
  Result ChangeBeginPage(GOPage& page) override;
  Result ChangeXObject(GOXObject& object) override;
  Result ChangeAnnotation(GOAnnotation& annotation) override;
  // What the methods above have mended or removed is no longer malformed by now, and isn't counted
  // twice.
  Result ChangeEndVisitDocument(GODocument& document) override;

 private:
  void Fields(GOVFields& f) override { f("RemoveIfUnfixable", 1, removeIfUnfixable_, 2, true); }
  // Takes the dictionary that holds the metadata, not the stream itself, since removing needs the
  // holder.
  Result Mend(const GADict& dict);

  static inline const GText kName{474150, "Fix non well-formed XMP metadata"};
  static inline const GText kFinding{4311165, "Fixed non well-formed XMP metadata stream"};
  static inline const GText kRemoved{4311162, "Removed non well-formed XMP metadata stream"};

  bool removeIfUnfixable_;
};
