/*
 * Completes the card of a font check before the base class gets it, hands texts that have a font
 * to the derived check, and keeps font names in a memo.
 */
#include "PDFObjectActions/support/fonts/GOVFontCheck.h"

#include "VisitorFrameworkLayer/frame/GOVOldEntry.h"

namespace {

// A narrower certification and stated kinds are kept; the barrier is overwritten regardless.
const GOVIdentity& CompleteFontCheckCard(GOVIdentity& card) {
  if (card.certify == GOVCertify::kAll) card.certify = GOVCertify::kFont;
  if (!card.kinds) card.kinds = kGOVAllTexts;
  card.barrier = GOVBarrier::kShares;
  return card;
}

}  // namespace

GOVFontCheck::GOVFontCheck(GOVIdentity card) : GOVDefaultCheck(CompleteFontCheckCard(card)) {}

void GOVFontCheck::CheckTextBase(GOTextBase& text) {
  if (text.GetFont()) CheckFontOfText(text, *text.GetFont());
}

void GOVFontCheck::InterpretEntry(GOVOldEntry& entry) {
  if (GetCard().readout) entry.PutAtObject(GetCard().readout.Format(GOVGetOldFontName(entry)));
}

const GString& GOVFontCheck::NameOf(const GOFontResource& font) {
  return names_->Get(font, [&] { return GOVGetFontName(font); });
}
