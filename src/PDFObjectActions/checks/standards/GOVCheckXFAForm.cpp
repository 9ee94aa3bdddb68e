/*
 * Reads the catalog for a request to render and for an XFA entry in the form dictionary. The two
 * are judged apart, so a document can get both findings.
 */
#include "PDFObjectActions/checks/standards/GOVCheckXFAForm.h"

#include "PDFObjectLayer/document/GODocument.h"
#include "pdf-core/objects/GAFind.h"

GOVCheckXFAForm::GOVCheckXFAForm(bool logNeedsRendering, bool isFormAllowed)
    : GOVClass({.id = 4394,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kMetadata,
                .kinds = GOVKinds::kDocument,
                .barrier = GOVBarrier::kShares,
                // Fixes that take fields off the pages change the form.
                .needs = GOVFacts::kOthers}),
      logNeedsRendering_(logNeedsRendering),
      isFormAllowed_(isFormAllowed) {
  SetMode(GrWarningLevel::kEnforce);
  Ready();
}

void GOVCheckXFAForm::CheckDocument(GODocument& document) {
  const GADict catalog = document.GetGADocRef().GetRoot();
  const GAObject rendering = catalog.Get("NeedsRendering"_name);
  const bool isNeeded = GAFind<bool>(catalog, "NeedsRendering"_name).value_or(false);
  // Where forms are allowed only a true value counts, elsewhere any value does: NeedsRendering set
  // to false is reported if isFormAllowed_ is off, and passes if it is on.
  if (logNeedsRendering_ && (isFormAllowed_ ? isNeeded : !rendering.IsNull())) Finding(kNeedsRendering);
  if (isFormAllowed_) return;
  const GAObject form = catalog.Get("AcroForm"_name);
  // XFA can be one stream or an array of parts; other types don't count as a form.
  if (form.Is(kGADict) && GADict::FromObject(form).Get("XFA"_name).Is(kGAStream | kGAArray)) Finding();
}

const GOVRegistration<GOVCheckXFAForm> kRegisterCheckXFAForm;
