#pragma once

#include <memory>

#include "BasicFrameworkCoreLayer/platform/GflFlavorData.h"
#include "BasicFrameworkCoreLayer/platform/GflSupportInfo.h"

// What this product is called, and which version it is.
std::unique_ptr<GflFlavorData> GVLCreateFlavorData();

// The report for the support, with the flattening library in it.
class GVLSupportInfo final : public GflSupportInfo {
 public:
  void GetReport(GString& report, bool headerOnly) override;
};
