/*
 * Logs each selected object, page or document with a record prepared beforehand. CreateMessages
 * builds the records from the message number or the texts by language, and the check callbacks
 * only pick one by subject through Log. The table of language codes ties everything together: its
 * index is also the position in texts_ and the field number under which a text is saved.
 */
#include "PDFObjectActions/checks/GOVCheckLogSelection.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/text/GMessageTable.h"
#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "VisitorFrameworkLayer/frame/GOVOldEntry.h"

namespace {

// The order is part of the saved settings. Moving an entry would give stored texts to another
// language, so new ones belong at the end.
constexpr const char* kLogTextLanguages[] = {"enUS", "frFR", "deDE", "esES", "jaJA",
                                             "itIT", "zhCN", "nlNL", "plPL", "ptBR"};
constexpr std::int32_t kLogTextLanguageCount = std::size(kLogTextLanguages);

// In a message a percent sign begins a placeholder unless it is doubled. The user's are just signs.
GString MessageOfUserText(GString text) {
  // A text "100%" becomes "100%%", which is shown as "100%" again.
  text.ReplaceAll({{GString("%%"), GString("%")}, {GString("%"), GString("%%")}});
  return text;
}

}  // namespace

// The single text lands at index 0, which is the entry for enUS.
GOVCheckLogSelection::GOVCheckLogSelection(GOVBarrier barrier, std::int32_t message, const GString& englishText)
    : GOVClass({.id = 2079,
                .name = kName,
                .certify = GOVCertify::kNothing,
                .kinds = GOVKinds::kEverything,
                .barrier = barrier}),
      texts_{englishText},
      message_(message) {
  Ready();
}

GOVCheckLogSelection::GOVCheckLogSelection() : GOVCheckLogSelection(GOVBarrier::kCloses, 0, {}) {}
GOVCheckLogSelection::GOVCheckLogSelection(std::int32_t message)
    : GOVCheckLogSelection(GOVBarrier::kShares, message, {}) {}
GOVCheckLogSelection::GOVCheckLogSelection(const GString& englishText)
    : GOVCheckLogSelection(GOVBarrier::kShares, 0, englishText) {}

GString GOVCheckLogSelection::GetLanguageCode(std::int32_t index) {
  return index >= 0 && index < kLogTextLanguageCount ? GString(kLogTextLanguages[index]) : GString();
}

std::int32_t GOVCheckLogSelection::GetLanguageIndex(const GString& code) {
  for (std::int32_t i = 0; i < kLogTextLanguageCount; ++i) {
    if (code == GetLanguageCode(i)) return i;
  }
  return -1;
}

void GOVCheckLogSelection::SetReportLoggedObjectType(bool report) {
  reportObjectType_ = report;
  Ready();
}

void GOVCheckLogSelection::SetReportAnnotation(bool report) {
  reportAnnotation_ = report;
  Ready();
}

void GOVCheckLogSelection::Fields(GOVFields& f) {
  // Without this, texts from before the reading could survive in entries that the new settings
  // don't fill.
  if (f.IsReading()) texts_.Clear();
  texts_.SetCount(kLogTextLanguageCount);
  f("SelectedLanguage", selectedLanguage_);
  f("ReportString", texts_);
  // The named field may have changed the count, and the loop below touches all ten entries.
  texts_.SetCount(kLogTextLanguageCount);
  for (std::int32_t i = 0; i < kLogTextLanguageCount; ++i) f(i, texts_[i]);
  f("ReportStringID", 101, message_, 3);
  f("ReportLoggedObjectType", 100, reportObjectType_, 2);
  f("ReportAnnotation", 102, reportAnnotation_, 4);
}

bool GOVCheckLogSelection::CheckSettings(GString& message) const {
  // One text in any language is enough, as is a built-in message.
  if (message_ > 0 || std::any_of(texts_.begin(), texts_.end(), [](const GString& text) { return !text.IsEmpty(); }))
    return true;
  message = kNoText.ToString();
  return false;
}

GrRecordConfiguration* GOVCheckLogSelection::MakeRecord(const GText& frame) {
  GrRecordConfiguration* record = CreateRecordForCategory(GetMode());
  // A built-in message takes the place of texts and frame alike, so pages and documents then read
  // the same as objects.
  if (message_ != 0) {
    SetRecordMessage(record, message_);
    return record;
  }
  for (std::int32_t i = 0; i < kLogTextLanguageCount; ++i) {
    // Languages without a text get no entry in the record.
    if (texts_[i].IsEmpty()) continue;
    const GString own = MessageOfUserText(texts_[i]);
    GString text = own;
    if (frame) {
      text = LookupMessageForLanguage(GetLanguageCode(i), frame);
      // A frame that isn't translated for this language is used in English, so the user's text
      // still appears. With "Page: %1" and the text "Logo" the result is "Page: Logo".
      if (text.IsEmpty()) text = GString::FromUTF8(frame.GetEnglish());
      text.Format1(own);
    }
    SetRecordText(record, GBuffer(kLogTextLanguages[i]), text);
  }
  return record;
}

void GOVCheckLogSelection::CreateMessages() {
  // MakeRecord runs once here, so all subjects share one record and their findings come under one
  // message. Only with reportObjectType_ do pages and documents get separate ones; objects keep
  // the unframed text.
  records_->fill(MakeRecord({}));
  if (!reportObjectType_) return;
  (*records_)[kPages] = MakeRecord(kPageFrame);
  (*records_)[kDocuments] = MakeRecord(kDocumentFrame);
}

void GOVCheckLogSelection::Log(Subject subject) {
  MakeConstants();
  LogInstanceInRecord((*records_)[subject]);
}

void GOVCheckLogSelection::CheckAnnotation(GOAnnotation& annotation) {
  // An annotation on a selected page is skipped, since that page is logged by CheckBeginPage. One
  // without a page is logged too, and counts as a page finding.
  if (reportAnnotation_ && !(annotation.GetPage() && annotation.GetPage()->IsSelected())) Log(kPages);
}

void GOVCheckLogSelection::InterpretEntry(GOVOldEntry& entry) { entry.PutAtObject(entry.GetText(kOldTextTag)); }

const GOVRegistration<GOVCheckLogSelection> kRegisterCheckLogSelection;
