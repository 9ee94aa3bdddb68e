#pragma once

#include "PDFObjectActions/support/fonts/GOVFontCheck.h"
#include "PDFObjectToolsLayer/standards/GOStandardCode.h"
#include "VisitorFrameworkLayer/frame/GOPartialPDFXCheck.h"

class GFEncoding;

// Reports texts whose meaning a reader can't recover, where a level of PDF/A asks for that: their font needs a
// ToUnicode map and has none, or that lacks a code or gives it a forbidden value.
class GOVCheckFontToUnicode final : public GOVClass<GOVCheckFontToUnicode, GOVFontCheck>,
                                    public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  explicit GOVCheckFontToUnicode(GOPDFXSupport::PDFALevel level = GOPDFXSupport::kPDFA1a);

 private:
  enum Need { kNever, kForUnknownNames, kAlways };
  enum Fault : std::uint32_t { kNoEntry = 1, kForbiddenValue = 2 };

  void Fields(GOVFields& f) override { f("PDFAVersion", 1, level_); }
  void CheckFontOfText(GOTextBase& text, GOFontResource& font) override;
  Need FindNeed(const GOFontResource& font) const;
  bool NeedsToUnicode(const GOTextBase& text, const GOFontResource& font);
  static std::uint32_t JudgeEntry(const GFEncoding& encoding, const GCharCode& code);

  static inline const GText kName{473670, "Check presence of ToUnicode map in font"};
  static inline const GText kNoMap{4310770, "Font %[]FontName% has no ToUnicode map"};
  static inline const GText kForbiddenValues{
      4310771, "Font %[]FontName% has ToUnicode map that contains Unicode values %ForbiddenValues%"};
  static inline const GText kMissingEntry{4310772, "Font %[]FontName% is missing entry in ToUnicode"};

  GOPDFXSupport::PDFALevel level_;
  GOVWork<GOVFontMemo<Need>> needs_;
  GOVWork<GOVCodeMemo<bool>> unknownNames_;
  GOVWork<GOVCodeMemo<std::uint32_t>> faults_;
};
