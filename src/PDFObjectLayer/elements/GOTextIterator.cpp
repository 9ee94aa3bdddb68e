#include "PDFObjectLayer/elements/GOTextIterator.h"

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/text/GGeometry.h"
#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"
#include "FontLayer/encodings/GFEncoding.h"
#include "PDFObjectLayer/elements/GOTextBase.h"
#include "PDFObjectLayer/fonts/GOSimpleFontResource.h"
#include "PDFObjectLayer/fonts/GOType0FontResource.h"

GOTextIterator::GOTextIterator(const GOTextBase& text) : GOTextIterator(text, text.GetTextMatrix()) {}

GOTextIterator::GOTextIterator(const GOTextBase& text, const GMatrix& textMatrix)
    : text_(text),
      font_(text.GetFont().Get()),
      fontSize_(text.GetFontSize()),
      charSpacing_(text.GetCharSpacing()),
      wordSpacing_(text.GetWordSpacing()),
      horizontalScaling_(text.GetHorizontalScaling()),
      rise_(text.GetRise()),
      textMatrix_(textMatrix) {
  if (!font_) return;
  fontMatrix_ = font_->GetFontMatrix();
  if (font_->IsKind(GOObjectKind::kType0FontResource)) {
    composite_ = static_cast<GOType0FontResource*>(font_);
    cmap_ = composite_->GetCMap();
    vertical_ = composite_->IsVertical();
  } else if (font_->IsKind(GOObjectKind::kSimpleFontResource)) {
    simple_ = static_cast<GOSimpleFontResource*>(font_);
  }
}

GOTextIterator::~GOTextIterator() = default;

std::int32_t GOTextIterator::CountGlyphs(const GOTextBase& text) {
  const GOFontResource* const font = text.GetFont().Get();
  if (!font || !font->IsKind(GOObjectKind::kType0FontResource)) {
    const bool hasGlyphs = font && font->IsKind(GOObjectKind::kSimpleFontResource);
    return hasGlyphs ? text.CollectCodes().GetLength() : 0;
  }
  const GFCMapCID cmap = static_cast<const GOType0FontResource*>(font)->GetCMap();
  std::int32_t count = 0;
  for (std::int32_t i = 0; i < text.GetStringCount(); ++i) {
    GTable<GCharCode> codes;
    cmap.SplitCodes(GBuffer(text.GetString(i)), codes);
    count += codes.GetCount();
  }
  return count;
}

bool GOTextIterator::Next() {
  if (!simple_ && !composite_) return false;
  if (onGlyph_) LeaveGlyph();
  if (codeIndex_ == codeCount_ && !EnterNextString()) return false;
  ReadGlyph();
  return true;
}

bool GOTextIterator::EnterNextString() {
  while (stringIndex_ + 1 < text_.GetStringCount()) {
    string_ = text_.GetString(++stringIndex_);
    const double adjustment = text_.GetAdjustment(stringIndex_);
    displacement_ += adjustment;  // those of strings without glyphs stand before the same glyph
    if (!GDoubleEqual(adjustment, 0)) Move(-GOTextImp::kAdjustmentUnit * adjustment * fontSize_);
    codeIndex_ = byteOffset_ = 0;
    codeCount_ = static_cast<std::int32_t>(string_.size());
    if (composite_ && codeCount_ > 0) {
      GBuffer bytes;
      bytes.Reference(string_.data(), codeCount_, codeCount_);
      codes_.Clear();
      if (!cmap_.SplitCodes(bytes, codes_)) decodingError_ = true;
      codeCount_ = codes_.GetCount();
    }
    if (codeCount_ > 0) return true;
  }
  return false;
}

void GOTextIterator::ReadGlyph() {
  hasBox_ = false;
  if (simple_) {
    const auto byte = static_cast<std::uint8_t>(string_[codeIndex_]);
    code_.SetByte(byte);
    width_ = simple_->GetWidth(byte) * fontMatrix_.a;
  } else {
    code_ = codes_[codeIndex_];
    if (!cmap_.GetCIDForCode(code_, cid_)) cid_ = 0;
    width_ = composite_->GetCIDWidth(cid_) * fontMatrix_.a;
  }
  onGlyph_ = true;
}

void GOTextIterator::LeaveGlyph() {
  const double spacing = charSpacing_ + (code_.View() == " " ? wordSpacing_ : 0);
  Move((vertical_ ? GetVerticalAdvance() : width_) * fontSize_ + spacing);
  ++codeIndex_;
  byteOffset_ += code_.GetLength();
  displacement_ = 0;
  onGlyph_ = false;
}

void GOTextIterator::Move(double distance) {
  if (vertical_) {
    textMatrix_.e += distance * textMatrix_.c;
    textMatrix_.f += distance * textMatrix_.d;
  } else {
    distance *= horizontalScaling_;
    textMatrix_.e += distance * textMatrix_.a;
    textMatrix_.f += distance * textMatrix_.b;
  }
}

double GOTextIterator::GetVerticalAdvance() const {
  return vertical_ ? composite_->GetCIDVerticalDisplacement(cid_) * fontMatrix_.d : 0;
}

GPoint GOTextIterator::GetOrigin() const {
  return vertical_ ? composite_->GetCIDPositionVector(cid_).Transform(fontMatrix_) : GPoint();
}

GMatrix GOTextIterator::GetGlyphMatrix() const {
  const GPoint origin = GetOrigin();
  const double width = fontSize_ * horizontalScaling_;
  return GMatrix{width, 0, 0, fontSize_, -origin.x * width, rise_ - origin.y * fontSize_}.Then(textMatrix_);
}

std::int32_t GOTextIterator::GetGlyphIndex() const {
  std::int32_t index = 0;
  if (composite_) return cmap_.GetCIDForCode(code_, index) ? index : -1;
  return simple_ && font_->GetEncoding()->GetGlyphID(code_, index) ? index : -1;
}

std::int32_t GOTextIterator::GetGlyphStatus() const { return font_->CheckGlyph(code_); }

bool GOTextIterator::GetText(GString& text) const {
  GBuffer units;
  const bool known = font_->GetEncoding()->CodeToUnicode(code_, units);
  text = known ? GString(std::move(units), GUnicodeEncoding::GetInstance()) : GString();
  return known;
}

const std::optional<GRect>& GOTextIterator::GetGlyphBox() const {
  if (!hasBox_) box_ = simple_ ? simple_->GetGlyphBounds(code_.Data()[0]) : composite_->GetGlyphBoundsForCID(cid_);
  hasBox_ = true;
  return box_;
}

const GPathData* GOTextIterator::GetGlyphOutline() const {
  if (outlineCode_ != code_) {
    const bool found = simple_ ? simple_->FindGlyphForCode(code_.Data()[0], outlineGlyph_)
                               : composite_->FindGlyphForCID(cid_, outlineGlyph_);
    if (!found) outlineGlyph_.Release();
    outlineCode_ = code_;
  }
  if (outlineGlyph_.IsValid()) return &outlineGlyph_.GetOutline();
  // Word leaves out fonts that show nothing but blanks.
  static const GPathData nothing;
  const bool isBlank = font_->GetFontKind() != GOFontResource::kType3 && font_->GetEncoding()->IsBlankInAnyFont(code_);
  return isBlank ? &nothing : nullptr;
}
