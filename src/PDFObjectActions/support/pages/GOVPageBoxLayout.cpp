/*
 * Checks the boxes of a page against the layout rules for screen viewing, press or PDF/X and lists
 * what breaks them. FindLayoutProblems empties the list, lets the finder for the purpose fill it,
 * and picks the problem that counts most by its place in the list. The order in which the finders
 * append is therefore part of the result and can't be changed freely.
 */
#include "PDFObjectActions/support/pages/GOVPageBoxLayout.h"

#include "BasicFrameworkCoreLayer/text/GText.h"
#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectActions/support/pages/GOVShownBox.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "VisitorFrameworkLayer/frame/GOVFields.h"

namespace {
namespace BoxLayout {

using L = GOVPageBoxLayout;
using Problems = GTable<L::Problem>;

const GText kScreenWords{4309443, "screen viewing"};
const GText kPressWords{4309444, "press layout"};
// Indexed by Version, so the order must follow that enumeration.
const GText kVersionWords[] = {{4309920, "PDF/X-1a:2001 layout"}, {4309922, "PDF/X-3:2002 layout"},
                               {4309921, "PDF/X-1a:2003 layout"}, {4309923, "PDF/X-3:2003 layout"},
                               {4310410, "PDF/X-4 layout"},       {4310411, "PDF/X-4p layout"}};

void FindForScreen(const GOPage& page, Problems& problems) {
  if (page.HasBox(GOPage::kCropBox) &&
      !GOVBoxTests::IsSameBox(page.GetBox(GOPage::kCropBox), page.GetBox(GOPage::kMediaBox)))
    problems.Append(L::kCropIsNotMedia);
  // One of these boxes is enough to report: a page with both a trim and a bleed box gets kHasTrim
  // alone. It comes after the crop box, and so outranks it.
  if (page.HasBox(GOPage::kTrimBox)) {
    problems.Append(L::kHasTrim);
  } else if (page.HasBox(GOPage::kArtBox)) {
    problems.Append(L::kHasArt);
  } else if (page.HasBox(GOPage::kBleedBox)) {
    problems.Append(L::kHasBleed);
  }
}

void FindForPress(const L& layout, const GOPage& page, Problems& problems) {
  const auto shown = [&](GOPage::PageBoxType type) { return page.GetBox(type, true, GOPage::kDisplaySpace); };
  const GRect media = shown(GOPage::kMediaBox), bleed = shown(GOPage::kBleedBox), trim = shown(GOPage::kTrimBox);
  // Growing by a negative offset shrinks the box. With a media box from 0 to 600 and an offset of
  // 10, the bleed box must lie between 10 and 590.
  if (!GOVBoxTests::IsAround(GOVBoxTests::Grow(media, -layout.minMediaOffset), bleed))
    problems.Append(L::kBleedNearMedia);
  if (!GOVHasShownBox(page, GOPage::kTrimBox)) {
    problems.Append(L::kNoTrim);
  } else if (!GOVBoxTests::IsAround(GOVBoxTests::Grow(bleed, -layout.minBleedOffset), trim)) {
    problems.Append(L::kTrimNearBleed);
  }
  // A page without a crop box breaks only the rule that it must equal the trim box; by default the
  // crop box is the media box. Under kCropIsAny neither branch below asks anything.
  if (!page.HasBox(GOPage::kCropBox)) {
    if (layout.cropBoxRule == L::kCropIsTrimBox) problems.Append(L::kNoCrop);
  } else if (layout.cropBoxRule == L::kCropIsTrimBox) {
    if (!GOVBoxTests::IsSameBox(shown(GOPage::kCropBox), trim)) problems.Append(L::kCropIsNotTrim);
  } else if (layout.cropBoxRule == L::kCropIsMediaBox) {
    if (!GOVBoxTests::IsSameBox(shown(GOPage::kCropBox), media)) problems.Append(L::kCropIsNotMedia);
  }
  if (page.HasBox(GOPage::kArtBox)) problems.Append(L::kHasArt);
}

// The finished page is the trim box or, without one, the art box. Having both, or no usable one,
// ends the search at once, as the further comparisons need a single finished box.
void FindForPDFX(bool extended, const GOPage& page, Problems& problems) {
  const bool isTrim = page.HasBox(GOPage::kTrimBox);
  const GOPage::PageBoxType finished = isTrim ? GOPage::kTrimBox : GOPage::kArtBox;
  if (isTrim && page.HasBox(GOPage::kArtBox)) return void(problems.Append(L::kTrimAndArt));
  if (!GOVHasShownBox(page, finished)) return void(problems.Append(L::kNeitherTrimNorArt));
  // Answers true when it has noted a problem. The conditions below use that to stop a chain of
  // boxes at its first break.
  const auto finds = [&](GOPage::PageBoxType inner, GOPage::PageBoxType outer, L::Problem problem) {
    if (GOVBoxTests::IsAround(page.GetBox(outer), page.GetBox(inner))) return false;
    problems.Append(problem);
    return true;
  };
  const bool hasBleed = page.HasBox(GOPage::kBleedBox);
  if (hasBleed && !finds(finished, GOPage::kBleedBox, isTrim ? L::kTrimBeyondBleed : L::kArtBeyondBleed) && extended)
    finds(GOPage::kBleedBox, GOPage::kMediaBox, L::kBleedBeyondMedia);
  // Goes outward from the finished box: it must lie in the crop box, then, by the extended rules,
  // the bleed box in the crop box and the crop box in the media box. After a break the wider boxes
  // of this chain are not compared.
  if (page.HasBox(GOPage::kCropBox) &&
      !finds(finished, GOPage::kCropBox, isTrim ? L::kTrimBeyondCrop : L::kArtBeyondCrop) && extended &&
      !(hasBleed && finds(GOPage::kBleedBox, GOPage::kCropBox, L::kBleedBeyondCrop)))
    finds(GOPage::kCropBox, GOPage::kMediaBox, L::kCropBeyondMedia);
  // Asked even after a break above, and last, so that it counts most: a trim box beyond both bleed
  // and media box lists kTrimBeyondBleed first but answers kTrimBeyondMedia.
  if (extended) finds(finished, GOPage::kMediaBox, isTrim ? L::kTrimBeyondMedia : L::kArtBeyondMedia);
}

}  // namespace BoxLayout
}  // namespace

