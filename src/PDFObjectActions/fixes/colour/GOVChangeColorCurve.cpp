/*
 * Keeps the set of named tone curves of the colour curve fix: creates it for each variant, names
 * the fix after it, and stores and reads it. Curves live in a dictionary, with a list of names
 * beside it for their order, and PutCurve keeps the two in step. Fields writes pairs of name and
 * curve text; settings older than version 2 hold functions instead and go through
 * ConvertOldSettings, which also sorts out the names that changed.
 */
#include "PDFObjectActions/fixes/colour/GOVChangeColorCurve.h"

#include <utility>
#include <vector>

#include "BasicFrameworkCoreLayer/functions/GSampledFunction.h"
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/functions/GOFunction.h"
#include "PDFObjectLayer/functions/GOFunctionType0.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "pdf-core/objects/GADefaultDoc.h"
#include "pdf-core/settings/GSettingsStore.h"

namespace {

const GText kCurveName{474021, "Apply %1 curve"};
const GText kCurveFinding{4311081, "Applied color curve on %[]ObjectType%"};
const GText kCurveOfAnyColor{474027, "color"};
// The first whose curve is there names the fix.
const std::pair<const char*, GText> kCurveWords[] = {{"BuiltIn-Gray", {474022, "Gray"}},
                                                     {GOVChangeColorCurve::kCombinedRGB, {474023, "RGB"}},
                                                     {"BuiltIn-L", {474024, "Lab"}},
                                                     {GOVChangeColorCurve::kCombinedCMYK, {474025, "CMYK"}},
                                                     {GOVChangeColorCurve::kCombinedOther, {474026, "color"}}};

// A name and, under the next tag, its curve.
constexpr std::int32_t kCurveCountTag = 1, kOldCombinedCurveTag = 101, kFirstCurveTag = 201, kTagsPerCurve = 2;

// The order given here becomes the order in which the curves are stored. A variant without a case,
// such as kNoCurves, starts empty and gets its curves from SetCurve or from stored settings.
std::vector<const char*> InitialCurveNames(GOVChangeColorCurve::Variant variant) {
  using Fix = GOVChangeColorCurve;
  switch (variant) {
    case Fix::kGray:
      return {"BuiltIn-Gray"};
    case Fix::kRGB:
      return {Fix::kCombinedRGB, "BuiltIn-Red", "BuiltIn-Green", "BuiltIn-Blue"};
    case Fix::kLab:
      return {"BuiltIn-L", "BuiltIn-a", "BuiltIn-b"};
    case Fix::kCMYK:
      return {Fix::kCombinedCMYK, "BuiltIn-Cyan", "BuiltIn-Magenta", "BuiltIn-Yellow", "BuiltIn-Black"};
    case Fix::kSeparations:
      return {"BuiltIn-Cyan", "BuiltIn-Magenta", "BuiltIn-Yellow", "BuiltIn-Black", Fix::kCombinedOther};
    default:
      return {};
  }
}

// Calls `use(name, tag of the curve)`.
void ForEachStoredCurve(GOVFields& f, const auto& use) {
  std::int32_t count = 0;
  f(kCurveCountTag, count);
  // Ends at the stored count or at the first missing name, whichever comes first. With a count of
  // 3, the names are at 201, 203 and 205 and their curves at 202, 204 and 206.
  for (std::int32_t tag = kFirstCurveTag; count > 0 && f.Has(tag); --count, tag += kTagsPerCurve) {
    GBuffer name;
    f(tag, name);
    use(name, tag + 1);
  }
}

// Null unless it is a sampled function of one input.
GOColorCurve::Function ReadFunctionSetting(const GSettingsStore& store, std::int32_t tag) {
  GAObject object;
  if (!store.GetObject(tag, object) || !object.Is(kGAStream)) return {};
  object.CopyIntoDoc(GAGetDefaultDoc());
  const GSharedObject<GOFunction> function = GOObjectFactory::GetInstance()->CreateFunction(object);
  const auto* sampled = dynamic_cast<const GOFunctionType0*>(function.Get());
  if (!sampled || sampled->GetInputCount() != 1) return {};
  // The result is a new function object, since the one it is made from belongs to a function that
  // is released on return.
  return std::make_shared<GSampledFunction>(sampled->GetSampledFunction());
}

// Process inks were once named like spot colours.
GBuffer TranslateOldChannelName(const GBuffer& name) {
  // Spot names of process inks get the built-in prefix: if the list has Cyan, "Spot-Cyan" becomes
  // "BuiltIn-Cyan". Other names, such as "Spot-Gold", come back as they are.
  for (const std::string_view ink : GOColorantNames::kProcess) {
    if (name.ToStdString() == std::string(kGOSpotPrefix).append(ink))
      return GBuffer(std::string(kGOBuiltInPrefix).append(ink));
  }
  return name;
}

}  // namespace

