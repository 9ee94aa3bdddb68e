/*
 * Runs several visitors as one, so that they share a walk. Each object passes a list of steps, one
 * per child: a step gets it when the child's gates cover the object and the contents around it,
 * and jumps skip steps whose outcome the selection has already decided. A walk may meet a resource
 * only once, so the block records which steps missed it inside a soft mask and which want its
 * images again in another size. Run and page notices are counted, so that those who were told of a
 * beginning are told of the end.
 */
#include "VisitorFrameworkLayer/runner/GOVisitorBlock.h"

#include <algorithm>
#include <string>

#include "VisitorFrameworkLayer/base/GOVisitorExHandler.h"
#include "VisitorFrameworkLayer/kinds/GOVObjects.h"
#include "VisitorFrameworkLayer/kinds/GOVSelectOperator.h"
#include "VisitorFrameworkLayer/runner/GOProcessingStrategyCombined.h"
#include "VisitorFrameworkLayer/runner/GOVSteps.h"

namespace {

// The places at which the model asks a strategy whether it wants certain kinds, before it goes on.
namespace Gate {
enum : std::uint32_t {
  kOpen = 0,
  kPageContent = 1 << 0,
  kFormContent = 1 << 1,
  kGlyph = 1 << 2,
  kPattern = 1 << 3,
  kSoftMask = 1 << 4,
  kAppearance = 1 << 5,
  kSubPath = 1 << 6,
  kClip = 1 << 7,
  kResource = 1 << 8,
  kColorSpace = 1 << 9,
  kExtGState = 1 << 10,
  kProperties = 1 << 11,
  kShadingResource = 1 << 12,
  kXObjectResource = 1 << 13,
  kFormResource = 1 << 14,
  kImageResource = 1 << 15,
  kFont = 1 << 16,
  kPlain = 1 << 17,  // none, and no jumps: the document, its layers and its pages reach every child

