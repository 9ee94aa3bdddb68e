#pragma once

#include <map>
#include <memory>
#include <optional>
#include <tuple>
#include <unordered_map>
#include <utility>
#include <vector>

#include "PDFObjectActions/fixes/colour/GOVColorRemapData.h"
#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectActions/support/colour/GOVKeptOverprint.h"
#include "PDFObjectActions/support/colour/GOVSideMode.h"
#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"
#include "pdf-core/objects/GAObject.h"

class GOVChangeConvertColor;
class GOVChangeDeviceNRemap;
class GOVChangeOverprint;
class GOVShownBeneath;

// Tries a table of rules on each colour, in their order; each sees what those before it made. A rule that matches and
// has nothing to do ends the table. The last one is a fallback: it is tried only when no other acted, and on images
// and shadings only when it converts.
class GOVChangeColorRemap final : public GOVClass<GOVChangeColorRemap, GOVDefaultChange> {
 public:
  using Rule = GOVColorRemapData;
  using Rules = GTable<Rule>;

  // With one rule that leaves all colours.
  explicit GOVChangeColorRemap(GOVSideMode mode = kGOVFillsAndStrokes);
  explicit GOVChangeColorRemap(const Rules& rules, GOVSideMode mode = kGOVFillsAndStrokes);

  bool CheckSettings(GString& message) const override;
  void BeginRun() override;
  void EndRun() override { work_.Reset(); }
  Result ChangeElement(GOElement& element) override;

 private:
  // One side of an element, as it is now.
  struct Paint {
    Paint(const GOVPaints& of, GOVSide which);
    const GOVPaints& paints;
    GOVSide side;
    bool isFull;  // a colour; images and shadings have only a space
    GOColor color;
  };
  struct Outcome {
    bool acted = false;  // it did, or would have done, something to the colour or the overprint
    bool changed = false;
  };
  struct Work {
    Rules rules;  // with colours of the document
    std::map<std::pair<const Rule*, GOVSide>, std::shared_ptr<GOVChangeConvertColor>> converters;
    std::map<std::tuple<const Rule*, GOVSide, std::vector<std::string>>, std::shared_ptr<GOVChangeDeviceNRemap>>
        remappers;
    std::map<GOVSide, std::shared_ptr<GOVChangeOverprint>> overprinters;
    std::unordered_map<GAObject, bool> neutralImages;
    std::shared_ptr<GOVShownBeneath> beneath;
    GOVNewInks newInks;
  };

  void Fields(GOVFields& f) override;
  void WriteRules(GOVFields& f) const;
  void ReadRules(GOVFields& f);
  bool ApplyRules(const GOVPaints& paints, GOVSide side);

  // GOVChangeColorRemapMatch.cpp
  static bool IsImageRuleCandidate(const Rule& rule, const Paint& paint);
  static bool MatchesRule(const Rule& rule, const Paint& paint);
  bool IsNeutralImage(const Rule& rule, const Paint& paint);

  // GOVChangeColorRemapActions.cpp
  void CreateMessages() override;
  std::optional<Outcome> ApplyRule(const Rule& rule, const Paint& paint);  // nothing unless it matches
  Outcome ChangeColor(const Rule& rule, const Paint& paint);
  GOVChangeConvertColor& GetConverter(const Rule& rule, GOVSide side);
  bool RemapPlate(const Rule& rule, const Paint& paint);
  bool SetOverprint(const Paint& paint, bool on);  // whether that changes it
  bool CoverNewInks(const GOVPaints& paints, const GOVKeptOverprint& overprint);
  GOVValue DescribeTarget(const Rule& rule, GOVSide side);

  Rules rules_;
  GOVSideMode mode_;
  GOVWork<Work> work_;
};
