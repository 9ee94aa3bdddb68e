#include "PDFObjectActions/checks/standards/GOVCheckXFAForm.h"

#include "PDFObjectLayer/document/GODocument.h"

GOVCheckXFAForm::GOVCheckXFAForm(bool logNeedsRendering)
    : GOVClass({.id = 4394,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kMetadata,
                .kinds = GOVKinds::kDocument,
                .barrier = GOVBarrier::kShares,
                // Fixes that take fields off the pages change the form.
                .needs = GOVFacts::kOthers}),
      logNeedsRendering_(logNeedsRendering) {
  SetMode(GrWarningLevel::kEnforce);
  Ready();
}

void GOVCheckXFAForm::CheckDocument(GODocument& document) {
  const GADict catalog = document.GetGADocRef().GetRoot();
  if (logNeedsRendering_ && !catalog.Get("NeedsRendering"_name).IsNull()) Finding(kNeedsRendering);
  const GAObject form = catalog.Get("AcroForm"_name);
  if (form.Is(kGADict) && GADict::FromObject(form).Get("XFA"_name).Is(kGAStream | kGAArray)) Finding();
}

const GOVRegistration<GOVCheckXFAForm> kRegisterCheckXFAForm;
