/*
 * Writes names as attributes and gathers instances with equal values, so that the values are
 * written once, followed by the location of each instance in the group. Grouping hashes the values
 * of an instance and then compares them with the first instance of a candidate group.
 */
#include "ReportGenerationLayer/xml/GrXMLReportGeneratorV2.h"

#include <algorithm>
#include <vector>

namespace {

using InstanceGroup = std::vector<std::int32_t>;

// In the order of their first instances.
std::vector<InstanceGroup> GroupByValues(const GrReportItem& item, std::int32_t count,
                                         const std::vector<GInternedName>& keys) {
  std::vector<InstanceGroup> groups;
  GrHashIndex index;
  for (std::int32_t i = 0; i < count; ++i) {
    // A missing value counts as 0. Hashes of 5 and 7 give (0 * 31 + 5) * 31 + 7 = 162, so the
    // order of the keys matters.
    std::uint32_t hash = 0;
    for (const GInternedName& key : keys) {
      const GrValue* value = item.GetValue(i, key);
      hash = hash * 31 + (value ? value->Hash() : 0);
    }
    // Equal hashes may come from different values, so this decides. Two missing values are equal,
    // a missing and a present one are not. Without keys it holds for any two instances.
    const auto hasItsValues = [&](std::uint32_t group) {
      return std::all_of(keys.begin(), keys.end(), [&](const GInternedName& key) {
        const GrValue *own = item.GetValue(i, key), *other = item.GetValue(groups[group].front(), key);
        return own == other || (own && other && own->IsEqual(*other));
      });
    };
    if (const std::uint32_t group = index.Find(hash, hasItsValues); group != GrHashIndex::kNone) {
      groups[group].push_back(i);
    } else {
      groups.push_back({i});
      // The index numbers its entries by the order of adding, so each new group needs exactly one
      // Add to keep both in step.
      index.Add(hash);
    }
  }
  return groups;
}

}  // namespace

GrXMLReportGenerator::DocumentType GrXMLReportGeneratorV2::GetDocumentType() const {
  constexpr const char* kName = "\n   name CDATA #REQUIRED";
  static constexpr Declaration kConstants[] = {{"Const", "(#PCDATA)", kName}};
  static constexpr Declaration kInstance[] = {{"Instance", "(Var*,Location*)"}};
  static constexpr Declaration kVariables[] = {{"Var", "(#PCDATA|Var)*", kName}};
  return {.root = "NorvaneReport",
          .constants = kConstants,
          .instance = kInstance,
          .entryContent = "(PreflightResultEntryMessage*)",
          .contextContent = "(BaseString,Const*,Instance*)",
          .variables = kVariables};
}

void GrXMLReportGeneratorV2::WriteConstant(const GString& name, const GString* value) {
  StartElement("Const");
  WriteAttribute("name", name);
  if (value) WriteText(*value);
  EndElement();
}

void GrXMLReportGeneratorV2::StartVariable(const GString& name) {
  StartElement("Var");
  WriteAttribute("name", name);
}

void GrXMLReportGeneratorV2::WriteInstances(const GrReportItem& item) {
  std::vector<GInternedName> keys;
  for (const GInternedName& key : item.GetConfiguration().GetInstanceKeys()) {
    // These keys are dropped before the grouping, so they are not written and do not keep
    // instances apart.
    if (!key.GetText().View().starts_with("Instances")) keys.push_back(key);
  }
  for (const InstanceGroup& group : GroupByValues(item, CountInstances(item), keys)) {
    StartElement("Instance");
    // The first instance can stand for the group, as the others have equal values for these keys.
    for (const GInternedName& key : keys) WriteVariable(key, item.GetValue(group.front(), key));
    for (const std::int32_t instance : group) WriteItemLocation(item, instance);
    EndElement();
  }
}

void GrXMLReportGeneratorV2::WriteColorInstance() {
  StartElement("Instance");
  WriteColorPageLocations();
  EndElement();
}
