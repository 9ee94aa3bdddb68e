/*
 * Declares the check that holds a list of allowed action types and reports a document with others;
 * an empty list, the default, allows none.
 */
#pragma once

#include "PDFObjectActions/support/GOVActionTypes.h"
#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports a document with actions of other types than the allowed.
class GOVCheckActions final : public GOVClass<GOVCheckActions, GOVDefaultCheck>,
                              public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  // Of GActionType.
  explicit GOVCheckActions(const GTable<std::int32_t>& allowed = {});
  void CheckDocument(GODocument& document) override;

 private:
  void Fields(GOVFields& f) override { GOVActionTypeFields(f, allowed_); }
  // Old entries get one fixed text without the types; nothing is read from the entry here.
  void InterpretEntry(GOVOldEntry& entry) override { entry.Put(kReadout.ToString()); }

  static inline const GText kName{492935, "Check for action dictionaries"};
  static inline const GText kFinding{4310700, "Document contains actions of type %ActionTypes%"};
  static inline const GText kReadout{308528, "Document contains actions"};

  GTable<std::int32_t> allowed_;
};
