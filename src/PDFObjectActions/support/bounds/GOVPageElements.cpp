/*
 * Walks the content of a page and of its forms, and hands each element to a callback with its box
 * and matrix in the page's user space. GOVShownBoxes then narrows such a box to what shows. It
 * reads the context stack, so it has to be asked from within the callback, while the element's
 * content is still the current one.
 */
#include "PDFObjectActions/support/bounds/GOVPageElements.h"

#include "PDFObjectActions/support/bounds/GOVFormLimits.h"
#include "PDFObjectActions/support/collectors/GOVWatchfulCollector.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectLayer/layers/GOOCProperties.h"
#include "PDFObjectLayer/state/GOClippingObject.h"
#include "PDFObjectToolsLayer/content/GOOCGroupList.h"
#include "VisitorFrameworkLayer/base/GOVKinds.h"

namespace {

class PageElementWalk final : public GOVWatchfulCollector {
 public:
  PageElementWalk(const std::function<void(const GOVPageElement&)>& use, bool withAnnotations)
      : GOVWatchfulCollector(GOVKinds::kPageContent | GOVKinds::kFormContent |
                             (withAnnotations ? GOVKinds::kAppearanceContent : GOVKinds::kNone)),
        use_(use) {}

  void VisitElement(GOElement& element) override {
    use_({element, GOVBounds::ToPage(element.GetBoundingBox(kGOContentSpace)), GOContextStack::GetUserMatrix()});
  }

 private:
  const std::function<void(const GOVPageElement&)>& use_;
};

}  // namespace

bool GOVForEachPageElement(GOPage& page, const std::function<void(const GOVPageElement&)>& use, bool withAnnotations) {
  PageElementWalk walk(use, withAnnotations);
  page.Accept(walk);
  return !walk.HasFailed();
}

GRect GOVShownBoxes::Get(const GOVPageElement& found) {
  // The room depends on the content and its matrix alone, so it is measured again just when one of
  // them differs from the last call. Elements that follow each other in one content share it.
  if (content_ != found.element.GetParent() || matrix_ != found.matrix) {
    room_ = GOVBounds::CutToPage(GOVFormLimits::GetRoom());
    content_ = found.element.GetParent();
    matrix_ = found.matrix;
  }
  const GOClippingObject* const clip = found.element.GetClipping().Get();
  const GRect box = clip ? GOVBounds::Cut(found.box, GOVBounds::ToPage(clip->GetBounds(kGOContentSpace))) : found.box;
  return GOVBounds::Cut(box, room_);
}

bool GOVShownBoxes::IsInHiddenLayer(const GOElement& element) {
  GOOCProperties* const layers = GOContextStack::GetCurrentDocument()->GetOCProperties();
  if (!layers) return false;
  // Read at the first question and kept, so later changes to the layers are not seen by the same
  // object.
  if (!layers_) layers->GetPrintedStates(layers_.emplace());
  GOOCGroupList conditions;
  GOCollectEffectiveOC(element, conditions);
  return !conditions.AreVisible(*layers_);
}

GRect GOVGetClippedBox(const GOElement& element) {
  const GRect box = element.GetBoundingBox(kGODisplaySpace);
  return element.GetClipping() ? GOVBounds::Cut(box, element.GetClipping()->GetBounds(kGODisplaySpace)) : box;
}
