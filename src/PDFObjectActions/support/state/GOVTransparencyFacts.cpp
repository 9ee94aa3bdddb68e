/*
 * Answers questions about blend modes, soft masks and the looks of annotations from what the
 * objects hold at the moment. The functions keep no state between calls, so their order doesn't
 * matter.
 */
#include "PDFObjectActions/support/state/GOVTransparencyFacts.h"

#include <algorithm>
#include <array>

#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/state/GOGraphicsNames.h"
#include "pdf-core/objects/GAContainers.h"

bool GOVLetsBeneathPrint(const GOElement& element) {
  return element.GetBlendMode() == GOBlendModeName::kMultiply || element.GetBlendMode() == GOBlendModeName::kDarken;
}

bool GOVBlendsWithBackground(const GOElement& element) {
  // In PDF "Compatible" is an older name for "Normal", so both count as plain covering.
  return element.GetBlendMode() != GOBlendModeName::kNormal && element.GetBlendMode() != GOBlendModeName::kCompatible;
}

bool GOVBlendsAsLight(const GOElement& element) {
  using namespace GOBlendModeName;
  const GInternedName& mode = element.GetBlendMode();
  // Neither kMultiply nor kDarken is in the list, so no mode passes both this test and
  // GOVLetsBeneathPrint.
  return std::ranges::any_of(
      std::array{kScreen, kOverlay, kLighten, kColorDodge, kColorBurn, kHardLight, kSoftLight, kDifference, kExclusion},
      [&](const GInternedName& name) { return name == mode; });
}

GOSoftMaskDict* GOVGetLuminosityMask(const GOElement& element) {
  GOSoftMaskDict* const mask = element.GetSoftMask().Get();
  return mask && !mask->IsAlpha() ? mask : nullptr;
}

GOSoftMaskDict* GOVGetMaskOfGroup(const GOForm& form) {
  const GOContent* const content = form.GetParent();
  // The cast checks the owner as well: one that is no GOSoftMaskDict gives null.
  return content && content->IsKind(GOObjectKind::kSoftMaskContent) ? dynamic_cast<GOSoftMaskDict*>(content->GetOwner())
                                                                    : nullptr;
}

GTable<GAStream> GOVGetGroupedAppearances(const GOAnnotation& annotation) {
  GTable<GAStream> streams;
  const auto add = [&](const GAObject& object) {
    if (object.Is(kGAStream) && GAStream::FromObject(object).GetDict().Contains("Group"_name))
      streams.Append(GAStream::FromObject(object));
  };
  GADict appearances;
  // Without appearances the table comes back empty.
  if (!annotation.GetAppearanceDict(appearances)) return streams;
  for (const GInternedName& key : {"N"_name, "R"_name, "D"_name}) {
    GAObject look = appearances.Get(key);
    add(look);
    // A look is either a stream or a dictionary with a stream for each state, as check boxes have
    // for on and off. The iterator takes the dictionary before the loop reuses `look` for its
    // values.
    if (!look.Is(kGADict)) continue;
    for (GADictIterator states(GADict::FromObject(look)); states.NextValue(look);) add(look);
  }
  return streams;
}