  kContents = kPageContent | kFormContent | kGlyph | kPattern | kSoftMask | kAppearance,
  kAnyResource = kResource | kColorSpace | kExtGState | kProperties | kShadingResource | kXObjectResource |
                 kFormResource | kImageResource | kFont,
  // The model shows these to all who see the element that uses them.
  kUnasked = kPlain | kResource | kProperties | kShadingResource | kXObjectResource | kImageResource,
  // A walk meets these once, where they are used first.
  kMetOnce = kAnyResource | kGlyph | kPattern | kSoftMask,
  // What lies in a soft mask and can be met again elsewhere.
  kMetAgain = kAnyResource | kGlyph | kPattern | kClip,
};
}  // namespace Gate

constexpr GOObjectTypeSet KindsFromTo(GOObjectKind first, GOObjectKind last) {
  GOObjectTypeSet kinds;
  for (auto kind = static_cast<std::int32_t>(first); kind <= static_cast<std::int32_t>(last); ++kind) {
    kinds |= GOObjectTypeSet::FromPreset(kind);
  }
  return kinds;
}

// A visitor gets a gate when it accepts any kind in the row, so one kind can open several: type 3
// glyph content opens kGlyph and kFont, tiling pattern content kPattern and kColorSpace.
constexpr struct {
  std::uint32_t gate;
  GOObjectTypeSet kinds;
} kGateKinds[] = {
    {Gate::kPageContent, GOVKinds::kAllContents | GOVKinds::kResources | GOVKinds::kContentObjects},
    {Gate::kFormContent, GOVKinds::kFormContent},
    {Gate::kGlyph, GOVKinds::kType3GlyphContent},
    {Gate::kPattern, GOVKinds::kTilingPatternContent},
    {Gate::kSoftMask, GOVKinds::kSoftMaskContent},
    {Gate::kAppearance, GOVKinds::kAppearanceContent},
    {Gate::kSubPath, GOVKinds::kSubPath},
    {Gate::kClip, GOVKinds::kClippingObjects},
    {Gate::kResource, GOVKinds::kResource},
    {Gate::kColorSpace,
     GOVKinds::kColorSpaces | GOVKinds::kTilingPatternContent | GOObjectTypeSet::Of(GOObjectKind::kPatternResource)},
    {Gate::kExtGState, GOVKinds::kExtGStateResource},
    {Gate::kProperties, GOVKinds::kPropertiesResource},
    {Gate::kShadingResource, GOVKinds::kShadingResource},
    {Gate::kXObjectResource, GOVKinds::kXObjectResource | GOObjectTypeSet::Of(GOObjectKind::kPSXObjectResource)},
    {Gate::kFormResource, GOVKinds::kFormResource},
    {Gate::kImageResource, GOVKinds::kImageResource},
    {Gate::kFont,
     KindsFromTo(GOObjectKind::kFontResource, GOObjectKind::kType3FontResource) | GOVKinds::kType3GlyphContent},
};

std::uint32_t GatesOf(GOVisitorBase& visitor) {
  std::uint32_t gates = 0;
  for (const auto& row : kGateKinds) {
    if (visitor.GetProcessingStrategy().AcceptsTypes(row.kinds)) gates |= row.gate;
  }
  return gates;
}

std::uint32_t GateOfContent(const GOContent& content) {
  if (content.IsKind(GOObjectKind::kFormContent)) return Gate::kFormContent;
  if (content.IsKind(GOObjectKind::kType3GlyphContent)) return Gate::kGlyph;
  if (content.IsKind(GOObjectKind::kTilingPatternContent)) return Gate::kPattern;
  if (content.IsKind(GOObjectKind::kSoftMaskContent)) return Gate::kSoftMask;
  return content.IsKind(GOObjectKind::kAppearanceContent) ? Gate::kAppearance : Gate::kPageContent;
}

bool HaveSameOptions(const GOProcessingStrategy& a, const GOProcessingStrategy& b) {
  return a.GetOptionA() == b.GetOptionA() && a.GetOptionB() == b.GetOptionB() && a.GetOptionC() == b.GetOptionC();
}

bool IsSelector(const GOVisitorBase& visitor) { return visitor.GetVisitorFamily() == GOVFamily::kSelect; }

// Where the operand begins that ends before `end`: selectors that together only push one entry. -1 when there is none.
std::int32_t FindOperand(const GOVisitorList& list, std::int32_t end) {
  // The count is of entries that still need a selector to push them. In A, B, C, OR, AND, the
  // search from the AND starts with 1; the OR raises it to 2, C and B bring it down to 0, and the
  // operand begins at B. An action, a clear or any other selector that works on the stack ends the
  // search, as the count would no longer hold.
  std::int32_t wanted = 1;
  for (std::int32_t i = end - 1; i >= 0; --i) {
    const auto* selector = dynamic_cast<const GOVSelect*>(list[i].get());
    if (!selector) break;
    if (const GOVSelectOperator* single = GOVSelectOperator::From(*selector)) {
      const GOVSelectOperator::Code code = single->GetOperatorCode();
      if (code == GOVSelectOperator::kClearAll) break;
      wanted += std::max(single->GetSelectionRemovals(), 0) - (code == GOVSelectOperator::kPop ? 0 : 1);
    } else if (dynamic_cast<const GOVStackOperator*>(selector) || selector->GetSelectionInputs() != 0 ||
               selector->GetSelectionRemovals() != 0) {
      break;
    } else {
      --wanted;
    }
    if (wanted == 0) return i;
  }
  return -1;
}

}  // namespace

bool GOVisitorBlock::CanShareTraversal(const GOProcessingStrategy& a, const GOProcessingStrategy& b) {
  const auto agreeOn = [&](const GOObjectTypeSet& kinds) { return a.AcceptsTypes(kinds) == b.AcceptsTypes(kinds); };
  return HaveSameOptions(a, b) && agreeOn(GOVKinds::kSoftMaskContent) && agreeOn(GOVKinds::kPageContent);
}

