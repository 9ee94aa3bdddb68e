#pragma once

#include <array>
#include <cstdint>

#include "MutatorLayer/itemcore/GpetConditions.h"
#include "MutatorLayer/itemcore/GpetProfileItem.h"
#include "PDFObjectLayer/page/GOPage.h"

// Lines that several items have in their descriptions.
inline const GText kGpetColorsLine{200127, "Colors"};
inline const GText kGpetContainsLine{200311, "contains"};
inline const GText kGpetDoesNotContainLine{200312, "does not contain"};

// The names of stored codes; an empty message for one that has none.
GLngMessage GpetScopeMessageText(std::int32_t scope);
GLngMessage GpetIntentMessageText(std::int32_t intent);
GLngMessage GpetComparisonMessageText(GpetComparison comparison);
GLngMessage GpetKindMessageText(GOPage::PageBoxType box);
GLngMessage GpetSpotSuffixMessageText(std::int32_t suffix);
// From PDF 1.2 on, or the viewers that go with them; the first for an unknown code.
GLngMessage GpetPDFVersionMessageText(std::int32_t version, bool ofPDF);
// Where the content lies on a page of another size.
GLngMessage GpetBoxMessageText(std::int32_t method);

// A CMYK colour in percent; `cyan` is the line in front of the first ink.
void GpetAppendInks(GTable<GLngMessage>& lines, const GText& cyan, const std::array<double, 4>& inks);

// With `isNot` 0 the intent is reported, and the fix sets `otherIntent`; with 1 all others are, and the fix sets it.
void GpetDescribeIntentChoice(const GText& heading, std::int32_t isNot, std::int32_t intent, bool fix,
                              std::int32_t otherIntent, GpetItemDescription& lines);
void GpetDescribeScopeChoice(const GText& heading, std::int32_t scope, bool fix, const GText& fixLine,
                             GpetItemDescription& lines);
void GpetDescribeFlagPair(const GText& heading, bool ignoreComposite, bool ignoreOpenType, GpetItemDescription& lines);
void GpetDescribeOnOff(const GText& heading, std::int32_t notAllowed, GpetItemDescription& lines);
void GpetDescribeTextChoice(const GText& heading, GpetTextRule rule, const GString& text, bool fix,
                            const GText& fixLine, const GString& fixText, GpetItemDescription& lines);
