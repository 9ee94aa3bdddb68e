/*
 * Sets or clears kGOVLastAdded on the objects that a visitor meets. The page visitor compares each
 * page's dictionary with a shared set and, for those in it, sends a marking visitor through the
 * page.
 */
#include "PDFObjectActions/support/lists/GOVSetLastAdded.h"

#include <utility>

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "VisitorFrameworkLayer/kinds/GOVSelectOperator.h"

GOVSetLastAdded::GOVSetLastAdded(bool mark)
    : GOVClass({.id = 4342,
                .name = kName,
                .certify = GOVCertify::kNothing,
                .kinds = GOVKinds::kAllContents | GOVKinds::kClippingObjects}),
      mark_(mark) {
  SetFailureMode(GrWarningLevel::kIgnore);
}

void GOVSetLastAdded::VisitObject(GOObject& object) {
  if (mark_) {
    object.SetFlags(kGOVLastAdded);
  } else {
    object.ClearFlags(kGOVLastAdded);
  }
}

GOVSetLastAddedPages::GOVSetLastAddedPages(std::shared_ptr<const GOPageSet> pages)
    : GOVClass({.kinds = GOVKinds::kPage}), pages_(std::move(pages)) {
  SetFailureMode(GrWarningLevel::kIgnore);
}

void GOVSetLastAddedPages::BeginPage(GOPage& page) {
  // The set is looked up only now, so pages that its other owner adds after the constructor ran
  // still count. The pointer must not be null.
  if (!pages_->contains(page.GetGAObject())) return;
  const GProgressScope progress(0);
  GOVSetLastAdded marker(true);
  page.Accept(marker);
}

const GOVRegistration<GOVSetLastAdded> kRegisterSetLastAdded;
