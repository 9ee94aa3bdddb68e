#pragma once

#include <cstdint>
#include <memory>
#include <string_view>

#include "BasicFrameworkCoreLayer/platform/GPathName.h"
#include "pdf-core/filters/GAFilterImps.h"
#include "pdf-core/objects/GADoc.h"

// For the descriptors that are made from the name of a filter.
struct GAImageCompressionSettings {
  std::int32_t DCTQuality = 95;
  bool JPXEncodeLosslessly = true;
  double JPXQuality = 1.0;
};

// The one place where documents and codec streams are made. The start of the layer installs the native one; before and
// after there is none.
class GADocFactory {
 public:
  GADocFactory() = default;
  GADocFactory(const GADocFactory&) = delete;
  GADocFactory& operator=(const GADocFactory&) = delete;
  virtual ~GADocFactory();
  static GADocFactory* GetInstance();
  static void SetInstance(std::unique_ptr<GADocFactory> factory);

  virtual GADoc CreateDocument() = 0;
  virtual GADoc OpenDocument(const GPathName& path, const GBuffer& password, bool openForUpdate) = 0;
  virtual GPathName GetWorkFolder() = 0;

  // Codec streams: the encoder when `encode`, else the decoder; null when there is none for the parameters.
  virtual std::unique_ptr<GInStream> CreateASCIIHexStream(GInStreamRef source, bool encode) = 0;
  virtual std::unique_ptr<GInStream> CreateASCII85Stream(GInStreamRef source, bool encode) = 0;
  virtual std::unique_ptr<GInStream> CreateRunLengthStream(GInStreamRef source, bool encode) = 0;
  virtual std::unique_ptr<GInStream> CreateLZWStream(GInStreamRef source, bool encode,
                                                     const GALZWFilterImp& filter) = 0;
  // May change the predictor when encoding.
  virtual std::unique_ptr<GInStream> CreateFlateStream(GInStreamRef source, bool encode, GAFlateFilterImp& filter) = 0;
  virtual std::unique_ptr<GInStream> CreateCCITTStream(GInStreamRef source, bool encode,
                                                       const GACCITTFilterImp& filter) = 0;
  virtual std::unique_ptr<GInStream> CreateJBIG2Stream(GInStreamRef source, bool encode,
                                                       std::unique_ptr<GInStream> globals) = 0;
  virtual std::unique_ptr<GInStream> CreateDCTStream(GInStreamRef source, bool encode,
                                                     const GADCTFilterImp& filter) = 0;
  // The decoder fills the descriptor from the image.
  virtual std::unique_ptr<GInStream> CreateJPXStream(GInStreamRef source, bool encode, GAJPXFilterImp& filter) = 0;

  const GAImageCompressionSettings& GetImageCompressionSettings() const { return settings_; }
  void SetImageCompressionSettings(const GAImageCompressionSettings& settings) { settings_ = settings; }

  // Filter tables come in decoding order when read and for decoding, in encoding order for SetFilterChain and encoding.
  void GetFilterChain(const GADict& dict, GTable<GAFilter>& filters);
  void SetFilterChain(const GADict& dict, const GTable<GAFilter>& filters);
  // What new data are encoded with in place of these: LZW and JBIG2 are only read, and become Flate.
  static GTable<GAFilter> GetEncoders(const GTable<GAFilter>& filters);
  // Appends at most one filter.
  void GAFilterByName(GTable<GAFilter>& filters, const GString& name, const GADict& params, const GADict& streamDict);
  // Never null: what has no codec gives a stream whose first read throws (2452 decoding, 2462 encoding).
  std::unique_ptr<GInStream> CreateDecodingChain(std::unique_ptr<GInStream> raw, const GTable<GAFilter>& filters);
  std::unique_ptr<GInStream> CreateEncodingChain(GInStream& plain, const GTable<GAFilter>& filters);

 private:
  void AppendFilter(GTable<GAFilter>& filters, std::string_view name, const GADict& params,
                    const GADict& streamDict) const;
  void SetInlineFilterChain(const GADict& dict, const GTable<GAFilter>& filters);
  void SetExternalFilterChain(const GADict& dict, const GTable<GAFilter>& filters);

  GAImageCompressionSettings settings_;
};
