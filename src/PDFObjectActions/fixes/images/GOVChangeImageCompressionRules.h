/*
 * Puts its compression settings into the shared GADocFactory when a page begins, and default ones
 * before and after it. Code that compresses images through that factory during the page can thus
 * follow them without knowing this visitor.
 */
#pragma once

#include "VisitorFrameworkLayer/kinds/GOVSettings.h"
#include "pdf-core/filters/GADocFactory.h"

// Says with which quality the visitors behind it compress images again.
class GOVChangeImageCompressionRules final : public GOVClass<GOVChangeImageCompressionRules, GOVSettings> {
 public:
  static constexpr std::int32_t kLossless = -1;

  // In percent.
  explicit GOVChangeImageCompressionRules(std::int32_t jpegQuality = 100, std::int32_t jpxQuality = kLossless);

  void BeforePage() override { GADocFactory::GetInstance()->SetImageCompressionSettings({}); }
  void BeginPage(GOPage&) override { GADocFactory::GetInstance()->SetImageCompressionSettings(settings_); }
  // Without this the settings would stay in the shared factory once the page is done.
  void AfterPage() override { BeforePage(); }

 private:
  void Fields(GOVFields& f) override;

  static inline const GText kName{473960, "Override default image recompression"};

  GAImageCompressionSettings settings_;
};