std::int32_t GOVisitorBlock::CountSharedTraversal(const GOVisitorList& list, std::int32_t first) {
  if (first >= list.GetCount() || list[first]->GetGroupBarrier() > GOVBarrier::kLeads) return 0;
  const GOProcessingStrategy& leader = list[first]->GetProcessingStrategy();
  // `entered` collects the contents that somebody in the group goes into, `enteredByAll` those
  // open to each member that wants things met once. Say the first visitor enters page and form
  // contents, and the second wants fonts but enters only page contents. Form contents are then in
  // the one and not in the other, and since a font might be met first inside a form, the group
  // ends before the second.
  std::uint32_t entered = 0, enteredByAll = Gate::kContents;
  std::int32_t end = first;
  while (end < list.GetCount()) {
    GOVisitorBase& visitor = *list[end];
    // The others would meet what it has changed through a shared resource, on objects that they have yet to judge.
    if (visitor.ModifiesDocument()) break;
    const GOVBarrier barrier = visitor.GetGroupBarrier();
    const std::uint32_t gates = GatesOf(visitor);
    if (end > first) {
      if (barrier != GOVBarrier::kShares && barrier != GOVBarrier::kCloses) break;
      // A check leaves no trace on the objects, so it can go along on any walk that is wide enough.
      const GOProcessingStrategy& own = visitor.GetProcessingStrategy();
      const bool goesAlong = visitor.GetVisitorFamily() == GOVFamily::kCheck && HaveSameOptions(leader, own) &&
                             (gates & Gate::kContents & ~entered) == 0;
      if (!goesAlong && !CanShareTraversal(leader, own)) break;
    }
    // Who wants what is met only once would miss it, were that inside a content which only others enter. For soft
    // masks, the block makes up for it.
    entered |= gates & Gate::kContents;
    if (gates & Gate::kMetOnce) enteredByAll &= gates | Gate::kSoftMask;
    if (entered & ~enteredByAll) break;
    ++end;
    if (barrier == GOVBarrier::kCloses) break;
  }
  return end - first;
}

GOVisitorBlock::GOVisitorBlock(GOVisitorList children)
    : children_(std::move(children)),
      strategy_(std::make_unique<GOProcessingStrategyCombined>(children_, *this)),
      handler_(std::make_unique<GOVisitorExHandler>(*this)) {
  showsSubPaths_ = strategy_->AcceptsTypes(GOVKinds::kSubPath);
  const bool entersMasks = strategy_->AcceptsTypes(GOVKinds::kSoftMaskContent);
  for (const std::unique_ptr<GOVisitorBase>& child : children_) {
    const std::uint32_t gates = GatesOf(*child);
    // Such a child wants things met once but stays out of the soft masks that others enter. A font
    // used first inside a mask would pass it by, so the block has to record that and show it
    // later.
    const bool missesMasks = entersMasks && !(gates & Gate::kSoftMask) && (gates & Gate::kMetOnce);
    hidesMasks_ = hidesMasks_ || missesMasks;
    const bool goesBySize = child->GetProcessingStrategy().GetGoesBySize();
    goesBySize_ = goesBySize_ || goesBySize;
    steps_.push_back({child.get(), gates | Gate::kUnasked, missesMasks, goesBySize});
  }
  ComputeJumps();
}

GOVisitorBlock::~GOVisitorBlock() = default;

std::unique_ptr<GOVisitorBase> GOVisitorBlock::Clone() const {
  GOVisitorList children;
  for (const std::unique_ptr<GOVisitorBase>& child : children_) children.Append(child->Clone());
  return std::make_unique<GOVisitorBlock>(std::move(children));
}

GOProcessingStrategy& GOVisitorBlock::GetProcessingStrategy() { return *strategy_; }
GExceptionHandler& GOVisitorBlock::GetExceptionHandler() { return *handler_; }

// Jumps.

void GOVisitorBlock::ComputeJumps() {
  // A run of actions gets one jump past its end for objects that are not selected. For AND and OR
  // the jump stands where the right operand begins, with the left answer on top of the stack. In
  // A, B, OR, Fix, an object that A selects jumps from 1 to 3, and A's entry is just what OR would
  // have left.
  const std::int32_t count = children_.GetCount();
  const auto setJump = [&](std::int32_t from, Jump jump, std::int32_t to) {
    steps_[from].jump = jump;
    steps_[from].offset = to - from;
  };
  for (std::int32_t i = 0; i < count; ++i) {
    if (!IsSelector(*children_[i])) {
      const std::int32_t start = i;
      while (i + 1 < count && !IsSelector(*children_[i + 1])) ++i;
      setJump(start, kIfNotSelected, i + 1);
    } else if (const GOVSelectOperator* single = GOVSelectOperator::From(*children_[i])) {
      const GOVSelectOperator::Code code = single->GetOperatorCode();
      if (code != GOVSelectOperator::kAnd && code != GOVSelectOperator::kOr) continue;
      const std::int32_t operand = FindOperand(children_, i);
      if (operand >= 0) setJump(operand, code == GOVSelectOperator::kOr ? kIfSelected : kIfNotSelected, i + 1);
    }
  }
  // The target of a jump is called without a look at its own entry.
  for (std::int32_t i = count - 1; i >= 0; --i) {
    const std::int32_t target = i + steps_[i].offset;
    if (target > i && target < count && steps_[target].jump == steps_[i].jump)
      steps_[i].offset += steps_[target].offset;
  }
}

