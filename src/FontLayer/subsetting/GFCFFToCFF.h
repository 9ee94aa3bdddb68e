#pragma once

#include "FontLayer/subsetting/GFCFF.h"
#include "FontLayer/subsetting/GFReport.h"

// Writes a CFF program from its parts. Texts that nothing refers to stay out.
class GFCFFToCFF {
 public:
  explicit GFCFFToCFF(const GFCFF& font) : font_(font) {}
  // False, and an error in the report, when the parts don't fit into one program.
  bool Write(GBuffer& out, GFReport& report) const;

 private:
  const GFCFF& font_;
};
