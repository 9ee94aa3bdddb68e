#pragma once

#include <cstdint>

#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports whatever is selected, under a message that the user wrote in up to ten languages, or under a built-in one.
class GOVCheckLogSelection final : public GOVClass<GOVCheckLogSelection, GOVDefaultCheck> {
 public:
  GOVCheckLogSelection();
  explicit GOVCheckLogSelection(std::int32_t message);
  explicit GOVCheckLogSelection(const GString& englishText);

  // Of the table of texts: "enUS", "frFR" and so on. Empty and -1 for others.
  static GString GetLanguageCode(std::int32_t index);
  static std::int32_t GetLanguageIndex(const GString& code);
  // Its findings count as fixes.
  void SetLogAsFix(bool asFix) { logAsFix_ = asFix; }
  // Pages and the document get messages of their own.
  void SetReportLoggedObjectType(bool report);
  // Of pages that are not reported themselves.
  void SetReportAnnotation(bool report);

  GrCategory GetVisitorKind() const override { return logAsFix_ ? GrCategory::kFix : GrCategory::kCheck; }
  bool CheckSettings(GString& message) const override;

  void CheckElement(GOElement&) override { Log(kObjects); }
  void CheckClippingObject(GOClippingObject&) override { Log(kObjects); }
  void CheckBeginPage(GOPage&) override { Log(kPages); }
  void CheckDocument(GODocument&) override { Log(kDocuments); }
  void CheckAnnotation(GOAnnotation& annotation) override;

 private:
  enum Subject : std::int32_t { kObjects, kPages, kDocuments, kSubjectCount };

  GOVCheckLogSelection(GOVBarrier barrier, std::int32_t message, const GString& englishText);
  void Fields(GOVFields& f) override;
  void CreateMessages() override;
  void InterpretEntry(GOVOldEntry& entry) override;
  GString GetSought() const override { return {}; }  // its text tells it, however the findings are grouped
  GrRecordConfiguration* MakeRecord(const GText& frame);
  void Log(Subject subject);

  static inline const GText kName{410565, "Log selection"};
  static inline const GText kNoText{410566, "Line %1: No log text"};
  static inline const GText kPageFrame{4310580, "Page: %1"};
  static inline const GText kDocumentFrame{4310581, "Document: %1"};
  static constexpr std::int32_t kOldTextTag = 17;

  GTable<GString> texts_;
  std::int32_t selectedLanguage_ = 0;  // the editor's
  std::int32_t message_;               // not 0: in the place of the texts
  bool reportObjectType_ = false;
  bool reportAnnotation_ = false;
  bool logAsFix_ = false;
  GOVWork<std::array<GrRecordConfiguration*, kSubjectCount>> records_;
};