GOVPageBoxLayout::Problem GOVPageBoxLayout::FindLayoutProblems(const GOPage& page, GTable<Problem>& problems) const {
  problems = {};
  if (purpose == kScreen) BoxLayout::FindForScreen(page, problems);
  if (purpose == kPress) BoxLayout::FindForPress(*this, page, problems);
  if (purpose == kPDFX) BoxLayout::FindForPDFX(HasExtendedRules(), page, problems);
  if (problems.GetCount() == 0) return kNoProblem;
  // For the press the first problem found counts most, for the other purposes the last. A press
  // page with its bleed too near the media box and no trim box answers kBleedNearMedia.
  return problems[purpose == kPress ? 0 : problems.GetCount() - 1];
}

GOVPageBoxLayout::Problem GOVPageBoxLayout::GetLayoutProblem(const GOPage& page) const {
  GTable<Problem> problems;
  return FindLayoutProblems(page, problems);
}

const GText& GOVPageBoxLayout::GetWords() const {
  // A purpose that is none of the three gets the words for the screen, though it finds no
  // problems.
  if (purpose != kPDFX) return purpose == kPress ? BoxLayout::kPressWords : BoxLayout::kScreenWords;
  // Unknown versions get the rules of the first.
  return BoxLayout::kVersionWords[version >= kX1a2001 && version <= kX4p ? version : kX1a2001];
}

// The tag of the version comes from the caller, while those of the other settings are fixed here.
void GOVPageBoxLayout::Fields(GOVFields& f, std::int32_t versionTag) {
  f("Purpose", 1, purpose);
  f("MinMediaOffset", 2, minMediaOffset);
  f("MinBleedOffset", 3, minBleedOffset);
  f("WhatWithCropBox", 4, cropBoxRule);
  f("PDFXVersion", versionTag, version, 2, kX1a2001);
}
