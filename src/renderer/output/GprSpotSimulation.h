#pragma once

#include <memory>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "renderer/inks/GprInk.h"
#include "renderer/pixels/GprPixelRow.h"

// Shows spot inks in the process colours of a space, printed over what is there: each component multiplies as light, so
// that CMYK stays as it is separated.
class GprSpotSimulation {
 public:
  GprSpotSimulation(const GOColorSpaceRef& space, const GTable<GprInk>& inks);
  ~GprSpotSimulation();

  // From pixels with all channels to the components of the space. Those without a spot ink keep their
  // values, as do marks in the registration colour.
  void SimulateSpotInks(const GTable<double>& source, GTable<double>& result);

 private:
  std::int32_t processCount_, channelCount_;
  std::unique_ptr<GprRowConverter> mixer_;
  std::vector<double> inked_;
  std::vector<std::int32_t> places_;
};
