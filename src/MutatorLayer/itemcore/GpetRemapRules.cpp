/*
 * Builds the rules of a colour remapping and hands them to the fix that applies them. The public
 * methods of GpetRemapRules go through Add, which appends a rule with its match and target kinds,
 * and then fill in the fields that this pair needs. Rules stand in the table in the order of the
 * calls.
 */
#include "MutatorLayer/itemcore/GpetRemapRules.h"

#include "PDFObjectActions/fixes/colour/GOVChangeColorRemap.h"

GOVColorRemapData& GpetRemapRules::Add(Rule::MatchKind match, Rule::TargetKind target) {
  Rule& rule = table.Append(Rule());
  rule.SetMatchKind(match);
  rule.SetTargetKind(target);
  return rule;
}

GOVColorRemapData& GpetRemapRules::Keep(Rule::Family family) {
  Rule& rule = Add(Rule::kMatchFamily, Rule::kLeave);
  rule.SetSourceColorSpaceKind(family);
  return rule;
}

GOVColorRemapData& GpetRemapRules::Convert(Rule::Family family, Rule::Family target) {
  Rule& rule = Add(Rule::kMatchFamily, Rule::kConvert);
  rule.SetSourceColorSpaceKind(family);
  // For a rule of kind kConvert the mode code holds the family to convert to.
  rule.SetModeCode(target);
  return rule;
}

GOVColorRemapData& GpetRemapRules::Replace(Rule::SpecialRange test, const GOColor& color) {
  Rule& rule = Add(Rule::kMatchSpecialRange, Rule::kReplace);
  rule.SetSpecialRange(test);
  rule.SetTargetColor(color);
  return rule;
}

GOVColorRemapData& GpetRemapRules::ConvertIf(Rule::SpecialRange test, Rule::Family target) {
  Rule& rule = Add(Rule::kMatchSpecialRange, Rule::kConvert);
  rule.SetSpecialRange(test);
  rule.SetModeCode(target);
  return rule;
}

GOVColorRemapData& GpetRemapRules::ConvertOthers(Rule::Family target) {
  Rule& rule = Add(Rule::kMatchAll, Rule::kConvert);
  rule.SetModeCode(target);
  return rule;
}

void GpetAppendColorRemapFix(GTable<GOVColorRemapData> rules, GpetList& list) {
  // Has to come before the closing rule is appended; after that the table is never empty, and a
  // fix that changes nothing would enter the list.
  if (rules.IsEmpty()) return;
  rules.Append(GOVColorRemapData()).SetMatchKind(GOVColorRemapData::kMatchAll);
  list.Fix<GOVChangeColorRemap>(rules);
}
