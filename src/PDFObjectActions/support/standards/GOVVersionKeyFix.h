#pragma once

#include "PDFObjectToolsLayer/standards/GOStandardCode.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// The base of the fixes that make a document say that it meets a standard. Alone, one only writes the key. A set of
// checks has two, which share the flag of the change: the first writes before the pages; the second, which has the
// set's failure flag too, comes after the checks and takes the key away when they found anything. A key that was
// written for checks that never ended, or saw some of the pages only, goes too.
class GOVVersionKeyFix : public GOVDefaultChange,
                         public GOPDFXSupport::GOPartialPDFXCheck,
                         public GOPDFXVersionSupport::GOPartialPDFXVersionChange {
 public:
  void BeginRun() override;
  void BeforePage() override { ++*pagesSeen_; }
  void EndRun() override;
  Result ChangeDocument(GODocument& document) final;
  Result ChangeEndVisitDocument(GODocument& document) final;

 protected:
  // The card's finding is that of a key that was written.
  GOVVersionKeyFix(const GOVIdentity& card, const GText& withdrawn) : GOVDefaultChange(card), withdrawn_(withdrawn) {}

  // Both answer whether they had to.
  virtual bool WriteKey(GODocument& document) = 0;
  virtual bool RemoveKey(GODocument& document) = 0;

 private:
  GText withdrawn_;
  GOVWork<bool> isJudged_;  // the visit of the document has come to its end
  GOVWork<std::int32_t> pagesSeen_;
};

// Whether the document had such a key, in any of its places.
bool GOVRemovePDFAKey(GODocument& document);
bool GOVRemovePDFXKey(GODocument& document);
// For what takes content or its tags from readers that speak: the document is no longer PDF/UA, nor of level A in
// PDF/A.
void GOVRemoveAccessibilityKeys(GODocument& document);
