/*
 * Adds one check for each colour type that GpetGetOtherColors derives from the allowed pair, and
 * hands the same pair to the conversion when the fix is on.
 */
#include "MutatorLayer/itemcore/GpetForeignColorItem.h"

#include "PDFObjectActions/checks/colour/GOVCheckColorType.h"

void GpetForeignColorItem::CreateChecks(const GmProfile&, GpetList& list) const {
  for (const auto type : GpetGetOtherColors(allowed_))
    list.Check<GOVCheckColorType>(GOVSelectColorType::kAnyObject, type);
}

void GpetForeignColorItem::CreateFixes(const GmProfile&, GpetList& list) const {
  if (fix_) GpetConvertOtherColors(list, allowed_);
}

void GpetForeignColorItem::Describe(GpetItemDescription& lines) const {
  lines.Check(texts_.check);
  lines.FixIf(fix_, texts_.fix);
}
