/*
 * Copies the present selection of page and form content, clipping objects and subpaths into
 * kGOVSelectedByUser, a flag on the object itself.
 */
#pragma once

#include "PDFObjectLayer/core/GOObject.h"
#include "VisitorFrameworkLayer/kinds/GOVSelectOperator.h"
#include "VisitorFrameworkLayer/kinds/GOVSettings.h"

// Makes what is selected the user's selection, which outlasts the selection stacks.
class GOVSelectStackToUser final : public GOVClass<GOVSelectStackToUser, GOVSettings> {
 public:
  GOVSelectStackToUser()
      : GOVClass({.kinds = GOVKinds::kPageContent | GOVKinds::kFormContent | GOVKinds::kClippingObject |
                           GOVKinds::kSubPath}) {}

  GOVFamily GetVisitorFamily() const override { return GOVFamily::kBlock; }
  void VisitObject(GOObject& object) override {
    // Cleared first, so an object that the user had selected before and that is not selected now
    // loses the flag.
    object.ClearFlags(kGOVSelectedByUser);
    if (object.IsSelected()) object.SetFlags(kGOVSelectedByUser);
  }
};
