#pragma once

#include "PDFObjectActions/support/metadata/GOVMetadataSource.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Sets or removes the title, the author or another of the six texts about a document, in the Info dictionary and in
// XMP. The text may have variables. A document always keeps a producer.
class GOVChangeDocumentInfo final : public GOVClass<GOVChangeDocumentInfo, GOVDefaultChange> {
 public:
  // A producer that is set this way is "Unknown", whatever the text.
  explicit GOVChangeDocumentInfo(GOVMetadataSource::InfoIndex index = GOVMetadataSource::kTitleIndex,
                                 bool remove = true, const GString& text = {});
  GString GetDescription() const override { return kDescription.Format(GetEntry().indexWord); }
  bool CheckSettings(GString& message) const override;
  Result ChangeDocument(GODocument& document) override;
  bool InterpretRecord(GrReportDataV1& data) override;

 private:
  void Fields(GOVFields& f) override;
  void FieldsChanged() override;
  void CreateMessages() override { Constant("InfoType", GetEntry().label); }
  bool Says(GODocument& document, const GString& text) const;
  const GOVMetadataSource::InfoEntry& GetEntry() const { return *GOVMetadataSource::FindEntry(index_); }

  static inline const GText kName{471350, "Change document info"};
  static inline const GText kDescription{471351, "Change document %1"};
  static inline const GText kSet{4308100, "Changed document %InfoType% to %RequiredInfo%"};
  static inline const GText kRemoved{4308101, "Removed document %[]InfoType%"};
  static inline const GText kProducerRemoved{494390, "Line %1: Deleting the Producer info is not allowed"};
  static inline const GText kProducerEmpty{494391, "Line %1: A value for Producer needs to be entered"};
  static inline const GText kSetReadout{308100, "Changed document %1 to %2"};
  static inline const GText kRemovedReadout{308101, "Removed document %1"};

  GOVMetadataSource::InfoIndex index_;
  bool remove_;
  GString text_;
  bool oldKeyPresent_ = false;  // only carried along
};
