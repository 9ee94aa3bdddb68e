/*
 * Turns LZW layers into Flate. Streams are handled by ReplaceLZW after the visit: it decodes down
 * to the innermost LZW layer and encodes back outwards, keeping the other filters and the
 * predictor settings. Inline images are handled one by one and get a new filter list instead.
 */
#include "PDFObjectActions/fixes/document/GOVChangeRemoveLZWCompression.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "PDFObjectActions/support/GOVReplaceStreams.h"
#include "PDFObjectLayer/images/GOInlineImage.h"
#include "pdf-core/filters/GAFilterImps.h"

namespace {

// Turns a null stream into an exception, so that the next layer never reads from null.
std::unique_ptr<GInStream> OrThrow(std::unique_ptr<GInStream> data) {
  if (!data) throw GSimpleException(GErrorCode::kInvalidData);
  return data;
}

GAStream ReplaceLZW(const GAStream& stream) {
  GTable<GAFilter> filters;
  stream.GetFilterChain(filters);
  // Filters run from the outermost inwards. Layers behind the last LZW one are not decoded: of
  // ASCII85, LZW, DCT only the first two are, and the DCT data stay as they are.
  std::int32_t last = filters.GetCount() - 1;
  while (last >= 0 && filters[last].GetFilterType() != kGALZWFilter) --last;
  if (last < 0 || stream.GetDict().Contains("F"_name)) return GAStream();

  std::unique_ptr<GInStream> data = stream.GetInStream(false);
  for (std::int32_t i = 0; i <= last; ++i) {
    // Copied first, because filters[i] may be overwritten below while the old filter is still
    // needed for decoding.
    GAFilter decoder = filters[i];
    if (GALZWFilterImp* lzw = filters[i].GetImp()->AsLZW()) {
      // The last layer keeps the bytes of its predictor, which ZIP knows too.
      if (i == last) decoder = GALZWFilterImp::Create(1, 1, 8, 1, lzw->earlyChange);
      filters[i] = GAFlateFilterImp::Create(lzw->predictor, lzw->columns, lzw->colors, lzw->bitsPerComponent);
    }
    data = OrThrow(decoder.CreateDecodingStream(std::move(data)));
  }
  for (std::int32_t i = last; i >= 0; --i) {
    // The data at the last layer still carry their predictor, so plain Flate encodes them, while
    // filters[last] names the predictor for readers. Encoding with filters[last] would apply it
    // twice.
    const GAFilter encoder = i == last ? GAFlateFilterImp::Create() : filters[i];
    data = OrThrow(encoder.CreateEncodingStream(std::move(data)));
  }
  return GOVStreamWithData(stream, *data, filters);
}

}  // namespace

GOVChangeRemoveLZWCompression::GOVChangeRemoveLZWCompression()
    : GOVClass({.id = 4611,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kDocumentEncoding,
                .kinds = GOVKinds::kDocument | GOVKinds::kAllContents,
                .changes = GOVFacts::kFilters}) {}

GOVChange::Result GOVChangeRemoveLZWCompression::ChangeInlineImage(GOInlineImage& image) {
  const GTable<GAFilter> old = image.GetFilters();
  const auto isLZW = [](const GAFilter& filter) { return filter.GetFilterType() == kGALZWFilter; };
  if (std::ranges::none_of(old, isLZW)) return kUnchanged;
  GTable<GAFilter> filters = {GAFlateFilterImp::Create()};
  // old has an entry here, as an empty list has returned above. An outermost ASCII filter is kept;
  // the other old ones are dropped.
  const std::int32_t outermost = old[0].GetFilterType();
  if (outermost == kGAASCIIHexFilter || outermost == kGAASCII85Filter) filters.Append(old[0]);
  image.SetData({*image.GetDataStream(), filters, image.GetSize(), image.GetComponentCount(),
                 image.GetBitsPerComponent(), /*alreadyEncoded=*/false, /*resetDecode=*/false});
  return Changed();
}

GOVChange::Result GOVChangeRemoveLZWCompression::ChangeEndVisitDocument(GODocument& document) {
  return Changed(GOVReplaceStreams(document, GetExceptionHandler(), ReplaceLZW) > 0);
}

const GOVRegistration<GOVChangeRemoveLZWCompression> kRegisterChangeRemoveLZWCompression;
