/*
 * Fits the shared report writer to a form where lists have wrapper elements. The start hooks open
 * a wrapper and the end hooks close whatever is open, so the two have to be called in pairs.
 */
#pragma once

#include "ReportGenerationLayer/xml/GrXMLReportGenerator.h"

// Version 1 of the XML report: names and values are pairs of elements, and every instance has its own.
class GrXMLReportGeneratorV1 final : public GrXMLReportGenerator {
 public:
  using GrXMLReportGenerator::GrXMLReportGenerator;

 private:
  DocumentType GetDocumentType() const override;
  void StartConstants() override { StartElement("ConstantPairs"); }
  void WriteConstant(const GString& name, const GString* value) override;
  void EndConstants() override { EndElement(); }
  void WriteInstances(const GrReportItem& item) override;
  void StartVariable(const GString& name) override;
  void WriteVariableText(const GString& text) override { WriteElement("VarValue", text); }
  void StartVariableParts() override { StartElement("VarPairs"); }
  void EndVariableParts() override { EndElement(); }
  void WriteEntryLocations(const GrReportItem& item) override;
  // The locations get no element of their own here, unlike the Instance that version 2 puts around
  // them.
  void EndColorInstance(const GrReportItem&) override { WriteColorPageLocations(); }
};
