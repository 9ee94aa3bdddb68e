#pragma once

#include "PDFObjectActions/selectors/metadata/GOVSelectMetaData.h"
#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports form fields, thumbnails, bookmarks, article threads or marked content.
class GOVCheckMetaData final : public GOVClass<GOVCheckMetaData, GOVDefaultCheck> {
 public:
  using Feature = GOVSelectMetaData::Feature;

  explicit GOVCheckMetaData(Feature feature);
  // At the end, when fixes of the same run are done.
  void CheckEndVisitDocument(GODocument& document) override { FindIf(GOVSelectMetaData::Has(document, feature_)); }
  void CheckBeginPage(GOPage& page) override { FindIf(GOVSelectMetaData::Has(page, feature_)); }
  void CheckContentElement(GOContentObject& object) override { FindIf(GOVSelectMetaData::Has(object, feature_)); }

 private:
  void Fields(GOVFields& f) override {
    f.Choice("DataToCheck", 1, feature_, GOVSelectMetaData::kFormFields, GOVSelectMetaData::kMarkedContent);
  }
  void FieldsChanged() override;
  std::int32_t VariantID() const override;
  void CreateMessages() override;
  void FindIf(bool found) {
    if (found) Finding();
  }

  Feature feature_;
};
