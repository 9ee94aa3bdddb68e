#include "PDFObjectActions/support/standards/GOVVersionKeyFix.h"

#include <utility>

#include "PDFObjectActions/support/metadata/GOVXMPRules.h"
#include "PDFObjectLayer/document/GODocument.h"

void GOVVersionKeyFix::BeginRun() {
  ClearFailed();
  SetFlag(false);
  unjudged_.Reset();
  pagesSeen_.Reset();
}

void GOVVersionKeyFix::EndRun() {
  GODocument* document = std::exchange(*unjudged_, nullptr);
  if (!document || !GetFlag()) return;
  SetFlag(false);
  RemoveKey(*document);
}

GOVEdit::Result GOVVersionKeyFix::ChangeDocument(GODocument& document) {
  *unjudged_ = &document;
  if (HasFailureFlag() || !WriteKey(document)) return kUnchanged;
  SetFlag(true);
  document.SynchronizeMetadata(true);
  return HasHolder() ? kChanged : Changed();
}

GOVEdit::Result GOVVersionKeyFix::ChangeEndVisitDocument(GODocument& document) {
  unjudged_.Reset();
  if (!HasFailed()) {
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
  if (GString part; document.ReadXMPInfoEntry("PDFAVersion"_name, part) != GOXMPMetadata::kFound) return false;
  document.RemoveInfoEntry("PDFAVersion"_name);
  document.RemoveInfoEntry("PDFAConformance"_name);
  return true;
}

bool GOVRemovePDFXKey(GODocument& document) {
  const bool hadOldKeys = GOVXMPRules::RemoveOldPDFXKeys(document);
  if (!document.RemoveInfoEntry("GTS_PDFXVersion"_name)) return hadOldKeys;
  document.RemoveInfoEntry("GTS_PDFXConformance"_name);
  return true;
}
