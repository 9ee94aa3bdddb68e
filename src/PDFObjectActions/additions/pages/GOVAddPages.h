#pragma once

#include "BasicFrameworkCoreLayer/core/GRangeSet.h"
#include "PDFObjectActions/support/lists/GOVSetLastAdded.h"
#include "VisitorFrameworkLayer/kinds/GOVAdd.h"

// Inserts blank pages, or pages of another file, at given places: a number of them at each, or as many as the page
// count needs. Stored settings carry that file.
class GOVAddPages final : public GOVClass<GOVAddPages, GOVDefaultAdd> {
 public:
  // What the page count is to be.
  enum Condition : std::int32_t { kAtLeast = 1, kMultiple, kOdd, kEven };

  // Blank pages at the end.
  explicit GOVAddPages(Condition condition = kAtLeast, std::int32_t number = 1);

  // For items: a document that has too many pages for what is wanted is a failure.
  void SetTellsWhyNot() { tellsWhyNot_ = true; }

  bool CheckSettings(GString& message) const override;
  void ExpandInto(GOVisitorList& list) const override;
  Result AddAtDocument(GODocument& document, Added& added) override;
  bool InterpretRecord(GrReportDataV1& data) override;

 private:
  class SourceFile;

  void Fields(GOVFields& f) override;
  void FieldsChanged() override;
  void SourceFields(GOVFields& f, bool isStored);
  bool IsOnlyAtEnd() const { return afterLast_ && !before_ && !after_ && !beforeLast_; }
  // Numbers of the pages in front of which new ones go; one more than the count is the end.
  GRangeSet ComputeInsertPositions(std::int32_t count) const;
  GRangeSet GetSourcePages(std::int32_t count) const;
  std::int64_t CountMissingPages(std::int32_t count) const;

  Condition condition_;
  std::int32_t number_, exactNumber_ = 1;
  bool hasStopCondition_ = true, before_ = false, after_ = false, beforeLast_ = false, afterLast_ = true;
  GRangeSet beforeRange_, afterRange_, sourceRange_;
  bool fromDocument_ = false, allSourcePages_ = true;
  std::shared_ptr<const SourceFile> source_;
  GString sourceName_;
  std::shared_ptr<GOPageSet> inserted_;
  bool tellsWhyNot_ = false;  // not stored
};
