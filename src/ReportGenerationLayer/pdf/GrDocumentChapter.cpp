/*
 * Writes the chapter on the run and on the document itself as headings with rows of a label and a
 * value. GrRunFacts first goes through the report items and notes those that hold the needed
 * values. GrWriteDocumentChapter then hands these facts to a writer, which turns them into text
 * and passes it to the page flow. The part on processing is always written; those on properties,
 * security and compression depend on what was found.
 */
#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "BasicFrameworkCoreLayer/platform/GPathName.h"
#include "BasicFrameworkCoreLayer/text/GText.h"
#include "MutatorLayer/profiles/GmProfile.h"
#include "ReportDatabaseLayer/values/GrReportText.h"
#include "ReportDatabaseLayer/values/GrValueFileInfo.h"
#include "ReportDatabaseLayer/values/GrValueSupport.h"
#include "ReportDatabaseLayer/values/GrValueTable.h"
#include "ReportGenerationLayer/pdf/GrReportChapters.h"

namespace {

const GText kProcessing{45260, "Processing"};
const GText kProfile{45261, "Preflight Profile"};
const GText kCreatedBy{45262, "Created by"};
const GText kPagesProcessed{45263, "Pages processed"};
const GText kPreflightApplication{45264, "Application used to preflight"};
// Format puts the host application at %1 and the flavour of the engine at %2.
const GText kPoweredBy{45265, "%1 powered by %2"};
const GText kReportApplication{45266, "Application used to create the report"};
const GText kStatus{45267, "Veltrace PDF status"};
const GText kPreflightedOn{45268, "Preflighted on"};
const GText kUTC{45239, "UTC: %1 [ %2 ]"};

const GText kDocumentProperties{45221, "Document properties"};
const GText kDocumentName{45222, "Document Name"};
const GText kPDFVersion{45223, "PDF Version"};
const GText kCreationDate{45224, "Creation Date"};
const GText kModificationDate{45225, "Modification Date"};
const GText kPageCount{45255, "Number of pages"};
const GText kTrapped{45232, "Trapped"};
const GText kTrappingInformation{45233, "Trapping Information Present"};
const GText kRepaired{45234, "Repaired on Open"};
const GText kLinearized{45235, "Optimized for Fast Web View"};
const GText kThumbnails{45236, "Thumbnails Present"};
const GText kBinding{45237, "Binding"};
const GText kJobTicket{45238, "Job Ticket Present"};
const GText kUnknown{45240, "unknown"}, kHeidelberg{45241, "Heidelberg Trapping"};
const GText kHeidelbergForSome{45242, "Heidelberg Trapping for some pages"};
const GText kLeft{45243, "left"}, kRight{45244, "right"}, kForSomePages{45245, "for some pages"};

const GText kCompression{45275, "Compression"};
const GText kDataFormat{45276, "Data format"};
const GText kIsCompressed{45277, "Document structure compressed"};
const GText kFilters{45278, "Filters used"};

const GText kSecurity{45246, "Security"}, kEncryptionType{45247, "Encryption Type"};
const GText kUnknownEncryption{45250, "unknown"};
// The kind is compared as a whole. Though the values are powers of two, they are not tested as
// bits, so a sum of two of them matches none.
struct EncryptionName {
  std::int32_t kind;
  GText name;
};
const EncryptionName kEncryptionNames[] = {{1, {45248, "not encrypted"}},
                                           {2, {45249, "custom"}},
                                           {8, {45251, "40-bit RC4 (Acrobat 3.x, 4.x)"}},
                                           {16, {45252, "128-bit RC4 (Acrobat 5.0)"}},
                                           {32, {45253, "128-bit RC4 (Acrobat 6.0)"}},
                                           {64, {45254, "128-bit RC4 or AES (Acrobat 7.0)"}}};

const GText kAllowed{45280, "allowed"}, kNotAllowed{45281, "not allowed"};
const GText kLowResolution{45282, "low resolution"}, kHighResolution{45283, "high resolution"};
const GText kPrinting{45291, "Printing"};
// Bits of GADoc::GetPermissions.
constexpr std::int32_t kMayPrintLow = 1, kMayPrintHigh = 2;
// One bit decides between allowed and not allowed. Printing has two bits and three answers, so it
// is not in the table and gets its own row in WriteSecurity.
struct Permission {
  GText label;
  std::int32_t bit;
};
// Annotations and form fields share bit 8, so their two rows always say the same.
const Permission kPermissions[] = {
    {{45285, "Content Copying or Extraction"}, 128}, {{45284, "Content Access for Disabled Users"}, 64},
    {{45286, "Adding or Modifying Annotations"}, 8}, {{45287, "Creating or Modifying Form Fields"}, 8},
    {{45288, "Form Field Fill-in or Signing"}, 16},  {{45289, "Document Assembly"}, 32},
    {{45290, "Other Document Modifications"}, 4}};

// The member pointer lets one loop write these rows; another text of GrFileFacts needs just an
// entry in the table, at the place where its row should come.
struct InfoText {
  GText label;
  GString GrFileFacts::*text;
};
const InfoText kInfoTexts[] = {
    {{45226, "Producer"}, &GrFileFacts::producer}, {{45227, "Creator"}, &GrFileFacts::creator},
    {{45228, "Author"}, &GrFileFacts::author},     {{45229, "Title"}, &GrFileFacts::title},
    {{45230, "Subject"}, &GrFileFacts::subject},   {{45231, "Keywords"}, &GrFileFacts::keywords}};

// Both readings of a moment are built in the same way, so that FormatDateWithUTC can compare them
// as text.
GString FormatMoment(const GDateTime& moment, bool utc) {
  GString date, time;
  moment.FormatDate(date, utc, GString());
  moment.FormatTime(time, utc, GString());
  return date + GString(" - ") + time;
}

// With the time of a clock here, where that is another. What is no date stays as it is.
GString FormatDateWithUTC(const GString& date) {
  GDateTime moment;
  if (!moment.FromPDFString(date.ToBuffer(GEncoding::GetDefault()))) return date;
  moment.ComputeZone();
  const GString utc = FormatMoment(moment, true), here = FormatMoment(moment, false);
  // Equal texts mean that the clock here shows UTC, and the time is given once. Two hours ahead of
  // it, noon in UTC comes first and 14:00 follows in the brackets.
  return utc == here ? here : kUTC.Format(utc, here);
}

// It keeps references to the context and the facts, so both must outlive it.
// GrWriteDocumentChapter makes one for a single call of Write.
class DocumentChapterWriter {
 public:
  DocumentChapterWriter(const GrChapterContext& context, const GrDocumentChapterFacts& facts)
      : context_(context), facts_(facts) {}

