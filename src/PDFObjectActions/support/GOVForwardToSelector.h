#pragma once

#include <memory>
#include <utility>

#include "VisitorFrameworkLayer/kinds/GOVCheck.h"
#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

// The base of a check whose settings and parameters are all its selector's.
//   class X final : public GOVClass<X, GOVForwardToSelector<GOVSelectY, GOVFindSelected<GOVAt::kPath>>>
//   X::X(int limit) : GOVClass({.id = …}, std::make_unique<GOVSelectY>(limit)) { Ready(); }
template <class Selector, class Base = GOVDefaultCheck>
class GOVForwardToSelector : public Base {
 public:
  Selector& GetOwnSelector() const { return *this->template GetSelector<Selector>(); }

 protected:
  GOVForwardToSelector(const GOVIdentity& card, std::unique_ptr<Selector> selector) : Base(card) {
    this->SetSelector(std::move(selector));
  }
  void Fields(GOVFields& f) override { f.Include(GetOwnSelector()); }
};
