/*
 * Keeps a stack of nested work ranges and reports how much of the whole is done. Opening a scope
 * pushes a range on the current centre, and a pending cancel request is thrown at that moment.
 * Closing it credits the range's share to the one around it and sends the new fraction, scaled by
 * the progressor's state, to the display.
 */
#include "BasicFrameworkCoreLayer/core/GProgress.h"

#include <algorithm>
#include <utility>

#include "BasicFrameworkCoreLayer/core/GException.h"

GProgressor::~GProgressor() = default;

void GProgressor::SetValue(std::int32_t value) {
  if (value <= value_) return;
  value_ = value;
  OnValueChanged(value);
}

void GProgressor::SetState(std::int32_t state) {
  if (state == state_) return;
  state_ = state;
  OnStateChanged();
}

void GProgressor::SetText(const GString& text) {
  if (text == text_) return;
  text_ = text;
  OnTextChanged();
}

GProgressCenter::~GProgressCenter() = default;

void GProgressCenter::SetProgressor(std::unique_ptr<GProgressor> progressor) { progressor_ = std::move(progressor); }

void GProgressCenter::ResetProgressor() {
  if (progressor_) progressor_->Reset();
}

namespace {

std::unique_ptr<GProgressCenter>& Current() {
  static auto& current = *new std::unique_ptr<GProgressCenter>;
  return current;
}

}  // namespace

GProgressCenter* GProgressCenter::GetCurrent() { return Current().get(); }

void GProgressCenter::SetCurrent(std::unique_ptr<GProgressCenter> center) { Current() = std::move(center); }

void GDefaultProgressCenter::PushRange(double share) {
  CheckAbort();
  ranges_.Append({share, 0.0});
}

void GDefaultProgressCenter::PopRange() {
  if (ranges_.IsEmpty()) return;
  const double share = ranges_.GetLast().share;
  ranges_.RemoveLast();
  if (!ranges_.IsEmpty()) {
    Range& around = ranges_.GetLast();
    around.done = std::min(around.done + share, 1.0);
  }
  if (progressor_) progressor_->SetValue(static_cast<std::int32_t>(GetFraction() * progressor_->GetState()));
}

void GDefaultProgressCenter::CheckAbort() {
  // Cleared before the throw, so one request raises one exception.
  if (std::exchange(abort_, false)) throw GAbortException();
}

double GDefaultProgressCenter::GetFraction() const {
  if (ranges_.IsEmpty()) return 1.0;
  double fraction = 0;
  // From the innermost range outwards: 0.5 done at a share of 0.4 gives 0.2, and 0.5 already done
  // around it at a share of 1 makes 0.7.
  for (std::int32_t i = ranges_.GetCount(); i-- > 0;) {
    fraction = std::min(fraction + ranges_[i].done, 1.0) * ranges_[i].share;
  }
  return fraction;
}

GProgressScope::GProgressScope(double share) : center_(GProgressCenter::GetCurrent()) {
  if (center_) center_->PushRange(share);
}

GProgressScope::~GProgressScope() {
  // SetCurrent deletes the centre it replaces, so the stored pointer is compared before it is
  // followed.
  if (!center_ || center_ != GProgressCenter::GetCurrent()) return;
  try {
    center_->PopRange();
  } catch (...) {  // a display that fails must not end the work
  }
}
