/*
 * Streams a report as XML through libxml's text writer: first a DTD, then the root, Report and
 * PreflightResult elements, then an entry for each item except the colour page ranges.
 * GetDocumentType supplies the root's name and the declarations that vary. Output goes strictly
 * forward, so attributes must be written before an element's children, and several methods leave
 * elements open for a later call to close. The file is committed only after the whole document has
 * been finished.
 */
#include "ReportGenerationLayer/xml/GrXMLReportGenerator.h"

#include <libxml/xmlwriter.h>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "BasicFrameworkCoreLayer/platform/GSafeReplace.h"
#include "BasicFrameworkCoreLayer/platform/GlxWriter.h"
#include "BasicFrameworkCoreLayer/text/GLanguageFiles.h"
#include "BasicFrameworkCoreLayer/text/GMessageTable.h"
#include "BasicFrameworkCoreLayer/text/GXMLText.h"
#include "ReportDatabaseLayer/values/GrValueFileInfo.h"
#include "ReportDatabaseLayer/values/GrValueGeometry.h"
#include "ReportDatabaseLayer/values/GrValueInkCoverage.h"
#include "ReportDatabaseLayer/values/GrValueSupport.h"

namespace {

GString TextOfKey(const GInternedName& key) { return GString::FromUTF8(key.GetText().View()); }

}  // namespace

// The document may be null; locations then have only the boxes logged with the items to go by. The
// item limit is lifted here, while instanceLimit_ separately limits the instances written for an
// item.
GrXMLReportGenerator::GrXMLReportGenerator(GrReportDatabaseSet& reportData, GODocument* document,
                                           const GPathName& outputPath)
    : GrReportGenerator(reportData), document_(document), outputPath_(outputPath) {
  SetMaxReportItems(GrReportItemLimits::kNoLimit);
}

// The frame

void GrXMLReportGenerator::WriteReport() {
  SortItems();
  // These items are evaluated as a group here, which is why the loop below leaves their category
  // out.
  CollectColorPageRanges(GetItems());
  if (document_ && GetReportDatabase()) locator_.emplace(*document_, *GetReportDatabase(), GetItems());
  GString language;
  GetCurrentLanguage(language);
  languageTag_ = GetLanguageTag(language);

  const GlxSilentErrorScope silence;
  // The writer writes into this file's stream, so the file is declared first and outlives it.
  GSafeReplace file(outputPath_);
  GlxWriter writer(file.GetStream());
  // Points to a local object, so the writing methods may be called only while WriteReport runs.
  writer_ = &writer;
  writer.SetIndent("  ");
  writer.StartDocument();
  WriteDTD();
  // These three stay open for the whole report and are left to Finish. WriteCounts has to follow
  // at once, because its attributes belong to PreflightResult, the last one opened.
  for (const char* name : {GetDocumentType().root, "Report", "PreflightResult"}) StartElement(name);
  WriteCounts();
  for (const GrReportItem* item : GetItems()) {
    // Items that are left out take their share of the progress too, so the steps add up to 1.
    const GProgressScope step(1.0 / static_cast<double>(GetItems().size()));
    if (item->GetCategory() != GrCategory::kColorPageRanges) WriteEntry(*item);
  }
  writer.Finish();
  // Comes after Finish so that the end of the document is in the file. An exception on the way
  // leaves the function before this line.
  file.Commit();
}

