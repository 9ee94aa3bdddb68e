#pragma once

#include "PDFObjectLayer/factory/GOObjectImpFactory.h"

// Edits the page's own dictionary.
class GONativePageImp final : public GOPageImp {
 public:
  explicit GONativePageImp(GOPage& page) : page_(page) {}
  void SetBox(GOPage::PageBoxType type, const GRect& box) override;
  // The media box stays; a crop box that the page inherits goes, too.
  void RemoveBox(GOPage::PageBoxType type) override;
  void AddAnnotation(const GADict& annotation) override;
  bool RemoveAnnotation(const GADict& annotation) override;
  void SetRotation(std::int32_t degrees) override;

 private:
  GOPage& page_;
};
