/*
 * Compares the bits per component of an image with one set number; only an exact match counts, so
 * 8 selects neither 1 nor 16.
 */
#include "PDFObjectActions/selectors/images/GOVSelectBitsPerChannel.h"

#include "PDFObjectLayer/images/GOImageInterface.h"

GOVSelectBitsPerChannel::GOVSelectBitsPerChannel(std::int32_t bits)
    : GOVClass({.certify = GOVCertify::kColor, .barrier = GOVBarrier::kShares}), bits_(bits) {
  Ready();
}

bool GOVSelectBitsPerChannel::SelectImageInterface(GOImageInterface& image) {
  return image.GetBitsPerComponent() == bits_;
}

const GOVRegistration<GOVSelectBitsPerChannel> kRegisterSelectBitsPerChannel([](auto add) { add(8); });
