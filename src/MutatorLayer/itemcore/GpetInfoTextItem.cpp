/*
 * Connects the parameters of an item to the shared functions for document information. Rule and
 * text go through GetRule into both the check and the fix, so both look for the same documents.
 * The comparisons read the same parameters from the other side with Of.
 */
#include "MutatorLayer/itemcore/GpetInfoTextItem.h"

#include "MutatorLayer/itemcore/GpetDescriptions.h"

GpetInfoTextItem::GpetInfoTextItem(std::int32_t id, const GpetIdentity& card, const Entry& entry, std::int32_t oldFix,
                                   const Texts& texts)
    : GpetProfileItem(id, card),
      type_(entry.type),
      texts_(texts),
      rule_(this, entry.rule, "Condition", kGpetTextRuleWords, GpetTextRule::kContains, card.oldItem + 1),
      text_(this, entry.text, "Text", {}, card.oldItem + 2),
      fix_(this, entry.fix, "Fix", false, oldFix),
      newText_(this, entry.newText, "NewText", GString(entry.initialText), oldFix + 1) {}

void GpetInfoTextItem::CreateChecks(const GmProfile&, GpetList& list) const { GetRule().AppendCheck(list); }

void GpetInfoTextItem::CreateFixes(const GmProfile&, GpetList& list) const {
  if (fix_) GetRule().AppendFix(list, newText_);
}

void GpetInfoTextItem::Describe(GpetItemDescription& lines) const {
  GpetDescribeTextChoice(texts_.entry, rule_, *text_, fix_, texts_.change, *newText_, lines);
}

bool GpetInfoTextItem::Matches(const GpetOther& other) const {
  // Both sides must have equivalent conditions; the fix and its new text play no part.
  return GpetTextConditionsEqual(*text_, text_.Of(other), rule_, rule_.Of(other));
}
bool GpetInfoTextItem::IsMatchedBy(const GpetOther& other) const {
  // Own values go first, as the order decides which condition must cover the other.
  return GpetTextConditionCovers(*text_, text_.Of(other), rule_, rule_.Of(other));
}
