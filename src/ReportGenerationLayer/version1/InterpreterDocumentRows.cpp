/*
 * Builds the rows for two chapters: the facts about the checked document, and the state of its
 * workflow. Each builder class gathers rows in a member, in the order in which they are shown, and
 * its Make moves them out, so a builder is used once. Rows without cells are blank lines between
 * groups, and an empty first cell moves the rest one column to the right.
 */
#include "BasicFrameworkCoreLayer/platform/GPathName.h"
#include "ReportDatabaseLayer/version1/GrReportFileInfo.h"
#include "ReportGenerationLayer/generator/GrWorkflowReportInfo.h"
#include "ReportGenerationLayer/version1/GOInterpreteDBtoPDFReport.h"
#include "ReportGenerationLayer/version1/Texts.h"

namespace {

// Keeps references to the info and its facts, so the info must outlive the builder.
// MakeFileInformationRows meets this by using a temporary within one expression.
class FileInformationRows {
 public:
  explicit FileInformationRows(const GrReportFileInfo& info) : info_(info), facts_(info.GetFacts()) {}

  // AddProfile has to run first, because it takes any row in rows_ as its own when it decides on a
  // blank line.
  std::vector<InterpreterRow> Make() {
    AddProfile();
    AddIdentity();
    AddProperties();
    AddSecurity();
    return std::move(rows_);
  }

 private:
  static inline const GText kProfile{302004, "Preflight Profile"}, kCreatedBy{302005, "Created by"};
  static inline const GText kCreationDate{302012, "Creation Date"}, kModificationDate{302013, "Modification Date"};
  static inline const GText kProducer{302014, "Producer"}, kCreator{302015, "Creator"}, kAuthor{302016, "Author"};
  static inline const GText kTitle{302017, "Title"}, kSubject{302018, "Subject"}, kKeywords{302019, "Keywords"};
  static inline const GText kTrapped{302020, "Trapped"}, kVersion{302021, "PDF Version"};
  static inline const GText kRepaired{302022, "Repaired on Open"}, kLinearized{302023, "Optimized for Fast Web View"};
  static inline const GText kThumbnails{302024, "Thumbnails Present"}, kBinding{302029, "Binding"};
  static inline const GText kJobTicket{302030, "Job Ticket Present"}, kName{302031, "Document Name"},
      kDash{302032, "-"};
  static inline const GText kTrapInfo{302033, "Trapping Information Present"}, kEncryption{302034, "Encryption Type"};
  static inline const GText kPrinting{302042, "Printing"};
  static inline const GText kNotEncrypted{302043, "not encrypted"}, kUnknownEncryption{302044, "unknown"};
  static inline const GText kShortKey{302045, "40-bit RC4 (Acrobat 3.x, 4.x)"},
      kLongKey{302046, "128-bit RC4 (Acrobat 5.0)"};
  static inline const GText kAllowed{302047, "allowed"}, kNotAllowed{302048, "not allowed"};
  static inline const GText kLowResolution{302049, "low resolution"}, kHighResolution{302050, "high resolution"};
  static inline const GText kYes{300524, "yes"}, kNo{300525, "no"}, kUnknown{300526, "unknown"};
  static inline const GText kAllTrapInfo{300527, "Heidelberg Trapping"}, kSomePages{300528, "for some pages"};
  static inline const GText kSomeTrapInfo{300529, "Heidelberg Trapping for some pages"};
  static inline const GText kLeft{300530, "left"}, kRight{300531, "right"};
  static inline const GText kFlagSet{4502, "yes"}, kFlagClear{4503, "no"};
  // Each label is looked up by its own bit; bit 8 has two labels, which therefore show the same
  // answer. For permissions 12 = 8 + 4, both of these and "Other Document Modifications" are
  // allowed, and the remaining four are not.
  static inline const std::pair<std::int32_t, GText> kPermissions[] = {
      {64, {302035, "Content Access for Disabled Users"}}, {128, {302036, "Content Copying or Extraction"}},
      {8, {302037, "Adding or Modifying Annotations"}},    {8, {302038, "Creating or Modifying Form Fields"}},
      {16, {302039, "Form Field Fill-in or Signing"}},     {32, {302040, "Document Assembly"}},
      {4, {302041, "Other Document Modifications"}}};