// Declares the elements of the whole format, including ones such as Session and User that this
// code doesn't write itself. What the methods below write has to match these declarations, or the
// report won't validate against its own DTD.
void GrXMLReportGenerator::WriteDTD() {
  // Only a default for readers: StartMessage always writes xml:lang itself.
  constexpr const char* kLanguage = "\n   xml:lang CDATA \"en-us\"";
  const auto xml = [](const char* text) { return reinterpret_cast<const xmlChar*>(text); };
  xmlTextWriter* const out = writer_->GetWriter();
  const auto declare = [&](const Declaration& element) {
    writer_->Check(xmlTextWriterWriteDTDElement(out, xml(element.name), xml(element.content)));
    // An element declared without attributes gets no attribute list.
    if (element.attributes)
      writer_->Check(xmlTextWriterWriteDTDAttlist(out, xml(element.name), xml(element.attributes)));
  };
  const auto declareTexts = [&](std::initializer_list<const char*> names) {
    for (const char* name : names) declare({name, "(#PCDATA)"});
  };
  const DocumentType type = GetDocumentType();

  // Has to stand between the start of the document and the root element, and must bear the root's
  // name. The two nulls mean no public or system identifier, so the declarations are all inside
  // the document.
  writer_->Check(xmlTextWriterStartDTD(out, xml(type.root), nullptr, nullptr));
  declareTexts({"BaseString"});
  declare({"VeltraceInfo", "(ProfilePool?, Session*)"});
  declare({"VeltraceProfile", "(ProfileName)"});
  declare({"VeltraceProfileRef", "EMPTY", "\n   refID CDATA #REQUIRED"});
  declareTexts({"City"});
  std::for_each(type.constants.begin(), type.constants.end(), declare);
  declareTexts({"Comment", "Company", "Country", "CrypticName"});
  declare({"EditLog", "(EditLogEntry*)"});
  declare({"EditLogEntry", "(ProductID, EditLogMessage+, Location*)"});
  declare({"EditLogMessage", "(#PCDATA)", kLanguage});
  declareTexts({"Email", "EthernetAddress", "Fax"});
  std::for_each(type.instance.begin(), type.instance.end(), declare);
  // The four edges are optional and the page is required, as WriteLocation writes either all four
  // edges or none.
  declare({"Location", "EMPTY",
           "\n   maxX CDATA #IMPLIED\n   maxY CDATA #IMPLIED\n   minX CDATA #IMPLIED\n   minY CDATA #IMPLIED"
           "\n   page CDATA #REQUIRED"});
  declareTexts({"Login", "LongName", "Name", "Network", "Phone", "PostalCode"});
  declare({"PreflightResult", "(PreflightResultEntry*)",
           "\n   criticalfailures CDATA \"0\"\n   noncriticalfailures CDATA \"0\"\n   signoffs CDATA \"0\""
           "\n   errors CDATA \"0\"\n   fixes CDATA \"0\"\n   warnings CDATA \"0\""});
  // The type list must contain the GrCategoryName of every category that WriteEntry writes; a new
  // category has to be added here as well.
  declare({"PreflightResultEntry", type.entryContent,
           "\n   type (Custom|Fix|Check|Failure|FontInfo|ColorInfo|InkInfo|ImageInfo|OPIInfo|ColourRetouchInfo|"
           "GeneralDocInfo|EngineFlavorInfo|PageBoxInfo|OutputIntentInfo|AnticipatedFailure|SignOff|None) #REQUIRED"
           "\n   level CDATA #IMPLIED"});
  // Fixes the order that StartMessage and StartStringContext keep: Message first, then the
  // context.
  declare({"PreflightResultEntryMessage", "(Message,StringContext?)", kLanguage});
  declare({"ProductID", "(CrypticName, ShortName, LongName?, Version?)"});
  declare({"Profile", "(ProfileName)", "\n   id CDATA #IMPLIED"});
  declareTexts({"Message", "ProfileName"});
  declare({"ProfilePool", "(Profile*)"});
  declare({"Report", "(PreflightResult)"});
  declare({"Session", "((VeltraceProfileRef | VeltraceProfile)?, UserID, EditLog, Report?, Comment?)",
           "\n   documentStatus (NotPreflighted|PreflightOK|EditedUnveltrace|Tampered|NotPreflightable|NotVeltrace|"
           "Unknown) \"NotPreflighted\"\n   endTime CDATA #IMPLIED\n   startTime CDATA #IMPLIED"});
  declareTexts({"ShortName", "State", "Street"});
  declare({"StringContext", type.contextContent});
  declare({"System", "(Login, Network, EthernetAddress)"});
  declare(
      {"User", "(Name, Company?, Street?, City?, State?, Country?, Phone?, Email?, Fax?, PostalCode?, UserMessage?)"});
  declare({"UserID", "(User, System)"});
  declareTexts({"UserMessage", "Version"});
  std::for_each(type.variables.begin(), type.variables.end(), declare);
  declare({type.root, "(VeltraceInfo?,Report?)"});
  writer_->Check(xmlTextWriterEndDTD(out));
}

// std::to_chars ignores the locale, so a decimal point never turns into a comma. It doesn't end
// the text itself; the zeroed buffer and the one byte held back do that.
template <class Number>
void GrXMLReportGenerator::WriteNumberAttribute(const char* name, Number value) {
  constexpr int kDigits = 6;
  char text[32] = {};
  if constexpr (std::is_integral_v<Number>) {
    std::to_chars(text, text + sizeof text - 1, value);
  } else {
    // Six significant digits, not six decimals: 595.27559 gives 595.276, and 1234567.0 gives
    // 1.23457e+06.
    std::to_chars(text, text + sizeof text - 1, value + 0.0, std::chars_format::general, kDigits);  // never "-0"
  }
  writer_->WriteAttribute(name, text);
}

void GrXMLReportGenerator::WriteCounts() {
  const GrReportCounts& counts = GetCounts();
  WriteNumberAttribute("errors", counts.errors);
  WriteNumberAttribute("criticalfailures", counts.criticalFailures);
  WriteNumberAttribute("noncriticalfailures", counts.nonCriticalFailures);
  WriteNumberAttribute("signoffs", counts.signOffs);
  WriteNumberAttribute("fixes", counts.fixes);
  WriteNumberAttribute("warnings", counts.warnings);
}

