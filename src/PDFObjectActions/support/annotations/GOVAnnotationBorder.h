#pragma once

#include "PDFObjectLayer/annotations/GOAnnotation.h"

// The line around an annotation, or the one that it is: by "BS", or else by "Border".
struct GOVAnnotationBorder {
  explicit GOVAnnotationBorder(const GOAnnotation& annotation);

  double width;
  GTable<double> dash;
  GBuffer style;  // empty for a plain one
};
