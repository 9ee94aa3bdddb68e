#pragma once

#include "MutatorLayer/itemcore/GpetPDFStandardsItems.h"
#include "PDFObjectToolsLayer/standards/GOStandardCode.h"

constexpr char kGpetPDFXVersionWords[] = "x1a2001 x3_2002 x1a2003 x3_2003 x4 x4p";

// A variant of PDF/X as a parameter.
class GpetPDFXVersion final : public GpetChoice<GpetPDFXVariant> {
 public:
  GpetPDFXVersion(GpetProfileItem* item, std::int32_t tag, std::int32_t oldKey = kNoOldKey)
      : GpetChoice(item, tag, "Standard", kGpetPDFXVersionWords, GpetPDFXVariant::k1a2001, oldKey) {}

  GOPDFXSupport::StandardCode GetStandard() const { return static_cast<GOPDFXSupport::StandardCode>(**this); }
  // "PDF/X-4"; that of the first for an unknown one.
  GText GetWord() const;
};
