/*
 * Holds four selectors around annotations. Three judge an annotation by its own data: its kind,
 * its flags or its print flag. The fourth judges the contents drawn inside an annotation by
 * whether that annotation is selected. The one for kinds also translates its bits for older
 * versions of the settings.
 */
#include "PDFObjectActions/selectors/annotations/GOVSelectAnnotation.h"

#include "PDFObjectLayer/core/GOContextStack.h"

namespace {

constexpr std::uint32_t kSinceVersion3 = GOAnnotation::kPolygon | GOAnnotation::kPolyLine | GOAnnotation::kCaret |
                                         GOAnnotation::kScreen | GOAnnotation::kWatermark | GOAnnotation::k3D;
// Includes the kinds of version 3, as version 1 knows neither group.
constexpr std::uint32_t kSinceVersion2 =
    GOAnnotation::kSquiggly | GOAnnotation::kPrinterMark | GOAnnotation::kWidget | kSinceVersion3;

std::uint32_t KindsUnknownTo(std::int32_t version) {
  return version == 1 ? kSinceVersion2 : version == 2 ? kSinceVersion3 : 0;
}

}  // namespace

GOVSelectAnnotation::GOVSelectAnnotation(std::uint32_t kinds)
    : GOVClass({.id = 2062,
                .name = kName,
                .certify = GOVCertify::kAnnotations,
                .barrier = GOVBarrier::kShares,
                .version = 3}),
      kinds_(kinds) {
  Ready();
}

std::uint32_t GOVSelectAnnotation::Complete(std::uint32_t kinds, std::int32_t version) {
  const std::uint32_t unknown = KindsUnknownTo(version);
  // For an old version the custom bit speaks for all the kinds it did not know. In version 2,
  // kCustom alone becomes kCustom with kPolygon, kCaret and the rest of kSinceVersion3, while
  // kCaret without kCustom is cleared.
  return (kinds & GOAnnotation::kCustom) != 0 ? kinds | unknown : kinds & ~unknown;
}

// A version can hold a set when reading it back changes nothing. kAllKinds gives 1, kWidget alone
// 2, kCaret alone 3. The loop ends at 3 at the latest, where no kind is unknown.
std::int32_t GOVSelectAnnotation::GetVersionFor(std::uint32_t kinds) {
  std::int32_t version = 1;
  while (Complete(kinds, version) != kinds) ++version;
  return version;
}

GOVSelectAnnotationByFlags::GOVSelectAnnotationByFlags(std::int32_t flags, bool set)
    : GOVClass({.id = 4604, .name = kName, .certify = GOVCertify::kAnnotations, .barrier = GOVBarrier::kShares}),
      flags_(flags),
      set_(set) {
  Ready();
}

bool GOVSelectAnnotationByFlags::SelectAnnotation(GOAnnotation& annotation) {
  // A pop-up, which nobody prints, needs no flags.
  if (!set_ && annotation.GetKind() == GOAnnotation::kPopup && !annotation.GetDictionary().Contains("F"_name)) {
    return false;
  }
  const std::int32_t flags = annotation.GetFlags();
  // One matching bit is enough either way. With flags_ 6 and an annotation whose flags are 2,
  // "set" finds bit 2 and "not set" finds the missing bit 4, so both select it.
  return ((set_ ? flags : ~flags) & flags_) != 0;
}

GOVSelectAnnotationByPrint::GOVSelectAnnotationByPrint(bool printed)
    : GOVClass({.id = 3179, .name = kName, .certify = GOVCertify::kAnnotations, .barrier = GOVBarrier::kShares}),
      printed_(printed) {
  Ready();
}

bool GOVSelectAnnotationByPrint::SelectAnnotation(GOAnnotation& annotation) {
  return ((annotation.GetFlags() & GOAnnotation::kPrint) != 0) == printed_;
}

GOVSelectAnnotAppearanceContentsFromAnnot::GOVSelectAnnotAppearanceContentsFromAnnot(bool selectOutside)
    : GOVClass({.id = 4754, .name = kName, .certify = GOVCertify::kNothing, .barrier = GOVBarrier::kLeads}),
      selectOutside_(selectOutside) {
  Ready();
}

bool GOVSelectAnnotAppearanceContentsFromAnnot::SelectObject(GOObject&) {
  const GOAnnotation* annotation = GOContextStack::GetCurrentAnnotation();
  // The object itself does not matter, only the annotation around it. Where there is none, as in
  // the page's own contents, the setting decides.
  return annotation ? annotation->IsSelected() : selectOutside_ != 0;
}

const GOVRegistration<GOVSelectAnnotation> kRegisterSelectAnnotation;
const GOVRegistration<GOVSelectAnnotationByFlags> kRegisterSelectAnnotationByFlags;
const GOVRegistration<GOVSelectAnnotationByPrint> kRegisterSelectAnnotationByPrint;
const GOVRegistration<GOVSelectAnnotAppearanceContentsFromAnnot> kRegisterSelectAnnotAppearanceContents;
