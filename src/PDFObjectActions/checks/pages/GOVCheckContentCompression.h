#pragma once

#include "VisitorFrameworkLayer/frame/GOVFindSelected.h"

// Reports the pages with a content stream that is not compressed with Flate.
class GOVCheckContentCompression final : public GOVClass<GOVCheckContentCompression, GOVFindSelected<GOVAt::kPage>> {
 public:
  GOVCheckContentCompression();

 private:
  void InterpretEntry(GOVOldEntry& entry) override { entry.Put(kReadout.ToString()); }

  static inline const GText kName{472500, "Check contents compression"};
  static inline const GText kFinding{4308173, "Contents stream is not compressed"};
  static inline const GText kReadout{308173, "Contents stream is not compressed"};
};
