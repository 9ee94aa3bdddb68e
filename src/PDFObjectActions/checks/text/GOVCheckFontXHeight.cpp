/*
 * Measures the x-height of visible text and reports it if the comparison with the reference fails.
 * The operator states what is required, so the description shows it unchanged while the finding
 * shows its opposite. Text that can't be measured gets a separate finding, since it neither meets
 * nor fails the comparison.
 */
#include "PDFObjectActions/selectors/text/GOVSelectFontXHeight.h"
#include "PDFObjectActions/selectors/text/GOVSelectTextPointSize.h"
#include "PDFObjectActions/support/GOVOperatorTexts.h"
#include "PDFObjectActions/support/fonts/GOVFontCheck.h"
#include "PDFObjectActions/support/text/GOVIsBlankText.h"

// Reports texts whose x-height does not meet a comparison, and those for which it can't be told.
class GOVCheckFontXHeight final : public GOVClass<GOVCheckFontXHeight, GOVFontCheck> {
 public:
  GOVCheckFontXHeight()
      : GOVClass({.id = 4802,
                  .name = kName,
                  .finding = kFinding,
                  .certify = GOVCertify::kFont | GOVCertify::kGeometry,
                  .kinds = GOVKinds::kAllContents}) {
    Ready();
  }
  GString GetDescription() const override {
    return kDescription.Format(GOVOperatorText(operator_), GString::FromLength(xHeight_, 3));
  }

 private:
  void Fields(GOVFields& f) override {
    f.Choice("Operator", 1, operator_, GComparatorBase::Less, GComparatorBase::Greater);
    f("XHeight", 2, xHeight_);
  }
  void CreateMessages() override {
    // Negated because the finding tells how the text fails: with Less and a reference of 4, a
    // height of 5 is reported, and "less than" would be untrue of it.
    Constant("Comparator",
             GOVValue::Comparator(GComparatorBase::NegateOperator(static_cast<GComparatorBase::Operator>(operator_))));
    Constant("ReferenceXHeight", GOVValue::Length(xHeight_));
  }
  void CheckFontOfText(GOTextBase& text, GOFontResource&) override {
    // This comes before the measurement, so that unseen text isn't reported as undetermined
    // either.
    if (GOVIsUnseenText(text)) return;
    const std::optional<double> height = heights_->MeasureXHeight(text);
    // The optional must be tested before it is read; a height of zero is a measured value and goes
    // on to the comparison.
    if (!height) {
      Finding(kUnknown);
    } else if (!GOVCompareTextSizes(*height, operator_, xHeight_)) {
      Finding().Value("ActualXHeight", GOVValue::Length(*height));
    }
  }

  static inline const GText kName{474140, "Check text x-height"};
  static inline const GText kDescription{474141, "Check if text x-height is %1 %2"};
  static inline const GText kFinding{4311150,
                                     "The x-height of %[...]ActualXHeight% is %Comparator% %ReferenceXHeight%"};
  static inline const GText kUnknown{4311151, "The x-height could not be determined"};

  std::int32_t operator_ = GComparatorBase::Less;
  double xHeight_ = 4;
  GOVWork<GOVXHeights> heights_;
};

const GOVRegistration<GOVCheckFontXHeight> kRegisterCheckFontXHeight;