  void Write() {
    WriteProcessing();
    // The item may be missing, may lack the value or may hold one of another type. In each case
    // the pointer ends up null, and properties and security are both left out.
    const GrValue* value = facts_.run.file ? facts_.run.file->GetValue(0, "FileInfo"_name) : nullptr;
    if (const auto* file = value ? value->As<GrValueFileInfo>() : nullptr) {
      // The blank line belongs to the part that follows, so a part that is left out leaves no gap
      // behind.
      context_.flow.SkipLine();
      WriteProperties(file->GetFacts());
      context_.flow.SkipLine();
      WriteSecurity(file->GetFacts());
    }
    if (facts_.run.compression) {
      context_.flow.SkipLine();
      WriteCompression(*facts_.run.compression);
    }
  }

 private:
  void WriteHeading(const GText& title) {
    context_.flow.WriteParagraph(title.ToString(), GrReportPageFlow::kTableHeader);
  }
  void Row(const GText& label, const GString& value) { GrWriteProperty(context_, label, value); }

  void WriteProcessing() {
    WriteHeading(kProcessing);
    if (facts_.certified) Row(kStatus, GrDocumentStatusText(*facts_.certified));
    if (const GmProfile* profile = facts_.profile) {
      Row(kProfile, profile->GetName());
      const GString author = profile->GetAuthor(), company = profile->GetCompany();
      // The row names the author, or the company when there is no author. With both, the company
      // follows in a row of its own without a label, so it is not shown twice when it already
      // stands here.
      Row(kCreatedBy, author.IsEmpty() ? company : author);
      if (!author.IsEmpty() && !company.IsEmpty()) GrWriteRow(context_, 0, {GString(), company});
    }
    GString pages;
    if (facts_.run.pages && GrValueSupport::GetString(*facts_.run.pages, 0, "PageRange"_name, pages))
      Row(kPagesProcessed, pages);
    const GrEngineInfo& engine = facts_.run.engine;
    // With just one of the two texts, adding them gives that one alone, without the words between
    // them.
    const bool hasBoth = !engine.hostApplication.IsEmpty() && !engine.engineFlavor.IsEmpty();
    Row(kPreflightApplication, hasBoth ? kPoweredBy.Format(engine.hostApplication, engine.engineFlavor)
                                       : engine.hostApplication + engine.engineFlavor);
    Row(kReportApplication, ApplicationVersionText());
    // The date is the one that GrRunFacts took from the engine's item; if it can't be read as a
    // PDF date, its text is shown unchanged.
    Row(kPreflightedOn, FormatDateWithUTC(GString(facts_.run.date.CStr())));
  }

