#pragma once

#include "ReportGenerationLayer/xml/GrXMLReportGenerator.h"

// Version 2 of the XML report: names are attributes, and instances with equal values share an element.
class GrXMLReportGeneratorV2 final : public GrXMLReportGenerator {
 public:
  using GrXMLReportGenerator::GrXMLReportGenerator;

 private:
  DocumentType GetDocumentType() const override;
  void WriteConstant(const GString& name, const GString* value) override;
  void WriteInstances(const GrReportItem& item) override;
  void WriteColorInstance() override;
  void StartVariable(const GString& name) override;
  void WriteVariableText(const GString& text) override { WriteText(text); }
};
