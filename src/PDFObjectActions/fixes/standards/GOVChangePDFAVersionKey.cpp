/*
 * Writes the part and the conformance of a PDF/A level into a document's XMP metadata. WriteKey
 * compares both with what is stored, drops the revision year, sets the two entries and then writes
 * the packet. For levels after the first part it also gives pages the resources that they only
 * inherit. GOVStandardValue of the same level fills the texts of both messages, the one for a
 * changed key and the one for a withdrawn key.
 */
#include "PDFObjectActions/fixes/standards/GOVChangePDFAVersionKey.h"

#include "PDFObjectActions/checks/document/GOVCheckAttachedFiles.h"
#include "PDFObjectActions/support/metadata/GOVXMPRules.h"
#include "PDFObjectActions/support/standards/GOVStandardValue.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/document/GOPageTree.h"
#include "PDFObjectToolsLayer/standards/GOVersionKeys.h"

namespace {

// From the second part on, each page has to name its resources itself. Scribus names them once for all.
void NameResourcesOnPages(GODocument& document) {
  const std::shared_ptr<GOPageTree> pages = GOPageTree::For(document.GetGADocRef());
  for (std::int32_t i = 0, count = document.GetPageCount(); i < count; ++i) {
    const GADict page = pages->GetPage(i);
    // A page with a dictionary of its own keeps it, even when an ancestor has another.
    if (!page.IsValid() || page.Get("Resources"_name).Is(kGADict)) continue;
    const GAObject inherited = GOPageTree::GetInheritedEntry(page, "Resources"_name, kGADict);
    // Only an indirect dictionary is taken over, so the pages share one object. A direct one stays
    // at its ancestor.
    if (inherited.IsIndirect()) page.Put("Resources"_name, inherited);
  }
}

}  // namespace

GOVChangePDFAVersionKey::GOVChangePDFAVersionKey(GOPDFXSupport::PDFALevel level)
    : GOVClass(
          {.id = 4749, .name = kName, .finding = kFinding, .certify = GOVCertify::kXMP, .kinds = GOVKinds::kDocument},
          kWithdrawn),
      level_(level) {
  Ready();
}

void GOVChangePDFAVersionKey::CreateMessages() {
  Constant("RequiredPDFAVersionKey", GOVStandardValue(level_));
  Message(kWithdrawn).Constant("RequiredPDFAVersionKey", GOVStandardValue(level_));
}

bool GOVChangePDFAVersionKey::WriteKey(GODocument& document) {
  const GString part = GetRequiredVersion(GOPDFAStandardCode(level_)), conformance = GetPDFAConformance(level_);
  // Both have to match: a document with the right part but another conformance is written again.
  if (document.GetXMPInfoEntry("PDFAVersion"_name) == part &&
      document.GetXMPInfoEntry("PDFAConformance"_name) == conformance)
    return false;
  // An invoice with its data can't become PDF/A-2, and is refused without a key.
  if (HasHolder() && GOPDFAStandardCode(level_) == GOPDFXSupport::kPDFA2 && GOVCheckAttachedFiles::NeedsPDFA3(document))
    return false;
  // The year of a newer part says nothing about these.
  if (GOXMPMetadata& xmp = GOVXMPRules::GetForWriting(document); xmp.DoesPropertyExist(GOXMPSchema::kPDFA, "rev")) {
    xmp.DeleteProperty(GOXMPSchema::kPDFA, "rev");
  }
  document.SetXMPInfoEntry("PDFAVersion"_name, part);
  document.SetXMPInfoEntry("PDFAConformance"_name, conformance);
  // Comes after both entries are set, so that the stored packet has them together.
  document.WriteXMPMetadata();
  if (GOPDFAStandardCode(level_) != GOPDFXSupport::kPDFA1) NameResourcesOnPages(document);
  return true;
}

const GOVRegistration<GOVChangePDFAVersionKey> kRegisterChangePDFAVersionKey;
