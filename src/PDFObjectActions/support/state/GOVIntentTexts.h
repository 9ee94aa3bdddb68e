#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/text/GText.h"
#include "PDFObjectLayer/content/GOBorrowedColor.h"
#include "PDFObjectLayer/images/GOInlineImage.h"
#include "PDFObjectLayer/state/GOGraphicsNames.h"

// The four standard rendering intents in the order in which settings and old reports number them, each from a first
// code of its own.
namespace GOVIntents {
constexpr std::int32_t kCount = 4;
constexpr std::int32_t kNotStandard = -1;

inline const GText kWords[kCount] = {{4300503, "absolute colorimetric"},
                                     {4300504, "relative colorimetric"},
                                     {4300505, "perceptual"},
                                     {4300506, "saturation"}};
inline const GText kOldWords[kCount] = {{300503, "absolute colorimetric"},
                                        {300504, "relative colorimetric"},
                                        {300505, "perceptual"},
                                        {300506, "saturation"}};

constexpr bool IsCode(std::int32_t code, std::int32_t first) { return code >= first && code < first + kCount; }

inline const GInternedName& NameAt(std::int32_t index) {
  constexpr GORenderingIntent kOrder[kCount] = {kGOAbsoluteColorimetric, kGORelativeColorimetric, kGOPerceptual,
                                                kGOSaturation};
  return GONameOfRenderingIntent(kOrder[index]);
}

inline std::int32_t IndexOf(const GBuffer& name) {
  for (std::int32_t index = 0; index < kCount; ++index) {
    if (NameAt(index).GetText() == name) return index;
  }
  return kNotStandard;
}

// The one that an element is painted with: an entry of its own holds over the graphics state, in inline images too.
inline GInternedName IntentOf(const GOElement& element) {
  if (element.IsKind(GOObjectKind::kInlineImage)) {
    const GAObject own = static_cast<const GOInlineImage&>(element).GetDictionary().Get("Intent"_name);
    if (own.Is(kGAName)) return GAName::FromObject(own).GetName();
  }
  return element.GetRenderingIntent();
}

// Not so for forms, which leave it to what they draw.
inline bool CanHaveIntent(const GOElement& element) {
  return !element.IsKind(GOObjectKind::kForm) && !GOIsDrawnWithoutColors();
}
}  // namespace GOVIntents
