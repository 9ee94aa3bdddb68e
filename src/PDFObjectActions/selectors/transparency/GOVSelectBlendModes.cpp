/*
 * Compares the blend modes of an element with a list of names. The list starts with the standard
 * modes and can be changed in two ways when settings pass through: by a tick for each standard
 * mode, or by an array of names that may hold others as well.
 */
#include "PDFObjectActions/selectors/transparency/GOVSelectBlendModes.h"

#include <algorithm>

#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectLayer/state/GOGraphicsNames.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "pdf-core/objects/GAContainers.h"
#include "pdf-core/settings/GSettingsStore.h"

namespace {

GTable<GInternedName> StandardBlendModes() {
  using namespace GOBlendModeName;
  return {kCompatible, kNormal,    kMultiply,   kScreen,    kOverlay, kDarken,     kLighten, kColorDodge, kColorBurn,
          kHardLight,  kSoftLight, kDifference, kExclusion, kHue,     kSaturation, kColor,   kLuminosity};
}

}  // namespace

GOVSelectBlendModes::GOVSelectBlendModes(Mode mode)
    : GOVClass({.id = 4390, .name = kName, .certify = GOVCertify::kRenderingContent, .barrier = GOVBarrier::kShares}),
      mode_(mode),
      listed_(StandardBlendModes()) {
  Ready();
}

void GOVSelectBlendModes::Fields(GOVFields& f) {
  constexpr std::int32_t kListTag = 2;
  f("BlendModeValues", 1, mode_);
  const GTable<GInternedName> standard = StandardBlendModes();
  GTable<GInternedName> ticked;
  bool changed = false;
  for (const GInternedName& name : standard) {
    bool on = listed_.Contains(name);
    f(std::string("Blend").append(name.View()).c_str(), on);
    // Compared with the list as it was, which stays untouched until all ticks are through.
    changed = changed || on != listed_.Contains(name);
    if (on) ticked.Append(name);
  }
  // Replaced only when a tick changed, since the ticks know just the standard names and would drop
  // the others.
  if (changed) listed_ = ticked;

  // Set first, so that settings without a stored array leave the standard list and not an earlier
  // one.
  if (f.IsReading()) listed_ = standard;
  if (!f.Since(2, listed_ != standard)) return;
  if (f.IsWriting()) {
    const GAArray names(f.GetTarget().GetDoc());
    for (const GInternedName& name : listed_) names.Append(f.GetTarget().MakeByteStringValue(name.GetText()));
    f.GetTarget().PutObject(kListTag, names);
  } else if (GAObject stored; f.Has(kListTag) && f.GetSource().GetObject(kListTag, stored) && stored.Is(kGAArray)) {
    listed_ = {};
    // Names are written as strings but read as either; the first entry of another type ends the
    // list.
    for (GAArrayIterator names(GAArray::FromObject(stored)); names.Next(stored) && stored.Is(kGAName | kGAString);)
      listed_.Append(stored.Is(kGAName) ? GAName::FromObject(stored).GetName()
                                        : GInternedName(GAString::FromObject(stored).GetBytes()));
  }
}

bool GOVSelectBlendModes::SelectElement(GOElement& element) {
  const GTable<GInternedName>& modes = element.GetBlendModes();
  // With Normal and Multiply on an element and only Normal listed, not all are listed: kAllListed
  // rejects it and the other mode selects it. An element without modes counts as all listed.
  return std::all_of(modes.begin(), modes.end(), [&](const GInternedName& mode) { return listed_.Contains(mode); }) ==
         (mode_ == kAllListed);
}

const GOVRegistration<GOVSelectBlendModes> kRegisterSelectBlendModes;