  void WriteProperties(const GrFileFacts& file) {
    WriteHeading(kDocumentProperties);
    GPathName path;
    // The facts hold the path with colons between its parts, so it must be converted before the
    // leaf name can be taken.
    path.SetFromColonPath(file.path);
    Row(kDocumentName, path.GetLeafName());
    Row(kPageCount, GString::GStringFromLong(file.pageCount));
    Row(kPDFVersion,
        GString::GStringFromLong(file.majorVersion) + GString(".") + GString::GStringFromLong(file.minorVersion));
    Row(kCreationDate, FormatDateWithUTC(file.creationDate));
    Row(kModificationDate, FormatDateWithUTC(file.modificationDate));
    for (const InfoText& info : kInfoTexts) Row(info.label, file.*info.text);

    context_.flow.SkipLine();
    using namespace GrChapterTexts;
    // The states are of different enums, hence the auto parameters. Whatever is neither ifAll nor
    // ifNone gets the third text, so a state added to one of the enums would appear as "unknown"
    // or "for some pages" without any error.
    const auto choose = [](auto state, auto ifAll, auto ifNone, const GText& all, const GText& none,
                           const GText& other) {
      return (state == ifAll ? all : state == ifNone ? none : other).ToString();
    };
    Row(kTrapped, choose(file.trapped, GrFileFacts::kTrapped, GrFileFacts::kNotTrapped, kYes, kNo, kUnknown));
    Row(kTrappingInformation, choose(file.trapInfo, GrFileFacts::kAllTrapInfo, GrFileFacts::kNoTrapInfo, kHeidelberg,
                                     kNo, kHeidelbergForSome));
    Row(kRepaired, GrYesNoText(file.wasRepaired));
    Row(kLinearized, GrYesNoText(file.isLinearized));
    Row(kThumbnails,
        choose(file.thumbnails, GrFileFacts::kAllThumbnails, GrFileFacts::kNoThumbnails, kYes, kNo, kForSomePages));
    Row(kBinding, (file.leftToRight ? kLeft : kRight).ToString());
    Row(kJobTicket, GrYesNoText(file.hasJobTicket));
  }

  void WriteSecurity(const GrFileFacts& file) {
    WriteHeading(kSecurity);
    // This stands unless an entry matches: a kind of 4, which the table lacks, is shown as
    // "unknown".
    GText encryption = kUnknownEncryption;
    for (const EncryptionName& known : kEncryptionNames) {
      if (known.kind == file.encryption) encryption = known.name;
    }
    Row(kEncryptionType, encryption.ToString());
    for (const Permission& permission : kPermissions) {
      // Permissions of 12 have the bits 8 and 4, which allow annotations, form fields and other
      // modifications, and none of the other rows.
      Row(permission.label, ((file.permissions & permission.bit) != 0 ? kAllowed : kNotAllowed).ToString());
    }
    // The high bit is tested first, as it may be set together with the low one: 3 and 2 give high
    // resolution, 1 gives low, and 0 is not allowed.
    Row(kPrinting, (file.permissions & kMayPrintHigh  ? kHighResolution
                    : file.permissions & kMayPrintLow ? kLowResolution
                                                      : kNotAllowed)
                       .ToString());
  }

  void WriteCompression(const GrReportItem& item) {
    WriteHeading(kCompression);
    GString format;
    bool isCompressed = false;
    // A value that can't be read leaves out its row but not the others.
    if (GrValueSupport::GetStringIDText(item, 0, "DataFormat"_name, format)) Row(kDataFormat, format);
    if (GrValueSupport::GetBool(item, 0, "IsCompressed"_name, isCompressed))
      Row(kIsCompressed, GrYesNoText(isCompressed));
    const GrValue* filters = item.GetValue(0, "FilterTypes"_name);
    // Filters that are not a table are skipped, since the row is meant for a list with commas.
    if (filters && filters->As<GrValueTable>())
      Row(kFilters, GrValueSupport::ValueToStyledText(*filters, GrValueSupport::Style::kCommas));
  }

  const GrChapterContext& context_;
  const GrDocumentChapterFacts& facts_;
};

}  // namespace

// It keeps pointers to the items and copies none of them, so the items must live as long as these
// facts are used.
GrRunFacts::GrRunFacts(const GrReportItems& items) {
  for (const GrReportItem* item : items) {
    if (item->GetCategory() == GrCategory::kGeneralDocInfo) {
      // The pointer comes by reference, so the member itself is set. The first item with the key
      // stays, and later ones are ignored; one item can serve several members.
      const auto note = [&](const GrReportItem*& first, const GInternedName& key) {
        if (!first && item->GetValue(0, key)) first = item;
      };
      note(file, "FileInfo"_name);
      note(pages, "PageRange"_name);
      // This key decides alone: an item with just a data format or filters is not noted, and the
      // compression part is then left out.
      note(compression, "IsCompressed"_name);
    } else if (item->GetCategory() == GrCategory::kEngineFlavorInfo && !hasEngine) {
      // Items are tried until one yields the engine's facts; after that, hasEngine keeps later
      // ones from replacing them or the date.
      hasEngine = ReadEngineInfo(*item, engine);
      GrValueSupport::GetBuffer(*item, 0, "PreflightDateTime"_name, date);
    }
  }
}

void GrWriteDocumentChapter(const GrChapterContext& context, const GrDocumentChapterFacts& facts) {
  DocumentChapterWriter(context, facts).Write();
}
