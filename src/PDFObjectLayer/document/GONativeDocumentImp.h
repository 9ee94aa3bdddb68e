#pragma once

#include "PDFObjectLayer/factory/GOObjectImpFactory.h"

// Edits the page tree in the document's own PDF objects.
class GONativeDocumentImp final : public GODocumentImp {
 public:
  explicit GONativeDocumentImp(GODocument& document) : document_(document) {}
  void RemovePage(std::int32_t index) override;
  GADict InsertNewPage(std::int32_t index, const GRect& mediaBox) override;
  void InsertPage(std::int32_t index, const GADict& page) override;
  // The copies look as their sources do, also where those inherit from their page tree. Links between pages that are
  // copied together stay; those to other pages of another document lead nowhere, unless `shown` maps these pages to
  // empty dictionaries, which become their copies in this call or another.
  std::int32_t CopyPages(std::int32_t index, GODocument& source, std::int32_t first, std::int32_t count,
                         GACloneStrategy* shown) override;

 private:
  GODocument& document_;
};