GOVChangeColorCurve::GOVChangeColorCurve(Variant variant)
    : GOVClass({.id = variant,
                .finding = kCurveFinding,
                .certify = GOVCertify::kRenderingContent,
                .kinds = (GOVKinds::kAllContents | GOVKinds::kColorSpaceResource) - GOVKinds::kSoftMaskContent,
                .version = 2}) {
  // PutCurve rather than SetCurve, so that Ready is called once, after the last curve is in.
  for (const char* name : InitialCurveNames(variant)) PutCurve(GBuffer(name), {});
  Ready();
}

void GOVChangeColorCurve::SetCurve(const GBuffer& name, const GOColorCurve& curve) {
  PutCurve(name, curve);
  Ready();
}

void GOVChangeColorCurve::PutCurve(const GBuffer& name, const GOColorCurve& curve) {
  // Must be tested before the curve is put, or the name would never be added. A name that is
  // already there keeps its place and gets the new curve, so the list holds each key of the
  // dictionary once.
  if (!curves_.Contains(name)) names_.Append(name);
  curves_.Put(name, curve);
}

GString GOVChangeColorCurve::GetName() const {
  // The order of the table decides: a fix with both "BuiltIn-Gray" and "Combined-Other" is named
  // after Gray. One with just "Combined-All" matches no entry and gets the general word.
  for (const auto& [curve, word] : kCurveWords) {
    if (HasCurve(curve)) return kCurveName.Format(word);
  }
  return kCurveName.Format(kCurveOfAnyColor);
}

void GOVChangeColorCurve::Fields(GOVFields& f) {
  if (f.IsWriting()) {
    f.GetTarget().SetLong(kCurveCountTag, curves_.GetCount());
    std::int32_t tag = kFirstCurveTag;
    for (const GBuffer& name : names_) {
      GOVWriteField(f.GetTarget(), tag++, name);
      // Find is dereferenced unchecked; this relies on PutCurve, which gives each listed name a
      // curve.
      GOVWriteField(f.GetTarget(), tag++, curves_.Find(name)->ToText());
    }
  }
  if (!f.IsReading()) return;
  // Both are cleared together: a name left in the list without its curve would break the next
  // write.
  curves_.RemoveAll();
  names_.Clear();
  if (f.GetVersion() < 2) return ConvertOldSettings(f);
  ForEachStoredCurve(f, [&](const GBuffer& name, std::int32_t tag) {
    GBuffer text;
    f(tag, text);
    PutCurve(name, GOColorCurve::GOColorCurveFromText(text));
  });
}

void GOVChangeColorCurve::ConvertOldSettings(GOVFields& f) {
  // Old curves are gathered under their stored names first, because the name for the combined
  // function depends on which channels are there.
  GDict<GBuffer, GOColorCurve::Function> channels;
  ForEachStoredCurve(
      f, [&](const GBuffer& name, std::int32_t tag) { channels.Put(name, ReadFunctionSetting(f.GetSource(), tag)); });
  const auto has = [&](const char* name) { return channels.Contains(GBuffer(name)); };
  const GOColorCurve::Function combined = ReadFunctionSetting(f.GetSource(), kOldCombinedCurveTag);

  GBuffer combinedName;
  // A lone channel has no combined curve beside it, so a combined function takes that channel's
  // name; without one the name stays empty. Among several channels, red leads to "Combined-RGB"
  // and cyan to "Combined-CMYK", while Lab channels get none. The tests see names before
  // translation: "Spot-Cyan" with "Spot-Gold" leads to "Combined-All".
  if (channels.GetCount() == 1) {
    if (combined) combinedName = TranslateOldChannelName((*channels.begin()).key);
  } else if (has("BuiltIn-Red")) {
    combinedName = GBuffer(kCombinedRGB);
  } else if (!has("BuiltIn-L") && !channels.IsEmpty()) {
    combinedName = GBuffer(has("BuiltIn-Cyan") ? kCombinedCMYK : kCombinedAll);
  }
  if (!combinedName.IsEmpty()) PutCurve(combinedName, GOColorCurve::GOColorCurveFromFunction(combined));
  for (const auto& channel : channels) {
    if (!curves_.Contains(channel.key))
      PutCurve(TranslateOldChannelName(channel.key), GOColorCurve::GOColorCurveFromFunction(channel.value));
  }
}

const GOVRegistration<GOVChangeColorCurve> kRegisterChangeColorCurve([](auto add) {
  using Fix = GOVChangeColorCurve;
  // Each variant is registered under its own ID: 4794 for the one without curves, and 4809 to 4813
  // for kGray to kSeparations.
  for (const Fix::Variant variant : {Fix::kGray, Fix::kRGB, Fix::kLab, Fix::kCMYK, Fix::kSeparations, Fix::kNoCurves})
    add(variant);
});
