/*
 * Answers questions about an ICC profile by parsing no more of the stream than the question needs.
 * The colour space of the data comes from the first 128 bytes, the white and black points from the
 * whole profile, and both parses are kept for later calls. Each read rewinds the stream first, so
 * the methods can be called in any order. To create an alternate space, the data's colour space
 * picks the case, and only Lab goes on to the full profile.
 */
#include "PDFObjectLayer/colourspaces/GOICCProfileReader.h"

#include "BasicFrameworkCoreLayer/streams/GInStream.h"
#include "PDFObjectLayer/colourspaces/GOLabSpace.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "colour/GCICCProfile.h"

GOICCProfileReader::GOICCProfileReader(std::unique_ptr<GInStream> stream) : stream_(std::move(stream)) {}
GOICCProfileReader::GOICCProfileReader(GInStream& stream) : stream_(stream.Clone()) {}
// Stands here because the header only declares GInStream, and unique_ptr needs the whole type to
// delete it.
GOICCProfileReader::~GOICCProfileReader() = default;

GOICCProfileReader::DataColorSpace GOICCProfileReader::GetDataColorSpace() {
  constexpr std::int32_t kHeaderLength = 128;
  if (!header_) {
    GBuffer header;
    // With no stream the header stays empty, but it is parsed and kept all the same.
    if (stream_) {
      stream_->Rewind();
      ReadFully(*stream_, header, kHeaderLength);
    }
    header_ = GMakeShared<GCICCProfile>(std::move(header));
  }
  switch (header_->GetColorSpace()) {
    case kGCGray:
      return kGray;
    case kGCRGB:
      return kRGB;
    case kGCCMYK:
      return kCMYK;
    case kGCLab:
      return kLab;
    default:
      return kOther;
  }
}

const GCICCProfile& GOICCProfileReader::GetProfile() {
  if (!profile_) {
    // An earlier header read leaves the stream in the middle of the profile, and the full read has
    // to start at its first byte.
    if (stream_) stream_->Rewind();
    profile_ = GMakeShared<GCICCProfile>(stream_ ? GCICCProfile::ReadData(*stream_) : GBuffer());
  }
  return *profile_;
}

void GOICCProfileReader::GetWhitePoint(GTable<double>& xyz) {
  double point[3];
  GetProfile().GetWhitePoint(point);
  xyz = {point[0], point[1], point[2]};
}

void GOICCProfileReader::GetBlackPoint(GTable<double>& xyz) {
  double point[3];
  GetProfile().GetBlackPoint(point);
  xyz = {point[0], point[1], point[2]};
}

GOColorSpaceRef GOICCProfileReader::CreateAlternateSpace(const GADoc& doc) {
  GOObjectFactory& factory = *GOObjectFactory::GetInstance();
  switch (GetDataColorSpace()) {
    case kGray:
      return factory.GetDeviceGraySpace<GOColorSpaceResource>();
    case kRGB:
      return factory.GetDeviceRGBSpace<GOColorSpaceResource>();
    case kCMYK:
      return factory.GetDeviceCMYKSpace<GOColorSpaceResource>();
    // Unlike the device spaces, a Lab space carries points of its own, so each call makes another
    // one in doc.
    case kLab: {
      GTable<double> white, black;
      GetWhitePoint(white);
      GetBlackPoint(black);
      const GOColorSpaceRef lab = factory.CreateLabSpace(doc);
      lab->As<GOLabSpace>()->SetWhitePoint(white[0], white[1], white[2]);
      lab->As<GOLabSpace>()->SetBlackPoint(black[0], black[1], black[2]);
      return lab;
    }
    // Null leaves the choice to the caller; GOICCSpace then goes by the number of components.
    default:
      return {};
  }
}
