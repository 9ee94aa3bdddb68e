#pragma once

#include "PDFObjectLayer/layers/GOOCGroup.h"
#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

class GOOCGroupList;

// Selects objects and annotations by whether layers govern them, or by whether their layers show them.
class GOVSelectOptionalContent final : public GOVClass<GOVSelectOptionalContent, GOVDefaultSelect> {
 public:
  enum SelectType : std::int32_t {
    kOptional = 1,
    kNotOptional = 2,
    kVisibleByDefault = 4,
    kInvisibleByDefault = 8,
    kVisible = 16,
    kInvisible = 32,
  };

  explicit GOVSelectOptionalContent(SelectType type = kOptional);
  // Reads the states of the layers; for a visitor that lets this one see only a part of the document.
  void Prepare(GODocument& document);

  GString GetDescription() const override;
  bool SelectDocument(GODocument& document) override;
  bool SelectContentElement(GOContentObject& object) override;
  bool SelectClippingObject(GOClippingObject& clip) override;
  bool SelectSubPath(GOSubPath& path) override;
  bool SelectClippingGroup(GOClippingGroup& group) override;
  bool SelectAnnotation(GOAnnotation& annotation) override;

 private:
  void Fields(GOVFields& f) override;
  bool Decide(const GOOCGroupList& conditions) const;

  SelectType type_;
  GOVWork<GOOCGroupStateMap> states_;
};
