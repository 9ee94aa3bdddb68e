/*
 * Declares UTF-8 as an encoding that is used through one shared instance and converts by way of
 * 16-bit units, both for text and for glyph names.
 */
#pragma once

#include "BasicFrameworkCoreLayer/text/GEncoding.h"

class GUTF8Encoding final : public GEncoding {
 public:
  static const GUTF8Encoding* GetInstance();

  std::int32_t ConvertFrom(const GBuffer& source, const GEncoding& sourceEncoding, GBuffer& out) const override;
  std::int32_t ToUnicode(const GBuffer& source, GBuffer& out) const override;
  bool GetGlyphName(const GCharCode& code, GBuffer& name) const override;
  void GetCodeForGlyphName(const GBuffer& name, GCharCode& code) const override;
  const GBuffer& GetName() const override;
};
