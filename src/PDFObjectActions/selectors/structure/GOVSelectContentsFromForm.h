#pragma once

#include <cstdint>

#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

// Selects what is selected; but all inside a selected form is selected too, or none of it.
class GOVSelectContentsFromForm final : public GOVClass<GOVSelectContentsFromForm, GOVDefaultSelect> {
 public:
  enum Action : std::int32_t { kSelectContents, kDeselectContents };

  explicit GOVSelectContentsFromForm(Action action = kDeselectContents);

  std::int32_t GetSelectionInputs() const override { return 1; }
  void BeforePage() override { depth_.Reset(); }
  bool SelectObject(GOObject& object) override;
  bool SelectBeginForm(GOForm& form) override;
  bool SelectEndForm(GOForm&) override;

 private:
  void Fields(GOVFields& f) override { f("SelectAction", 1, action_); }

  static inline const GText kName{473870, "Select form contents according to form selection"};

  Action action_;
  GOVWork<std::int32_t> depth_;  // of open forms, from the outermost selected one on
};