void GOVisitorBlock::DisableJumps() {
  for (Step& step : steps_) step = {step.child, step.gates, step.missesMasks, step.goesBySize};
}

GTable<GString> GOVisitorBlock::Dump() const {
  GTable<GString> lines;
  for (const Step& step : steps_) {
    std::string line;
    const auto addColumn = [&](const std::string& text, std::size_t end) {
      line += text;
      line.resize(std::max(line.size(), end), ' ');
    };
    addColumn("ID: " + std::to_string(step.child->GetVisitorID()), 12);
    addColumn("B: " + std::to_string(lines.GetCount()), 20);
    addColumn(step.jump == kNoJump ? " : NOP"
                                   : (step.jump == kIfSelected ? " : JS " : " : JNS ") + std::to_string(step.offset),
              30);
    lines.Append(GString((line + ": ").c_str()) + step.child->GetName());
  }
  return lines;
}

// Notices.

void GOVisitorBlock::BeginRun() {
  isNew_ = true;
  // Each child is counted before its call, so one whose BeginRun fails still gets its EndRun. If
  // the exception of the third child leaves this loop, begun_ is 3, and EndRun reaches those three
  // and no others.
  for (begun_ = 0; begun_ < children_.GetCount();) {
    GOVisitorBase& child = *children_[begun_++];
    child.Guard([&] { child.BeginRun(); });
  }
}

void GOVisitorBlock::EndRun() {
  missedResources_ = {};
  GOVForAll(std::exchange(begun_, 0), [&](std::int32_t i) { children_[i]->Guard([&] { children_[i]->EndRun(); }); });
}

void GOVisitorBlock::BeforePage() {
  for (onPage_ = 0; onPage_ < children_.GetCount();) {
    GOVisitorBase& child = *children_[onPage_++];
    child.Guard([&] { child.BeforePage(); });
  }
}

void GOVisitorBlock::AfterPage() {
  // Sub-paths and images are recorded by address, and objects of a later page could have the same
  // ones. missedResources_ stays until the run ends, because a later page may use a resource that
  // was met in a mask on this one.
  missedParts_ = {};
  shown_ = {};
  sizedImages_ = {};
  GOVForAll(std::exchange(onPage_, 0),
            [&](std::int32_t i) { children_[i]->Guard([&] { children_[i]->AfterPage(); }); });
}

void GOVisitorBlock::OnFailure() {
  // InSoftMask has already put inside_ back when its exception gets here, hence the flag. Children
  // that stay out of masks had no part in the failure and are not told.
  const bool inMask = std::exchange(failedInMask_, false) || (inside_ & Gate::kSoftMask);
  for (const Step& step : steps_) {
    if (!inMask || (step.gates & Gate::kSoftMask)) step.child->OnFailure();
  }
}

void GOVisitorBlock::MakeConstants() {
  // An earlier visit may have broken off before its closing calls, so the state of the walk starts
  // afresh.
  inside_ = 0;
  outside_.clear();
  catchesUp_ = showsAgain_ = failedInMask_ = false;
  isFirstVisit_ = std::exchange(isNew_, false);
  for (const Step& step : steps_) {
    if (!isFirstVisit_) step.child->Guard([&] { step.child->MakeConstants(); });
  }
}

// Messages stand in a report in the order in which they are made. On the first visit, children that enter the same
// contents make theirs together, before one of them finds something.
void GOVisitorBlock::MakeFirstConstants(const Step* step) {
  // Only the first step of a group does the work. With missesMasks false, false, true, false, the
  // groups are steps 0 and 1, step 2, and step 3.
  if (!isFirstVisit_ || (step > steps_.data() && step[-1].missesMasks == step->missesMasks)) return;
  const Step* const end = steps_.data() + steps_.size();
  for (const bool missesMasks = step->missesMasks; step < end && step->missesMasks == missesMasks; ++step)
    step->child->Guard([&] { step->child->MakeConstants(); });
}

void GOVisitorBlock::OnLogged() {
  for (const Step& step : steps_) step.child->Guard([&] { step.child->OnLogged(); });
}

// Visits.