void GrXMLReportGenerator::StartElement(const char* name) { writer_->StartElement(name); }
void GrXMLReportGenerator::EndElement() { writer_->EndElement(); }
// Free text is converted to UTF-8 and passed through GToXMLText here, as in WriteElement and
// WriteAttribute. Code that calls writer_ directly skips that step and so passes only fixed names,
// words and numbers.
void GrXMLReportGenerator::WriteText(const GString& text) { writer_->WriteString(GToXMLText(text.ToUTF8()).c_str()); }

void GrXMLReportGenerator::WriteElement(const char* name, const GString& text) {
  writer_->WriteElement(name, GToXMLText(text.ToUTF8()).c_str());
}

void GrXMLReportGenerator::WriteAttribute(const char* name, const GString& value) {
  writer_->WriteAttribute(name, GToXMLText(value.ToUTF8()).c_str());
}

// Entries

void GrXMLReportGenerator::WriteEntry(const GrReportItem& item) {
  StartElement("PreflightResultEntry");
  writer_->WriteAttribute("type", GrCategoryName(item.GetCategory()).CStr());
  // Items of another kind, or of none, get no level: comparing an empty optional with a value
  // gives false.
  const std::optional<GrItemKind> kind = GrItemKindOf(item.GetConfiguration());
  if (kind == GrItemKind::kError) writer_->WriteAttribute("level", "error");
  if (kind == GrItemKind::kWarning) writer_->WriteAttribute("level", "warning");
  if (item.GetCategory() == GrCategory::kColorInfo) {
    DescribeItemColors(item);
  } else {
    StartMessage(item.GetText());
    StartStringContext(item);
    WriteItemContext(item);
    // Closes StringContext and then the message, so that the locations become siblings of the
    // message inside the entry.
    EndElement();
    EndElement();
    WriteEntryLocations(item);
  }
  EndElement();
}

// Leaves the message element open for its context; the caller must end it.
void GrXMLReportGenerator::StartMessage(const GString& text) {
  StartElement("PreflightResultEntryMessage");
  WriteAttribute("xml:lang", languageTag_);
  WriteElement("Message", text);
}

// Leaves both StringContext and the constants open. WriteItemContext ends the constants, and the
// caller then ends StringContext.
void GrXMLReportGenerator::StartStringContext(const GrReportItem& item) {
  StartElement("StringContext");
  WriteElement("BaseString", item.GetConfiguration().GetContext().GetMessageText(false));
  StartConstants();
}

// Must follow StartStringContext, whose constants it ends before the instances begin. Every
// constant key needs a value for the item as a whole, since the pointer is used unchecked.
void GrXMLReportGenerator::WriteItemContext(const GrReportItem& item) {
  for (const GInternedName& key : item.GetConfiguration().GetConstantKeys()) {
    const GString value = GrValueSupport::ValueToText(*item.GetValue(GrReportItem::kWholeItem, key));
    WriteConstant(TextOfKey(key), &value);
  }
  EndConstants();
  WriteInstances(item);
}

// A negative limit means all instances: of 12, a limit of 5 gives 5, 0 gives none and -1 gives 12.
std::int32_t GrXMLReportGenerator::CountInstances(const GrReportItem& item) const {
  return instanceLimit_ < 0 ? item.GetInstanceCount() : std::min(item.GetInstanceCount(), instanceLimit_);
}

// Variables

void GrXMLReportGenerator::WriteVariable(const GInternedName& key, const GrValue* value) {
  // A missing value still gives an element with the key's name, only empty. File facts and ink
  // coverage are split into named parts; other values become plain text.
  StartVariable(TextOfKey(key));
  if (value && value->As<GrValueFileInfo>()) {
    WriteFileFacts(value->As<GrValueFileInfo>()->GetFacts());
  } else if (value && value->As<GrValueInkCoverage>()) {
    WriteInkCoverage(*value->As<GrValueInkCoverage>());
  } else if (value) {
    WriteVariableText(GrValueSupport::ValueToText(*value));
  }
  EndElement();
}

void GrXMLReportGenerator::WritePart(const GString& name, const GString& text) {
  StartVariable(name);
  WriteVariableText(text);
  EndElement();
}

