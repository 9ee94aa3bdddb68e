// The fixes that set the size of texts and their spacing.

#include <algorithm>

#include "BasicFrameworkCoreLayer/text/GGeometry.h"
#include "PDFObjectActions/selectors/text/GOVSelectTextPointSize.h"
#include "PDFObjectActions/support/fonts/GOVFontFacts.h"
#include "PDFObjectLayer/elements/GOTextBase.h"
#include "PDFObjectLayer/elements/GOTextIterator.h"
#include "PDFObjectLayer/fonts/GOFontResource.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Brings texts to a size on the page, or changes that by an amount, by scaling their text matrix. How large a text
// inside a Type 3 glyph comes out is not known, so those are left alone.
class GOVChangePointSize final : public GOVClass<GOVChangePointSize, GOVDefaultChange> {
 public:
  GOVChangePointSize()
      : GOVClass({.id = 1013,
                  .name = kName,
                  .finding = kFinding,
                  .readout = kReadout,
                  .certify = GOVCertify::kGeometry,
                  .kinds = kGOVAllTexts - GOVKinds::kType3GlyphContent}) {
    // Member initialisers have run by now, so mode and size have their defaults here.
    Ready();
  }
  GString GetDescription() const override {
    return kDescription.Format(mode_ == kTo ? kToWord : kByWord, GString::GStringFromDouble(pointSize_, 2));
  }

  // Works by ratio, so the size on the page need not equal the rendered font size. With 8 pt on
  // the page and an increase by 2, the factor is 10 / 8 = 1.25, and a rendered size of 12 becomes
  // 15.
  Result ChangeTextBase(GOTextBase& text) override {
    const double now = GOVSelectTextPointSize::GetPointSize(text);
    // A decrease may ask for zero or less: 10 pt by -12 is -2, which would mirror the text, so the
    // size that is set stops at the minimum.
    const double wanted = mode_ == kBy ? now + pointSize_ : pointSize_, allowed = std::max(wanted, kMinimum);
    // A size of 0 allows no ratio. The comparison takes the allowed size and not the wanted one,
    // so a text that already has the minimum is left alone when less is asked for.
    if (now == 0 || (mode_ == kTo && GOVCompareTextSizes(now, GComparatorBase::Equal, allowed))) return kUnchanged;
    text.SetRenderedFontSize(text.GetRenderedFontSize() * (allowed / now));
    if (wanted >= kMinimum) return Changed();
    // This finding tells of the minimum, so the path through Changed() is not taken here.
    Finding(kTooSmall);
    return kChanged;
  }

 private:
  enum Mode : std::int32_t { kTo = 1, kBy };

  void Fields(GOVFields& f) override {
    f.Choice("Mode", 1, mode_, kTo, kBy);
    f("PointSize", 2, pointSize_);
  }
  void CreateMessages() override {
    // Messages show the rounded size, while the texts are scaled with the exact one.
    Constant("RequiredPointSize", GOVValue::Length(GOVRoundTextSize(pointSize_)));
    Message(kTooSmall)
        .Constant("RequiredPointSize", GOVValue::Length(GOVRoundTextSize(pointSize_)))
        .Constant("MinimumPointSize", GOVValue::Length(kMinimum));
  }

  static inline const GText kName{400165, "Change point size"};
  static inline const GText kDescription{400166, "Change point size %1 %2 pt"};
  static inline const GText kToWord{400167, "to"};
  static inline const GText kByWord{400168, "by"};
  static inline const GText kFinding{4308140, "Changed point size"};
  static inline const GText kTooSmall{
      4309567, "Selected point size was too small, changed point size to minimum point size instead"};
  static inline const GText kReadout{308140, "Changed point size"};
  static constexpr double kMinimum = 0.01;

  Mode mode_ = kTo;
  // The target size in points, or in the other mode the amount to add, which may be negative.
  double pointSize_ = 10;
};

