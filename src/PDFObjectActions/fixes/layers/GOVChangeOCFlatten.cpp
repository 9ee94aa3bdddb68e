#include "PDFObjectActions/fixes/layers/GOVChangeOCFlatten.h"

#include "PDFObjectActions/fixes/layers/GOVChangeRemoveFromOC.h"
#include "PDFObjectActions/removals/GOVDefaultRemove.h"
#include "PDFObjectActions/removals/layers/GOVRemoveEmptyLayers.h"
#include "PDFObjectActions/selectors/layers/GOVSelectLayers.h"
#include "PDFObjectActions/selectors/layers/GOVSelectOptionalContent.h"
#include "PDFObjectActions/support/GOVScopes.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

namespace {

const GText kFlattenObjectsName{494185, "Flatten objects in layer"};
const GText kFlattenLayersName{494181, "Flatten layers"};
const GText kFlattenedHidden{4310043, "Flattened layers (Removed invisible object)"};
const GText kFlattenedObject{4311420, "Flattened layers (Removed object from layer)"};
const GText kFlattenedLayer{4311421, "Flattened layers (Removed layer)"};

}  // namespace

GOVChangeOCFlatten::GOVChangeOCFlatten(Hidden hidden, bool selectedLayers)
    : GOVClass({.id = selectedLayers ? kLayersID : kObjectsID,
                .name = selectedLayers ? kFlattenLayersName : kFlattenObjectsName,
                .certify = GOVCertify::kOptionalContent | GOVCertify::kPageContent | GOVCertify::kAnnotations,
                .version = 3}),
      hidden_(hidden) {
  Ready();
}

void GOVChangeOCFlatten::ExpandInto(GOVisitorList& list) const {
  const bool ofLayers = GetVisitorID() == kLayersID;
  GOVScopes scopes(list);
  const auto act = [&](GOVisitorBase&& step, const GText& context) {
    step.EnableLogging(GetMode() != GrWarningLevel::kIgnore);
    step.SetMode(GetMode());
    step.SetFailureMode(GetFailureMode());
    scopes.SetReportContext(context).Add(step).ResetReportContext();
  };
  if (ofLayers) scopes.Add(GOVSelectContentsFromLayer());
  if (hidden_ == kHiddenByDefault || hidden_ == kHiddenNow) {
    const GOVSelectOptionalContent hidden(hidden_ == kHiddenNow ? GOVSelectOptionalContent::kInvisible
                                                                : GOVSelectOptionalContent::kInvisibleByDefault);
    ofLayers ? scopes.Narrow(hidden) : scopes.Add(hidden);
    act(GOVDefaultRemove(), kFlattenedHidden);
    scopes.Pop();
  }
  act(GOVChangeRemoveFromOC(!ofLayers), kFlattenedObject);
  if (ofLayers) scopes.Pop();
  act(GOVRemoveEmptyLayers(ofLayers), kFlattenedLayer);
}

const GOVRegistration<GOVChangeOCFlatten> kRegisterChangeOCFlatten([](auto add) {
  add(GOVChangeOCFlatten::kHiddenByDefault, true);
  add(GOVChangeOCFlatten::kHiddenByDefault, false);
});
