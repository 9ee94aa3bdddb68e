#pragma once

#include <vector>

#include "PDFObjectActions/support/colour/GOVGetColorPlates.h"
#include "PDFObjectLayer/core/GOVCollector.h"
#include "VisitorFrameworkLayer/base/GOVKinds.h"

// All that a group paints, also in the forms in it. It is itself the first of the forms. With other kinds of content,
// the same of a pattern.
class GOVCollectGroup final : public GOVCollector {
 public:
  explicit GOVCollectGroup(const GOObjectTypeSet& kinds = GOVKinds::kFormContent) : GOVCollector(kinds) {}
  void BeginForm(GOForm& form) override { forms.push_back(&form); }
  void VisitElement(GOElement& element) override {
    GetElementPlates(element, plates, true);
    elements.push_back(&element);
  }

  GOPlateNames plates;
  std::vector<GOElement*> elements;
  std::vector<GOForm*> forms;
};
