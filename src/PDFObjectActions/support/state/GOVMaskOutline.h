#pragma once

#include <optional>

#include "PDFObjectActions/support/state/GOVMaskedArea.h"

class GOImageResource;
class GprSoftMaskReader;

// What a soft mask shows that holds pictures or gradients: all that it lets through more than half as much as where it
// lets through most.
struct GOVMaskOutline {
  std::optional<GOVMaskedArea> area;  // none where it is too intricate for a clip, such as hatching
  double most = 0;                    // that it lets through, from 0 to 1
  bool isFaded = false;               // much of what it shows lies outside the area, not only soft rims
  GRect shown = {};                   // around all that it shows, however faintly
  GOClipRef dense = {};               // where hardly anything shows through what it lets through; null for nowhere
};

// The opacity from which on hardly anything shows through.
constexpr double kGOVDense = 0.85;
// What is fainter shows less of itself than of what lies beneath.
constexpr double kGOVFaint = 0.5;

// Empty for masks that can't be read.
std::optional<GOVMaskOutline> GOVTraceMask(GOSoftMaskDict& mask, GprSoftMaskReader& reader);

// What a soft mask lets through in a box in its coordinates, as a gray picture of that with a pixel for each point of
// the longer side, within limits. Null for a box without area.
GSharedObject<GOImageResource> GOVPaintMask(GOSoftMaskDict& mask, GprSoftMaskReader& reader, const GRect& box,
                                            double length);

// Whether much of what the soft mask of a picture shows is fainter than such a part of the rest, not only soft rims.
bool GOVFadesOut(const GOImageResource& mask, double faint = kGOVFaint);
