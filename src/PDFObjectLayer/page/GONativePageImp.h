#pragma once

#include "PDFObjectLayer/factory/GOObjectImpFactory.h"

// The page's list of annotations, for changes; made when missing. Some programs give several pages one list: what is
// changed on one of them stays as it is on the others.
GAArray GOTakeOwnAnnotations(const GADict& page);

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
