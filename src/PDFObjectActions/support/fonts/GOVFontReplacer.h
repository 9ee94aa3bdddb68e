#pragma once

#include <memory>

#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "BasicFrameworkCoreLayer/text/GText.h"
#include "FontLayer/fonts/GFFont.h"
#include "PDFObjectActions/support/fonts/GOVFontMemo.h"

// Puts another font on texts and carries their codes over. A fix owns one for a run, and asks it about each text.
class GOVFontReplacer : GNonCopyable {
 public:
  // The kinds of encoding that may be made for a font.
  enum Encodings { kAnyEncoding, kSimpleOnly, kCompositeOnly };

  // Neither is ever null: what can't be used gives a replacer that fails.
  static std::unique_ptr<GOVFontReplacer> CreateForFontName(const GString& name, const GFFont& font, bool embed,
                                                            Encodings encodings, bool checkMetrics, bool keepWidth);
  // With `eitherKind` a simple font may become a composite one, and the other way round.
  static std::unique_ptr<GOVFontReplacer> CreateForFontResource(const GSharedObject<GOFontResource>& font,
                                                                bool eitherKind, bool programRequired, bool keepWidth);

  virtual ~GOVFontReplacer() = default;
  virtual bool NeedsReplacement(const GOTextBase& text) const = 0;
  // On false the text is as it was. The message, which comes empty, may tell why, or be a remark on a success.
  virtual bool ReplaceFont(GOTextBase& text, GString& message) = 0;

 protected:
  // Whether a missing glyph makes a replacement fail, and a width that changes by more than five points.
  GOVFontReplacer(bool checkMetrics, bool keepWidth) : checkMetrics_(checkMetrics), keepWidth_(keepWidth) {}

  // Whether nothing tells the characters that a text shows.
  bool IsUnreadable(const GOTextBase& text) { return IsMereNumbers(text) || HasTurnedBrackets(text); }

  const bool checkMetrics_, keepWidth_;

 private:
  // Whether its codes are mere numbers of glyphs, as Ghostscript leaves them.
  bool IsMereNumbers(const GOTextBase& text);
  // LibreOffice tells the brackets of Hebrew and Arabic as they are typed, and shows them mirrored. Those of other
  // texts in that font are then told the wrong way round, too.
  static bool HasTurnedBrackets(const GOTextBase& text);

  GOVFontMemo<bool> drawsOtherSigns_;
};

// Stands in for a font that is not available.
class GOVFailingFontReplacer final : public GOVFontReplacer {
 public:
  explicit GOVFailingFontReplacer(const GString& reason = GString()) : GOVFontReplacer(false, false), reason_(reason) {}
  bool NeedsReplacement(const GOTextBase&) const override { return true; }
  bool ReplaceFont(GOTextBase&, GString& message) override {
    message = reason_;
    return false;
  }

 private:
  GString reason_;
};

// Gives every text one font as it is: the characters have to be in its encoding.
class GOVSingleFontReplacer final : public GOVFontReplacer {
 public:
  GOVSingleFontReplacer(const GSharedObject<GOFontResource>& font, bool checkMetrics, bool keepWidth)
      : GOVFontReplacer(checkMetrics, keepWidth), font_(font) {}
  bool NeedsReplacement(const GOTextBase& text) const override;
  bool ReplaceFont(GOTextBase& text, GString& message) override;

 private:
  GSharedObject<GOFontResource> font_;  // once a text of another document came: its copy there
};
