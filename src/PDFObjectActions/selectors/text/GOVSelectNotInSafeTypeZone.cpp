/*
 * Selects what meets a page box but reaches out of the zone that the margins leave. The box and
 * the zone are worked out once per page and kept as two hit tests. An element that passes them is
 * then judged by the part of it that is really seen, and blank text and white grounds are left
 * out.
 */
#include "PDFObjectActions/selectors/text/GOVSelectNotInSafeTypeZone.h"

#include "PDFObjectActions/selectors/pages/GOVSelectPages.h"
#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectActions/support/bounds/GOVPageElements.h"
#include "PDFObjectActions/support/pages/GOVPageGround.h"
#include "PDFObjectActions/support/pages/GOVShownBox.h"
#include "PDFObjectActions/support/text/GOVIsBlankText.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOSubPath.h"

void GOVSafeTypeZone::Fields(GOVFields& f, std::int32_t leftMarginTag) {
  // The tags after the left margin run on from it: with 2 they are 3 for the right one up to 7 for
  // the restriction to text.
  std::int32_t code = box;  // a plain number as a parameter too
  f.Choice("PageBox", 1, code, GOPage::kMediaBox, GOPage::kBleedBox);
  box = static_cast<GOPage::PageBoxType>(code);
  f("LeftMargin", leftMarginTag, left);
  f("RightMargin", leftMarginTag + 1, right);
  f("TopMargin", leftMarginTag + 2, top);
  f("BottomMargin", leftMarginTag + 3, bottom);
  f("MirrorHorizontalMargins", leftMarginTag + 4, mirrorsHorizontalMargins);
  f("RestrictToText", leftMarginTag + 5, isForTextOnly);
}

GOVSelectNotInSafeTypeZone::GOVSelectNotInSafeTypeZone(const GOVSafeTypeZone& zone)
    : GOVClass({.id = 4230, .certify = GOVCertify::kGeometry | GOVCertify::kPageBoxes, .barrier = GOVBarrier::kShares}),
      zone_(zone) {
  Ready();
}

bool GOVSelectNotInSafeTypeZone::PrepareRegions() {
  const GOPage* page = GOContextStack::GetCurrentPage();
  // On the same page the regions are kept; only a missing page makes this false.
  if (!page || page->GetCreationNumber() == regions_->page) return page != nullptr;
  const GRect box = GOVGetShownBox(*page, zone_.box, true, GOPage::kDisplaySpace);
  // In a box from 0 to 600 with margins of 50 left and 20 right, the zone runs from 50 to 580 on
  // odd pages and from 20 to 550 on even ones.
  const bool swaps = zone_.mirrorsHorizontalMargins && GOVSelectPages::GetPageNumber(*page) % 2 == 0;
  const GRect zone{box.x0 + (swaps ? zone_.right : zone_.left), box.y0 + zone_.bottom,
                   box.x1 - (swaps ? zone_.left : zone_.right), box.y1 - zone_.top};
  regions_->meetsBox.SetRegion(box);
  regions_->meetsBox.SetClipHandling(GOVSelectHitElement::kAlwaysClip);
  regions_->insideZone.SetRegion(zone);
  regions_->insideZone.SetClipHandling(GOVSelectHitElement::kClipUnlessHidden);
  // Margins wider than the box turn the zone inside out; then nothing counts as inside it.
  regions_->hasZone = zone.x0 <= zone.x1 && zone.y0 <= zone.y1;
  regions_->page = page->GetCreationNumber();
  return true;
}

// A transparent rim may be cut off, and so may what a soft mask hides.
bool GOVSelectNotInSafeTypeZone::IsSeenInZone(const GOElement& element) {
  const GMatrix& toPage = GOContextStack::GetDisplayMatrix();
  const GRect box = element.GetRoughBox(kGOContentSpace), shown = seenParts_->CutToMasks(element, box);
  GRect seen = seenParts_->Find(element, toPage);
  // The masks cut in content space, while the seen part is on the page, so the cut box is
  // transformed first.
  if (!seen.IsEmpty() && !GRect::IsEqual(shown, box)) seen = GOVBounds::Cut(seen, GRect(shown).Transform(toPage));
  // An element of which nothing is seen can't leave the zone, so it counts as inside even when
  // there is none.
  return shown.IsEmpty() || seen.IsEmpty() ||
         (regions_->hasZone && GOVBoxTests::EndsWithin(seen, regions_->insideZone.GetRegion()));
}

bool GOVSelectNotInSafeTypeZone::SelectElement(GOElement& element) {
  if ((zone_.isForTextOnly && !element.IsKind(GOObjectKind::kText)) || !PrepareRegions()) return false;
  // The seen part is looked for last, only in elements that the other tests leave over.
  return !(regions_->hasZone && regions_->insideZone.SelectElement(element)) &&
         regions_->meetsBox.SelectElement(element) && !GOVIsUnseenText(element) && !GOVIsWhiteGround(element) &&
         !IsSeenInZone(element);
}

bool GOVSelectNotInSafeTypeZone::SelectSubPath(GOSubPath& path) {
  if (zone_.isForTextOnly || !PrepareRegions()) return false;
  // An owner that is no GOPath gives null here, and the box tests alone decide. Otherwise the seen
  // part of the whole path speaks for each of its sub-paths.
  auto* const owner = dynamic_cast<GOPath*>(path.GetOwner());
  return !(regions_->hasZone && regions_->insideZone.SelectSubPath(path)) && regions_->meetsBox.SelectSubPath(path) &&
         !(owner && (GOVIsWhiteGround(*owner) || IsSeenInZone(*owner)));
}

const GOVRegistration<GOVSelectNotInSafeTypeZone> kRegisterSelectNotInSafeTypeZone;
