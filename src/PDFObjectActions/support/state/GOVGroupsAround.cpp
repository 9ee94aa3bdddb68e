#include "PDFObjectActions/support/state/GOVGroupsAround.h"

#include <algorithm>
#include <array>

#include "PDFObjectActions/support/state/GOVTransparencyFacts.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/core/GOVCollector.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "PDFObjectLayer/state/GOGraphicsNames.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "VisitorFrameworkLayer/kinds/GOVSelectOperator.h"

namespace {

// Whether anything that was in a group before the fix looks as it does by what lies beneath the group.
class MeetsBackground final : public GOVCollector {
 public:
  explicit MeetsBackground(GOForm& group) : GOVCollector(GOVKinds::kFormContent), group_(group) { group.Accept(*this); }
  explicit operator bool() const { return meets_; }
  void VisitElement(GOElement& element) override {
    if (&element == &group_ || (element.GetFlags() & kGOVLastAdded)) return;
    meets_ |= element.GetFillOverprint() || element.GetStrokeOverprint() || GOVBlendsWithBackground(element);
  }

 private:
  const GOForm& group_;
  bool meets_ = false;
};

// Whether an ink in it vanishes wherever the background has none of that, as white stays white in these modes.
bool LosesInk(const GOForm& group) {
  using namespace GOBlendModeName;
  return std::ranges::any_of(std::array{kScreen, kOverlay, kLighten, kColorDodge, kColorBurn, kSoftLight},
                             [&](const GInternedName& name) { return name == group.GetBlendMode(); });
}

}  // namespace

bool GOVGroupsAround::LetBackgroundPrint(const GOElement& element, bool isSeenThrough) {
  GOPage* const page = GOContextStack::GetCurrentPage();
  GOColorSpaceRef around = page ? page->GetGroupColorSpace() : nullptr;
  if (!around) around = GOSharedDeviceCMYKSpace();
  for (GOForm* const group : GOContextStack::GetForms()) {
    if (group == &element || !group->HasTransparencyGroup()) continue;
    const bool isIsolated = group->IsIsolated(), blends = GOVBlendsWithBackground(*group);
    const GOColorSpaceRef space = isIsolated ? group->GetGroupColorSpace() : nullptr;
    if (blends && !GOVLetsBeneathPrint(*group)) {
      // Inks that it lacks count as white, which lightens, as in a glow.
      if ((isSeenThrough || LosesInk(*group)) && paintedBefore_.IsBeneath(*group, element)) return false;
    } else if (isIsolated != blends) {
      const std::uint32_t number = group->GetFormResource().GetCreationNumber();
      const bool isMixed = mixed_.contains(number) || (space && !space->IsEqual(*around)) || MeetsBackground(*group);
      if (isMixed) {
        mixed_.insert(number);
        if (isSeenThrough && paintedBefore_.IsBeneath(*group, element)) return false;
      } else {
        if (blends) group->SetGroupColorSpace({});  // it would count from then on
        group->SetIsolated(blends);
      }
    }
    if (space) around = space;
  }
  return true;
}
