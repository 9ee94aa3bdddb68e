#include "PDFObjectActions/fixes/pages/GOVChangePageBoxDefaults.h"

#include "PDFObjectLayer/core/GOContextStack.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

GOVChangePageBoxDefaults::GOVChangePageBoxDefaults(const GOPage::BoxFallbacks& fallbacks)
    : GOVClass({.id = 4785, .name = kName, .certify = GOVCertify::kNothing}), fallbacks_(fallbacks) {
  Ready();
}

void GOVChangePageBoxDefaults::Fields(GOVFields& f) {
  for (const auto box : {GOPage::kCropBox, GOPage::kArtBox, GOPage::kTrimBox, GOPage::kBleedBox}) {
    // Reading starts from the media box, not from what the table held before.
    GOPage::PageBoxType fallback = f.IsReading() ? GOPage::kMediaBox : fallbacks_.Get(box);
    f(box, fallback);
    fallbacks_.Set(box, fallback);
  }
}

void GOVChangePageBoxDefaults::BeforePage() {
  if (GOPage* page = GOContextStack::GetCurrentPage()) page->SetBoxFallbacks({});
}

const GOVRegistration<GOVChangePageBoxDefaults> kRegisterChangePageBoxDefaults;
