#pragma once

#include <vector>

#include "PDFObjectActions/support/colour/GOVGetColorPlates.h"
#include "PDFObjectLayer/core/GOVCollector.h"
#include "VisitorFrameworkLayer/base/GOVKinds.h"

// All that a group paints, also in the forms in it. It is itself the first of the forms.
class GOVCollectGroup final : public GOVCollector {
 public:
  GOVCollectGroup() : GOVCollector(GOVKinds::kFormContent) {}
  void BeginForm(GOForm& form) override { forms.push_back(&form); }
  void VisitElement(GOElement& element) override {
    GetElementPlates(element, plates, true);
    elements.push_back(&element);
  }

  GOPlateNames plates;
  std::vector<GOElement*> elements;
  std::vector<GOForm*> forms;
};
