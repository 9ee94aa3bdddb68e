#pragma once

#include <set>
#include <unordered_set>
#include <vector>

#include "FontLayer/subsetting/GFSubsetter.h"
#include "PDFObjectActions/support/fonts/GOVFontMemo.h"
#include "PDFObjectLayer/fonts/GOType0FontResource.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

class GSkyFontsTool;

// Gives texts a copy of their font that holds its program: all of it, or the glyphs that the texts show. Composite
// fonts, and those from the font service, always become subsets. These are written at the end of the document; until
// then their fonts are marked, and hold the whole program.
class GOVChangeEmbedFont final : public GOVClass<GOVChangeEmbedFont, GOVDefaultChange> {
 public:
  // The first three differ only in their wording, and so do the last two.
  enum Mode : std::int32_t { kEmbed, kEmbedNonEmulatable, kEmbedCompletely, kSubset, kSubsetCompletelyEmbedded };

  // With `writeGlyphSets` each subset lists its glyphs, as PDF/A-1 asks.
  explicit GOVChangeEmbedFont(Mode mode, bool reportFailures = true, bool writeGlyphSets = false);

  void VisitDocument(GODocument& document) override;
  Result ChangeTextBase(GOTextBase& text) override;
  void EndVisitDocument(GODocument& document) override;
  void EndRun() override;
  bool InterpretRecord(GrReportDataV1& data) override;
  bool GetExtraFlag() const override { return true; }

 private:
  // A program, and what all fonts that use it share.
  struct Program {
    GFFont font;
    GAStream whole = {};  // once it was written
    std::unique_ptr<GFSubsetter> subsetter = {};
    GString subsetName = {};
    GAStream subset = {};
  };
  // A program with its glyphs under the numbers that composite fonts of one collection and CMap ask for.
  struct Fitted {
    GFFont program;
    GFCMapCID cmap;
    std::string collection;
    GFFont result = {};
    GOType0FontResource::ProgramTables tables = {};  // once they were written
  };
  // What becomes of the texts in one font.
  struct Plan {
    enum Outcome { kLeave, kReplace, kFail };
    Outcome outcome = kLeave;
    GSharedObject<GOFontResource> replacement = {};
    GString name = {}, reason = {};
    GString standIn = {};  // the program's own name, when it was downloaded, or the machine has one for another font
    GSharedObject<GFEncoding> downloaded = {};  // that of the old font, with the program that was downloaded
    Program* subsetOf = nullptr;
    bool asksService = false;
  };
  static void NameStandIn(const GFFont& found, Plan& plan);
  struct Subset {
    GSharedObject<GOFontResource> original, replacement;
    Program* program;
    GFFont downloaded;  // as the service gave it; empty for others
  };
  struct State {
    GSkyFontsTool* service = nullptr;
    GOVFontMemo<Plan> plans;
    std::set<std::string> tags;
    std::unordered_map<const GFParsedStreamImp*, Program> programs;
    std::vector<Subset> subsets;  // tags and object numbers follow their order
    std::vector<Fitted> fitted;
    std::unordered_set<GAObject> shown;  // downloaded fonts in which anything is painted
  };

  bool IsSubsetting() const { return mode_ >= kSubset; }
  Program& GetProgram(const GFFont& font);
  Plan MakePlan(const GSharedObject<GOFontResource>& font);
  void PlanEmbedding(const GOFontResource& font, Plan& plan);
  void Report(const Plan& plan, const GString* failure);
  static GString ExplainRefusal(const GOFontResource& font, GOFontResource::EmbedRefusal refusal);

  // In GOVChangeEmbedFontSubsets.cpp.
  void PlanSubset(const GSharedObject<GOFontResource>& font, Plan& plan);
  Fitted* FitProgram(const GOFontResource& font, GFFont& program);  // null for fonts that share none
  bool FindProgramToSubset(const GOFontResource& font, Plan& plan, GFFont& program);
  static bool AddTextGlyphs(const GOTextBase& text, const Plan& plan, GString& reason);
  void WriteSubset(const Subset& subset);
  static void GiveUp(const Subset& subset);

  static inline const GText kName{400125, "Embed font"};
  static inline const GText kDownloaded{4310092,
                                        "Downloaded and subsetted font %[]FontName% from Monotype Baseline platform"};

  Mode mode_;
  bool reportFailures_, writeGlyphSets_;
  GOVWork<State> state_;
};
