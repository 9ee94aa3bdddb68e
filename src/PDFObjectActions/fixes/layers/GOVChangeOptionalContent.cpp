/*
 * Repairs the configurations of a document's layers in one pass, each repair switched by a bit in
 * repairs_. ChangeDocument drops the alternate configurations first, so that the loop need not
 * repair what goes anyway. For each configuration left it settles the name before the other
 * repairs, because their findings quote it. The local function repaired adds a finding and turns
 * the result to kChanged.
 */
#include "PDFObjectActions/fixes/layers/GOVChangeOptionalContent.h"

#include <algorithm>

#include "PDFObjectActions/support/layers/GOVLayerChoice.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

namespace {

const GText kFixLayersName{473820, "Fix layers"};
const GText kNamedConfig{4310930, "Added name for layer configuration"};
const GText kMadeConfigUnique{4310931, "Made layer configuration name unique"};
const GText kRemovedOrder{4310932, "Removed order from layer configuration %ConfigName%"};
const GText kRemovedUsage{4310933, "Removed application specific usage from layer configuration %ConfigName%"};
const GText kRemovedAlternates{4310934,
                               "Removed all alternate layer configurations, keeping only the default configuration"};

// A configuration without a list is not incomplete. With layers A, B and C and a list of A and C,
// the missing B makes it so.
bool HasIncompleteOrder(GOOCConfigDict& config, const GTable<GOOCGroup*>& layers) {
  const GTable<GOOCGroup*> order = GOVListedLayers(config);
  const std::unordered_set<const GOOCGroup*> listed(order.begin(), order.end());
  return config.HasOrder() &&
         std::any_of(layers.begin(), layers.end(), [&](const GOOCGroup* layer) { return !listed.contains(layer); });
}

// The layers that are turned on or off for printing stay so.
void RemoveUsageApplication(GOOCProperties& layers, GOOCConfigDict& config) {
  GOOCGroupStateMap states, printed;
  // Both states must be read before "AS" goes, because that entry can make the printed state
  // differ from the default one. A layer that is on by default but off in print is then set to
  // off.
  config.GetStates(states);
  config.GetPrintedStates(printed);
  config.GetDictionary().Remove("AS"_name);
  for (const GOOCGroup* layer : layers.GetGroups()) {
    if (states.at(layer) != printed.at(layer)) config.SetGroupState(*layer, printed.at(layer));
  }
}

}  // namespace

GOVChangeOptionalContent::GOVChangeOptionalContent(std::uint32_t repairs)
    : GOVClass({.id = 4763,
                .name = kFixLayersName,
                .certify = GOVCertify::kOptionalContent,
                .kinds = GOVKinds::kDocument,
                .needs = GOVFacts::kLayers}),
      repairs_(repairs) {
  Ready();
}

void GOVChangeOptionalContent::Fields(GOVFields& f) {
  f.Bit("AddMissingOCCDNames", 1, repairs_, kAddNames);
  f.Bit("MakeOCCDNamesUnique", 2, repairs_, kMakeNamesUnique);
  f.Bit("RemoveOCCDOrderArray", 3, repairs_, kRemoveIncompleteOrder);
  f.Bit("RemoveOCCDASEntry", 4, repairs_, kRemoveUsageApplication);
  f.Bit("RemoveConfigsKey", 5, repairs_, kRemoveAlternates, 2);
}

GOVEdit::Result GOVChangeOptionalContent::ChangeDocument(GODocument& document) {
  GOOCProperties* const properties = document.GetOCProperties();
  // A document without layers has no such properties.
  if (!properties) return kUnchanged;
  Result result = kUnchanged;
  const auto repaired = [&](const GText& text, const GString& name) {
    SeparateFinding(text).Value("ConfigName", name);
    result = kChanged;
  };
  if ((repairs_ & kRemoveAlternates) && properties->RemoveAlternateConfigs()) repaired(kRemovedAlternates, {});

  const GTable<GOOCGroup*> layers = properties->GetGroups();
  GTable<GString> seen;
  std::int32_t generated = 0;
  for (const auto& config : properties->GetConfigs()) {
    GString name = config->GetName();
    if ((repairs_ & kAddNames) && name.IsEmpty()) {
      // Counts the generated names, not the configurations: the first is Config_0, the next
      // Config_1.
      name = GString("Config_") + GString::GStringFromLong(generated++);
      config->SetName(name);
      repaired(kNamedConfig, name);
    }
    // Runs after the naming, so a generated name that is taken gets a number, too.
    if ((repairs_ & kMakeNamesUnique) && seen.Contains(name)) {
      const GString stem = name;
      // The number is added to the original name, not to the last attempt: three times "Print"
      // gives Print, Print1 and Print2. If empty names are not filled, a second empty one becomes
      // "1".
      for (std::int32_t number = 1; seen.Contains(name); ++number) name = stem + GString::GStringFromLong(number);
      config->SetName(name);
      repaired(kMadeConfigUnique, name);
    }
    // Holds the final name, so later configurations are compared with what was really set.
    seen.Append(name);
    if ((repairs_ & kRemoveUsageApplication) && config->GetDictionary().Contains("AS"_name)) {
      RemoveUsageApplication(*properties, *config);
      repaired(kRemovedUsage, name);
    }
    if ((repairs_ & kRemoveIncompleteOrder) && HasIncompleteOrder(*config, layers)) {
      // Emptying the tree changes just the memory; WriteOrder carries it over.
      config->GetOrder().children.clear();
      config->WriteOrder();
      repaired(kRemovedOrder, name);
    }
  }
  return result;
}

const GOVRegistration<GOVChangeOptionalContent> kRegisterChangeOptionalContent;
