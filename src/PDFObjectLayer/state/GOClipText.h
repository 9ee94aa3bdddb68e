#pragma once

#include <memory>

#include "PDFObjectLayer/elements/GOTextBase.h"
#include "PDFObjectLayer/state/GOClippingObject.h"
#include "PDFObjectLayer/state/GOMatrixState.h"

// A clip made by text in one of the rendering modes 4 to 7: its glyphs, and the matrix that was in force.
class GOClipText final : public GOClippingObject, public GOTextBase {
 public:
  static constexpr GOObjectTypeSet kTypes =
      GOClippingObject::kTypes | GOTextBase::kTypes | GOObjectTypeSet::Of(GOObjectKind::kClipText);

  // The strings, text state and marked content of a text or a clip text, under the identity.
  explicit GOClipText(const GOTextBase& shape);
  GOClipText(const GOClipText& source, GOCloneStrategy& strategy);

  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
  std::unique_ptr<GOContentObject> Clone(GOCloneStrategy& strategy) const override;
  // As the current element: its font when the visitor wants fonts, then the clip text.
  void Accept(GOVisitor& visitor) override;
  using GOTextBase::AsContentObject;
  GOContentObject& AsContentObject() override { return *this; }

  GRect GetBounds(GOBoundsMode mode) const override { return GOTextBase::GetBounds(mode); }
  bool IntersectsRegion(const GQuad& region, bool interior) const override {
    return IntersectsQuadEx(region, interior);
  }
  // Whether its outline meets a rectangle in the coordinates of the mode; the box decides where it can.
  bool IntersectsRect(const GRect& rect, GOBoundsMode mode) const;

  const GMatrix& GetMatrix() const override { return matrix_->GetMatrix(); }
  void SetMatrix(const GMatrix& matrix) override;
  const GOStateRef<GOMatrixState>& GetMatrixState() const { return matrix_; }
  void SetMatrixRecord(const GOStateRef<GOMatrixState>& record);
  // The matrix and the text state.
  void ImportGraphicsState(const GOGraphicsState& state);
  void ExportGraphicsState(GOGraphicsState& state) const;
  void SetTextState(const GOGraphicsState& state) override { ImportGraphicsState(state); }
  void ApplyToGraphicsState(GOGraphicsState& state) const override { ExportGraphicsState(state); }

 private:
  bool IntersectsArea(const GQuad& region) const override { return GlyphsMeetQuad(region, true, nullptr); }

  GOStateRef<GOMatrixState> matrix_;
};

// The clips of one text object, between BT and ET. Unlike those of a plain group they add up: it lets through what any
// of them does, and nothing when it is empty.
class GOTextClippingGroup final : public GOClippingGroup {
 public:
  static constexpr GOObjectTypeSet kTypes =
      GOClippingGroup::kTypes | GOObjectTypeSet::Of(GOObjectKind::kTextClippingGroup);

  GOTextClippingGroup() = default;
  GOTextClippingGroup(const GOTextClippingGroup& source, GOCloneStrategy& strategy)
      : GOClippingGroup(source, strategy) {}

  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
  std::unique_ptr<GOContentObject> Clone(GOCloneStrategy& strategy) const override;
  void Accept(GOVisitor& visitor) override;

  // Only itself: a member alone lets less through.
  bool IncludesClip(const GOClippingObject* other) const override { return GOClippingObject::IncludesClip(other); }
  // Appends its texts, with those of the groups that splitting has made of them. False when it holds anything else.
  bool CollectTexts(std::vector<GOClipRef>& texts) const;
  // Around those of the members.
  GRect GetBounds(GOBoundsMode mode) const override;
  bool IntersectsRegion(const GQuad& region, bool interior) const override;
};
