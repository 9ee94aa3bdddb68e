#pragma once

#include <cstdint>

#include "PDFObjectLayer/colourspaces/GOColor.h"

class GOVFields;

// Which colours count as those of printer's marks: a setting of all that look for such marks.
struct GOMarkDetectionSettings {
  bool cmyk400 = true;
  bool separationAll = true;
  bool black = false;
  bool extra = false;
  GOColor extraColor = {};

  bool IsMarkColor(const GOColor& color) const;
  bool HasAny() const { return cmyk400 || separationAll || black || extra; }
  // All but `black`, whose tag differs.
  void Fields(GOVFields& f, std::int32_t visitorID);
};
