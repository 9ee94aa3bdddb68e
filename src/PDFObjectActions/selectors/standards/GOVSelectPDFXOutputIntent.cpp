/*
 * Checks the output intent of a document against the settings and gives a status. For kPDFA2 a
 * missing intent can still conform, so Check then goes on to the pages and looks for one that is
 * transparent but names no blending space. As that means reading page contents, NamesTransparency
 * first searches the objects beneath Pages for telltale keys. The remaining methods store the
 * settings and choose the version they are written as.
 */
#include "PDFObjectActions/selectors/standards/GOVSelectPDFXOutputIntent.h"

#include "PDFObjectActions/selectors/transparency/GOVSelectTransparentPages.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "pdf-core/graph/GAVisitor.h"
#include "pdf-core/objects/GADoc.h"
#include "pdf-core/settings/GSettingsStore.h"

namespace {

// Whether anything in the file could make its pages transparent. It spares most files the reading of all of these.
class NamesTransparency final : public GAVisitor {
 public:
  static bool Ask(const GADoc& doc) {
    NamesTransparency visitor;
    GAVTraverseDeep(visitor, doc.GetRoot().Get("Pages"_name));
    return visitor.answer_;
  }
  void VisitDictKey(const GInternedName& key) override {
    // Only the keys count, not their values: a graphics state with ca 1 also gives true, which
    // costs no more than the closer look at the pages. Missing a key would be worse, as Check then
    // takes the document to conform without that look. The |= keeps an earlier hit when later keys
    // are harmless.
    answer_ |=
        key == "ca"_name || key == "CA"_name || key == "BM"_name || key == "SMask"_name || key == "SMaskInData"_name;
  }

 private:
  bool answer_ = false;
};

}  // namespace

GOVSelectPDFXOutputIntent::GOVSelectPDFXOutputIntent(GOPDFXSupport::StandardCode standard, bool checkCondition,
                                                     bool checkProfile, const GOPDFXSupport::OutputCondition& condition,
                                                     const GOColorSpaceRef& profile)
    : GOVClass({.id = 3175,
                .name = kName,
                .certify = GOVCertify::kMetadata,
                .barrier = GOVBarrier::kShares,
                .version = GOVOutputIntentSettings::kNewestVersion,
                .needs = GOVFacts::kOthers}),
      settings_(standard, checkCondition, checkProfile, condition, profile) {
  Ready();
}

// Where neither the page nor an output intent names a space, it is open in which colours a page blends.
GOPDFXSupport::OutputIntentStatus GOVSelectPDFXOutputIntent::Check(GODocument& document,
                                                                   const GOVOutputIntentSettings& settings,
                                                                   GString* profileName) {
  GOPDFXSupport::OutputIntentStatus status =
      CheckOutputIntent(document, settings.standard, settings.requirement, profileName);
  // Any fault found so far is final, and so is success under another standard or with an intent
  // present. Only kPDFA2 without an intent goes on.
  if (status != GOPDFXSupport::kIntentConforms || settings.standard != GOPDFXSupport::kPDFA2 ||
      FindOutputIntent(document, settings.standard, status)) {
    return status;
  }
  if (!NamesTransparency::Ask(document.GetGADocRef())) return GOPDFXSupport::kIntentConforms;
  GOVSelectTransparentPages transparent;
  for (std::int32_t i = 0; i < document.GetPageCount(); ++i) {
    const GSharedObject<GOPage> page = document.GetPage(i);
    // A page whose group names a colour space settles the question itself, and the && then spares
    // it the costlier transparency test.
    const bool isOpen = !page->GetGroupColorSpace() && transparent.Judge(*page);
    // Released before the return below, so that neither a long document nor an early end leaves
    // the contents of judged pages loaded.
    page->ReleaseContent();
    // One open page is enough, so the rest aren't read.
    if (isOpen) return GOPDFXSupport::kNoIntent;
  }
  return GOPDFXSupport::kIntentConforms;
}

void GOVSelectPDFXOutputIntent::Fields(GOVFields& f) {
  settings_.Fields(f, GetVisitorID());
  if (!f.IsWriting()) return;
  for (const std::int32_t tag : {1, 2}) f.GetTarget().SetString(tag, GString());  // older readers expect them
}

std::int32_t GOVSelectPDFXOutputIntent::WriteVersion(std::int32_t needed) const {
  // Without a profile to store, the version asked for stands. With one it is 5 for the PDF/X-4
  // standards and 4 for others, whatever was asked for.
  if (!settings_.NeedsVersionWithProfile()) return needed;
  return GOPDFXSupport::IsPDFX4(settings_.standard) ? 5 : 4;
}

const GOVRegistration<GOVSelectPDFXOutputIntent> kRegisterSelectPDFXOutputIntent;
