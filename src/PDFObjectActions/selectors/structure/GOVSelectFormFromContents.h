#pragma once

#include <cstdint>
#include <vector>

#include "VisitorFrameworkLayer/frame/GOVAnswers.h"

// Selects the forms in which something is selected, and nothing else: all forms around it, or the innermost alone.
class GOVSelectFormFromContents final : public GOVClass<GOVSelectFormFromContents, GOVDefaultSelect>,
                                        public GOVLearnsFromSubPaths {
 public:
  explicit GOVSelectFormFromContents(bool innermostOnly = false);

  std::int32_t GetSelectionInputs() const override { return 1; }
  void BeforePage() override { holdsSelection_.Reset(); }
  bool SelectContentElement(GOContentObject& object) override;
  bool SelectBeginForm(GOForm& form) override;
  bool SelectEndForm(GOForm&) override;

 private:
  void Fields(GOVFields& f) override;

  static inline const GText kName{474550, "Select form if content is selected"};

  bool innermostOnly_;
  GOVWork<std::vector<bool>> holdsSelection_;  // of each open form
};
