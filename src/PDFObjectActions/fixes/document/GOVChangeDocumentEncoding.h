/*
 * Describes a fix that works in two opposite directions, chosen by its purpose. The purpose comes
 * from the constructor or from the fields, and decides both the work done at the end of the visit
 * and the finding that is reported.
 */
#pragma once

#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Makes the data of all streams 7-bit text and does without object streams, or takes that encoding away.
class GOVChangeDocumentEncoding final : public GOVClass<GOVChangeDocumentEncoding, GOVDefaultChange> {
 public:
  // kRemoveASCII is 112. Fields passes both values as the bounds of the choice.
  enum Purpose : std::int32_t { kApplyASCII = 111, kRemoveASCII };

  explicit GOVChangeDocumentEncoding(Purpose purpose = kRemoveASCII);
  Result ChangeEndVisitDocument(GODocument& document) override;
  bool InterpretRecord(GrReportDataV1& data) override;

 private:
  void Fields(GOVFields& f) override { f.Choice("Purpose", 1, purpose_, kApplyASCII, kRemoveASCII); }
  // The finding depends on the purpose, so it has to be chosen anew whenever the fields change.
  void FieldsChanged() override { SetFinding(purpose_ == kApplyASCII ? kApplied : kRemoved); }

  static inline const GText kName{405200, "Change document encoding"};
  static inline const GText kApplied{4308431, "Applied ASCII encoding"};
  static inline const GText kRemoved{4308432, "Removed ASCII encoding"};
  static inline const GText kOldApplied{308431, "Applied ASCII encoding"};
  static inline const GText kOldRemoved{308432, "Removed ASCII encoding"};
  static constexpr std::int32_t kOldPurposeTag = 17;

  Purpose purpose_;
};
