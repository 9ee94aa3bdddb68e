#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "PDFObjectLayer/state/GOStateRef.h"

enum GOFillMode : std::int32_t { kGONoFill = 0, kGOEvenOdd = 1, kGONonzero = 2 };
enum GOLineCap : std::int32_t { kGOButtCap = 0, kGORoundCap = 1, kGOSquareCap = 2 };
enum GOLineJoin : std::int32_t { kGOMiterJoin = 0, kGORoundJoin = 1, kGOBevelJoin = 2 };
enum GOStrokeAdjustment : std::int32_t { kGOAdjustmentOff = 0, kGOAdjustmentNotSet = 1, kGOAdjustmentOn = 2 };

// How lines are drawn, and whether paths and texts are filled and stroked.
class GOLineState final : public GOStateRecord {
 public:
  // Whether a parameter was given a value in its content, or comes from whoever draws that.
  enum Parameter : std::uint8_t { kWidth = 1, kCap = 2, kJoin = 4, kMiterLimit = 8, kDash = 16 };
  std::uint8_t GetGivenParameters() const { return given_; }
  void ForgetGivenParameters() { given_ = 0; }

  double GetLineWidth() const { return lineWidth_; }
  void SetLineWidth(double value) { lineWidth_ = value, given_ |= kWidth; }
  GOLineCap GetLineCap() const { return lineCap_; }
  void SetLineCap(GOLineCap value) { lineCap_ = value, given_ |= kCap; }
  GOLineJoin GetLineJoin() const { return lineJoin_; }
  void SetLineJoin(GOLineJoin value) { lineJoin_ = value, given_ |= kJoin; }
  double GetMiterLimit() const { return miterLimit_; }
  void SetMiterLimit(double value) { miterLimit_ = value, given_ |= kMiterLimit; }
  double GetFlatness() const { return flatness_; }
  void SetFlatness(double value) { flatness_ = value; }
  GOStrokeAdjustment GetStrokeAdjustment() const { return strokeAdjustment_; }
  void SetStrokeAdjustment(GOStrokeAdjustment value) { strokeAdjustment_ = value; }
  const GTable<double>& GetDashArray() const { return dash_; }  // empty for a solid line
  double GetDashPhase() const { return dashPhase_; }
  void SetDash(const GTable<double>& lengths, double phase) {
    dash_ = lengths;
    dashPhase_ = phase;
    given_ |= kDash;
  }

  // Of paths: neither, at first. The setters of modes ignore numbers that are none.
  bool IsStroked() const { return stroked_; }
  void SetStroked(bool stroked) { stroked_ = stroked; }
  bool IsFilled() const { return fillMode_ != kGONoFill; }
  GOFillMode GetFillMode() const { return fillMode_; }
  void SetFillMode(GOFillMode mode) {
    if (IsFillMode(mode)) fillMode_ = mode;
  }
  // Of texts: filled, at first. Glyphs have one rule only, so the mode just says whether.
  bool IsTextStroked() const { return textStroked_; }
  void SetTextStroked(bool stroked) { textStroked_ = stroked; }
  bool IsTextFilled() const { return textFilled_; }
  GOFillMode GetTextFillMode() const { return textFilled_ ? kGOEvenOdd : kGONoFill; }
  void SetTextFillMode(GOFillMode mode) {
    if (IsFillMode(mode)) textFilled_ = mode != kGONoFill;
  }

 private:
  static bool IsFillMode(GOFillMode mode) { return mode >= kGONoFill && mode <= kGONonzero; }

  bool stroked_ = false;
  bool textStroked_ = false;
  bool textFilled_ = true;
  std::uint8_t given_ = 0;
  GOFillMode fillMode_ = kGONoFill;
  GOLineCap lineCap_ = kGOButtCap;
  GOLineJoin lineJoin_ = kGOMiterJoin;
  GOStrokeAdjustment strokeAdjustment_ = kGOAdjustmentNotSet;
  double lineWidth_ = 1;
  double miterLimit_ = 10;
  double flatness_ = 1;
  double dashPhase_ = 0;
  GTable<double> dash_;
};

// The line parameters for a class that holds the record, which derives from this and has
//   const GOStateRef<GOLineState>& GetLineState() const;
//   GOLineState& ChangeLineState();  // tells whoever has to know, and answers Write()
template <class Holder>
class GOLineAccess {
 public:
  double GetLineWidth() const { return ReadLine().GetLineWidth(); }
  void SetLineWidth(double value) { WriteLine().SetLineWidth(value); }
  GOLineCap GetLineCap() const { return ReadLine().GetLineCap(); }
  void SetLineCap(GOLineCap value) { WriteLine().SetLineCap(value); }
  GOLineJoin GetLineJoin() const { return ReadLine().GetLineJoin(); }
  void SetLineJoin(GOLineJoin value) { WriteLine().SetLineJoin(value); }
  double GetMiterLimit() const { return ReadLine().GetMiterLimit(); }
  void SetMiterLimit(double value) { WriteLine().SetMiterLimit(value); }
  double GetFlatness() const { return ReadLine().GetFlatness(); }
  void SetFlatness(double value) { WriteLine().SetFlatness(value); }
  GOStrokeAdjustment GetStrokeAdjustment() const { return ReadLine().GetStrokeAdjustment(); }
  void SetStrokeAdjustment(GOStrokeAdjustment value) { WriteLine().SetStrokeAdjustment(value); }
  const GTable<double>& GetDashArray() const { return ReadLine().GetDashArray(); }
  double GetDashPhase() const { return ReadLine().GetDashPhase(); }
  void SetDash(const GTable<double>& lengths, double phase) { WriteLine().SetDash(lengths, phase); }

 private:
  const GOLineState& ReadLine() const { return *static_cast<const Holder*>(this)->GetLineState(); }
  GOLineState& WriteLine() { return static_cast<Holder*>(this)->ChangeLineState(); }
};
