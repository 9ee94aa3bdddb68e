#pragma once

#include "BasicFrameworkCoreLayer/codecs/GJPXImageInfo.h"
#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "BasicFrameworkCoreLayer/streams/GInStream.h"

// The samples of a JPEG 2000 image: rows from top to bottom, the components of a pixel side by side, all packed without
// gaps, and every row beginning with a whole byte. It also tells what the file says about its image.
class GAJPXDecodeStream : public GInStream {
 public:
  // Never null.
  virtual const GSmartPtr<GOImageInfo>& GetImageInfo() const = 0;
};
