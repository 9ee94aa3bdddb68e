/*
 * Passes the picked state and both colours through a field visitor, one routine serving reading
 * and writing. The two flags are no fields of their own: on reading they are set from which data
 * tags are present.
 */
#include "PDFObjectActions/support/colour/GOVPickedColors.h"

#include "PDFObjectActions/support/GOVSettingsCarrier.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "VisitorFrameworkLayer/base/GOVisitorBase.h"
#include "VisitorFrameworkLayer/frame/GOVFields.h"

void GOVPickedColors::Fields(GOVFields& f, std::int32_t visitorID) {
  f("State", 1, state);
  f("FillColor", fill);
  f("StrokeColor", stroke);
  if (f.IsReading()) reserved = {1, 1};
  f(2, reserved[0]);
  f(3, reserved[1]);

  const GOVSettingsCarrier carrier(f, visitorID);
  const auto asStored = [](const GOColor& color, bool has) {
    return !has ? GOColor() : color.HasColorSpace() ? color : GOColor::Gray(0);
  };
  if (!carrier.IsReading() && !carrier.IsWriting()) return;
  // Copies are visited, so writing leaves the members alone; a flagged colour without a space goes
  // out as gray 0.
  GOColor storedFill = asStored(fill, hasFill), storedStroke = asStored(stroke, hasStroke);
  carrier.FillColor(0, storedFill);
  carrier.StrokeColor(1, storedStroke);
  if (!carrier.IsReading()) return;
  hasFill = f.Has(GOVisitorBase::kDataTag);
  hasStroke = f.Has(GOVisitorBase::kDataTag + 1);
  fill = asStored(storedFill, hasFill);
  stroke = asStored(storedStroke, hasStroke);
}
