#pragma once

#include <unordered_set>

#include "PDFObjectActions/support/collectors/GOVWatchfulCollector.h"
#include "PDFObjectToolsLayer/content/GOOCGroupList.h"

// Appends the layers and membership dictionaries that the pages which accept it use: in marked content, XObjects and
// annotations, each once. Ask HasFailed before taking a layer for unused.
class GOVCollectLayers final : public GOVWatchfulCollector {
 public:
  explicit GOVCollectLayers(GOOCGroupList& layers, GExceptionHandler* handler = nullptr);

  void VisitAnnotation(GOAnnotation& annotation) override;
  void VisitContentElement(GOContentObject& object) override;
  void VisitClippingGroup(GOClippingGroup&) override {}

 private:
  void AddLayers(const GOOCGroupList& found);

  GOOCGroupList& layers_;
  std::unordered_set<const GOOCGroupBase*> known_;
};