// Writes every fact, even an empty text or a zero, in the fixed order of the two tables.
// documentPath_, when set, takes the place of the path stored in the facts.
void GrXMLReportGenerator::WriteFileFacts(const GrFileFacts& facts) {
  const std::pair<const char*, GString> texts[] = {
      {"DIPath", documentPath_.IsEmpty() ? facts.path : documentPath_.GetColonPath()},
      {"CreationDate", facts.creationDate},
      {"ModDate", facts.modificationDate},
      {"Producer", facts.producer},
      {"Creator", facts.creator},
      {"Author", facts.author},
      {"Title", facts.title},
      {"Subject", facts.subject},
      {"Keywords", facts.keywords}};
  const std::pair<const char*, std::int32_t> numbers[] = {{"Trapped", facts.trapped},
                                                          {"NumPages", facts.pageCount},
                                                          {"Major", facts.majorVersion},
                                                          {"Minor", facts.minorVersion},
                                                          {"WasRepairedOnOpen", facts.wasRepaired},
                                                          {"IsLinearized", facts.isLinearized},
                                                          {"ContainsThumbnails", facts.thumbnails},
                                                          {"LeftToRightReading", facts.leftToRight},
                                                          {"ContainsJobTicket", facts.hasJobTicket},
                                                          {"EncryptionType", facts.encryption},
                                                          {"Permissions", facts.permissions},
                                                          {"PrinergyTraps", facts.trapInfo}};
  StartVariableParts();
  for (const auto& [name, text] : texts) WritePart(GString(name), text);
  for (const auto& [name, number] : numbers) WritePart(GString(name), GString::GStringFromLong(number));
  EndVariableParts();
}

// Nests parts two deep: Inks is itself a part beside Area, and holds one part for each ink. The
// end calls must mirror the start calls exactly.
void GrXMLReportGenerator::WriteInkCoverage(const GrValueInkCoverage& coverage) {
  StartVariableParts();
  WritePart(GString("Area"), GrAreaText(coverage.GetArea()));
  StartVariable(GString("Inks"));
  StartVariableParts();
  for (const GrInkCoverageEntry& ink : coverage.GetInks()) WritePart(ink.name, GrAreaText(ink.level));
  EndVariableParts();
  EndElement();
  EndVariableParts();
}

// Places

void GrXMLReportGenerator::WriteItemLocation(const GrReportItem& item, std::int32_t instance) {
  const std::int32_t pageIndex = item.GetInstancePageIndex(instance);
  std::optional<GRect> box = GrGetLoggedBox(item, instance);
  // The logged box comes first, and the object is looked up only when there is none. If that finds
  // nothing either, the location names just the page.
  if (!box && locator_) box = locator_->GetObjectBox(pageIndex, item.GetInstanceObjectID(instance));
  WriteLocation(pageIndex, box);
}

// The page is written as an index from 0. The edges go out together or not at all.
void GrXMLReportGenerator::WriteLocation(std::int32_t pageIndex, const std::optional<GRect>& box) {
  StartElement("Location");
  if (box) {
    WriteNumberAttribute("maxX", box->x1);
    WriteNumberAttribute("maxY", box->y1);
    WriteNumberAttribute("minX", box->x0);
    WriteNumberAttribute("minY", box->y0);
  }
  WriteNumberAttribute("page", pageIndex);
  EndElement();
}

// Colour information

void GrXMLReportGenerator::WriteColorSpaceName(const GString& name) { StartMessage(name); }
// Comes after WriteColorSpaceName, inside the message opened there. Both elements stay open until
// EndColorSpace.
void GrXMLReportGenerator::WriteColorSpaceLink(const GrReportItem& item, std::int32_t) { StartStringContext(item); }
// Kept for WriteColorPageLocations, since locations can be written only once the message is
// closed.
void GrXMLReportGenerator::WriteColorSpacePages(const GString& pages) { colorPages_ = GRangeSet(pages); }

// Ends the constants and writes the instances, then closes StringContext and the message, in that
// order.
void GrXMLReportGenerator::EndColorSpace(const GrReportItem& item) {
  WriteItemContext(item);
  WriteColorInstance();
  EndElement();
  EndElement();
}

void GrXMLReportGenerator::WriteColorPageLocations() {
  std::int32_t written = 0;
  for (std::int32_t range = 0; range < colorPages_.GetRangeCount(); ++range) {
    std::int32_t first, length;
    colorPages_.GetRange(range, first, length);
    // Leaves out ranges that are open at either end, which would otherwise run through a huge
    // number of pages. The sum is taken in 64 bits because it could overflow 32.
    if (first < 0 || std::int64_t{first} + length > GRangeSet::kOpenEnd) continue;  // no list of pages
    for (std::int32_t page = first; page < first + length; ++page) {
      // Counts across all ranges. A limit of 5 returns on reaching the sixth page, 0 returns
      // before the first, and a negative limit is never met.
      if (written++ == instanceLimit_) return;
      // The ranges count pages from 1 and locations from 0: first = 3 with length = 2 writes pages
      // 2 and 3.
      WriteLocation(page - 1);
    }
  }
}
