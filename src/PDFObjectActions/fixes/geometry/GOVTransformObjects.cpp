#include "PDFObjectActions/fixes/geometry/GOVTransformObjects.h"

#include <functional>
#include <vector>

#include "PDFObjectActions/selectors/structure/GOVSelectContentsFromForm.h"
#include "PDFObjectActions/support/GOVScopes.h"
#include "PDFObjectActions/support/bounds/GOVPageElements.h"
#include "PDFObjectActions/support/lists/GOVChangeIsolateClippaths.h"
#include "PDFObjectActions/support/pages/GOVTransformPage.h"
#include "PDFObjectLayer/core/GOVCollector.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/state/GOClipPath.h"
#include "PDFObjectLayer/state/GOClipText.h"

namespace {

// Selected elements that have a clip.
class ClippedElements final : public GOVCollector {
 public:
  explicit ClippedElements(std::function<void(GOElement&)> use)
      : GOVCollector(GOVKinds::kPageContent | GOVKinds::kFormContent), use_(std::move(use)) {}
  void BeginForm(GOForm& form) override { VisitElement(form); }
  void VisitElement(GOElement& element) override {
    if (element.IsSelected() && element.GetClipping()) use_(element);
  }

 private:
  std::function<void(GOElement&)> use_;
};

void ForEachSelectedClip(const GOClippingObject& clip, const std::function<void(const GOClippingObject&)>& use) {
  if (!clip.IsKind(GOObjectKind::kClippingGroup)) return clip.IsSelected() ? use(clip) : void();
  for (const GOClipRef& member : static_cast<const GOClippingGroup&>(clip).GetMembers())
    ForEachSelectedClip(*member, use);
}

}  // namespace

void GOVTransformObjects::ExpandInto(GOVisitorList& list) const {
  GOVScopes(list).Add(GOVChangeIsolateClippaths()).AddClone(*this);
}

void GOVTransformObjects::ExpandForWholeForms(GOVisitorList& list) const {
  GOVScopes scopes(list);
  scopes.Narrow(GOVSelectContentsFromForm());
  GOVTransformObjects::ExpandInto(list);
  scopes.Pop();
}

void GOVTransformObjects::KeepCrops(GOPage& page) {
  cropped_.Reset();
  constexpr std::uint32_t kSeveral = 0;
  std::unordered_map<std::uint32_t, std::uint32_t> users;  // of each clip
  ClippedElements count([&](const GOElement& element) {
    ForEachSelectedClip(*element.GetClipping(), [&](const GOClippingObject& clip) {
      std::uint32_t& user = users.try_emplace(clip.GetCreationNumber(), element.GetCreationNumber()).first->second;
      if (user != element.GetCreationNumber()) user = kSeveral;
    });
  });
  page.Accept(count);
  ClippedElements find([&](const GOElement& element) {
    std::vector<std::uint32_t> together{element.GetCreationNumber()};
    const GRect whole = element.GetBoundingBox(kGOUserSpace);
    GRect shown = whole, letters;  // letters that crop together show what is in any of them
    ForEachSelectedClip(*element.GetClipping(), [&](const GOClippingObject& clip) {
      if (users[clip.GetCreationNumber()] != element.GetCreationNumber()) return;
      together.push_back(clip.GetCreationNumber());
      const GRect bounds = clip.GetBounds(kGOUserSpace);
      if (clip.IsKind(GOObjectKind::kClipPath)) {
        shown = GOVBounds::Cut(shown, bounds);
      } else {
        GOVBounds::Unite(letters, bounds);
      }
    });
    if (together.size() == 1) return;
    if (!letters.IsEmpty()) shown = GOVBounds::Cut(shown, letters);
    // What is all hidden stays so.
    const GMatrix matrix = FindMatrix(element, shown.IsEmpty() ? whole : shown);
    for (const std::uint32_t number : together) cropped_->emplace(number, matrix);
  });
  page.Accept(find);
}

void GOVTransformObjects::AfterPage() {
  mover_.Reset();
  cropped_.Reset();
}

bool GOVTransformObjects::Prepare(const GOContentObject& object, const GRect& box) {
  const auto known = cropped_->find(object.GetCreationNumber());
  const GMatrix matrix =
      GOVTransformPage::WithoutCrumbs(known != cropped_->end() ? known->second : FindMatrix(object, box));
  if (!GOVTransformPage::IsUsable(matrix) || GMatrix::IsClose(matrix, {})) return false;
  std::unique_ptr<GOVChangeMatrix>& mover = *mover_;
  if (!mover) {
    mover = std::make_unique<GOVChangeMatrix>();
    mover->EnableLogging(false);
  }
  mover->SetMatrix(matrix);
  return true;
}

GOVEdit::Result GOVTransformObjects::ChangeElement(GOElement& element) {
  return Changed(Prepare(element, element.GetBoundingBox(kGOUserSpace)) && (*mover_)->ChangeElement(element));
}

GOVEdit::Result GOVTransformObjects::ChangeClipPath(GOClipPath& path) {
  return Changed(Prepare(path, path.GetBounds(kGOUserSpace)) && (*mover_)->ChangeClipPath(path));
}

GOVEdit::Result GOVTransformObjects::ChangeClipText(GOClipText& text) {
  return Changed(Prepare(text, text.GetBounds(kGOUserSpace)) && (*mover_)->ChangeClipText(text));
}
