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

  // Whose looks count. A stored selector always goes by the screen, on which a user sees what it selects.
  enum Medium { kScreen, kPrinted };

  explicit GOVSelectOptionalContent(SelectType type = kOptional, Medium medium = kScreen);
  // Reads the states of the layers; for a visitor that lets this one see only a part of the document.
  void Prepare(GODocument& document);

  GString GetDescription() const override;
  bool SelectDocument(GODocument& document) override;
  bool SelectOCGroup(GOOCGroup& layer) override;
  bool SelectContentElement(GOContentObject& object) override;
  bool SelectClippingObject(GOClippingObject& clip) override;
  bool SelectSubPath(GOSubPath& path) override;
  bool SelectClippingGroup(GOClippingGroup& group) override;
  bool SelectAnnotation(GOAnnotation& annotation) override;

 private:
  void Fields(GOVFields& f) override;
  bool Decide(const GOOCGroupList& conditions) const;

  SelectType type_;
  Medium medium_;  // not stored
  GOVWork<GOOCGroupStateMap> states_;
};
