/*
 * Pushes and pops levels on the one stack of colour-management settings, within the bounds of a
 * page. The push visitor notes the depth before its first push and returns to it after the page;
 * the pop visitor notes the depth before the page and does not go below it.
 */
#include "PDFObjectActions/support/lists/GOVCMMLevel.h"

#include <utility>

#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "colour/GCColorManipulation.h"

GOVPushCMMLevel::GOVPushCMMLevel() : GOVClass({.id = 4804, .name = kName, .kinds = GOVKinds::kPage}) {
  SetFailureMode(GrWarningLevel::kIgnore);
}

void GOVPushCMMLevel::BeginPage(GOPage&) {
  GCColorManipulation& colors = *GCColorManipulation::Instance();
  // Noted only once until AfterPage: from depth 2, two pushes lead to 4, and the end of the page
  // still returns to 2.
  if (!*depthBefore_) *depthBefore_ = colors.GetDepth();
  colors.PushSettings();
}

void GOVPushCMMLevel::AfterPage() {
  const std::optional<std::int32_t> depth = std::exchange(*depthBefore_, std::nullopt);
  GCColorManipulation& colors = *GCColorManipulation::Instance();
  while (depth && colors.GetDepth() > *depth) colors.PopSettings();
}

GOVPopCMMLevel::GOVPopCMMLevel() : GOVClass({.id = 4805, .name = kName, .kinds = GOVKinds::kPage}) {
  SetFailureMode(GrWarningLevel::kIgnore);
}

void GOVPopCMMLevel::BeforePage() { *floor_ = GCColorManipulation::Instance()->GetDepth(); }

void GOVPopCMMLevel::BeginPage(GOPage&) {
  GCColorManipulation& colors = *GCColorManipulation::Instance();
  if (colors.GetDepth() > *floor_) colors.PopSettings();
}

const GOVRegistration<GOVPushCMMLevel> kRegisterPushCMMLevel;
const GOVRegistration<GOVPopCMMLevel> kRegisterPopCMMLevel;
