#pragma once

#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

// Selects paths and clip paths that have more nodes than a limit.
class GOVSelectByPathLength final : public GOVClass<GOVSelectByPathLength, GOVDefaultSelect> {
 public:
  explicit GOVSelectByPathLength(std::int32_t nodes = 1000, std::int32_t selectType = 0);
  bool SelectPathBase(GOPathBase& path) override;

 private:
  void Fields(GOVFields& f) override {
    f("SelectType", 1, selectType_);
    f("NumOfNodes", 2, nodes_);
  }

  std::int32_t nodes_;
  std::int32_t selectType_;  // only kept with the settings
};
