#pragma once

#include "PDFObjectActions/support/GOVActionTypes.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"
#include "pdf-core/visitors/GAActionVisitors.h"

// Takes actions of some types out of the document, wherever they hang.
class GOVChangeRemoveActions final : public GOVClass<GOVChangeRemoveActions, GOVDefaultChange> {
 public:
  // Of GActionType.
  explicit GOVChangeRemoveActions(const GTable<std::int32_t>& types = GetUsualTypes());
  // All but those that only turn pages or play something.
  static const GTable<std::int32_t>& GetUsualTypes();
  static GTable<std::int32_t> GetAllTypes();
  // Of all types: those that events start, and those of fields.
  void SetOthers(GAVRemoveActions::Others others) { others_ = others; }
  Result ChangeDocument(GODocument& document) override;
  bool InterpretRecord(GrReportDataV1& data) override;

 private:
  void Fields(GOVFields& f) override { GOVActionTypeFields(f, types_, GetUsualTypes()); }

  static inline const GText kName{492936, "Remove action dictionaries"};
  static inline const GText kFinding{4308529, "Removed actions"};
  static inline const GText kReadout{308529, "Removed action"};

  GTable<std::int32_t> types_;
  GAVRemoveActions::Others others_ = GAVRemoveActions::kNoOthers;
};
