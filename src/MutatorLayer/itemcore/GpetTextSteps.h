#pragma once

#include <optional>

#include "MutatorLayer/itemcore/GpetList.h"
#include "PDFObjectActions/fixes/fonts/GOVChangeSubstituteFont.h"
#include "PDFObjectLayer/page/GOPage.h"

// What items of texts and fonts share with the settings of old profiles, as functions of plain values.

// Black text of that size at most, or of any.
void GpetCheckBlackText(GpetList& list, std::optional<double> largest);
void GpetOverprintBlackText(GpetList& list, std::optional<double> largest);
void GpetCheckWhiteText(GpetList& list);
void GpetKnockOutWhiteText(GpetList& list);

struct GpetUnembeddedFonts {
  bool ignoreStandard, ignoreEmulated;
  std::optional<GOPage::PageBoxType> onlyInBox;
  void Select(GpetList& list) const;
};
void GpetEmbedFonts(GpetList& list, const GpetUnembeddedFonts& fonts, bool asSubsets);
// Of the embedded fonts: makes all subsets, or complete but for composite ones.
void GpetChangeSubsets(GpetList& list, bool toSubsets);
void GpetSubstituteFonts(GpetList& list, const GOVChangeSubstituteFont::RemapTable& table);
