#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>

#include "BasicFrameworkCoreLayer/platform/GPathName.h"
#include "ReportGenerationLayer/generator/GrReportGenerator.h"
#include "ReportGenerationLayer/generator/GrReportGeneratorColor.h"
#include "ReportGenerationLayer/generator/GrReportObjectLocator.h"

class GlxWriter;
class GrValueInkCoverage;
struct GrFileFacts;

// Writes a report as an XML file that holds its own document type. This is what both versions share: the frame, the
// entries, their places and the parts of composed values. The file takes the place of an old one when it is complete.
class GrXMLReportGenerator : public GrReportGenerator, public GrReportGeneratorColor {
 public:
  // The document, which is borrowed and may be null, gives the boxes of objects.
  GrXMLReportGenerator(GrReportDatabaseSet& reportData, GODocument* document, const GPathName& outputPath);

  // Negative limits are none, as they are at first.
  void SetMaxReportItems(std::int32_t count) { GetItemLimits().SetAllLimits(count); }
  void SetInstanceLimit(std::int32_t count) { instanceLimit_ = count; }
  // Takes the place of the path that the findings have for the document.
  void SetDocumentPath(const GPathName& path) { documentPath_ = path; }

 protected:
  // An element of the document type.
  struct Declaration {
    const char* name;
    const char* content;
    const char* attributes = nullptr;
  };
  // What differs between the document types, by the places where it stands among the rest.
  struct DocumentType {
    const char* root;
    std::span<const Declaration> constants, instance;
    const char *entryContent, *contextContent;
    std::span<const Declaration> variables;
  };
  virtual DocumentType GetDocumentType() const = 0;

  // Inside an entry's string context.
  virtual void StartConstants() {}
  virtual void WriteConstant(const GString& name, const GString* value) = 0;
  virtual void EndConstants() {}
  virtual void WriteInstances(const GrReportItem& item) = 0;
  virtual void WriteColorInstance() {}
  // A variable is an element that holds a text, further variables, or nothing.
  virtual void StartVariable(const GString& name) = 0;
  virtual void WriteVariableText(const GString& text) = 0;
  virtual void StartVariableParts() {}
  virtual void EndVariableParts() {}
  // Behind the message of an entry that is no colour information.
  virtual void WriteEntryLocations(const GrReportItem&) {}

  void StartElement(const char* name);
  void EndElement();
  void WriteElement(const char* name, const GString& text);
  void WriteAttribute(const char* name, const GString& value);
  void WriteText(const GString& text);

  // How many of an item's instances are written.
  std::int32_t CountInstances(const GrReportItem& item) const;
  void WriteVariable(const GInternedName& key, const GrValue* value);
  void WriteItemLocation(const GrReportItem& item, std::int32_t instance);
  void WriteLocation(std::int32_t pageIndex, const std::optional<GRect>& box = {});
  // Those of the colour space that was described last.
  void WriteColorPageLocations();

 private:
  void WriteReport() override;
  void WriteDTD();
  void WriteCounts();
  void WriteEntry(const GrReportItem& item);
  void StartMessage(const GString& text);
  void StartStringContext(const GrReportItem& item);
  void WriteItemContext(const GrReportItem& item);
  void WritePart(const GString& name, const GString& text);
  void WriteFileFacts(const GrFileFacts& facts);
  void WriteInkCoverage(const GrValueInkCoverage& coverage);
  template <class Number>
  void WriteNumberAttribute(const char* name, Number value);

  void WriteColorSpaceName(const GString& name) override;
  void WriteColorSpaceLink(const GrReportItem& item, std::int32_t instance) override;
  void WriteColorSpacePages(const GString& pages) override;
  void WriteColorNote(const GString& text) override { WriteConstant(text, nullptr); }
  void WriteLabelValue(const GString& label, const GString& value) override { WriteConstant(label, &value); }
  void EndColorSpace(const GrReportItem& item) override;

  GODocument* document_;
  GPathName outputPath_, documentPath_;
  std::int32_t instanceLimit_ = GrReportItemLimits::kNoLimit;
  std::optional<GrReportObjectLocator> locator_;
  GlxWriter* writer_ = nullptr;  // while the report is written
  GString languageTag_;
  GRangeSet colorPages_;  // from 1
};
