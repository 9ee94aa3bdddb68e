#pragma once

#include "PDFObjectActions/support/metadata/GOVMetadataSource.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Gives a document the dates of its making and last change where the Info dictionary or XMP lacks them: those of the
// other side, else the present.
// Items look at fewer places: a document in which these have both dates stays as it is.
class GOVChangeDocumentDates final : public GOVClass<GOVChangeDocumentDates, GOVDefaultChange> {
 public:
  explicit GOVChangeDocumentDates(GOVMetadataSource::Location readFrom = GOVMetadataSource::kBoth);
  Result ChangeDocument(GODocument& document) override;
  bool InterpretRecord(GrReportDataV1& data) override;

 private:
  static inline const GText kName{405085, "Add missing creation and modification dates"};
  static inline const GText kFinding{4309750, "%DateType% is set to %ChangedDate%"};
  static inline const GText kCreationReadout{405086, "Creation date info added"};
  static inline const GText kModificationReadout{405087, "Modification date info added"};
  static inline const GText kBothReadout{405088, "Creation and modification date info added"};

  GOVMetadataSource::Location readFrom_;  // not stored
};
