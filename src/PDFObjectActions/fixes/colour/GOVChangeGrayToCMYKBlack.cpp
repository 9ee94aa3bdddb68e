/*
 * Expands into a remap with a single rule, from DeviceGray to DeviceCMYK, that covers fills and
 * strokes.
 */
#include "PDFObjectActions/fixes/colour/GOVChangeGrayToCMYKBlack.h"

#include "PDFObjectActions/fixes/colour/GOVChangeColorManagement.h"
#include "PDFObjectActions/fixes/colour/GOVColorRemapData.h"
#include "VisitorFrameworkLayer/base/GOVisitorBase.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

GOVChangeGrayToCMYKBlack::GOVChangeGrayToCMYKBlack()
    : GOVClass({.id = 4519,
                .name = kName,
                .certify = GOVCertify::kColor,
                .kinds = kRemapKinds - GOVKinds::kSoftMaskContent}) {}

void GOVChangeGrayToCMYKBlack::ExpandInto(GOVisitorList& list) const {
  // Settings made here keep modes configured elsewhere out of the remap. Main and image colours
  // have separate modes, so both must be set; otherwise one of them would keep its default.
  GOVChangeColorManagement settings;
  settings.SetCMMMode(GOVChangeColorManagement::kUnmanaged, GOVChangeColorManagement::kMain);
  settings.SetCMMMode(GOVChangeColorManagement::kUnmanaged, GOVChangeColorManagement::kImages);
  ExpandRemap(list, settings, {MakeRule(GOVColorRemapData::kDeviceGray, GOVColorRemapData::kDeviceCMYK)},
              kGOVFillsAndStrokes);
}

const GOVRegistration<GOVChangeGrayToCMYKBlack> kRegisterChangeGrayToCMYKBlack;