  void Add(const GText& label, const GString& value) { rows_.push_back({{label.ToString(), value}}); }
  void Add(const GText& label, const GText& value) { Add(label, value.ToString()); }
  void AddOrDash(const GText& label, const GString& value) { Add(label, value.IsEmpty() ? kDash.ToString() : value); }
  // Plain flags take their yes and no from message IDs 4502 and 4503; the values with a third
  // answer use the 3005xx texts.
  void AddFlag(const GText& label, bool value) { Add(label, value ? kFlagSet : kFlagClear); }
  // The first formatted text decides: if it is empty the row shows a dash, otherwise the second
  // form follows it in brackets.
  void AddDate(const GText& label, const GString& date) {
    const GString asWritten = GrReportFileInfo::FormatDateText(date, true);
    AddOrDash(label, asWritten.IsEmpty() ? asWritten
                                         : GString("UTC: ") + asWritten + GString(" [ ") +
                                               GrReportFileInfo::FormatDateText(date, false) + GString(" ]"));
  }

  void AddProfile() {
    const GrReportFileInfo::Profile& profile = info_.GetProfile();
    if (!profile.name.IsEmpty()) Add(kProfile, profile.name);
    if (!profile.author.IsEmpty()) Add(kCreatedBy, profile.author);
    // The company has no label of its own and stands in the value column, below the author if
    // there is one.
    if (!profile.company.IsEmpty()) rows_.push_back({{GString(), profile.company}});
    if (!rows_.empty()) rows_.emplace_back();
  }

  void AddIdentity() {
    Add(kName, info_.GetDocumentPath().GetLeafName());
    // A -1 in either part leaves the row out, where other missing facts get a dash. Parts 1 and 4
    // give "1.4".
    if (facts_.majorVersion != -1 && facts_.minorVersion != -1)
      Add(kVersion,
          GString::GStringFromLong(facts_.majorVersion) + GString(".") + GString::GStringFromLong(facts_.minorVersion));
    AddDate(kCreationDate, facts_.creationDate);
    AddDate(kModificationDate, facts_.modificationDate);
    AddOrDash(kProducer, facts_.producer);
    AddOrDash(kCreator, facts_.creator);
    AddOrDash(kAuthor, facts_.author);
    AddOrDash(kTitle, facts_.title);
    AddOrDash(kSubject, facts_.subject);
    AddOrDash(kKeywords, facts_.keywords);
    rows_.emplace_back();
  }

  void AddProperties() {
    using Facts = GrFileFacts;
    Add(kTrapped, facts_.trapped == Facts::kTrapped ? kYes : facts_.trapped == Facts::kNotTrapped ? kNo : kUnknown);
    // Any value besides the two named ones reads as trapping for some pages; the thumbnails below
    // work the same way.
    Add(kTrapInfo, facts_.trapInfo == Facts::kAllTrapInfo  ? kAllTrapInfo
                   : facts_.trapInfo == Facts::kNoTrapInfo ? kNo
                                                           : kSomeTrapInfo);
    AddFlag(kRepaired, facts_.wasRepaired);
    AddFlag(kLinearized, facts_.isLinearized);
    Add(kThumbnails, facts_.thumbnails == Facts::kAllThumbnails  ? kYes
                     : facts_.thumbnails == Facts::kNoThumbnails ? kNo
                                                                 : kSomePages);
    Add(kBinding, facts_.leftToRight ? kLeft : kRight);
    AddFlag(kJobTicket, facts_.hasJobTicket);
    rows_.emplace_back();
  }

