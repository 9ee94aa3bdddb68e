#pragma once

#include "PDFObjectLayer/content/GOContentObject.h"
#include "PDFObjectLayer/state/GOMatrixState.h"
#include "PDFObjectLayer/state/GOTransparencyState.h"

class GOClippingObject;

// Base of all that paints: paths, texts, shadings, images, forms. It holds what each of them takes from the graphics
// state: the matrix, the clip, and the record of overprint and transparency, whose parameters GOTransparencyAccess
// gives. All three are shared with others; a setter changes this element alone and marks its content as modified.
class GOElement : public GOContentObject, public GOTransparencyAccess<GOElement> {
 public:
  static constexpr GOObjectTypeSet kTypes = GOContentObject::kTypes | GOObjectTypeSet::Of(GOObjectKind::kElement);

  ~GOElement() override;
  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
  // A clip that belongs to no content comes along.
  void SetParent(GOContent* parent) override;

  // Around all that it paints, whatever the clip: unbounded where that has no end or can't be told.
  virtual GRect GetBoundingBox(GOBoundsMode mode) const = 0;
  // To find and show it by: the same, but for a text whose font states no size its line, and for a gradient what shows.
  virtual GRect GetRoughBox(GOBoundsMode mode) const { return GetBoundingBox(mode); }
  // Whether what it paints meets a quad in the coordinates of its content.
  virtual bool Intersects(const GQuad& quad) const = 0;
  // The same for a rectangle in those of the mode; the bounding box decides where it can.
  virtual bool IntersectsRect(const GRect& rect, GOBoundsMode mode) const;

  // The matrix at the time of painting.
  const GMatrix& GetMatrix() const { return matrix_->GetMatrix(); }
  virtual void SetMatrix(const GMatrix& matrix);
  const GOStateRef<GOMatrixState>& GetMatrixState() const { return matrix_; }

  const GOStateRef<GOTransparencyState>& GetTransparencyState() const { return transparency_; }
  GOTransparencyState& ChangeTransparencyState();
  // Images have rules of their own for these.
  virtual void SetFillOverprint(bool overprint) { GOTransparencyAccess::SetFillOverprint(overprint); }
  virtual void SetStrokeOverprint(bool overprint) { GOTransparencyAccess::SetStrokeOverprint(overprint); }
  virtual const GInternedName& GetRenderingIntent() const { return GOTransparencyAccess::GetRenderingIntent(); }
  virtual void SetRenderingIntent(const GInternedName& intent) { GOTransparencyAccess::SetRenderingIntent(intent); }
  // `matrix`: from the mask's coordinates to those of this element's content. An empty handle removes the mask.
  void SetSoftMask(const GSharedObject<GOSoftMaskDict>& mask, const GMatrix& matrix);

  const GSharedObject<GOClippingObject>& GetClipping() const { return clip_; }  // empty: none
  void SetClipping(const GSharedObject<GOClippingObject>& clip);
  // Narrows its clip by one more.
  void AddClipping(const GSharedObject<GOClippingObject>& clip);
  // Takes a clip out, also from a group; false when it is not there.
  bool RemoveClipping(const GOClippingObject& clip);

  // Takes its records from a state, or puts them into one; derived classes add theirs.
  virtual void ImportGraphicsState(const GOGraphicsState& state);
  virtual void ExportGraphicsState(GOGraphicsState& state) const;

  // Steps of Accept; failures go to the visitor's handler. The clip is visited once a page whatever kinds the strategy
  // wants, and the element takes what replaces it; the mask once a run, and only when soft-mask contents are wanted.
  void ProcessClipping(GOVisitor& visitor);
  void ProcessSoftMask(GOVisitor& visitor);

 protected:
  GOElement();  // in the default state
  explicit GOElement(const GOGraphicsState& state);
  GOElement(const GOElement& source, GOCloneStrategy& strategy);

 private:
  GOStateRef<GOMatrixState> matrix_;
  GOStateRef<GOTransparencyState> transparency_;
  GSharedObject<GOClippingObject> clip_;
};
