/*
 * Writes the key by which a document claims a standard, and withdraws it when the run does not
 * bear it out. ChangeDocument writes the key and sets the flag, ChangeEndVisitDocument judges at
 * the end of the document, and EndRun removes a key that was never judged. The functions at the
 * end remove the keys of PDF/A, PDF/X and PDF/UA.
 */
#include "PDFObjectActions/support/standards/GOVVersionKeyFix.h"

#include "PDFObjectActions/support/metadata/GOVXMPRules.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"

void GOVVersionKeyFix::BeginRun() {
  // The two of a set may stand in different parts of a list, each with a begin of its own.
  HasFailureFlag() ? ClearFailed() : SetFlag(false);
  isJudged_.Reset();
  pagesSeen_.Reset();
}

void GOVVersionKeyFix::EndRun() {
  if (*isJudged_ || !GetFlag()) return;
  SetFlag(false);
  RemoveKey(*GOContextStack::GetCurrentDocument());
}

GOVEdit::Result GOVVersionKeyFix::ChangeDocument(GODocument& document) {
  if (HasFailureFlag() || !WriteKey(document)) return kUnchanged;
  SetFlag(true);
  document.SynchronizeMetadata(false);  // the standards allow XMP one author beside that of the Info dictionary
  return HasHolder() ? kChanged : Changed();
}

GOVEdit::Result GOVVersionKeyFix::ChangeEndVisitDocument(GODocument& document) {
  *isJudged_ = true;
  if (!HasFailed()) {
    // Pages that were not seen may hold failures: with 3 of 10 pages seen, a key written in this
    // run is removed, and nothing is reported.
    if (HasFailureFlag() && *pagesSeen_ < document.GetPageCount()) {
      if (GetFlag()) RemoveKey(document);
      return kUnchanged;
    }
    if (GetFlag()) Finding();
    return kUnchanged;
  }
  if (!RemoveKey(document)) return kUnchanged;
  if (!GetFlag()) Finding(withdrawn_);  // else the user never had it
  return kChanged;
}

bool GOVRemovePDFAKey(GODocument& document) {
  // The part in the XMP decides: without it nothing is touched, not even a conformance that stands
  // alone.
  if (GString part; document.ReadXMPInfoEntry("PDFAVersion"_name, part) != GOXMPMetadata::kFound) return false;
  GOXMPMetadata& xmp = GOVXMPRules::GetForWriting(document);
  for (const char* name : {"rev", "amd", "corr"}) {
    if (xmp.DoesPropertyExist(GOXMPSchema::kPDFA, name)) xmp.DeleteProperty(GOXMPSchema::kPDFA, name);
  }
  document.RemoveInfoEntry("PDFAVersion"_name);
  document.RemoveInfoEntry("PDFAConformance"_name);
  return true;
}

bool GOVRemovePDFXKey(GODocument& document) {
  const bool hadOldKeys = GOVXMPRules::RemoveOldPDFXKeys(document);
  // The old keys are gone by now even if this entry is missing, and the removal of either counts
  // as a change.
  if (!document.RemoveInfoEntry("GTS_PDFXVersion"_name)) return hadOldKeys;
  document.RemoveInfoEntry("GTS_PDFXConformance"_name);
  return true;
}

void GOVRemoveAccessibilityKeys(GODocument& document) {
  GOXMPMetadata* xmp = document.GetXMPMetadata(false);
  if (!xmp) return;
  bool isRemoved = false;
  for (const char* name : {"part", "rev", "amd", "corr"}) {
    if (xmp->DoesPropertyExist(GOXMPSchema::kPDFUA, name)) isRemoved |= xmp->DeleteProperty(GOXMPSchema::kPDFUA, name);
  }
  const GInternedName conformance = "PDFAConformance"_name;
  const bool hasLevelA = document.GetXMPInfoEntry(conformance) == GString("A");
  // Level A of PDF/A demands a tagged structure as well. The claim falls back to level B, which
  // does not, so the document remains PDF/A.
  if (hasLevelA) document.SetXMPInfoEntry(conformance, GString("B"));
  if (isRemoved || hasLevelA) document.WriteXMPMetadata();
}
