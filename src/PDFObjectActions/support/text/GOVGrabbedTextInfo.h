#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/core/GValue.h"
#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "PDFObjectLayer/core/GPtrTable.h"
#include "PDFObjectLayer/elements/GOText.h"

// A line of text that was taken from a page as the sample of a page number, such as "Page 3 of 12". It makes new texts
// that look the same, with something else in the place of one of its numbers. It never changes, so its users share it.
class GOVGrabbedTextInfo {
 public:
  using Texts = GPtrTable<GOText>;

  // In reading order. The first matrix takes them to where the new texts go; the second is only kept for the owner.
  GOVGrabbedTextInfo(Texts texts, const GMatrix& placement, const GMatrix& second);

  const Texts& GetTexts() const { return texts_; }
  const GMatrix& GetPlacementMatrix() const { return placement_; }
  const GMatrix& GetSecondMatrix() const { return second_; }
  const GString& GetCombinedText() const { return combined_; }
  std::int32_t GetDigitRunCount() const { return static_cast<std::int32_t>(runTexts_.size()); }

  // Runs of digits count from 1. The text in which one begins, whose font has to show the replacement; else null.
  const GOText* GetTextOfDigitRun(std::int32_t run) const;
  // Whether that font has all its glyphs: mostly it is a subset. True without such a run.
  bool CanShow(std::int32_t run, const GString& replacement) const;
  // The texts behind the run move along as it grows. Without such a run they are plain copies.
  Texts BuildReplacedTexts(std::int32_t run, const GString& replacement) const;

 private:
  Texts texts_;
  GMatrix placement_, second_;
  GString combined_;
  std::vector<std::int32_t> runOfGlyph_;  // through all texts; 0 for what is no digit
  std::vector<const GOText*> runTexts_;
};

template <>
struct GValueType<std::shared_ptr<const GOVGrabbedTextInfo>> : GValueTypeCode<1028> {};
