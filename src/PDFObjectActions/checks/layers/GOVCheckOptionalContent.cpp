/*
 * Runs the tests chosen in the mask tests_ once the document has been visited. The presence of
 * layers and of alternate configurations is read straight from the catalog, and the parsed OC
 * properties are fetched only if a test of names, order or usage needs them. Three helpers then go
 * through the configurations, each gathering names first so that it can report them together.
 * Fields also maps the settings of older versions to the mask.
 */
#include "PDFObjectActions/checks/layers/GOVCheckOptionalContent.h"

#include "PDFObjectActions/support/layers/GOVLayerChoice.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "VisitorFrameworkLayer/frame/GOVDocumentEnd.h"
#include "VisitorFrameworkLayer/frame/GOVOldEntry.h"
#include "pdf-core/objects/GADoc.h"

namespace {

const GText kCheckLayersName{492996, "Check layers"};
const GText kContainsLayers{4309114, "Document contains layers"};
const GText kOldContainsLayers{309114, "Document contains layers"};
const GText kHasAlternateConfigs{4310866, "Alternate layer configurations are present"};
const GText kConfigUnnamed{4310861, "Name missing in layer configuration"};
const GText kConfigsNamedAlike{4310862, "Multiple layer configurations with same name %[]ConfigName% found"};
const GText kLayerNotInOrder{4310865, "Layer %OCGroupName% is missing from order of configuration %[]ConfigName%"};
const GText kConfigHasUsage{4310864, "Layer configuration %[]ConfigName% contains application specific usage entry"};

}  // namespace

GOVCheckOptionalContent::GOVCheckOptionalContent(std::int32_t tests)
    : GOVClass({.id = 3244,
                .name = kCheckLayersName,
                .certify = GOVCertify::kOptionalContent,
                .kinds = GOVKinds::kDocument,
                .barrier = GOVBarrier::kShares,
                .needs = GOVFacts::kLayers | GOVFacts::kDocumentEnd}),
      tests_(tests) {
  Ready();
}

void GOVCheckOptionalContent::Fields(GOVFields& f) {
  constexpr std::int32_t kAnyProperties = kHasLayers | kHasProperties;
  f("ChecksToPerform", tests_);
  f.Since(4, tests_ & kAlternates);
  // The masks 1 and 3 are left out because the older settings can express them, as the last line
  // of this method shows.
  if (f.Since(3, tests_ != kHasLayers && tests_ != kAnyProperties)) f(2, tests_);
  bool anyProperties = !f.IsReading() && tests_ == kAnyProperties;
  if (f.Since(2, anyProperties) && f.GetVersion() == 2) f(1, anyProperties);
  // Before version 3 there was no mask to read. The flag of version 2 becomes 3 if set and 1 if
  // not, and version 1 has no flag, so it becomes 1.
  if (f.IsReading() && f.GetVersion() < 3) tests_ = anyProperties ? kAnyProperties : kHasLayers;
}

void GOVCheckOptionalContent::CheckEndVisitDocument(GODocument& document) {
  const GAObject entry = document.GetGADocRef().GetRoot().Get("OCProperties"_name);
  const GAObject layers = entry.Is(kGADict) ? GADict::FromObject(entry).Get("OCGs"_name) : GAObject();
  const bool hasLayers = layers.Is(kGAArray) && GAArray::FromObject(layers).GetCount() > 0;
  // An entry of any type but null satisfies kHasProperties, while kHasLayers needs an OCGs array
  // with at least one element. If both bits are set, there is still just one finding.
  if (((tests_ & kHasProperties) && !entry.IsNull()) || ((tests_ & kHasLayers) && hasLayers)) Finding(kContainsLayers);
  if (!entry.Is(kGADict)) return;
  // The key alone decides here, so an empty Configs array is reported as well.
  if ((tests_ & kAlternates) && GADict::FromObject(entry).Contains("Configs"_name)) Finding(kHasAlternateConfigs);

  const bool needsConfigs = tests_ & (kUnnamed | kSameNames | kMissingFromOrder | kUsageApplication);
  GOOCProperties* const properties = needsConfigs ? document.GetOCProperties() : nullptr;
  if (!properties) return;
  // Called without a test of the mask, because CheckNames looks at its two bits itself.
  CheckNames(*properties);
  if (tests_ & kMissingFromOrder) CheckGroupsInOrder(*properties);
  if (tests_ & kUsageApplication) CheckUsageApplication(*properties);
}

void GOVCheckOptionalContent::CheckNames(GOOCProperties& properties) {
  GTable<GString> seen, repeated;
  bool hasUnnamed = false;
  for (const auto& config : properties.GetConfigs()) {
    const GString name = config->GetName();
    // With kUnnamed set, empty names are kept out of the comparison. Without it they are compared
    // like other names, so two unnamed configurations count as having the same name.
    if (name.IsEmpty() && (tests_ & kUnnamed)) {
      hasUnnamed = true;
    } else {
      (seen.Contains(name) ? repeated : seen).AddUnique(name);
    }
  }
  if (hasUnnamed) Finding(kConfigUnnamed);
  if ((tests_ & kSameNames) && !repeated.IsEmpty()) SeparateFinding(kConfigsNamedAlike).Value("ConfigName", repeated);
}

void GOVCheckOptionalContent::CheckGroupsInOrder(GOOCProperties& properties) {
  // One set of listed layers for each configuration is built first, so that the loop over the
  // layers below needs only a lookup.
  std::vector<std::pair<GString, std::unordered_set<const GOOCGroup*>>> orders;
  for (const auto& config : properties.GetConfigs()) {
    // A configuration without an order is skipped, otherwise every layer would be reported as
    // missing from it.
    if (!config->HasOrder()) continue;
    const GTable<GOOCGroup*> listed = GOVListedLayers(*config);
    orders.emplace_back().first = config->GetName();
    orders.back().second.insert(listed.begin(), listed.end());
  }
  for (const GOOCGroup* layer : properties.GetGroups()) {
    // Gathers the configurations that leave this layer out, giving one finding for the layer
    // rather than one for each configuration.
    GTable<GString> names;
    for (const auto& order : orders) {
      if (!order.second.contains(layer)) names.Append(order.first);
    }
    if (!names.IsEmpty())
      SeparateFinding(kLayerNotInOrder).Value("ConfigName", names).Value("OCGroupName", GOVLayerName(*layer));
  }
}

void GOVCheckOptionalContent::CheckUsageApplication(GOOCProperties& properties) {
  GTable<GString> names;
  for (const auto& config : properties.GetConfigs()) {
    // Only the presence of the key is tested, not what it holds.
    if (config->GetDictionary().Contains("AS"_name)) names.Append(config->GetName());
  }
  if (!names.IsEmpty()) Finding(kConfigHasUsage).Value("ConfigName", names);
}

// Stored entries get the same text whatever they contain.
void GOVCheckOptionalContent::InterpretEntry(GOVOldEntry& entry) { entry.Put(kOldContainsLayers.ToString()); }

const GOVRegistration<GOVCheckOptionalContent> kRegisterCheckOptionalContent;
