#include "VisitorFrameworkLayer/runner/GOVKeptSelection.h"

#include <typeinfo>

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "PDFObjectLayer/core/GOVCollector.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/layers/GOOCGroup.h"
#include "PDFObjectLayer/layers/GOOCProperties.h"
#include "VisitorFrameworkLayer/kinds/GOVObjects.h"

namespace {

constexpr int kSelectionEntries = 32;

// All on a page that selectors judge by itself, in one list for each content and some for what may be written in
// another way.
class PageObjects final : public GOVCollector {
 public:
  PageObjects(GOPage& page, const GOObjectTypeSet& kinds) : GOVCollector(kinds), lists_(kFirstContent) {
    const GProgressScope progress(0);
    Guard([&] { page.Accept(*this); });
  }
  const std::vector<std::vector<GOObject*>>& GetLists() const { return lists_; }

  void BeginPage(GOPage&) override {}
  void VisitResource(GOResource&) override {}
  void VisitObject(GOObject& object) override { lists_[open_.empty() ? kOnPage : open_.back()].push_back(&object); }
  void VisitClippingObject(GOClippingObject& clip) override { lists_[kClips].push_back(&clip); }
  void VisitSubPath(GOSubPath& path) override { lists_[kSubPaths].push_back(&path); }
  void BeginContent(GOContent& content) override {
    VisitObject(content);
    open_.push_back(lists_.size());
    lists_.emplace_back();
  }
  void EndContent(GOContent&) override { open_.pop_back(); }
  GExceptionHandler& GetExceptionHandler() override { return handler_; }

 private:
  enum : std::size_t { kOnPage, kClips, kSubPaths, kFirstContent };
  // Whoever comes to work on the page meets the same failure.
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

void WriteSelection(GOSelectable& object, std::uint32_t selection) {
  for (int depth = kSelectionEntries; depth-- > 0;) object.PushSelection((selection >> depth & 1) != 0);
}

std::size_t HashClasses(const std::vector<GOObject*>& objects) {
  constexpr std::size_t kFactor = 1099511628211u;
  std::size_t hash = 0;
  for (const GOObject* object : objects) hash = (hash ^ typeid(*object).hash_code()) * kFactor;
  return hash;
}

}  // namespace

GOVKeptSelection::Marks GOVKeptSelection::Read(const std::vector<GOObject*>& objects) {
  Marks marks{objects.size(), HashClasses(objects), {}};
  for (const GOObject* object : objects) {
    const std::uint32_t selection = ReadSelection(*object), flags = object->GetFlags();
    std::vector<Run>& runs = marks.runs;
    if (runs.empty() || runs.back().selection != selection || runs.back().flags != flags)
      runs.push_back({0, selection, flags});
    ++runs.back().count;
  }
  return marks;
}

void GOVKeptSelection::Write(const Marks& marks, const std::vector<GOObject*>& objects) {
  if (objects.size() != marks.count || HashClasses(objects) != marks.classes) return;
  auto object = objects.begin();
  for (const Run& run : marks.runs) {
    for (std::uint32_t i = 0; i < run.count; ++i, ++object) {
      WriteSelection(**object, run.selection);
      (*object)->SetFlags(run.flags);
    }
  }
}

void GOVKeptSelection::KeepObject(GOObject& object, const GADict& dict) {
  if (dict.IsIndirect()) objects_[dict.GetObjectNumber()] = Read({&object});
}

void GOVKeptSelection::GiveBack(GOObject& object, const GADict& dict) const {
  const auto marks = dict.IsIndirect() ? objects_.find(dict.GetObjectNumber()) : objects_.end();
  if (marks != objects_.end()) Write(marks->second, {&object});
}

void GOVKeptSelection::Keep(GODocument& document) {
  KeepObject(document, document.GetGADocRef().GetRoot());
  GOOCProperties* layers = document.GetOCProperties();
  for (GOOCGroup* layer : layers ? layers->GetGroups() : GTable<GOOCGroup*>())
    KeepObject(*layer, layer->GetDictionary());
}

void GOVKeptSelection::Keep(GOPage& page) {
  const GADict dict = page.GetGAObject();
  KeepObject(page, dict);
  if (!dict.IsIndirect()) return;
  const PageObjects objects(page, kinds_);
  MarksOfPage& marks = contents_[dict.GetObjectNumber()];
  marks.clear();
  for (const std::vector<GOObject*>& list : objects.GetLists()) marks.push_back(Read(list));
}

void GOVKeptSelection::GiveBackContents(GOPage& page) const {
  const GADict dict = page.GetGAObject();
  const auto marks = dict.IsIndirect() ? contents_.find(dict.GetObjectNumber()) : contents_.end();
  if (marks == contents_.end()) return;
  const PageObjects objects(page, kinds_);
  if (objects.GetLists().size() != marks->second.size()) return;
  for (std::size_t i = 0; i < marks->second.size(); ++i) Write(marks->second[i], objects.GetLists()[i]);
}

void GOVGiveBackSelection::VisitDocument(GODocument& document) {
  kept_->GiveBack(document, document.GetGADocRef().GetRoot());
}

void GOVGiveBackSelection::VisitOCGroup(GOOCGroup& layer) { kept_->GiveBack(layer, layer.GetDictionary()); }

void GOVGiveBackSelection::BeginPage(GOPage& page) {
  kept_->GiveBack(page, page.GetGAObject());
  kept_->GiveBackContents(page);
}
