/*
 * Selects a document by comparing the colour space of its output intent with the one in the
 * settings. SetStandard decides whose intent is read, so it must be called before Judge to have an
 * effect. WordFor supplies the word for the description.
 */
#include "PDFObjectActions/selectors/standards/GOVSelectByOutputIntentCS.h"

#include "PDFObjectLayer/document/GODocument.h"

namespace {
namespace OutputIntentCS {

const GText kCMYK{433267, "CMYK"};
const GText kRGB{433268, "RGB"};
const GText kGray{433269, "gray"};
const GText kUnknown{433270, "unknown"};

const GText& WordFor(GOPDFXSupport::OutputColorSpace space) {
  switch (space) {
    case GOPDFXSupport::kGrayOutput:
      return kGray;
    case GOPDFXSupport::kCMYKOutput:
      return kCMYK;
    case GOPDFXSupport::kRGBOutput:
      return kRGB;
    // Takes in the undetermined value and also a number outside the enumeration.
    default:
      return kUnknown;
  }
}

}  // namespace OutputIntentCS
}  // namespace

GOVSelectByOutputIntentCS::GOVSelectByOutputIntentCS(GOPDFXSupport::OutputColorSpace space)
    : GOVClass({.id = 4404,
                .name = kName,
                .certify = GOVCertify::kMetadata | GOVCertify::kColor,
                .barrier = GOVBarrier::kShares}),
      space_(space) {
  Ready();
}

GString GOVSelectByOutputIntentCS::GetDescription() const {
  return kDescription.Format(OutputIntentCS::WordFor(space_));
}

bool GOVSelectByOutputIntentCS::Judge(GODocument& document) {
  // The comparison is for equality, so a setting of kUndeterminedOutput selects those documents
  // for which that same value is found.
  return GOPDFXSupport::GetOutputIntentColorSpace(document, standard_) == space_;
}

const GOVRegistration<GOVSelectByOutputIntentCS> kRegisterSelectByOutputIntentCS;
