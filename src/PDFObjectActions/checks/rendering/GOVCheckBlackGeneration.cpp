/*
 * Reports custom black generation for all elements or for a group of them. The purpose picks both
 * the variant's texts and what the selector looks for.
 */
#include "PDFObjectActions/checks/rendering/GOVCheckBlackGeneration.h"

#include "PDFObjectActions/selectors/rendering/GOVSelectBlackGeneration.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

GOVCheckBlackGeneration::GOVCheckBlackGeneration(GOVPurpose purpose)
    : GOVClass({.name = kName,
                .certify = GOVCertify::kRenderingContent,
                .kinds = GOVKinds::kAllContents,
                .barrier = GOVBarrier::kShares},
               kVariants, purpose) {
  Ready();
}

void GOVCheckBlackGeneration::FieldsChanged() {
  // The override hides the base's version, so that one must be called explicitly before the
  // selector is set.
  GOVPurposeVariants::FieldsChanged();
  SetSelector(std::make_unique<GOVSelectBlackGeneration>(GetPurpose()));
}

const GOVRegistration<GOVCheckBlackGeneration> kRegisterCheckBlackGeneration([](auto add) {
  // Registers one preset for each purpose.
  for (const GOVPurpose purpose : {kGOVForAll, kGOVForTextOrLineArt, kGOVForImages}) add(purpose);
});