// Whether the test holds for all sub-paths of a path, as far as somebody wants to see them.
template <class Object, class Test>
inline bool GOVisitorBlock::AllPartsOf(Object& object, Test test) const {
  if constexpr (std::is_base_of_v<GOPathBase, Object>) {
    for (std::int32_t i = 0; showsSubPaths_ && i < object.GetSubPathCount(); ++i) {
      if (!test(object.GetSubPathAt(i))) return false;
    }
  }
  return true;
}

// Offers one object to the steps in order, once the cases are sorted out in which only recorded
// steps get it. With kOpens the call is the opening one, which alone starts or drops the record of
// who missed the object.
template <bool kOpens, class Object, class Visit>
inline void GOVisitorBlock::Forward(Object& object, std::uint32_t gate, Visit visit) {
  if constexpr (std::is_same_v<Object, GOSubPath>) {
    if (object.GetOwner() && !object.GetOwner()->GetPaint()) gate |= Gate::kClip;
  }
  const bool jumps = gate != Gate::kPlain;
  // A step must have the object's own gate and those of all contents around it: an image in a form
  // passes over a child that stays out of form contents, even if it wants images.
  const std::uint32_t needed = gate | inside_;
  std::vector<const Step*>* sized = nullptr;
  if constexpr (std::is_same_v<Object, GOImage> || std::is_same_v<Object, GOInlineImage>) {
    if (goesBySize_ && (inside_ & (Gate::kPattern | Gate::kSoftMask))) sized = &sizedImages_[&object];
  }
  // On a repeat for another size, everything but the recorded images is dropped here. Their steps
  // were noted while the image was selected, and no selector judges it again, so a selected entry
  // is pushed for the time of the calls.
  if (showsAgain_) {
    if (!sized) return;
    object.PushSelection(true);
    for (const Step* step : *sized) step->child->Guard([&] { visit(*step->child); });
    return object.PopSelection();
  }
  if (sized) sized->clear();  // a form may be placed twice in it
  std::vector<const Step*>* missing = nullptr;
  // Inside a mask, the opening call starts a new list of the steps that miss the object. While
  // catching up, only the steps on that list are served, and an object without a list is shown to
  // nobody. Elsewhere the opening call removes the list.
  if (hidesMasks_ && (needed & Gate::kMetAgain)) {
    const auto [objects, place] = PlaceOf(object);
    if (inside_ & Gate::kSoftMask) {
      if (kOpens) missing = &(objects[place] = {}).steps;
    } else if (catchesUp_) {
      const auto missed = objects.find(place);
      if (missed == objects.end()) return;
      object.PushSelection(true);
      for (const Step* step : missed->second.steps) {
        if ((needed & ~step->gates) == 0) step->child->Guard([&] { visit(*step->child); });
      }
      return object.PopSelection();
    } else if (kOpens) {
      objects.erase(place);  // everybody gets it on this page
    }
  }
  // A path brings its parts to each step, as on a walk of its own: an operator goes by the answers for all of them.
  if constexpr (std::is_same_v<Object, GOSubPath>) return;
  // A path may jump only when its parts agree with it. If it is selected and one of its three
  // sub-paths is not, an OR still has to be asked about that part.
  const auto isWholly = [&](bool selected) {
    const auto agrees = [&](const GOObject& one) { return one.IsSelected() == selected; };
    return agrees(object) && AllPartsOf(object, agrees);
  };
  for (const Step *step = steps_.data(), *end = step + steps_.size(); step < end; ++step) {
    if (step->jump != kNoJump && jumps && isWholly(step->jump == kIfSelected)) {
      step += step->offset;
      if (step == end) return;
    }
    if constexpr (std::is_same_v<Object, GODocument>) MakeFirstConstants(step);
    if ((needed & ~step->gates) == 0) {
      // The parts go first and straight to the child, so a selector has answered for them when the
      // path itself arrives.
      if (step->gates & Gate::kSubPath)
        AllPartsOf(object, [&](GOSubPath& part) { return part.Accept(*step->child), true; });
      if (sized && step->goesBySize && object.IsSelected()) sized->push_back(step), ++sizedImageCount_;
      step->child->Guard([&] { visit(*step->child); });
    } else if (missing && (needed & ~step->gates) == Gate::kSoftMask) {
      // The mask alone keeps this step away. The selectors ahead that enter masks have judged the
      // object by now, and their answer decides whether the step is owed a later showing.
      AllPartsOf(object, [&](GOSubPath& part) {
        if (part.IsSelected()) missedParts_[&part].steps.push_back(step);
        return true;
      });
      if (object.IsSelected()) missing->push_back(step);
    }
  }
}

