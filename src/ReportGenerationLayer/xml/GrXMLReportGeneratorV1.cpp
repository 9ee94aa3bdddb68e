/*
 * Supplies the first version's part of the document type and writes constants, variables and
 * instances as nested elements that fit it. The shared base class reaches these methods as virtual
 * hooks. What they write has to keep the names and the order that the declarations give, or the
 * file no longer agrees with the document type it carries.
 */
#include "ReportGenerationLayer/xml/GrXMLReportGeneratorV1.h"

#include <set>

GrXMLReportGenerator::DocumentType GrXMLReportGeneratorV1::GetDocumentType() const {
  static constexpr Declaration kConstants[] = {{"ConstantPairs", "(ConstantPair*)"},
                                               {"ConstantPair", "(ConstantName, ConstantValue?)"},
                                               {"ConstantName", "(#PCDATA)"},
                                               {"ConstantValue", "(#PCDATA)"}};
  static constexpr Declaration kVariables[] = {
      {"Occurences", "(Occurence*)"}, {"Occurence", "(VarPairs,Location)"},          {"VarName", "(#PCDATA)"},
      {"VarValue", "(#PCDATA)"},      {"VarPair", "(VarName,(VarValue|VarPairs)?)"}, {"VarPairs", "(VarPair*)"}};
  return {.root = "XMLReport",
          .constants = kConstants,
          .instance = {},
          .entryContent = "(PreflightResultEntryMessage | Location)*",
          .contextContent = "(BaseString,ConstantPairs,Occurences)",
          .variables = kVariables};
}

void GrXMLReportGeneratorV1::WriteConstant(const GString& name, const GString* value) {
  StartElement("ConstantPair");
  WriteElement("ConstantName", name);
  if (value) WriteElement("ConstantValue", *value);
  EndElement();
}

// Leaves VarPair open, since its value, a text or nested VarPairs, may still follow the name.
void GrXMLReportGeneratorV1::StartVariable(const GString& name) {
  StartElement("VarPair");
  WriteElement("VarName", name);
}

void GrXMLReportGeneratorV1::WriteInstances(const GrReportItem& item) {
  const GTable<GInternedName> keys = item.GetConfiguration().GetInstanceKeys();
  StartElement("Occurences");
  for (std::int32_t i = 0; i < CountInstances(item); ++i) {
    StartElement("Occurence");
    StartVariableParts();
    for (const GInternedName& key : keys) WriteVariable(key, item.GetValue(i, key));
    EndVariableParts();
    WriteItemLocation(item, i);
    EndElement();
  }
  EndElement();
}

void GrXMLReportGeneratorV1::WriteEntryLocations(const GrReportItem& item) {
  std::set<std::int32_t> pages;
  // The set names each page once and in ascending order: instances on pages 4, 2 and 4 give
  // locations for 2 and 4.
  for (std::int32_t i = 0; i < CountInstances(item); ++i) pages.insert(item.GetInstancePageIndex(i));
  // Instances without a page add this marker to the set, and it must not be written as a location.
  pages.erase(GrValueGroup::kNoPage);
  for (const std::int32_t page : pages) WriteLocation(page);
}
