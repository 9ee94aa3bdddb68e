/*
 * Turns a table of device-link profiles, keyed by source and target colour type, into remapping
 * rules that share one set of colour management settings. The table comes from the constructor or
 * from stored settings, where Fields keeps it as an array of streams by way of WriteLinks and
 * ReadLinks. CheckSettings refuses an empty table; ExpandInto makes one rule per link, sorts the
 * rules and hands them to ExpandRemap.
 */
#include "PDFObjectActions/fixes/colour/GOVChangeApplyDeviceLink.h"

#include <algorithm>
#include <tuple>

#include "BasicFrameworkCoreLayer/core/GInternedName.h"
#include "PDFObjectActions/fixes/colour/GOVChangeColorManagement.h"
#include "PDFObjectActions/fixes/colour/GOVColorRemapData.h"
#include "VisitorFrameworkLayer/base/GOVisitorBase.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "colour/GCICCProfile.h"
#include "colour/GCICCProfileCache.h"
#include "pdf-core/filters/GAFilterImps.h"
#include "pdf-core/objects/GAContainers.h"
#include "pdf-core/objects/GADoc.h"
#include "pdf-core/objects/GAScalars.h"
#include "pdf-core/objects/GAStream.h"
#include "pdf-core/settings/GSettingsStore.h"

namespace {

// Any type but RGB and CMYK counts as grey, so another kind of link end would need a branch of its
// own here.
GOVColorRemapData::Family FamilyOfLinkEnd(std::int32_t type) {
  return type == kGCRGB    ? GOVColorRemapData::kDeviceRGB
         : type == kGCCMYK ? GOVColorRemapData::kDeviceCMYK
                           : GOVColorRemapData::kDeviceGray;
}

}  // namespace

GOVChangeApplyDeviceLink::GOVChangeApplyDeviceLink(const GCDeviceLinkMapping& links, GOVSideMode mode)
    : GOVClass({.id = 4520, .name = kName, .certify = GOVCertify::kColor, .kinds = kRemapKinds}),
      links_(links),
      mode_(mode) {
  Ready();
}

void GOVChangeApplyDeviceLink::Fields(GOVFields& f) {
  f("ApplyDeviceLinkInfo", links_);
  if (f.IsWriting()) f.GetTarget().PutObject(1, WriteLinks(f.GetTarget().GetDoc()));
  if (f.IsReading()) {
    GAObject stored;
    f.GetSource().GetObject(1, stored);
    ReadLinks(stored);
    // Reset before the choice under tag 2 is read, so that the mode held before the read has no
    // bearing on the result.
    mode_ = kGOVFillsAndStrokes;
  }
  f.Choice("ConvertFillStroke", 2, mode_, kGOVFillsOnly, kGOVFillsAndStrokes);
}

// The types go into each stream's dictionary, where ReadLinks looks for them to rebuild the key. A
// link without a profile becomes a stream without data, which keeps its pair of types.
GAObject GOVChangeApplyDeviceLink::WriteLinks(const GADoc& doc) const {
  const GAArray streams(doc);
  for (const auto& link : links_) {
    const GADict dict(doc);
    dict.Put("SourceColorType"_name, GANumber(doc, link.key.GetSourceType()));
    dict.Put("TargetColorType"_name, GANumber(doc, link.key.GetTargetType()));
    streams.Append(GAStream(doc, dict, link.value ? link.value->GetData() : GBuffer(), {GAFlateFilterImp::Create()}));
  }
  return streams;
}

void GOVChangeApplyDeviceLink::ReadLinks(const GAObject& stored) {
  // Emptied first: stored settings that hold no array leave no links from before, and
  // CheckSettings then refuses the fix.
  links_.RemoveAll();
  if (!stored.Is(kGAArray)) return;
  const GAArray streams = GAArray::FromObject(stored);
  for (std::int32_t i = 0; i < streams.GetCount(); ++i) {
    const GAStream stream = GAStream::FromObject(streams.GetAt(i));
    const auto typeOf = [&](const GInternedName& key) {
      return GANumber::FromObject(stream.GetDict().Get(key)).GetInteger();
    };
    links_.Add(typeOf("SourceColorType"_name), typeOf("TargetColorType"_name),
               GCICCProfileCache::Instance()->GetDeviceLinkProfile(*stream.GetInStream(true)));
  }
}

bool GOVChangeApplyDeviceLink::CheckSettings(GString& message) const {
  if (links_.GetCount() == 0) message = kNoLink.ToString();
  return links_.GetCount() > 0;
}

void GOVChangeApplyDeviceLink::ExpandInto(GOVisitorList& list) const {
  GOVChangeColorManagement settings;
  settings.SetCMMMode(GOVChangeColorManagement::kManaged, GOVChangeColorManagement::kMain);  // links count only then
  settings.SetDeviceLinkMapping(links_, GOVChangeColorManagement::kMain);
  GTable<GOVColorRemapData> rules;
  for (const auto& link : links_) {
    rules.Append(MakeRule(FamilyOfLinkEnd(link.key.GetSourceType()), FamilyOfLinkEnd(link.key.GetTargetType())));
  }
  // Each rule sees what those before it made: a link within one family must not get the results of the others.
  std::ranges::sort(rules, {}, [](const GOVColorRemapData& rule) {
    // False sorts before true, so rules that stay within one family come first; the rest follow by
    // falling source kind, then rising target. With RGB to CMYK and CMYK to CMYK, the second runs
    // first and doesn't touch the colours that the other makes.
    return std::tuple(rule.GetSourceColorSpaceKind() != rule.GetModeCode(), -rule.GetSourceColorSpaceKind(),
                      rule.GetModeCode());
  });
  ExpandRemap(list, settings, rules, mode_);
}

const GOVRegistration<GOVChangeApplyDeviceLink> kRegisterChangeApplyDeviceLink;
