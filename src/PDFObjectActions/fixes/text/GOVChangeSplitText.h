#pragma once

#include <vector>

#include "PDFObjectLayer/elements/GOTextImp.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

class GOTextIterator;

// The base of the fixes that cut texts, clipping ones too, into pieces that stand where their glyphs stood.
class GOVChangeSplitText : public GOVDefaultChange {
 public:
  // The pieces by the creation number of the text that they replaced; they are good until their page is left.
  using SplitMap = GDict<std::uint32_t, GTable<GOTextBase*>>;

  // The caller keeps it, and clones fill it too.
  void SetSplitMap(SplitMap* map) { map_ = map; }
  Result ChangeText(GOText& text) final;
  Result ChangeClipText(GOClipText& text) final;

 protected:
  // The failure has the placeholder "%Reason%".
  GOVChangeSplitText(const GOVIdentity& card, const GText& failure);
  virtual void BeginText(const GOTextBase&) {}
  // Asked about each glyph in turn; the first one starts a piece in any case.
  virtual bool StartsPiece(const GOTextIterator& glyph) = 0;

 private:
  // None where the text is to stay as it is.
  std::vector<GOTextImp> Split(const GOTextBase& text);

  GText failure_;
  SplitMap* map_ = nullptr;
};

// Makes a text of each glyph.
class GOVChangeSplitInCharacters final : public GOVClass<GOVChangeSplitInCharacters, GOVChangeSplitText> {
 public:
  GOVChangeSplitInCharacters()
      : GOVClass({.id = 1100, .name = kName, .finding = kFinding, .certify = GOVCertify::kGeometry}, kFailure) {}

 private:
  bool StartsPiece(const GOTextIterator&) override { return true; }

  static inline const GText kName{400065, "Split in characters"};
  static inline const GText kFinding{4309517, "Split text in characters"};
  static inline const GText kFailure{4309587, "Split text in characters failed: %Reason%"};
};

// Makes a text of each word with the spaces before it. A gap of most of a space's width ends a word too.
class GOVChangeSplitInWords final : public GOVClass<GOVChangeSplitInWords, GOVChangeSplitText> {
 public:
  GOVChangeSplitInWords()
      : GOVClass({.id = 1101, .name = kName, .finding = kFinding, .certify = GOVCertify::kGeometry}, kFailure) {}
  bool InterpretRecord(GrReportDataV1&) override { return false; }

 private:
  // In thousandths of the font size; 0 when it is not known, and in vertical writing.
  static double GetSpaceWidth(const GOFontResource& font);
  void BeginText(const GOTextBase& text) override;
  bool StartsPiece(const GOTextIterator& glyph) override;

  static inline const GText kName{400066, "Split in words"};
  static inline const GText kFinding{4309518, "Split text in words"};
  static inline const GText kFailure{4309588, "Split text in words failed: %Reason%"};

  double widestGap_ = 0;  // inside a word of the current text; 0: any
  bool isInWord_ = false;
};
