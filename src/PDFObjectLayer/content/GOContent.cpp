/*
 * Keeps the objects of a content in one vector with a movable gap, and walks them for visitors
 * that may change the list on the way. InsertObject and RemoveObjectAtIndex move the gap to the
 * place of the change and then correct the position of each running Walker, found through walks_
 * and outer_. ToSlot turns a list index into a slot, so callers never see the gap. Objects deleted
 * during a walk wait in removed_ until the outermost Walker ends.
 */
#include "PDFObjectLayer/content/GOContent.h"

#include <algorithm>
#include <limits>

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "PDFObjectLayer/content/GOContainer.h"
#include "PDFObjectLayer/content/GOContentFailure.h"
#include "PDFObjectLayer/content/GOHeldContents.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/core/GOProcessingStrategy.h"
#include "PDFObjectLayer/state/GOGraphicsState.h"

namespace {

// Visits are counted from 1, so the first abort point comes at object 1001, and a walk of 1000
// visits has none.
constexpr std::int32_t kVisitsBetweenAbortPoints = 1001;

}  // namespace

GOContent::GOContent(GOContainer* owner)
    : link_(*this), owner_(owner), inheritedColors_(GOGraphicsState::GetDefaultInstance().GetColorState()) {}

GOContent::GOContent(const GOContent& source, GOCloneStrategy& strategy) : GOContent(nullptr) {
  CopyMarks(source);
  inheritedColors_ = source.inheritedColors_.Clone(strategy);
  // Copied before the loop, because InsertObject calls SetModified, which turns the flag on for a
  // clone with objects.
  modified_ = source.modified_;
  complete_ = source.complete_;
  failure_ = source.failure_;
  for (std::int32_t i = 0; i < source.GetObjectCount(); ++i) InsertObject(i, source.GetObjectAt(i).Clone(strategy));
}

GOContent::~GOContent() {
  GOHeldContents::Remove(*this);
  link_.Cut();
}

GOGraphicsState GOContent::GetInitialGraphicsState() const {
  GOGraphicsState state = owner_ ? owner_->GetInitialGraphicsState() : GOGraphicsState();
  if (state.GetLineState()->GetGivenParameters() != 0) state.ChangeLineState().ForgetGivenParameters();
  if (!state.GetColorState()->AreInherited()) state.ChangeColorState().SetInherited();
  return state;
}

bool GOContent::InheritsFill(const GOColor& color) const {
  return color.GetOrigin() == GOColor::kInherited && !IsKind(GOObjectKind::kPageContent) &&
         color.Equals(inheritedColors_->GetFillColor());
}

bool GOContent::InheritsStroke(const GOColor& color) const {
  return color.GetOrigin() == GOColor::kInherited && !IsKind(GOObjectKind::kPageContent) &&
         color.Equals(inheritedColors_->GetStrokeColor());
}

void GOContent::SetModified() {
  if (tracking_) modified_ = true;
}

GTable<GOContentSyntaxIssue> GOContent::GetSyntaxIssues() const {
  GTable<GOContentSyntaxIssue> issues;
  for (std::int32_t number = 0; number < std::numeric_limits<decltype(syntaxIssues_)>::digits; ++number) {
    const auto issue = static_cast<GOContentSyntaxIssue>(number);
    if (HasSyntaxIssue(issue)) issues.Append(issue);
  }
  return issues;
}

void GOContent::SetFailure(const GException& cause) {
  complete_ = false;
  failure_ = std::make_exception_ptr(GOContentFailure(cause));
}

void GOContent::Show(GOVisitor& visitor) {
  if (failure_) {
    visitor.Guard([this] { RequireWhole(); });
    if (visitor.NeedsWholeContents()) return;
  }
  Accept(visitor);
}

// Finding.

std::int32_t GOContent::GetCurrentIndex() const {
  if (!walks_ || !walks_->onObject_) return -1;
  // A walk steps ahead_ before it visits: on the third of five objects it is 3 going forwards and
  // 2 going backwards, and both give index 2.
  return walks_->backwards_ ? walks_->ahead_ : walks_->ahead_ - 1;
}

GOContentObject* GOContent::GetCurrentObject() const {
  const std::int32_t index = GetCurrentIndex();
  return index < 0 ? nullptr : &GetObjectAt(index);
}

std::int32_t GOContent::IndexOfObject(const GOContentObject& object) const {
  if (object.GetParent() != this) return -1;
  // Outwards from where the work is going on: the walk, or else the last change.
  const std::int32_t count = GetObjectCount();
  const std::int32_t start = GetCurrentIndex() >= 0 ? GetCurrentIndex() : gap_;
  for (std::int32_t up = start, down = start - 1; up < count || down >= 0; ++up, --down) {
    if (up < count && &GetObjectAt(up) == &object) return up;
    if (down >= 0 && &GetObjectAt(down) == &object) return down;
  }
  return -1;
}

// Changing.

void GOContent::MoveGap(std::int32_t index) {
  // The empty slots run from gap_ to gap_ + gapSize_. With A B _ _ C D and gap_ 2, index 1 gives A
  // _ _ B C D and index 3 gives A B C _ _ D. Source and target can overlap, hence move_backward
  // for the shift to the right.
  if (gapSize_ > 0) {
    const auto first = slots_.begin();
    if (index < gap_) std::move_backward(first + index, first + gap_, first + gap_ + gapSize_);
    if (index > gap_) std::move(first + gap_ + gapSize_, first + index + gapSize_, first + gap_);
  }
  gap_ = index;
}

