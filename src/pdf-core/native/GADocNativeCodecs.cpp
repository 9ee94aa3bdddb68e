/*
 * Builds the stream that encodes or decodes one PDF filter on top of a source stream. Where a
 * predictor is set, two streams are chained: on decoding, the predictor reads from the
 * decompressor; on encoding, the compressor reads from the predictor. A null result means that the
 * predictor's number isn't supported, so callers have to test for it. The Flate and JPX methods
 * also write into the filter they are given, so that its parameters match the data that the stream
 * takes or gives.
 */
#include <algorithm>

#include "BasicFrameworkCoreLayer/codecs/GASCII85Stream.h"
#include "BasicFrameworkCoreLayer/codecs/GCCITTStream.h"
#include "BasicFrameworkCoreLayer/codecs/GDCTStream.h"
#include "BasicFrameworkCoreLayer/codecs/GFlateStream.h"
#include "BasicFrameworkCoreLayer/codecs/GHexStream.h"
#include "BasicFrameworkCoreLayer/codecs/GJBIG2Decode.h"
#include "BasicFrameworkCoreLayer/codecs/GLZWDecode.h"
#include "BasicFrameworkCoreLayer/codecs/GPNGPredictor.h"
#include "BasicFrameworkCoreLayer/codecs/GRunLengthStream.h"
#include "BasicFrameworkCoreLayer/codecs/GTIFFPredictor.h"
#include "pdf-core/native/GADocNativeFactory.h"
#include "pdf-core/native/GANativeJPXDecodeStream.h"
#include "pdf-core/native/GANativeJPXEncodeStream.h"

namespace {

using Stream = std::unique_ptr<GInStream>;

// Used for both directions, so every predictor class named below must take the source, columns,
// colours and bits per component in this order.
template <class Predictor, class Filter>
Stream Predict(GInStreamRef source, const Filter& filter) {
  return std::make_unique<Predictor>(std::move(source), filter.columns, filter.colors, filter.bitsPerComponent);
}

// The rows of PNG predictors name their filters themselves.
template <class Decoder, class Filter, class... Options>
Stream DecodePredicted(GInStreamRef source, const Filter& filter, Options... options) {
  // 1 is no predictor, 2 is TIFF and 10 to 15 are PNG. Anything else, such as 3 or 16, gives null
  // before a decoder is made.
  const std::int32_t predictor = filter.predictor;
  if (predictor != 1 && predictor != 2 && (predictor < 10 || predictor > 15)) return nullptr;
  // The options go to the decompressor alone; the predictor is built from the filter's row layout.
  Stream decoder = std::make_unique<Decoder>(std::move(source), options...);
  if (predictor == 1) return decoder;
  return predictor == 2 ? Predict<GTIFFPred2Decode>(std::move(decoder), filter)
                        : Predict<GPNGOptiDecode>(std::move(decoder), filter);
}

// Unlike decoding, encoding has to know which PNG filter to use, so the exact number matters here.
// 1 and 15 have no case and would give null; CreateFlateStream deals with them before it calls.
Stream EncodePredictor(GInStreamRef source, const GAFlateFilterImp& filter) {
  switch (filter.predictor) {
    case 2:
      return Predict<GTIFFPred2Encode>(std::move(source), filter);
    case 10:
      return Predict<GPNGNoneEncode>(std::move(source), filter);
    case 11:
      return Predict<GPNGSubEncode>(std::move(source), filter);
    case 12:
      return Predict<GPNGUpEncode>(std::move(source), filter);
    case 13:
      return Predict<GPNGAvgEncode>(std::move(source), filter);
    case 14:
      return Predict<GPNGPaethEncode>(std::move(source), filter);
    default:
      return nullptr;
  }
}

}  // namespace

Stream GADocNativeFactory::CreateASCIIHexStream(GInStreamRef source, bool encode) {
  if (encode) return std::make_unique<GHexEncode>(std::move(source), true);
  return std::make_unique<GHexDecode>(std::move(source));
}

Stream GADocNativeFactory::CreateASCII85Stream(GInStreamRef source, bool encode) {
  if (encode) return std::make_unique<GASCII85Encode>(std::move(source));
  return std::make_unique<GASCII85Decode>(std::move(source));
}

Stream GADocNativeFactory::CreateRunLengthStream(GInStreamRef source, bool encode) {
  if (encode) return std::make_unique<GRunLengthEncode>(std::move(source));
  return std::make_unique<GRunLengthDecode>(std::move(source));
}

// LZW and JBIG2 are never written: their encoders give Flate data.
Stream GADocNativeFactory::CreateLZWStream(GInStreamRef source, bool encode, const GALZWFilterImp& filter) {
  // The filter isn't looked at here: whatever predictor it names, the rows are compressed as they
  // are. Whoever writes the result must describe it as Flate data without a predictor.
  if (encode) return std::make_unique<GFlateEncode>(std::move(source));
  return DecodePredicted<GLZWDecode>(std::move(source), filter, filter.earlyChange != 0);
}

