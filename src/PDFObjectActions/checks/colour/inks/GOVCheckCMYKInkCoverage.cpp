/*
 * Turns objects that the selector picks by their ink coverage into findings. The selector holds
 * the limit, the operator and the window, and the check reads them back for its id, its
 * description and the constants of its messages. Paths, text and image masks get the finding for
 * an object, other images one about areas. Old entries go through InterpretEntry, which uses the
 * id to tell which tag holds the limit.
 */
#include "PDFObjectActions/checks/colour/inks/GOVCheckCMYKInkCoverage.h"

#include "PDFObjectLayer/images/GOImageInterface.h"

namespace {
namespace ObjectInk {

enum ID : std::int32_t { kLessID = 1152, kGreaterID = 1153, kOtherID = 4721 };

const GText kName{400198, "Check ink coverage (basic object check)"};
const GText kMaximum{400192, "Check maximum ink coverage (basic object check)"};
const GText kMinimum{400193, "Check minimum ink coverage (basic object check)"};
const GText kTotal{400194, "Check total ink coverage (basic object check)"};
const GText kOfObject{4301086, "Total ink coverage of an object is %Comparator% %ReferenceInkCoverage%%%"};
const GText kOfImage{4309571, "Image contains areas with an ink coverage %Comparator% %ReferenceInkCoverage%%%"};
const GText kLessReadout{301129, "Total ink coverage of flat CMYK color is less than %1"};
const GText kGreaterReadout{301097, "Total ink coverage of flat CMYK color is larger than %1%"};

}  // namespace ObjectInk

// Each set matches one id of VariantID: 300 with kGreater gives 1153, 10 with kLess gives 1152 and
// 100 with kNotEqual gives 4721.
const GOVRegistration<GOVCheckCMYKInkCoverage> kRegisterCheckCMYKInkCoverage([](auto add) {
  add(300, GOVSelectCMYKInkCoverage::kGreater);
  add(10, GOVSelectCMYKInkCoverage::kLess);
  add(100, GOVSelectCMYKInkCoverage::kNotEqual);
});

}  // namespace

GOVCheckCMYKInkCoverage::GOVCheckCMYKInkCoverage(std::int32_t reference, Selector::Operator op, bool selectWholeImage,
                                                 double windowSide)
    : GOVClass({.name = ObjectInk::kName,
                .finding = ObjectInk::kOfObject,
                .certify = GOVCertify::kColor,
                .kinds = GOVKinds::kAllContents - GOVKinds::kSoftMaskContent,
                .barrier = GOVBarrier::kShares,
                .version = 2},
               std::make_unique<Selector>(reference, op, selectWholeImage, windowSide, windowSide)) {
  Ready();
}

// Only the strict operators have ids of their own. kLessOrEqual gives 4721, though GetDescription
// puts it with kLess under the minimum.
std::int32_t GOVCheckCMYKInkCoverage::VariantID() const {
  const Selector::Operator op = GetOwnSelector().GetCompareOperator();
  if (op == Selector::kLess) return ObjectInk::kLessID;
  return op == Selector::kGreater ? ObjectInk::kGreaterID : ObjectInk::kOtherID;
}

GString GOVCheckCMYKInkCoverage::GetDescription() const {
  const Selector::Operator op = GetOwnSelector().GetCompareOperator();
  if (op == Selector::kGreater || op == Selector::kGreaterOrEqual) return ObjectInk::kMaximum.ToString();
  return (op == Selector::kLess || op == Selector::kLessOrEqual ? ObjectInk::kMinimum : ObjectInk::kTotal).ToString();
}

void GOVCheckCMYKInkCoverage::CreateMessages() {
  const Selector& selector = GetOwnSelector();
  for (const GOVMessage& message : {Message(), Message(ObjectInk::kOfImage)}) {
    message.Constant("Comparator", GOVValue::Comparator(selector.GetComparatorCode()))
        .Constant("ReferenceInkCoverage", selector.GetReferenceCoverage());
  }
  // Only the image message names a side. One value is enough, as the constructor passes windowSide
  // for width and height alike.
  Message(ObjectInk::kOfImage).Constant("SurfaceSide", GOVValue::Length(selector.GetWindowWidth()));
}

// A mask has no colours of its own and is painted in the current fill colour, so it is reported
// like a path.
void GOVCheckCMYKInkCoverage::CheckImageInterface(GOImageInterface& image) {
  if (image.IsImageMask()) {
    Finding();
  } else {
    Finding(ObjectInk::kOfImage);
  }
}

// The two variants wrote limit and count under opposite tags.
void GOVCheckCMYKInkCoverage::InterpretEntry(GOVOldEntry& entry) {
  constexpr std::int32_t kFirstTag = 8, kSecondTag = 16;
  const std::int32_t first = entry.GetInteger(kFirstTag, 0), second = entry.GetInteger(kSecondTag, 0);
  // With 5 under tag 8 and 10 under tag 16, this variant puts 10 into the text and hands over 5 as
  // the count; kGreaterID would swap them.
  if (GetVisitorID() == ObjectInk::kLessID) entry.PutAtObject(ObjectInk::kLessReadout.Format(second), first);
  if (GetVisitorID() == ObjectInk::kGreaterID) entry.PutAtObject(ObjectInk::kGreaterReadout.Format(first), second);
}
