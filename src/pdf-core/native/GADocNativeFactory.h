#pragma once

#include <memory>
#include <vector>

#include "pdf-core/filters/GADocFactory.h"

// Documents in files, and the codecs of this library. It keeps every document that it made until a later call finds
// that nobody else does; such a document is closed.
class GADocNativeFactory final : public GADocFactory {
 public:
  // Makes it the factory of the process.
  static void Install();
  GADocNativeFactory() = default;
  ~GADocNativeFactory() override;

  GADoc CreateDocument() override;
  GADoc OpenDocument(const GPathName& path, const GBuffer& password, bool openForUpdate) override;
  GPathName GetWorkFolder() override;

  // GADocNativeCodecs.cpp
  std::unique_ptr<GInStream> CreateASCIIHexStream(GInStreamRef source, bool encode) override;
  std::unique_ptr<GInStream> CreateASCII85Stream(GInStreamRef source, bool encode) override;
  std::unique_ptr<GInStream> CreateRunLengthStream(GInStreamRef source, bool encode) override;
  std::unique_ptr<GInStream> CreateLZWStream(GInStreamRef source, bool encode, const GALZWFilterImp& filter) override;
  std::unique_ptr<GInStream> CreateFlateStream(GInStreamRef source, bool encode, GAFlateFilterImp& filter) override;
  std::unique_ptr<GInStream> CreateCCITTStream(GInStreamRef source, bool encode,
                                               const GACCITTFilterImp& filter) override;
  std::unique_ptr<GInStream> CreateJBIG2Stream(GInStreamRef source, bool encode,
                                               std::unique_ptr<GInStream> globals) override;
  std::unique_ptr<GInStream> CreateDCTStream(GInStreamRef source, bool encode, const GADCTFilterImp& filter) override;
  std::unique_ptr<GInStream> CreateJPXStream(GInStreamRef source, bool encode, GAJPXFilterImp& filter) override;

  // Closes the documents that nobody uses any more.
  void CloseUnused();

 private:
  std::vector<GADoc> documents_;
};