Stream GADocNativeFactory::CreateFlateStream(GInStreamRef source, bool encode, GAFlateFilterImp& filter) {
  if (!encode) return DecodePredicted<GFlateDecode>(std::move(source), filter);
  // 15 leaves the choice of PNG filter to each row, which no encoder here does. It is written back
  // as 1, so that the caller's parameters describe the unpredicted data that really comes out.
  if (filter.predictor == 15) filter.predictor = 1;
  if (filter.predictor == 1) return std::make_unique<GFlateEncode>(std::move(source));
  // With predictor 12, for instance, the source goes through the PNG Up encoder and its rows then
  // into Flate. An unsupported number such as 5 gives null instead of data that doesn't fit its
  // parameters.
  Stream predicted = EncodePredictor(std::move(source), filter);
  return predicted ? std::make_unique<GFlateEncode>(std::move(predicted)) : nullptr;
}

Stream GADocNativeFactory::CreateCCITTStream(GInStreamRef source, bool encode, const GACCITTFilterImp& filter) {
  // The values are matched by position, so their order must follow the members of
  // GCCITTParameters. Both directions share them.
  const GCCITTParameters parameters = {
      filter.k,    filter.endOfLine,  filter.encodedByteAlign, filter.columns,
      filter.rows, filter.endOfBlock, filter.blackIs1,         filter.damagedRowsBeforeError};
  if (encode) return std::make_unique<GCCITTEncode>(std::move(source), parameters);
  return std::make_unique<GCCITTDecode>(std::move(source), parameters);
}

Stream GADocNativeFactory::CreateJBIG2Stream(GInStreamRef source, bool encode, Stream globals) {
  // The globals serve decoding alone; they are dropped here.
  if (encode) return std::make_unique<GFlateEncode>(std::move(source));
  return std::make_unique<GJBIG2Decode>(std::move(source), std::move(globals));
}

Stream GADocNativeFactory::CreateDCTStream(GInStreamRef source, bool encode, const GADCTFilterImp& filter) {
  // Decoding isn't given the filter's columns and colours; encoding needs them, since raw samples
  // don't tell their own layout.
  if (!encode) return std::make_unique<GDCTDecode>(std::move(source), filter.decodeColorTransform, filter.rows);
  return std::make_unique<GDCTEncode>(std::move(source), filter.columns, filter.rows, filter.colors,
                                      filter.encodeColorTransform, filter.quality);
}

Stream GADocNativeFactory::CreateJPXStream(GInStreamRef source, bool encode, GAJPXFilterImp& filter) {
  if (!encode) {
    auto decoder = std::make_unique<GANativeJPXDecodeStream>(*source);
    // Refers to what the decoder holds, so it is read while the decoder is at hand. The image
    // describes itself, and these values replace whatever the filter had.
    const GOImageInfo& info = *decoder->GetImageInfo();
    filter.width = static_cast<std::int32_t>(info.width);
    filter.height = static_cast<std::int32_t>(info.height);
    filter.colors = info.components;
    filter.bitsPerComponent = info.bitsPerComponent;
    filter.colorSpaceCode = info.GetColourSpaceCode();
    // For other colour spaces the code says enough, and the filter's profile stays as it was.
    if (filter.colorSpaceCode == GOImageInfo::kByProfile) filter.iccProfile = info.GetICCProfile();
    // Whoever encodes the samples again with this filter loses nothing.
    filter.quality = 1;
    filter.encodeLosslessly = true;
    return decoder;
  }
  GOImageInfo info;
  // Negative sizes become 0; a plain cast would turn -1 into 4294967295.
  info.width = static_cast<std::uint32_t>(std::max(filter.width, 0));
  info.height = static_cast<std::uint32_t>(std::max(filter.height, 0));
  // Clamped before narrowing, because a cast alone would wrap: 65537 components would become 1,
  // and 256 bits would become 0.
  info.components = static_cast<std::uint16_t>(std::clamp(filter.colors, 0, 0xFFFF));
  info.bitsPerComponent = static_cast<std::uint8_t>(std::clamp(filter.bitsPerComponent, 0, 0xFF));
  info.SetColourSpace(filter.colorSpaceCode, filter.iccProfile);
  GJPXEncodeSettings settings(filter.quality);
  // The quality counts only when loss is allowed. After a decode has filled the filter,
  // encodeLosslessly is set and the quality is ignored.
  settings.useQuality = !filter.encodeLosslessly;
  return std::make_unique<GANativeJPXEncodeStream>(std::move(source), info, settings);
}
