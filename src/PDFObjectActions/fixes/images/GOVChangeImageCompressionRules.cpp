/*
 * Holds one quality for JPEG and one for JPEG 2000, set by the constructor or read from the stored
 * fields. The JPEG 2000 quality goes through percent on its way in and out.
 */
#include "PDFObjectActions/fixes/images/GOVChangeImageCompressionRules.h"

#include "PDFObjectActions/support/images/GOVJPXRules.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

GOVChangeImageCompressionRules::GOVChangeImageCompressionRules(std::int32_t jpegQuality, std::int32_t jpxQuality)
    : GOVClass({.id = 4786, .name = kName, .certify = GOVCertify::kNothing}) {
  settings_.DCTQuality = jpegQuality;
  SetJPXQuality(settings_, jpxQuality);
  Ready();
}

void GOVChangeImageCompressionRules::Fields(GOVFields& f) {
  if (f.IsReading()) settings_.DCTQuality = 0;
  f("JpegQuality", 1, settings_.DCTQuality);
  const std::int32_t before = f.IsReading() ? 0 : JPXQualityPercent(settings_);
  std::int32_t percent = before;
  f("JpegQuality2000", 2, percent, 2, kLossless);
  // Outside reading, the setting is written back only if the field changed it. An untouched
  // quality is thus spared the way through percent and back.
  if (f.IsReading() || percent != before) SetJPXQuality(settings_, percent);
}

const GOVRegistration<GOVChangeImageCompressionRules> kRegisterChangeImageCompressionRules;
