#pragma once

#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "PDFObjectLayer/state/GOStateRef.h"

class GOFontResource;

// The parameters of Tc, Tw, Tz, TL, Tf and Ts. The horizontal scaling is a fraction: "100 Tz" is 1.
class GOTextState final : public GOStateRecord {
 public:
  GOTextState();
  GOTextState(const GOTextState& other);
  GOTextState(const GOTextState& source, GOCloneStrategy& strategy);
  ~GOTextState() override;

  const GSharedObject<GOFontResource>& GetFont() const { return font_; }  // empty until one is set
  void SetFont(const GSharedObject<GOFontResource>& font);
  double GetCharSpacing() const { return charSpacing_; }
  void SetCharSpacing(double value) { charSpacing_ = value; }
  double GetWordSpacing() const { return wordSpacing_; }
  void SetWordSpacing(double value) { wordSpacing_ = value; }
  double GetHorizontalScaling() const { return horizontalScaling_; }
  void SetHorizontalScaling(double value) { horizontalScaling_ = value; }
  double GetLeading() const { return leading_; }
  void SetLeading(double value) { leading_ = value; }
  double GetFontSize() const { return fontSize_; }
  void SetFontSize(double value) { fontSize_ = value; }
  double GetRise() const { return rise_; }
  void SetRise(double value) { rise_ = value; }

 private:
  GSharedObject<GOFontResource> font_;
  double charSpacing_ = 0;
  double wordSpacing_ = 0;
  double horizontalScaling_ = 1;
  double leading_ = 0;
  double fontSize_ = 0;
  double rise_ = 0;
};

// The text parameters for a class that holds the record, which derives from this and has
//   const GOStateRef<GOTextState>& GetTextState() const;
//   GOTextState& ChangeTextState();  // tells whoever has to know, and answers Write()
template <class Holder>
class GOTextAccess {
 public:
  const GSharedObject<GOFontResource>& GetFont() const { return ReadText().GetFont(); }
  void SetFont(const GSharedObject<GOFontResource>& font) { WriteText().SetFont(font); }
  double GetCharSpacing() const { return ReadText().GetCharSpacing(); }
  void SetCharSpacing(double value) { WriteText().SetCharSpacing(value); }
  double GetWordSpacing() const { return ReadText().GetWordSpacing(); }
  void SetWordSpacing(double value) { WriteText().SetWordSpacing(value); }
  double GetHorizontalScaling() const { return ReadText().GetHorizontalScaling(); }
  void SetHorizontalScaling(double value) { WriteText().SetHorizontalScaling(value); }
  double GetLeading() const { return ReadText().GetLeading(); }
  void SetLeading(double value) { WriteText().SetLeading(value); }
  double GetFontSize() const { return ReadText().GetFontSize(); }
  void SetFontSize(double value) { WriteText().SetFontSize(value); }
  double GetRise() const { return ReadText().GetRise(); }
  void SetRise(double value) { WriteText().SetRise(value); }

 private:
  const GOTextState& ReadText() const { return *static_cast<const Holder*>(this)->GetTextState(); }
  GOTextState& WriteText() { return static_cast<Holder*>(this)->ChangeTextState(); }
};
