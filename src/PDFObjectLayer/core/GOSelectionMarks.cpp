/*
 * Carries selection stacks and flags from objects to others that correspond to them, matched by
 * position rather than identity. A collector walks a holder and sorts what it meets into lists,
 * which are stored as runs of equal marks. To give them back, the receiving holder is walked the
 * same way, and each list is written only if count and classes agree. Where they differ, the
 * objects can take one common selection instead.
 */
#include "PDFObjectLayer/core/GOSelectionMarks.h"

#include <typeinfo>
#include <utility>

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/core/GOVCollector.h"
#include "PDFObjectLayer/elements/GOSubPath.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "PDFObjectLayer/state/GOClippingObject.h"

namespace {

constexpr int kSelectionEntries = 32;

bool hasNoHeirs = false;

// All that selectors judge by itself, in one list for each content and some for what may be written in another way.
class SelectableParts final : public GOVCollector {
 public:
  // The fixed lists exist from the start, so equal indexes mean the same sort of list in any two
  // walks. Contents follow in the order in which they begin.
  SelectableParts(GOObject& holder, const GOObjectTypeSet& kinds) : GOVCollector(kinds), lists_(kFirstContent) {
    const GProgressScope progress(0);
    Guard([&] { holder.Accept(*this); });
  }
  const std::vector<std::vector<GOObject*>>& GetLists() const { return lists_; }

  void BeginPage(GOPage&) override {}
  void VisitResource(GOResource&) override {}
  void VisitObject(GOObject& object) override { lists_[open_.empty() ? kOutside : open_.back()].push_back(&object); }
  void VisitClippingObject(GOClippingObject& clip) override { lists_[kClips].push_back(&clip); }
  void VisitSubPath(GOSubPath& path) override { lists_[kSubPaths].push_back(&path); }
  void BeginContent(GOContent& content) override {
    // Before the new list opens, so the content itself is listed with the objects around it. After
    // its end, later objects join the outer list again.
    VisitObject(content);
    open_.push_back(lists_.size());
    lists_.emplace_back();
  }
  void EndContent(GOContent&) override { open_.pop_back(); }
  GExceptionHandler& GetExceptionHandler() override { return handler_; }

 private:
  enum : std::size_t { kOutside, kClips, kSubPaths, kFirstContent };
  // Whoever comes to work on them meets the same failure.
  struct Silent final : GODefaultExHandler {
    void Report(const GException&) override {}
  };

  std::vector<std::vector<GOObject*>> lists_;
  std::vector<std::size_t> open_;
  Silent handler_;
};

std::uint32_t ReadSelection(const GOSelectable& object) {
  std::uint32_t selection = 0;
  for (int depth = 0; depth < kSelectionEntries; ++depth) selection |= object.GetEntry(depth) << depth;
  return selection;
}

struct Selection final : GOSelectable {
  explicit Selection(std::uint32_t entries) {
    // Deepest entry first, so that entry 0 ends on top; 32 pushes fill the whole stack.
    for (int depth = kSelectionEntries; depth-- > 0;) PushSelection((entries >> depth & 1) != 0);
  }
};

// Depends on order: the same classes in another sequence give another hash.
std::size_t HashClasses(const std::vector<GOObject*>& objects) {
  constexpr std::size_t kFactor = 1099511628211u;
  std::size_t hash = 0;
  for (const GOObject* object : objects) hash = (hash ^ typeid(*object).hash_code()) * kFactor;
  return hash;
}

}  // namespace

// Neighbours with equal marks share a run: selections 1, 1, 0, 0, 1 with equal flags make runs of
// 2, 2 and 1.
GOSelectionMarks::List GOSelectionMarks::Read(const Objects& objects) {
  List list{objects.size(), HashClasses(objects), {}};
  for (const GOObject* object : objects) {
    const std::uint32_t selection = ReadSelection(*object), flags = object->GetFlags();
    std::vector<Run>& runs = list.runs;
    if (runs.empty() || runs.back().selection != selection || runs.back().flags != flags)
      runs.push_back({0, selection, flags});
    ++runs.back().count;
  }
  return list;
}

bool GOSelectionMarks::Write(const List& list, const Objects& objects) {
  // Checked before anything is written, so a list that does not match leaves its objects
  // untouched. Selections are then replaced, while flags are added to those already there.
  if (objects.size() != list.count || HashClasses(objects) != list.classes) return false;
  auto object = objects.begin();
  for (const Run& run : list.runs) {
    const Selection selection(run.selection);
    for (std::uint32_t i = 0; i < run.count; ++i, ++object) {
      (*object)->CopySelection(selection);
      (*object)->SetFlags(run.flags);
    }
  }
  return true;
}

GOSelectionMarks GOSelectionMarks::Of(const GOObject& object) {
  GOSelectionMarks marks;
  marks.lists_.push_back(Read({const_cast<GOObject*>(&object)}));
  return marks;
}

GOSelectionMarks GOSelectionMarks::OfContents(GOObject& holder, const GOObjectTypeSet& kinds) {
  GOSelectionMarks marks;
  const SelectableParts parts(holder, kinds);
  for (const Objects& list : parts.GetLists()) marks.lists_.push_back(Read(list));
  return marks;
}

// The destructor puts back the earlier value, so these scopes can nest.
GOSelectionMarks::LastAction::LastAction(bool isLast) : before_(std::exchange(hasNoHeirs, isLast)) {}
GOSelectionMarks::LastAction::~LastAction() { hasNoHeirs = before_; }

void GOSelectionMarks::HandOver(GOObject& old, GOObject& heir) {
  constexpr GOObjectTypeSet kAll = GOObjectTypeSet::FromPreset(GOObjectTypeSet::kEverything);
  // Without heirs the contents need no walk; the heir still gets the old object's own selection
  // below.
  if (!hasNoHeirs) OfContents(old, kAll).GiveToContents(heir, kAll, &old);
  heir.CopySelection(old);
}

void GOSelectionMarks::GiveTo(GOObject& object) const { Write(lists_.front(), {&object}); }

void GOSelectionMarks::GiveToContents(GOObject& holder, const GOObjectTypeSet& kinds,
                                      const GOSelectable* others) const {
  const SelectableParts parts(holder, kinds);
  const bool isAlike = parts.GetLists().size() == lists_.size();
  for (std::size_t i = 0; i < parts.GetLists().size(); ++i) {
    const Objects& objects = parts.GetLists()[i];
    // Each list is judged by itself, so one that differs does not cost the others their marks.
    // Without a common selection, its objects keep what they have.
    if ((isAlike && Write(lists_[i], objects)) || !others) continue;
    for (GOObject* object : objects) object->CopySelection(*others);
  }
}
