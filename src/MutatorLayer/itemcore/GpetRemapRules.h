#pragma once

#include "MutatorLayer/itemcore/GpetList.h"
#include "PDFObjectActions/fixes/colour/GOVColorRemapData.h"

// Writes the rules of a fix that remaps colours. Each sees what the ones before it have made, and one that keeps a
// colour ends the table for it. A call answers its rule for further settings, until the next call.
class GpetRemapRules {
 public:
  using Rule = GOVColorRemapData;
  Rule& Keep(Rule::Family family);
  Rule& Convert(Rule::Family family, Rule::Family target);
  Rule& Replace(Rule::SpecialRange test, const GOColor& color);
  Rule& ConvertIf(Rule::SpecialRange test, Rule::Family target);
  // The last rule of a table that needs no closing one.
  Rule& ConvertOthers(Rule::Family target);

  GTable<Rule> table;

 private:
  Rule& Add(Rule::MatchKind match, Rule::TargetKind target);
};

// For fill and stroke, with a last rule that leaves all other colours. Nothing without a rule. A table that has its own
// last rule, or needs none, goes to a GOVChangeColorRemap as it is.
void GpetAppendColorRemapFix(GTable<GOVColorRemapData> rules, GpetList& list);