GOContentObject& GOContent::AppendObject(std::unique_ptr<GOContentObject> object) {
  return InsertObject(GetObjectCount(), std::move(object));
}

GOContentObject& GOContent::InsertObject(std::int32_t index, std::unique_ptr<GOContentObject> object) {
  GOContentObject& inserted = *object;
  const std::int32_t count = GetObjectCount();
  if (index == count) {
    slots_.push_back(std::move(object));
  } else {
    if (gapSize_ == 0) {
      // The room grows with the list, 6 slots for 10 objects, so that enlarging stays rare. The
      // new slots lie at the end, where the gap therefore starts before MoveGap brings it to the
      // index.
      const std::int32_t room = count / 2 + 1;
      slots_.resize(slots_.size() + room);
      gap_ = count;
      gapSize_ = room;
    }
    MoveGap(index);
    slots_[gap_++] = std::move(object);
    --gapSize_;
  }
  // An object put where the current one was taken out counts as passed.
  for (Walker* walk = walks_; walk; walk = walk->outer_) {
    // Forwards on object 2, ahead_ is 3, and an object inserted at 3 is visited next. Had object 2
    // been removed, ahead_ would be 2, and an insertion at 2 would raise it to 3, past the new
    // object. Backwards, ahead_ is the end of what is to come, so the test on onObject_ turns
    // round.
    if (index < walk->ahead_ || (index == walk->ahead_ && walk->onObject_ == walk->backwards_)) ++walk->ahead_;
  }
  inserted.SetParent(this);
  SetModified();
  return inserted;
}

GOContentObject* GOContent::InsertObjectNextTo(const GOContentObject& reference,
                                               std::unique_ptr<GOContentObject> object, bool before) {
  const std::int32_t index = IndexOfObject(reference);
  return index < 0 ? nullptr : &InsertObject(before ? index : index + 1, std::move(object));
}

std::unique_ptr<GOContentObject> GOContent::RemoveObjectAtIndex(std::int32_t index) {
  MoveGap(index);
  std::unique_ptr<GOContentObject> object = std::move(slots_[gap_ + gapSize_++]);
  for (Walker* walk = walks_; walk; walk = walk->outer_) {
    // Has to come before ahead_ is lowered, since the index refers to the list as it was before
    // the removal.
    if (index == (walk->backwards_ ? walk->ahead_ : walk->ahead_ - 1)) walk->onObject_ = false;
    if (index < walk->ahead_) --walk->ahead_;
  }
  object->SetParent(nullptr);
  SetModified();
  return object;
}

std::unique_ptr<GOContentObject> GOContent::RemoveObject(GOContentObject& object) {
  const std::int32_t index = IndexOfObject(object);
  return index < 0 ? nullptr : RemoveObjectAtIndex(index);
}

void GOContent::Discard(std::unique_ptr<GOContentObject> object) {
  // Without a walk the object dies on return; during one, its Accept may still be running further
  // up the stack.
  if (walks_ && object) removed_.push_back(std::move(object));
}

void GOContent::DeleteObject(GOContentObject& object) { Discard(RemoveObject(object)); }
void GOContent::DeleteObjectAtIndex(std::int32_t index) { Discard(RemoveObjectAtIndex(index)); }

bool GOContent::ReplaceObject(GOContentObject& old, std::unique_ptr<GOContentObject> replacement) {
  const std::int32_t index = IndexOfObject(old);
  if (index < 0) return false;
  replacement->CopySelection(old);
  // The slot is reused, so no position shifts: a walk on the old object now stands on the new one
  // and does not visit it.
  std::unique_ptr<GOContentObject> replaced = std::exchange(slots_[ToSlot(index)], std::move(replacement));
  replaced->SetParent(nullptr);
  GetObjectAt(index).SetParent(this);
  SetModified();
  Discard(std::move(replaced));
  return true;
}

bool GOContent::ReplaceObject(GOContentObject& old, Objects replacements) {
  std::int32_t index = IndexOfObject(old);
  if (index < 0) return false;
  // Done before the deletion, which destroys the old object at once when no walk is running.
  for (const auto& replacement : replacements) replacement->CopySelection(old);
  DeleteObjectAtIndex(index);
  for (auto& replacement : replacements) InsertObject(index++, std::move(replacement));
  return true;
}

// Walking.

struct GOContent::Walker::Context {
  explicit Context(GOContent& content) : guard(GOContextGuard::GOContextGuardContent(content)) {}
  GOContextGuard guard;
};

GOContent::Walker::Walker(GOContent& content)
    : content_(content), context_(std::make_unique<Context>(content)), outer_(std::exchange(content.walks_, this)) {}

GOContent::Walker::~Walker() {
  // Walkers have to end innermost first. An outer walk may still be inside a deleted object, so
  // only the last one frees them.
  content_.walks_ = outer_;
  if (!outer_) content_.removed_ = Objects();
}

void GOContent::Walker::VisitObjects(GOVisitor& visitor, bool abortPoints) {
  backwards_ = visitor.GetProcessingStrategy().GetOptionA();
  ahead_ = backwards_ ? content_.GetObjectCount() : 0;
  for (std::int32_t visited = 1; backwards_ ? ahead_ > 0 : ahead_ < content_.GetObjectCount(); ++visited) {
    GOContentObject& object = content_.GetObjectAt(backwards_ ? --ahead_ : ahead_++);
    onObject_ = true;
    if (abortPoints && visited % kVisitsBetweenAbortPoints == 0) {
      const GProgressScope abortPoint(0);
    }
    object.Accept(visitor);
  }
  onObject_ = false;
}
