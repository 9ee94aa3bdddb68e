/*
 * Passes each setting under a text key and a numbered tag.
 */
#include "PDFObjectActions/support/state/GOVTransparencyScope.h"

#include "VisitorFrameworkLayer/frame/GOVFields.h"

void GOVTransparencyScope::Fields(GOVFields& f, bool needsAll) {
  const auto condition = [&](const char* key, std::int32_t tag, bool& on) {
    f(key, on);
    // While `all` holds, the conditions are written as 0.
    std::int32_t stored = f.IsWriting() && on && !all;
    f(tag, stored);
    if (f.IsReading()) on = stored != 0;
  };
  condition("CheckFill", 1, fill);
  condition("CheckStroke", 2, stroke);
  condition("CheckSpotColor", 3, spot);
  f("RadioAll", all);
  // This has to follow the three conditions, from which the fallback for `all` is worked out.
  std::int32_t stored = f.IsReading() ? !HasCondition() : all;
  if (f.Since(2, needsAll)) f(4, stored);
  all = stored != 0;
}
