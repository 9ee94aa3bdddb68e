/*
 * Gives streams Flate compression unless a filter of another sort, such as DCT, is met, and
 * handles ASCII layers as the switches ask. GOVReplaceStreams passes streams to Compress, which
 * peels and adds layers on a FilterLayers; a null stream returned means no replacement.
 * ChangeEndVisitDocument runs this through CompressAll, which can also be limited to streams with
 * an ASCII filter.
 */
#include "PDFObjectActions/fixes/document/GOVCompressStreams.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "PDFObjectActions/support/GOVFilterTexts.h"
#include "PDFObjectActions/support/GOVReplaceStreams.h"
#include "pdf-core/filters/GAFilterImps.h"

namespace {

// The filters of a stream, the outermost first, over data that are decoded and encoded on the way.
class FilterLayers {
 public:
  explicit FilterLayers(const GAStream& stream) : data_(stream.GetInStream(false)) { stream.GetFilterChain(filters_); }

  std::int32_t GetCount() const { return filters_.GetCount(); }
  std::int32_t GetType(std::int32_t index) const { return filters_[index].GetFilterType(); }
  // Needs at least one filter; data_ and filters_ change together, so the list keeps describing
  // the data.
  void Peel() {
    Wrap(filters_[0].CreateDecodingStream(std::move(data_)));
    filters_.RemoveAt(0);
  }
  void Add(const GAFilter& filter) {
    Wrap(filter.CreateEncodingStream(std::move(data_)));
    filters_.InsertAt(0, filter);
  }
  bool HasChanged() const { return changed_; }
  const GTable<GAFilter>& GetFilters() const { return filters_; }
  GInStream& GetData() { return *data_; }

 private:
  void Wrap(std::unique_ptr<GInStream> data) {
    if (!data) throw GSimpleException(GErrorCode::kInvalidData);
    data_ = std::move(data);
    // Stays true even if later steps restore the same filters.
    changed_ = true;
  }

  std::unique_ptr<GInStream> data_;
  GTable<GAFilter> filters_;
  bool changed_ = false;
};

bool IsASCIIFilter(std::int32_t type) { return type == kGAASCIIHexFilter || type == kGAASCII85Filter; }

bool HasASCIIFilter(const GAStream& stream) {
  GTable<GAFilter> filters;
  stream.GetFilterChain(filters);
  return std::any_of(filters.begin(), filters.end(),
                     [](const GAFilter& filter) { return IsASCIIFilter(filter.GetFilterType()); });
}

}  // namespace

GOVCompressStreams::GOVCompressStreams(bool keepASCII, bool encodeASCII, bool hexToASCII85, bool leaveUnfiltered)
    : GOVClass({.id = 2100,
                .name = kName,
                .finding = kFinding,
                .readout = kReadout,
                .certify = GOVCertify::kDocumentEncoding,
                .kinds = GOVKinds::kDocument,
                .changes = GOVFacts::kFilters}),
      keepASCII_(keepASCII),
      encodeASCII_(encodeASCII),
      hexToASCII85_(hexToASCII85),
      leaveUnfiltered_(leaveUnfiltered) {
  Ready();
}

GOVChange::Result GOVCompressStreams::ChangeEndVisitDocument(GODocument& document) {
  return CompressAll(document, GetExceptionHandler()) > 0 ? kChanged : kUnchanged;
}

std::int32_t GOVCompressStreams::CompressAll(GODocument& document, GExceptionHandler& handler, bool onlyASCII) {
  return GOVReplaceStreams(document, handler, [this, onlyASCII](const GAStream& stream) {
    return onlyASCII && !HasASCIIFilter(stream) ? GAStream() : Compress(stream);
  });
}

GAStream GOVCompressStreams::Compress(const GAStream& stream) {
  if (stream.GetDict().Contains("F"_name)) return GAStream();  // its data lie in another file
  FilterLayers layers(stream);
  // Spares only streams that come without a filter; one that loses its filters below still gets
  // Flate.
  if (leaveUnfiltered_ && layers.GetCount() == 0) return GAStream();
  // What may stay in front of the filter that is looked at.
  bool hasASCII = false, hasFlate = false, isImage = false;
  // ASCII goes first, as it lies outside Flate when both are kept; exchange clears the flags so
  // that no layer is peeled twice.
  const auto peelKept = [&] {
    if (std::exchange(hasASCII, false)) layers.Peel();
    if (std::exchange(hasFlate, false)) layers.Peel();
  };
  // at is the number of kept layers, so it points at the first one not yet judged. With LZW, DCT
  // the LZW is peeled, at stays 0, and DCT is found there and ends the loop. With Flate, Flate the
  // second makes the first go.
  for (std::int32_t at = 0; at < layers.GetCount() && !isImage; at = (hasASCII ? 1 : 0) + (hasFlate ? 1 : 0)) {
    const std::int32_t type = layers.GetType(at);
    if (IsASCIIFilter(type)) {
      peelKept();
      hasASCII = keepASCII_ || encodeASCII_;
      if (!hasASCII) layers.Peel();
    } else if (type == kGAFlateFilter) {
      if (hasFlate) peelKept();
      hasFlate = true;
    } else if (type == kGALZWFilter || type == kGARunLengthFilter) {
      peelKept();
      layers.Peel();
    } else {
      if (hasFlate) peelKept();
      isImage = true;
    }
  }
  if (!hasFlate && !isImage) {
    // With encodeASCII_, a lone ASCII85 layer is peeled, Flate is added, and ASCII85 comes back
    // outside it further down.
    peelKept();
    layers.Add(GAFlateFilterImp::Create());
  }
  // hasASCII implies that layer 0 is the ASCII one. ASCIIHex, Flate thus becomes ASCII85, Flate.
  if (hasASCII && hexToASCII85_ && layers.GetType(0) == kGAASCIIHexFilter) {
    layers.Peel();
    layers.Add(GAASCII85FilterImp::Create());
  }
  if (encodeASCII_ && !hasASCII) layers.Add(GAASCII85FilterImp::Create());
  if (!layers.HasChanged()) return GAStream();

  // Built before the finding is opened, so a failure here leaves none behind.
  const GAStream result = GOVStreamWithData(stream, layers.GetData(), layers.GetFilters());
  std::vector<GText> names;
  for (const GAFilter& filter : layers.GetFilters()) names.push_back(GOVFilterText(filter.GetFilterType()));
  SeparateFinding().Value("FilterType", names);
  return result;
}

const GOVRegistration<GOVCompressStreams> kRegisterCompressStreams;
