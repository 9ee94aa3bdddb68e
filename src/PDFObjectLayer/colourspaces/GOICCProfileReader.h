#pragma once

#include <memory>

#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"

class GCICCProfile;
class GInStream;

// Tells what the object model needs of an ICC profile in a stream, which it owns. For the colour space only the header
// is read. What a short profile lacks counts as absent.
class GOICCProfileReader {
 public:
  enum DataColorSpace : std::int32_t { kGray = 0, kRGB = 1, kCMYK = 2, kLab = 3, kOther = 4 };

  explicit GOICCProfileReader(std::unique_ptr<GInStream> stream);
  explicit GOICCProfileReader(GInStream& stream);  // reads a clone
  ~GOICCProfileReader();

  DataColorSpace GetDataColorSpace();
  // X, Y and Z; 0.9505 1 1.089 and 0 0 0 without the tags.
  void GetWhitePoint(GTable<double>& xyz);
  void GetBlackPoint(GTable<double>& xyz);
  // A shared device space, a new Lab space in the document with the profile's white and black, or null.
  GOColorSpaceRef CreateAlternateSpace(const GADoc& doc);

 private:
  const GCICCProfile& GetProfile();

  std::unique_ptr<GInStream> stream_;
  GSharedObject<GCICCProfile> header_, profile_;
};
