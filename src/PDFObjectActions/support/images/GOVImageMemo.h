#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GInternedName.h"
#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "pdf-core/objects/GAObject.h"

class GOImage;
class GOImageInterface;

// What makes two placements of an image come out alike in a colour conversion. It keeps the old image alive, so that
// no other one takes its address.
struct GOImageConversionKey {
  GOImageConversionKey() = default;
  explicit GOImageConversionKey(const GOImage& placement);

  bool operator==(const GOImageConversionKey& other) const;

  GAObject image;
  GOColorSpaceRef defaultSpace;  // the one that stands for its device space
  GInternedName intent;
  std::vector<GAObject>
      stateObjects;  // four transfer functions, black generation, undercolour removal; or empty handles
  GOColor stencilColor;
};

// Lets a fix work on each image once, however often it is placed, so that a shared image stays shared. It lies in a
// GOVWork, and is emptied at the end of the run:
//   return Changed(memo_->Change(image, [&] { return GOConvertImageToColorSpace(image, target_); }));
class GOVImageMemo {
 public:
  enum Scope {
    kColors,      // the result hangs on all that is in a GOImageConversionKey
    kConversion,  // the same; images that are alike share the work, and each gets a result of its own
    kSamples,     // only on the image and its Default space
  };

  // Where an equal placement was changed before, this one gets its XObject, and unless kSamples loses its transfer
  // functions or takes the stencil colour as that did. Else `change` is called, which answers whether it changed the
  // placement. `variant` names what else the result hangs on, such as a new size. Inline images are just changed.
  bool Change(GOImageInterface& image, const std::function<bool()>& change, Scope scope = kColors,
              std::string_view variant = {});
  void Clear() { entries_.clear(), converted_.clear(); }

 private:
  struct Entry {
    GOImageConversionKey key;
    std::string variant;
    GSharedObject<GRefCount> result;  // the GOXObjectResource
    GOColorSpaceRef defaultSpace;
    GOColor stencilColor;
    bool lostTransfers;
  };

  bool TakeResultOfTwin(GOImage& placement, const GOImageConversionKey& key, std::string_view variant) const;

  std::unordered_map<GAObject, std::vector<Entry>> entries_;
  std::unordered_map<std::int64_t, std::vector<GAObject>> converted_;  // a few of each length in the file
};
