#pragma once

#include <unordered_map>

#include "PDFObjectActions/support/GOVReplacingChange.h"
#include "PDFObjectActions/support/images/GOVImageMemo.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"

// The base of the fixes that give colours an ICC profile or take it away. The numbers of a colour stay; where the new
// space has other ranges, palettes and images are made to mean the same numbers still.
class GOVChangeTagging : public GOVReplacingChange {
 public:
  enum State : std::int32_t { kNoColors = 0, kFillAndStroke = 1, kFillOnly = 2, kStrokeOnly = 3 };

  Result ChangeColorSpace(GOColorSpaceResource& space) final;
  void EndRun() override { work_.Reset(); }

 protected:
  GOVChangeTagging(const GOVIdentity& card, State state) : GOVReplacingChange(card), state_(state) {}
  void FieldsChanged() override;
  // A space of the document with as many components, or null when this one stays. Asked once for each.
  virtual GOColorSpaceRef FindNewSpace(const GOColorSpaceResource& space) = 0;
  Result Replaced(GOElement& element) override;
  // Equal to the space, which is an array, but told apart from it.
  static GOColorSpaceRef CreateTwinSpace(const GOColorSpaceResource& space);

  State state_;

 private:
  struct Work {
    std::unordered_map<GOColorSpaceRef, GOColorSpaceRef> newSpaces;
    std::unordered_map<GOColorSpaceRef, GTable<double>> oldRanges;  // by the new space, where they are not its own
    GOVImageMemo images;
  };

  GOColorSpaceRef GetNewSpace(const GOColorSpaceRef& space);

  GOVWork<Work> work_;
};
