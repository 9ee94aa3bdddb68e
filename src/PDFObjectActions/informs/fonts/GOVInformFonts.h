/*
 * Declares the font listing and the state of one run. That state removes duplicates in two steps:
 * by font, which is cheap, and then by description, which catches different fonts that would read
 * the same.
 */
#pragma once

#include <set>

#include "PDFObjectActions/support/GOVInformLogWhenRun.h"
#include "PDFObjectActions/support/fonts/GOVFontMemo.h"

class GOVOldEntry;

// Lists the fonts that texts use, each at its first text. Fonts that it would describe alike count as one.
class GOVInformFonts final : public GOVClass<GOVInformFonts, GOVInformLogWhenRun> {
 public:
  GOVInformFonts();
  // Both steps start afresh, so a font reported in one run is reported again in the next.
  void BeginRun() override { state_.Reset(); }
  void InformTextBase(GOTextBase& text) override;
  bool InterpretRecord(GrReportDataV1& data) override;

 private:
  struct GOFontInfo {
    // The set orders and compares by this, member by member. A new member therefore also decides
    // which fonts count as alike.
    auto operator<=>(const GOFontInfo&) const = default;

    std::string name;
    bool isSubset, isEmbedded, isOpenType, isPurchased;
    GOFontResource::FontKind kind, baseKind;
    std::int32_t encoding;  // an index of its messages
    std::string cmapName;
  };
  struct State {
    GOVFontMemo<bool> met;
    std::set<GOFontInfo> listed;
  };

  static GOFontInfo GatherFontInfo(const GOFontResource& font);
  void Report(const GOFontInfo& info);
  static void InterpretEntry(const GOVOldEntry& entry);
  const GText& GetNothingFoundMessage() const override { return kNoFonts; }

  static inline const GText kName{400210, "Gather font information"};
  static inline const GText kFinding{4311095,
                                     "%FontName% %FontType% %IsEmbedded% %IsSubset% %EncodingType% %EncodingName% "
                                     "%CallbackIsAvailable% %IsOpenTypeEmbedded% %BaseFontType% %Purchased%"};
  static inline const GText kNoFonts{4309872, "No fonts"};

  GOVWork<State> state_;
};
