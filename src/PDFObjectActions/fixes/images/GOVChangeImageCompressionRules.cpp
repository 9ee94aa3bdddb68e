#include "PDFObjectActions/fixes/images/GOVChangeImageCompressionRules.h"

#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

GOVChangeImageCompressionRules::GOVChangeImageCompressionRules(std::int32_t jpegQuality, std::int32_t jpxQuality)
    : GOVClass({.id = 4786, .name = kName, .certify = GOVCertify::kNothing}) {
  settings_.DCTQuality = jpegQuality;
  SetJPXQuality(settings_, jpxQuality);
  Ready();
}

void GOVChangeImageCompressionRules::SetJPXQuality(GAImageCompressionSettings& settings, std::int32_t percent) {
  settings.JPXEncodeLosslessly = percent < 0;
  settings.JPXQuality = percent < 0 || percent > 100 ? 1 : percent / 100.0;
}

std::int32_t GOVChangeImageCompressionRules::JPXQualityPercent(const GAImageCompressionSettings& settings) {
  if (settings.JPXEncodeLosslessly) return kLossless;
  const double share = settings.JPXQuality;
  return share > 0.75 ? 100 : share > 0.5 ? 75 : share == 0.5 ? 50 : share >= 0.25 ? 25 : 0;
}

void GOVChangeImageCompressionRules::Fields(GOVFields& f) {
  if (f.IsReading()) settings_.DCTQuality = 0;
  f("JpegQuality", 1, settings_.DCTQuality);
  const std::int32_t before = f.IsReading() ? 0 : JPXQualityPercent(settings_);
  std::int32_t percent = before;
  f("JpegQuality2000", 2, percent, 2, kLossless);
  if (f.IsReading() || percent != before) SetJPXQuality(settings_, percent);
}

const GOVRegistration<GOVChangeImageCompressionRules> kRegisterChangeImageCompressionRules;
