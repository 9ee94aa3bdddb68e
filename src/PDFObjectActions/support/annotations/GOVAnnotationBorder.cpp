/*
 * Reads the border of an annotation first and lets the "BS" dictionary, where there is one,
 * replace its width and, for the style "D", its dashes.
 */
#include "PDFObjectActions/support/annotations/GOVAnnotationBorder.h"

#include "PDFObjectLayer/core/GONumberArrays.h"
#include "pdf-core/objects/GAFind.h"

GOVAnnotationBorder::GOVAnnotationBorder(const GOAnnotation& annotation) {
  GOAnnotation::Border old;
  annotation.GetBorder(old);
  width = old.width;
  dash = old.dash;
  const auto entry = GAFind<GADict>(annotation.GetDictionary(), "BS"_name);
  if (!entry) return;
  // "BS" without a width means 1, whatever the other entry says.
  width = GAFind<double>(*entry, "W"_name).value_or(1);
  const auto name = GAFind<GAName>(*entry, "S"_name);
  if (!name) return;
  name->GetString(style);
  constexpr double kUsualDash = 3;
  if (style == GBuffer("D"))
    dash = entry->Get("D"_name).Is(kGAArray) ? GOReadNumbers(entry->Get("D"_name)) : GTable<double>{kUsualDash};
}
