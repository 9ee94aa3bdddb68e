#pragma once

#include "colour/GCConverterFactory.h"

// The converter by colour families: the device formulas of PDF, and CIE XYZ between calibrated and Lab spaces, which
// meet the device families in sRGB. Null for a target that no colour can be turned into.
GCConverterRef GCCreateBuiltInConverter(const GCConversionRequest& request);

// The space by itself where it defines colours without a profile (calibrated, Lab and XYZ), else null.
std::unique_ptr<const GCCalibrated> GCCalibratedSpace(const GCColorSpace& space);

// Applies transfer functions to pixels of a device family, or to their black ink alone; other families stay as they
// are.
void GCApplyTransferFunctions(const GCFunctionTable& functions, std::int32_t family, GTable<double>& pixels,
                              bool blackAlone);
bool GCHasTransferFunctions(const GCFunctionTable& functions);
