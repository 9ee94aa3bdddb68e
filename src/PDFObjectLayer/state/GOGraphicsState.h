#pragma once

#include "PDFObjectLayer/state/GOColorState.h"
#include "PDFObjectLayer/state/GOLineState.h"
#include "PDFObjectLayer/state/GOMatrixState.h"
#include "PDFObjectLayer/state/GOTextState.h"
#include "PDFObjectLayer/state/GOTransparencyState.h"

class GOClippingObject;

// The graphics state as a value: five records and a clip, shared with its copies and with the elements made from it, so
// a copy allocates nothing. The single parameters come from the bases; a setter first copies its record when others
// hold it. A reference that a getter gives is good until the next change.
class GOGraphicsState final : public GOColorAccess<GOGraphicsState>,
                              public GOTextAccess<GOGraphicsState>,
                              public GOLineAccess<GOGraphicsState>,
                              public GOTransparencyAccess<GOGraphicsState> {
 public:
  // The state in which a page starts, with the records of the default instance.
  GOGraphicsState();
  GOGraphicsState(const GOGraphicsState& other) noexcept;
  // Resources and clip go through the strategy; the line and matrix records have none and stay shared.
  GOGraphicsState(const GOGraphicsState& source, GOCloneStrategy& strategy);
  GOGraphicsState& operator=(const GOGraphicsState& other) noexcept;
  void Assign(const GOGraphicsState& other) { *this = other; }
  ~GOGraphicsState();

  // Only while the object model is started; made on first use.
  static const GOGraphicsState& GetDefaultInstance();
  static void CreateDefaultInstance();
  static void DestroyDefaultInstance();

  // The records as a whole.
  const GOStateRef<GOColorState>& GetColorState() const { return color_; }
  void SetColorState(const GOStateRef<GOColorState>& record) { color_ = record; }
  GOColorState& ChangeColorState() { return color_.Write(); }
  const GOStateRef<GOTextState>& GetTextState() const { return text_; }
  void SetTextState(const GOStateRef<GOTextState>& record) { text_ = record; }
  GOTextState& ChangeTextState() { return text_.Write(); }
  const GOStateRef<GOLineState>& GetLineState() const { return line_; }
  void SetLineState(const GOStateRef<GOLineState>& record) { line_ = record; }
  GOLineState& ChangeLineState() { return line_.Write(); }
  const GOStateRef<GOTransparencyState>& GetTransparencyState() const { return transparency_; }
  void SetTransparencyState(const GOStateRef<GOTransparencyState>& record) { transparency_ = record; }
  GOTransparencyState& ChangeTransparencyState() { return transparency_.Write(); }
  const GOStateRef<GOMatrixState>& GetMatrixState() const { return matrix_; }
  void SetMatrixState(const GOStateRef<GOMatrixState>& record) { matrix_ = record; }

  const GSharedObject<GOClippingObject>& GetClip() const { return clip_; }  // empty: none
  void SetClip(const GSharedObject<GOClippingObject>& clip);
  // Narrows the clip by one more; those who share the old one keep it.
  void AddClip(const GSharedObject<GOClippingObject>& clip);

  const GMatrix& GetMatrix() const { return matrix_->GetMatrix(); }
  void SetMatrix(const GMatrix& matrix) { matrix_.Write().SetMatrix(matrix); }

  bool IsStroked() const { return line_->IsStroked(); }
  void SetStroked(bool stroked) { line_.Write().SetStroked(stroked); }
  bool IsFilled() const { return line_->IsFilled(); }
  GOFillMode GetFillMode() const { return line_->GetFillMode(); }
  void SetFillMode(GOFillMode mode) { line_.Write().SetFillMode(mode); }
  bool IsTextStroked() const { return line_->IsTextStroked(); }
  void SetTextStroked(bool stroked) { line_.Write().SetTextStroked(stroked); }
  bool IsTextFilled() const { return line_->IsTextFilled(); }
  void SetTextFillMode(GOFillMode mode) { line_.Write().SetTextFillMode(mode); }

  // As "gs" does it: under the present matrix, and the mask keeps this state to be drawn in.
  void SetSoftMask(const GSharedObject<GOSoftMaskDict>& mask) { transparency_.Write().SetSoftMask(mask, *this); }

 private:
  struct Fresh {};
  explicit GOGraphicsState(Fresh);

  GOStateRef<GOColorState> color_;
  GOStateRef<GOTextState> text_;
  GOStateRef<GOLineState> line_;
  GOStateRef<GOTransparencyState> transparency_;
  GOStateRef<GOMatrixState> matrix_;
  GSharedObject<GOClippingObject> clip_;
};
