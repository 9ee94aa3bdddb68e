#pragma once

#include <memory>

#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectLayer/elements/GOTextBase.h"
#include "PDFObjectLayer/state/GOColorState.h"
#include "PDFObjectLayer/state/GOLineState.h"

class GCharCode;

// Painted text: what one TJ, or a run of Tj, shows. Strings, font and measures are those of GOTextBase; colours and
// line parameters come from GOColorAccess and GOLineAccess, knockout and overprint from the element. The rendering mode
// is told by IsFilled and IsStroked (neither: invisible); text that also clips has a GOClipText beside it.
class GOText final : public GOElement, public GOTextBase, public GOColorAccess<GOText>, public GOLineAccess<GOText> {
 public:
  static constexpr GOObjectTypeSet kTypes =
      GOElement::kTypes | GOTextBase::kTypes | GOObjectTypeSet::Of(GOObjectKind::kText);

  // These are filled in black and start at the origin. Their font size is 0 until it is set.
  GOText();
  GOText(std::string_view codes, const GSharedObject<GOFontResource>& font);
  GOText(const GCharCode& code, const GSharedObject<GOFontResource>& font);
  // The text in the font's encoding; what that lacks becomes its default code.
  GOText(const GString& text, const GSharedObject<GOFontResource>& font);
  // With the font and all else of a state.
  GOText(const GString& text, const GOGraphicsState& state);
  GOText(GOTextImp strings, const GOGraphicsState& state);
  // The strings, text state and marked content of another text, a clipping one too, painted as the state says.
  GOText(const GOTextBase& shape, const GOGraphicsState& state);
  GOText(const GOText& source, GOCloneStrategy& strategy);
  ~GOText() override;

  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
  std::unique_ptr<GOContentObject> Clone(GOCloneStrategy& strategy) const override;
  // Clip, soft mask, colours and font, as far as the visitor wants them; then VisitText.
  void Accept(GOVisitor& visitor) override;
  // Shows the visitor the spaces of the colours that are painted, the fill first, and takes their replacements.
  void ProcessColorResources(GOVisitor& visitor);
  void KeepGlyphColors(GOVisitor& visitor, const GOColorState& before);
  using GOTextBase::AsContentObject;
  GOContentObject& AsContentObject() override { return *this; }

  const GMatrix& GetMatrix() const override { return GOElement::GetMatrix(); }
  void SetMatrix(const GMatrix& matrix) override { GOElement::SetMatrix(matrix); }
  // Of the glyphs' boxes, with half the width of a stroke around them.
  GRect GetBoundingBox(GOBoundsMode mode) const override;
  GRect GetRoughBox(GOBoundsMode mode) const override;
  GRect GetBounds(GOBoundsMode mode) const override { return GetBoundingBox(mode); }
  // Glyph by glyph. Invisible text counts by its outlines, as an invisible path does by its lines.
  bool Intersects(const GQuad& quad) const override;
  bool IntersectsQuad(const GQuad& quad) const override { return Intersects(quad); }

  void ImportGraphicsState(const GOGraphicsState& state) override;
  void ExportGraphicsState(GOGraphicsState& state) const override;
  void SetTextState(const GOGraphicsState& state) override { ImportGraphicsState(state); }
  void ApplyToGraphicsState(GOGraphicsState& state) const override { ExportGraphicsState(state); }

  bool IsFilled() const { return line_->IsTextFilled(); }
  // Glyphs have one rule only, so the mode just says whether they are filled.
  GOFillMode GetFillMode() const { return line_->GetTextFillMode(); }
  void SetFillMode(GOFillMode mode) { ChangeLineState().SetTextFillMode(mode); }
  bool IsStroked() const { return line_->IsTextStroked(); }
  void SetStroked(bool stroked) { ChangeLineState().SetTextStroked(stroked); }
  // The line width in the space of the content; the text matrix has no part in it.
  double GetTransformedLineWidth() const { return GetLineWidth() * GetLineScale(); }
  void SetTransformedLineWidth(double width);

  const GOStateRef<GOColorState>& GetColorState() const { return color_; }
  GOColorState& ChangeColorState();
  const GOStateRef<GOLineState>& GetLineState() const { return line_; }
  GOLineState& ChangeLineState();

 private:
  double GetLineScale() const;

  GOStateRef<GOLineState> line_;
  GOStateRef<GOColorState> color_;
};
