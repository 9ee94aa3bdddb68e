#pragma once

#include <optional>
#include <unordered_map>

#include "PDFObjectActions/support/images/GOVImageMemo.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"
#include "pdf-core/filters/GAFilter.h"

enum class GOImageColorClass : std::int32_t;

// Compresses images again, each kind with a filter of its own; an empty filter means no compression. What a filter
// can't take becomes ZIP, and where lossy JPEG 2000 would do harm it is lossless; the finding says so.
class GOVChangeImageCompression final : public GOVClass<GOVChangeImageCompression, GOVDefaultChange> {
 public:
  // JPEG of medium quality, and CCITT group 4 for images of one bit.
  GOVChangeImageCompression();
  // The ASCII filter comes on top. Each flag says whether its kind is treated at all.
  GOVChangeImageCompression(const GAFilter& color, const GAFilter& gray, const GAFilter& singleBit,
                            const GAFilter& softMask, const GAFilter& ascii, bool changeColor, bool changeGray,
                            bool changeSingleBit, bool changeSoftMask);

  void EndRun() override { work_.Reset(); }
  Result ChangeImageInterface(GOImageInterface& image) override;

 private:
  struct Rule {
    GAFilter filter;
    bool on;
  };
  // Why an image did not get the filter that it was to get.
  enum Fallback { kNone, kZIPInstead, kLosslessInstead };
  struct Outcome {
    Fallback fallback = kNone;
    GAFilter wanted;
  };
  struct Work {
    GOVImageMemo images, softMasks;
    std::unordered_map<GAObject, Outcome> outcomes;  // by the new image
  };

  void Fields(GOVFields& f) override;
  void CreateMessages() override;
  const Rule& RuleFor(GOImageColorClass kind) const;
  bool Compress(GOImageInterface& image, const GAFilter& wanted, const GAFilter& ascii, Outcome& outcome);
  bool CompressSoftMask(GOImage& image, Outcome& outcome);
  void Log(const Outcome& outcome);

  Rule color_, gray_, singleBit_, softMask_;
  GAFilter ascii_;
  GOVWork<Work> work_;
};
