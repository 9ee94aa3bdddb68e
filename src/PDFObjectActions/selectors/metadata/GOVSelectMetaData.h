#pragma once

#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

// Selects what carries one kind of data that printing has no use for: the document, pages, or marks and what lies in
// marked content.
class GOVSelectMetaData final : public GOVClass<GOVSelectMetaData, GOVDefaultSelect> {
 public:
  enum Feature : std::int32_t { kFormFields, kThumbnails, kBookmarks, kArticleThreads, kMarkedContent };

  explicit GOVSelectMetaData(Feature feature = kFormFields);
  static bool Has(GODocument& document, Feature feature);
  static bool Has(const GOPage& page, Feature feature);
  static bool Has(const GOContentObject& object, Feature feature);

  bool SelectDocument(GODocument& document) override { return Has(document, feature_); }
  bool SelectEndVisitDocument(GODocument& document) override { return Has(document, feature_); }
  bool SelectBeginPage(GOPage& page) override { return Has(page, feature_); }
  bool SelectContentElement(GOContentObject& object) override { return Has(object, feature_); }
  bool SelectClippingGroup(GOClippingGroup&) override { return false; }

 private:
  Feature feature_;
};
