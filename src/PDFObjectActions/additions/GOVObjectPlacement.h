#pragma once

#include <cstdint>
#include <span>

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "PDFObjectLayer/page/GOPage.h"

// Where new objects go on a page, as its reader sees it: the page's rotation and its user unit each count or do not.
// The numbers are those of GPositionSupport::Position.
struct GOVObjectPlacement {
  std::int32_t box = GOPage::kCropBox, boxAnchor = 0;
  std::int32_t objectsAnchor = 0;
  GPoint offset;
  bool usePageRotation = true, usePageScaling = true;

  // From the page's user space to the page as seen.
  GMatrix GetViewMatrix(const GOPage& page) const;
  // Of the page box.
  GPoint GetAnchor(const GOPage& page) const;
  // For elements that were made for the page as seen. The matrix comes first; then the box around what shows of them
  // goes to its place. Texts that differ from page to page still stand on one line when all are given the same model:
  // across their direction the box is that of the model, which is moved too.
  void Place(const GOPage& page, std::span<GOObject* const> objects, const GMatrix& matrix = {},
             std::span<GOObject* const> model = {}) const;
  // The box of what shows of them, in the page's user space.
  static GRect Measure(std::span<GOObject* const> objects);
  // Moves them as they are, by a matrix of the page's user space.
  static void Transform(std::span<GOObject* const> objects, const GMatrix& matrix);
};
