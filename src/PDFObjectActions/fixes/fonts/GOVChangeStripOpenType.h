#pragma once

#include "PDFObjectActions/support/fonts/GOVFontMemo.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Gives texts whose font is embedded as an OpenType file a copy that holds the bare CFF or TrueType program. For a
// composite font its glyphs get CIDs where they have none.
class GOVChangeStripOpenType final : public GOVClass<GOVChangeStripOpenType, GOVDefaultChange> {
 public:
  GOVChangeStripOpenType();
  Result ChangeTextBase(GOTextBase& text) override;
  void EndRun() override { state_.Reset(); }
  bool GetExtraFlag() const override { return true; }

 private:
  // Neither: there is nothing to do.
  struct Plan {
    GText failure = {};
    GSharedObject<GOFontResource> stripped = {};
  };
  struct State {
    GOVFontMemo<Plan> plans;
    std::unordered_map<GAStream, GAStream>
        files[2];  // the bare programs by the old ones, for simple and composite fonts
  };

  static GText FindObstacle(const GOFontResource& font, const GFFont& program);
  Plan MakePlan(const GOFontResource& font);

  static inline const GText kName{473350, "Strip OpenType embedded fonts"};
  static inline const GText kFinding{4310550, "OpenType information has been stripped from %[]FontName%"};
  static inline const GText kFailed{4310551, "Could not strip OpenType information from %[]FontName%"};
  static inline const GText kForbidden{
      4310552, "Could not strip OpenType information: license does not allow stripping (%[]FontName%)"};
  static inline const GText kUnreadable{4310553,
                                        "Could not strip OpenType information: could not parse font (%[]FontName%)"};
  static inline const GText kBeingSubset{4310554,
                                         "Could not strip OpenType information: subsetting in progress (%[]FontName%)"};
  static inline const GText kNotCIDKeyed{4310555,
                                         "Could not strip OpenType information: non-CID Type1 is not allowed in Type0 "
                                         "font without OpenType wrapper (%[]FontName%)"};

  GOVWork<State> state_;
};
