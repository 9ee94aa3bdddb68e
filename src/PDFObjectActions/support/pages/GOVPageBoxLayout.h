#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GTable.h"

class GOPage;
class GOVFields;
class GText;

// How the boxes of a page must lie to each other for a purpose. The selector, the check and the fix share it.
struct GOVPageBoxLayout {
  // Nothing is asked for any other value of these two.
  enum Purpose : std::int32_t { kScreen = 777, kPress, kPDFX };
  enum CropBoxRule : std::int32_t { kCropIsTrimBox = 7777, kCropIsMediaBox, kCropIsAny };
  enum Version : std::int32_t { kX1a2001, kX3_2002, kX1a2003, kX3_2003, kX4, kX4p };
  enum Problem : std::int32_t {
    kNoProblem,
    kBleedNearMedia,
    kTrimNearBleed,
    kCropIsNotTrim,
    kCropIsNotMedia,
    kNoTrim,
    kNoCrop,
    kHasTrim,
    kHasArt,
    kHasBleed,
    kTrimBeyondBleed,
    kTrimBeyondCrop,
    kTrimBeyondMedia,
    kArtBeyondBleed,
    kArtBeyondCrop,
    kArtBeyondMedia,
    kBleedBeyondCrop,
    kBleedBeyondMedia,
    kCropBeyondMedia,
    kTrimAndArt,
    kNeitherTrimNorArt
  };

  Purpose purpose = kScreen;
  double minMediaOffset = 0, minBleedOffset = 0;  // for the press, like the next
  CropBoxRule cropBoxRule = kCropIsMediaBox;
  Version version = kX1a2001;

  // Fills the list in the order in which they are found, and answers the one that counts most.
  Problem FindLayoutProblems(const GOPage& page, GTable<Problem>& problems) const;
  Problem GetLayoutProblem(const GOPage& page) const;
  // From 2003 on all boxes must lie in each other.
  bool HasExtendedRules() const { return version >= kX1a2003 && version <= kX4p; }

  // "press layout", for findings.
  const GText& GetWords() const;

  void Fields(GOVFields& f, std::int32_t versionTag);
  // Readers of version 2 know no PDF/X-4.
  std::int32_t GetSettingsVersion() const { return version < kX4 ? 2 : 3; }
};