  void AddSecurity() {
    enum Encryption { kNone = 1, kRC4With40Bits = 8, kRC4With128Bits = 16 };
    enum Printing { kPrintsLow = 1, kPrintsHigh = 2 };
    // Compared as whole values, not as bits: 8 is the short key and 16 the long one, but 24 is
    // shown as unknown.
    Add(kEncryption, facts_.encryption == kNone             ? kNotEncrypted
                     : facts_.encryption == kRC4With40Bits  ? kShortKey
                     : facts_.encryption == kRC4With128Bits ? kLongKey
                                                            : kUnknownEncryption);
    for (const auto& [bit, label] : kPermissions) Add(label, facts_.permissions & bit ? kAllowed : kNotAllowed);
    // The high bit is tested first, so it wins when both are set: 3 gives high resolution, 1 gives
    // low, and 4 gives not allowed.
    Add(kPrinting, facts_.permissions & kPrintsHigh  ? kHighResolution
                   : facts_.permissions & kPrintsLow ? kLowResolution
                                                     : kNotAllowed);
    // Parts these rows from those that the interpreters add to the same chapter later on.
    rows_.emplace_back();
  }

  const GrReportFileInfo& info_;
  const GrFileFacts& facts_;
  std::vector<InterpreterRow> rows_;
};

// Lays its rows out in three columns: headings of the parts in the first, labels and actions in
// the second, values in the third.
class WorkflowRows {
 public:
  static inline const GText kTitle{307101, "Veltrace PDF Workflow Information"};

  std::vector<InterpreterRow> Make(const GrWorkflowReportInfo& workflow) {
    rows_.push_back({{kIncoming.ToString()}});
    AddHalf(workflow.incoming);
    AddGap();
    rows_.push_back({{kAction.ToString()}});
    for (const GString& action : workflow.actions) rows_.push_back({{GString(), action}});
    // Without actions there is no gap, and the outgoing heading follows the "Action:" line
    // directly.
    if (!workflow.actions.IsEmpty()) AddGap();
    rows_.push_back({{kOutgoing.ToString()}});
    // The outgoing half is read only for an accepted workflow; otherwise one line says that no
    // document was generated.
    workflow.IsAccepted() ? AddHalf(workflow.outgoing) : Add(kNoOutgoing);
    return std::move(rows_);
  }

 private:
  static inline const GText kIncoming{307103, "Status Incoming Document"},
      kOutgoing{307104, "Status Outgoing Document"};
  static inline const GText kNotInWorkflow{307107, "Not a Veltrace PDF document"}, kAction{307123, "Action:"};
  static inline const GText kProfileStatus{307129, "Preflight Profile Status"},
      kDocumentStatus{307130, "Document Status"};
  static inline const GText kNoOutgoing{307141, "No outgoing document was generated"};
  static inline const GText kName{4100, "Preflight Profile name:"}, kAuthor{4101, "Author:"},
      kCompany{4102, "Company:"};

  // The default value lets a sentence such as kNotInWorkflow stand alone in the label column.
  void Add(const GText& label, const GString& value = GString()) {
    rows_.push_back({{GString(), label.ToString(), value}});
  }
  // Growing the vector by two appends two rows without cells, which are two blank lines.
  void AddGap() { rows_.resize(rows_.size() + 2); }
  void AddHalf(const GrWorkflowReportInfo::Half& half) {
    // A half outside the workflow gets this single line, and its profile and status fields are not
    // read.
    if (!half.inWorkflow) return Add(kNotInWorkflow);
    Add(kName, half.profileName);
    Add(kAuthor, half.profileAuthor);
    Add(kCompany, half.profileCompany);
    rows_.emplace_back();
    Add(kDocumentStatus, half.documentStatus);
    Add(kProfileStatus, half.profileStatus);
  }

  std::vector<InterpreterRow> rows_;
};

}  // namespace

std::vector<InterpreterRow> MakeFileInformationRows(const GrReportFileInfo& info) {
  return FileInformationRows(info).Make();
}

// The first column has no header and is just 20 points wide, so the part headings look outdented
// against the labels at 20. The value column starts at 160.
InterpreterChapter MakeWorkflowChapter(const GrWorkflowReportInfo& workflow) {
  return {WorkflowRows::kTitle.ToString(),
          {{GString(), 0}, {GrOldTexts::kItem.ToString(), 20}, {GrOldTexts::kValue.ToString(), 160}},
          WorkflowRows().Make(workflow)};
}
