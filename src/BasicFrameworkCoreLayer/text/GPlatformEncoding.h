#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/text/GEncoding.h"

// Encoding that the system provides. The system's own is UTF-8, whatever the locale says.
class GPlatformEncoding : public GCustomEncoding {
 public:
  static const GPlatformEncoding* GetSystemEncoding();
  static const GPlatformEncoding* GetMacJapaneseEncoding();

  bool GetGlyphName(const GCharCode& code, GBuffer& name) const override;
  void GetCodeForGlyphName(const GBuffer& name, GCharCode& code) const override;
  const GBuffer& GetName() const override { return name_; }
  // Composes Unicode units in place.
  void Normalize(GBuffer& units) const;

 protected:
  explicit GPlatformEncoding(const char* name) : name_(GBuffer::FromLiteral(name)) {}

 private:
  GBuffer name_;
};
