#pragma once

#include "VisitorFrameworkLayer/frame/GOVAction.h"

// The base of visitors that change how the others work, mostly from BeforePage to AfterPage. Their visits are those of
// GOVDefault, and ask for no selection.
class GOVSettings : public GOVAction {
 public:
  static constexpr GOObjectTypeSet kDefaultKinds = GOVKinds::kNone;

  GOVFamily GetVisitorFamily() const override { return GOVFamily::kSettings; }
  bool ModifiesDocument() const override { return false; }

 protected:
  explicit GOVSettings(const GOVIdentity& card = {}) : GOVAction(card, kDefaultKinds) {}
};
