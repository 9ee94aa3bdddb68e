/*
 * Gathers the names of the plates that an element needs, leaves out two special names and compares
 * the count with plates_. Text and line art are asked for the colours of the sides that fill_ and
 * stroke_ allow. Other elements count as fills, so they are judged only if fill_ is set.
 */
#include "PDFObjectActions/selectors/overprint/GOVSelectNumOfColorPlates.h"

#include <algorithm>

#include "PDFObjectActions/support/GOVOperatorTexts.h"
#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectActions/support/colour/GOVGetColorPlates.h"
#include "PDFObjectActions/support/state/GOVPurpose.h"
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

namespace {

const GText kByPlatesName{400080, "Select by number of color plates"};
const GText kByPlates{400081, "Select if number of color plates is %1 %2"};
const GText kByPlatesOfSide{400083, "Select if number of color plates is %1 %2, only considering %3"};
const GText kPlatesOfNoSide{400082, "Line %1: Neither fill nor stroke are selected"};
const GText kPlatesOfFill{450303, "Fill"};
const GText kPlatesOfStroke{450304, "Stroke"};

}  // namespace

GOVSelectNumOfColorPlates::GOVSelectNumOfColorPlates(GComparatorBase::Operator op, std::int32_t plates, bool fill,
                                                     bool stroke)
    : GOVClass({.id = 1226, .name = kByPlatesName, .certify = GOVCertify::kColor, .barrier = GOVBarrier::kShares}),
      operator_(op),
      plates_(plates),
      fill_(fill),
      stroke_(stroke) {
  Ready();
}

void GOVSelectNumOfColorPlates::Fields(GOVFields& f) {
  f("Operator", 1, operator_);
  f("RefNum", 2, plates_);
  f("Fill", 3, fill_, 2, true);
  f("Stroke", 4, stroke_, 2, true);
}

GString GOVSelectNumOfColorPlates::GetDescription() const {
  const GString relation = GOVOperatorText(operator_), plates = GString::GStringFromLong(plates_);
  // A side is named only when the other one is left out.
  if (fill_ && stroke_) return kByPlates.Format(relation, plates);
  return kByPlatesOfSide.Format(relation, plates, fill_ ? kPlatesOfFill : kPlatesOfStroke);
}

bool GOVSelectNumOfColorPlates::CheckSettings(GString& message) const {
  if (!fill_ && !stroke_) message = kPlatesOfNoSide.ToString();
  return fill_ || stroke_;
}

bool GOVSelectNumOfColorPlates::SelectElement(GOElement& element) {
  GOPlateNames plates;
  if (GOVServesPurpose(element, kGOVForTextOrLineArt)) {
    // Both sides add to the same plates, so they are counted together. If no colour is visited,
    // the element is still compared, with a count of 0.
    GOVPaints(element).ForEachColor([&](const GOColor& color, GOVSide) { GetColorPlates(color, plates, false); },
                                    GOVSidesOf(fill_, stroke_));
  } else if (fill_ && GOVElementBits::Of(element) != 0) {
    GetElementPlates(element, plates, false);
  } else {
    // Leaves before the comparison on purpose: a count of 0 would satisfy an operator such as
    // Less, and the element would be selected although it was not judged.
    return false;
  }
  // All stands for every colorant and None for no output, so neither is a plate by itself: Cyan,
  // Magenta and All count as 2.
  const auto count = std::count_if(plates.begin(), plates.end(), [](const GBuffer& plate) {
    return plate.View() != GOColorantNames::kAll && plate.View() != GOColorantNames::kNone;
  });
  // The count stands on the left of the operator. With the defaults, Greater and 2, three plates
  // select the element and two do not.
  return GComparator<std::int32_t>(static_cast<GComparatorBase::Operator>(operator_))
      .Compare(static_cast<std::int32_t>(count), plates_);
}

const GOVRegistration<GOVSelectNumOfColorPlates> kRegisterSelectNumOfColorPlates;
