#pragma once

#include <cstdint>

#include "VisitorFrameworkLayer/kinds/GOVSettings.h"

// Frames the findings of the visitors behind it, up to the next GOVResetReportContext, with a message: theirs stands in
// the place of its "%Context%". Both act when the runner has the visitors make their records, before each pass and
// page.
class GOVSetReportContext final : public GOVClass<GOVSetReportContext, GOVSettings> {
 public:
  static inline const GText kPlainContext{4309880, "%Context%"};

  explicit GOVSetReportContext(std::int32_t message = kPlainContext);

  void MakeConstants() override;

 private:
  void Fields(GOVFields& f) override { f(0, message_); }

  static inline const GText kName{433165, "Set report context"};

  std::int32_t message_;
};

class GOVResetReportContext final : public GOVClass<GOVResetReportContext, GOVSettings> {
 public:
  GOVResetReportContext() : GOVClass({.id = 4327, .name = kName, .barrier = GOVBarrier::kShares}) {}

  void MakeConstants() override;

 private:
  static inline const GText kName{433170, "Reset report context"};
};
