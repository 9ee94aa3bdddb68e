#pragma once

#include <cstdint>
#include <optional>

#include "VisitorFrameworkLayer/kinds/GOVSettings.h"

// Opens a level of colour-management settings when a page reaches it: what is set behind it holds up to the next
// GOVPopCMMLevel, at most to the end of the page.
class GOVPushCMMLevel final : public GOVClass<GOVPushCMMLevel, GOVSettings> {
 public:
  GOVPushCMMLevel();

  void BeginPage(GOPage& page) override;
  void AfterPage() override;

 private:
  static inline const GText kName{410602, "Save current color management settings"};

  GOVWork<std::optional<std::int32_t>> depthBefore_;
};

// Closes one level, but none that was open when the page began.
class GOVPopCMMLevel final : public GOVClass<GOVPopCMMLevel, GOVSettings> {
 public:
  GOVPopCMMLevel();

  void BeforePage() override;
  void BeginPage(GOPage& page) override;

 private:
  static inline const GText kName{410603, "Restore previous color management settings"};

  GOVWork<std::int32_t> floor_;
};
