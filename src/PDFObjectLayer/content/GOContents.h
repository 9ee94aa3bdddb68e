#pragma once

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "PDFObjectLayer/content/GOContent.h"

// The kinds of contents. Each is made by its owner, which may be null, when it is first asked for.

class GOPageContent final : public GOContent {
 public:
  static constexpr GOObjectTypeSet kTypes = GOContent::kTypes | GOObjectTypeSet::Of(GOObjectKind::kPageContent);

  explicit GOPageContent(GOPage* page);
  GOPageContent(const GOPageContent& source, GOCloneStrategy& strategy) : GOContent(source, strategy) {}
  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
  std::unique_ptr<GOContent> Clone(GOCloneStrategy& strategy) const override;
  void Accept(GOVisitor& visitor) override;

  void SetOwnerPage(GOPage* page);
};

// Of one placement of a form. A change to it is one to the content that draws the form, too.
class GOFormContent final : public GOContent {
 public:
  static constexpr GOObjectTypeSet kTypes = GOContent::kTypes | GOObjectTypeSet::Of(GOObjectKind::kFormContent);

  explicit GOFormContent(GOForm* form);
  GOFormContent(const GOFormContent& source, GOCloneStrategy& strategy) : GOContent(source, strategy) {}
  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
  std::unique_ptr<GOContent> Clone(GOCloneStrategy& strategy) const override;
  void Accept(GOVisitor& visitor) override;
  void SetModified() override;

  GOForm* GetForm() const;
  void SetOwner(GOForm* form);
};

// Holds one form, the mask's group. A change to it is one to the content from which the walk came, too.
class GOSoftMaskContent final : public GOContent {
 public:
  static constexpr GOObjectTypeSet kTypes = GOContent::kTypes | GOObjectTypeSet::Of(GOObjectKind::kSoftMaskContent);

  explicit GOSoftMaskContent(GOContainer* mask) : GOContent(mask) {}
  GOSoftMaskContent(const GOSoftMaskContent& source, GOCloneStrategy& strategy) : GOContent(source, strategy) {}
  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
  std::unique_ptr<GOContent> Clone(GOCloneStrategy& strategy) const override;
  void Accept(GOVisitor& visitor) override;
  void SetModified() override;

 private:
  GOContent* FindEnclosingContent() const;
};

// The cell of a tiling pattern. That of an uncoloured one (PaintType 2) sets no colours.
class GOTilingPatternContent final : public GOContent {
 public:
  static constexpr GOObjectTypeSet kTypes =
      GOContent::kTypes | GOObjectTypeSet::Of(GOObjectKind::kTilingPatternContent);

  GOTilingPatternContent(GOContainer* pattern, bool coloured) : GOContent(pattern), coloured_(coloured) {}
  GOTilingPatternContent(const GOTilingPatternContent& source, GOCloneStrategy& strategy)
      : GOContent(source, strategy), coloured_(source.coloured_) {}
  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
  std::unique_ptr<GOContent> Clone(GOCloneStrategy& strategy) const override;
  void Accept(GOVisitor& visitor) override;

  bool IsColoured() const { return coloured_; }

 private:
  bool coloured_;
};

// One glyph of a Type 3 font, with the operands of its first operator: d0 gives the width, d1 the box too.
class GOType3GlyphContent final : public GOContent {
 public:
  static constexpr GOObjectTypeSet kTypes = GOContent::kTypes | GOObjectTypeSet::Of(GOObjectKind::kType3GlyphContent);

  explicit GOType3GlyphContent(GOContainer* font) : GOContent(font) {}
  GOType3GlyphContent(const GOType3GlyphContent& source, GOCloneStrategy& strategy);
  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
  std::unique_ptr<GOContent> Clone(GOCloneStrategy& strategy) const override;
  void Accept(GOVisitor& visitor) override;

  double GetWidth() const { return width_; }
  void SetWidth(double width) { width_ = width; }
  const GRect& GetBBox() const { return box_; }
  // Makes it a glyph of d1, whatever the numbers are.
  void SetBBox(const GRect& box) {
    box_ = box;
    shapeOnly_ = true;
  }
  bool IsBBoxZero() const { return box_.IsEmpty(); }
  // Begun with d1: it is painted in the colour of the text.
  bool IsShapeOnly() const { return shapeOnly_; }
  // Whether it paints before it sets a colour, as the parser has found.
  bool UsesInheritedFill() const { return inheritsFill_; }
  bool UsesInheritedStroke() const { return inheritsStroke_; }
  void SetInheritedColorUse(bool fill, bool stroke) { inheritsFill_ = fill, inheritsStroke_ = stroke; }
  // For the parser: whether it gives colours in the space of the text, which then can't have another.
  void SetInheritedSpaceUse(bool uses) { inheritsSpace_ = uses; }
  // Has itself and its forms written anew if they do so, with the spaces of their colours.
  void NameSpaces();

 private:
  double width_ = 0;
  GRect box_;
  bool shapeOnly_ = false;
  bool inheritsFill_ = false;
  bool inheritsStroke_ = false;
  bool inheritsSpace_ = false;
};
