#pragma once

#include "BasicFrameworkCoreLayer/core/GBuffer.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "PDFObjectLayer/core/GOVCollector.h"

class GOColor;
class GOImageInterface;

// On which plates things print: "Cyan", "Magenta", "Yellow", "Black", and the colorants of spot spaces as they are
// written, "All" and "None" too. DeviceGray prints on "Black"; RGB, CIE-based and ICC-based colours count as all four
// process plates, whatever their values. Overprint and transparency play no part.
//
// Each function adds to the list the names that it lacks, or with `appendAll` all of them. With `allComponents` a
// plate counts also when it gets no ink.
using GOPlateNames = GTable<GBuffer>;

// For a coloured tiling pattern those of its cell.
void GetColorSpacePlates(const GOColorSpaceResource& space, GOPlateNames& plates, bool appendAll, bool allComponents);
// `asPattern` counts the background too. Where components are told apart, the last one comes first.
void GetShadingPlates(const GOShadingResource& shading, GOPlateNames& plates, bool appendAll, bool allComponents,
                      bool asPattern);
void GetShadingElementPlates(const GOShading& shading, GOPlateNames& plates, bool allComponents);
void GetColorPlates(const GOColor& color, GOPlateNames& plates, bool allComponents);
// Reads samples only as long as they can add a plate, and remembers what it found.
void GetImagePlates(const GOImageInterface& image, GOPlateNames& plates, bool allComponents);
// Of the painted sides of a path or a text, of an image or of a shading; nothing for other elements.
void GetElementPlates(const GOElement& element, GOPlateNames& plates, bool allComponents);

// Of gray, RGB and CMYK, with or without a profile: what knocks out and prints nothing itself.
bool IsWhiteColor(const GOColor& color);
// Of a space with spot colorants only, which can overprint.
bool GOVIsOfSpotInks(const GOColorSpaceResource& space);

// These append the plates of the object's space that it leaves empty, in the order of the space.
void GetUnusedColorPlates(const GOColor& color, GOPlateNames& plates);
void GetUnusedImagePlates(const GOImageInterface& image, GOPlateNames& plates);
void GetUnusedShadingPlates(const GOShadingResource& shading, GOPlateNames& plates, bool asPattern);

// Adds the plates of all that a page, a form or a pattern paints to a list that it borrows: let that accept it. Soft
// masks print nothing, and are not entered.
class GOVGetColorPlates final : public GOVCollector {
 public:
  explicit GOVGetColorPlates(GOPlateNames& plates);

  void VisitElement(GOElement& element) override;

 private:
  GOPlateNames& plates_;
};
