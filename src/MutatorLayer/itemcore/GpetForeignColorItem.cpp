#include "MutatorLayer/itemcore/GpetForeignColorItem.h"

#include "PDFObjectActions/checks/colour/GOVCheckColorType.h"
#include "PDFObjectActions/fixes/colour/GOVChangeColorRemap.h"

void GpetForeignColorItem::CreateChecks(const GmProfile&, GpetList& list) const {
  for (const auto type : foreign_) list.Check<GOVCheckColorType>(GOVSelectColorType::kAnyObject, type);
}

void GpetForeignColorItem::CreateFixes(const GmProfile&, GpetList& list) const {
  using Rule = GOVColorRemapData;
  if (!fix_) return;
  GpetRemapRules spots, others;
  spots.Convert(Rule::kSpot, Rule::kDeviceCMYK);
  list.Fix<GOVChangeColorRemap>(spots.table);
  others.ConvertIf(Rule::kGrayRange, Rule::kDeviceGray);
  others.Replace(Rule::kBlackRange, GOColor::Gray(0));
  AddRules(others);
  list.Fix<GOVChangeColorRemap>(others.table);
}

void GpetForeignColorItem::Describe(GpetItemDescription& lines) const {
  lines.Check(texts_.check);
  lines.FixIf(fix_, texts_.fix);
}