// Sets the character spacing as a share of the font size, so texts of different sizes get it in
// proportion: 0.05 em is 0.6 at size 12 and 1.2 at size 24.
class GOVChangeCharSpacing final : public GOVClass<GOVChangeCharSpacing, GOVDefaultChange> {
 public:
  GOVChangeCharSpacing()
      : GOVClass({.id = 1014,
                  .name = kName,
                  .finding = kFinding,
                  .readout = kReadout,
                  .certify = GOVCertify::kGeometry,
                  .kinds = kGOVAllTexts}) {
    Ready();
  }
  GString GetDescription() const override { return kDescription.Format(GString::GStringFromDouble(ems_, 4)); }
  Result ChangeTextBase(GOTextBase& text) override {
    // Compared with a tolerance, so that a text which has the spacing but for rounding is not
    // reported as changed.
    if (GDoubleEqual(text.GetCharSpacingPerFontSize(), ems_)) return kUnchanged;
    text.SetCharSpacingPerFontSize(ems_);
    return Changed();
  }

 private:
  void Fields(GOVFields& f) override { f("NewCharSpacing", 1, ems_); }
  void CreateMessages() override { Constant("NewCharSpacing", ems_); }

  static inline const GText kName{400135, "Change character spacing"};
  static inline const GText kDescription{400136, "Change character spacing to %1 em"};
  static inline const GText kFinding{4308134, "Changed character spacing"};
  static inline const GText kReadout{308134, "Changed character spacing"};

  // May be negative, which draws the glyphs together; 0 takes the extra spacing away.
  double ems_ = 1;
};

// Sets the word spacing as a share of the font size, like the character spacing above, but passes
// over texts of composite fonts in which it would move nothing.
class GOVChangeWordSpacing final : public GOVClass<GOVChangeWordSpacing, GOVDefaultChange> {
 public:
  GOVChangeWordSpacing()
      : GOVClass({.id = 1015,
                  .name = kName,
                  .finding = kFinding,
                  .readout = kReadout,
                  .certify = GOVCertify::kGeometry,
                  .kinds = kGOVAllTexts}) {
    Ready();
  }
  GString GetDescription() const override { return kDescription.Format(GString::GStringFromDouble(ems_, 4)); }
  Result ChangeTextBase(GOTextBase& text) override {
    // The cheap comparison stands first, since TakesWordSpacing may have to walk through the whole
    // text.
    if (GDoubleEqual(text.GetWordSpacingPerFontSize(), ems_) || !TakesWordSpacing(text)) return kUnchanged;
    text.SetWordSpacingPerFontSize(ems_);
    return Changed();
  }

 private:
  // Only the code 32 of a single byte has it, while blanks of composite fonts mostly have two.
  static bool TakesWordSpacing(const GOTextBase& text) {
    // Codes of simple fonts have one byte, so these texts are taken without a search for blanks,
    // and so are texts without a font. A simple text with no blank in it therefore counts as
    // changed too.
    if (!text.GetFont() || text.GetFont()->GetFontKind() != GOFontResource::kType0) return true;
    // One single-byte blank is enough, so the walk ends at the first. A two-byte code for a blank
    // does not match, as its view is longer than one character.
    for (GOTextIterator glyph(text); glyph.Next();) {
      if (glyph.GetCharCode().View() == " ") return true;
    }
    return false;
  }

  void Fields(GOVFields& f) override {
    // Reading starts from 0 and not from the 1 that a newly made fix has. The two defaults are
    // separate, so a change to the initialiser does not reach fixes that are read.
    if (f.IsReading()) ems_ = 0;
    f("WordSpacing", 1, ems_);
  }
  void CreateMessages() override { Constant("RequiredWordSpacing", ems_); }

  static inline const GText kName{400140, "Change word spacing"};
  static inline const GText kDescription{400141, "Change word spacing to %1 em"};
  static inline const GText kFinding{4308143, "Changed word spacing"};
  static inline const GText kReadout{308143, "Changed word spacing"};

  // The value of a fix made in code; Fields sets its own before it reads.
  double ems_ = 1;
};

const GOVRegistration<GOVChangePointSize> kRegisterChangePointSize;
const GOVRegistration<GOVChangeCharSpacing> kRegisterChangeCharSpacing;
const GOVRegistration<GOVChangeWordSpacing> kRegisterChangeWordSpacing;