// A content is entered before its opening call is forwarded and left only after its closing one,
// so its own gate applies to both.
#define GOV_ROUTE(visit, name, Type, gate)                                                    \
  void GOVisitorBlock::visit(Type& object) {                                                  \
    Enter(object);                                                                            \
    Forward<true>(object, Gate::k##gate, [&](GOVisitorBase& child) { child.visit(object); }); \
  }
GOV_OPENING_OPERATIONS(GOV_ROUTE)
#undef GOV_ROUTE

#define GOV_ROUTE(visit, name, Type, gate)                                                     \
  void GOVisitorBlock::visit(Type& object) {                                                   \
    Forward<false>(object, Gate::k##gate, [&](GOVisitorBase& child) { child.visit(object); }); \
    Leave(object);                                                                             \
  }
GOV_CLOSING_OPERATIONS(GOV_ROUTE)
#undef GOV_ROUTE

void GOVisitorBlock::Enter(const GOContent& content) {
  // The old value is stored because clearing a bit would not do: on leaving a form inside a form,
  // kFormContent must stay set for the outer one.
  outside_.push_back(inside_);
  inside_ |= GateOfContent(content);
}

void GOVisitorBlock::Leave(const GOContent&) {
  if (outside_.empty()) return;
  inside_ = outside_.back();
  outside_.pop_back();
}

// Soft masks.

void GOVisitorBlock::InSoftMask(const std::function<void()>& show) {
  // An exception can leave contents entered that were not closed; cutting outside_ back to its old
  // depth drops them. isDone is set only when `show` returns.
  const std::uint32_t around = std::exchange(inside_, inside_ | Gate::kSoftMask);
  const std::size_t depth = outside_.size();
  bool isDone = false;
  GOVThenAlways([&] { show(), isDone = true; },
                [&] {
                  inside_ = around;
                  outside_.resize(depth);
                  failedInMask_ = !isDone;  // the exception is handled further out
                });
}

std::pair<GOVisitorBlock::MissedObjects&, const void*> GOVisitorBlock::PlaceOf(const GOResource& resource) {
  return {missedResources_, resource.GetObject().GetImp()};
}

template <class Object>
void GOVisitorBlock::CatchUpWith(Object& object) {
  if (inside_ & Gate::kSoftMask) return;
  const auto [objects, place] = PlaceOf(object);
  const auto missed = objects.find(place);
  // isShown is set before the walk, so neither a second use nor one within this very walk shows
  // the object again. Accept leads back into Forward, where catchesUp_ limits it to the recorded
  // steps.
  if (missed == objects.end() || std::exchange(missed->second.isShown, true)) return;
  const bool around = std::exchange(catchesUp_, true);
  GOVThenAlways([&] { object.Accept(*this); }, [&] { catchesUp_ = around; });
}

void GOVisitorBlock::ShowIfMissed(GOResource& resource) { CatchUpWith(resource); }
void GOVisitorBlock::ShowIfMissed(GOClippingObject& clip) { CatchUpWith(clip); }

void GOVisitorBlock::ShowInSize(const GAObject& object, const GMatrix& matrix, const std::function<void()>& show,
                                const std::function<void()>& showAgain) {
  // On the first use, hasImages is still false: `show` runs alone, and an image recorded during it
  // raises the count and so sets hasImages. A second use in another size then finds a new size and
  // known images, and calls `showAgain`. A third in a size already seen does not. The repeat
  // itself counts no images, so the count is raised by hand below; otherwise hasImages would be
  // lost after the second use.
  Shown& shown = shown_[object.GetImp()];
  const std::int32_t before = sizedImageCount_;
  const bool isNew = shown.sizes.insert(GOContextStack::GetShownSize(matrix)).second;
  show();
  if (isNew && shown.hasImages) {
    const bool around = std::exchange(showsAgain_, true);
    GOVThenAlways(showAgain, [&] { showsAgain_ = around; });
  }
  // A pattern around this one has them, too.
  if (shown.hasImages) ++sizedImageCount_;
  shown.hasImages = sizedImageCount_ != before;
}
