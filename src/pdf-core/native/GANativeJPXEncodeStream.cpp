/*
 * Codes a whole image as a JPEG 2000 file in memory and serves reads from there. The constructor
 * checks the description and has samples of less than a byte expanded. The first call that needs
 * data runs Encode through GetResult: it writes the file header, then has TileCutter read the
 * source one row of tiles at a time and passes each tile to OpenJPEG, whose output is appended to
 * the same buffer. Later reads, skips and clones use the finished result.
 */
#include "pdf-core/native/GANativeJPXEncodeStream.h"

#include <algorithm>
#include <exception>
#include <limits>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/images/GImageBitExpander.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "pdf-core/native/OpenJPEG.h"

namespace {

constexpr std::int32_t kCodeBlockSize = 64;

void Check(bool success) {
  if (!success) throw GSimpleException(GErrorCode::kInvalidDataToEncode);
}

// Tiles of about the same size: each has its share of the bytes, of which the headers leave nothing to a narrow one.
// OpenJPEG makes room for a whole one, which also has to hold the headers of a small image.
std::int32_t GetTileSize(std::int64_t length) {
  constexpr std::int32_t kMost = 256;
  // The number of tiles when none is longer than kMost. A length of 600 needs 3 and gives tiles of
  // 200 instead of 256, 256 and 88. A single tile keeps the full 256, even for an image of 10.
  const std::int64_t count = (length + kMost - 1) / kMost;
  std::int64_t size = count > 1 ? (length + count - 1) / count : kMost;
  // Of hundreds of tiles, each takes a little more than its share, and the last one gets what is left.
  while (count > 1 && length % size > 0 && length % size < size / 2) --size;
  // For 50801 the share is 256, which leaves 113 for the last tile; 255 leaves 56 and 254 leaves
  // 1. At 253 the rest is 201, more than half a tile, and the search ends.
  return static_cast<std::int32_t>(size);
}

// Where OpenJPEG writes. No exception may cross it: the first one waits in `thrown`.
struct Output {
  GBuffer bytes;
  std::exception_ptr thrown;

  // The result -1 tells OpenJPEG that writing failed. The count is tested first because Append
  // takes a 32-bit signed one.
  static OPJ_SIZE_T Write(void* data, OPJ_SIZE_T count, void* self) {
    Output& output = *static_cast<Output*>(self);
    try {
      if (count > static_cast<OPJ_SIZE_T>(std::numeric_limits<std::int32_t>::max())) throw GMemoryException();
      output.bytes.Append(data, static_cast<std::int32_t>(count));
      return count;
    } catch (...) {
      output.thrown = std::current_exception();
      return static_cast<OPJ_SIZE_T>(-1);
    }
  }
  // To be used for calls that may write: an exception kept by Write goes before the plain error,
  // so that lack of memory is not reported as bad data.
  void CheckCall(OPJ_BOOL success) const {
    if (thrown) std::rethrow_exception(thrown);
    Check(success);
  }
};

opj_cparameters_t GetParameters(const GOImageInfo& info, const GJPXEncodeSettings& settings) {
  opj_cparameters_t parameters;
  opj_set_default_encoder_parameters(&parameters);
  parameters.tile_size_on = OPJ_TRUE;
  parameters.cp_tdx = GetTileSize(info.width);
  parameters.cp_tdy = GetTileSize(info.height);
  parameters.cblockw_init = parameters.cblockh_init = kCodeBlockSize;
  parameters.res_spec = 1;
  // The largest precincts that the format has, 2^15 each way, so a tile is not divided further.
  parameters.prcw_init[0] = parameters.prch_init[0] = 0x8000;
  parameters.csty |= 1;  // precincts are given
  parameters.tcp_numlayers = 1;
  parameters.cp_disto_alloc = 1;
  // The colour transform mixes the first three components and pays only where they are red, green
  // and blue.
  parameters.tcp_mct = info.components == 3 && info.GetColourSpaceCode() == GOImageInfo::kSRGB;
  // A rate of 1 asks for no reduction; together with the reversible wavelet, which is the default,
  // the samples are kept exactly.
  parameters.tcp_rates[0] = 1;
  // OpenJPEG has room for 1.3 times the size of a tile. Wavelets of one or two bits may need more.
  if (info.bitsPerComponent <= 2) parameters.numresolution = 1;
  if (settings.useQuality) {
    // The limit counts the headers, which leave a small image nothing of less.
    constexpr double kLeastBytes = 1000;
    // Starts from a double so that the product cannot overflow 32 bits.
    const double bytes = double{1} * info.width * info.height * info.components * info.bitsPerComponent / 8;
    // The factor of compression goes from 40 at quality 0 to 5 at quality 1. For 100 by 100 pixels
    // in three components of 8 bits, 30000 bytes, the limit below lowers 40 to 30. An image under
    // 1000 bytes gets 1.
    const double rate = 100 / (17.5 * std::clamp(settings.quality, 0.0, 1.0) + 2.5);
    parameters.tcp_rates[0] = static_cast<float>(std::max(1.0, std::min(rate, bytes / kLeastBytes)));
    // Deeper samples stay with the reversible wavelet, though the rate still applies to them.
    parameters.irreversible = info.bitsPerComponent <= 8;
  }
  return parameters;
}

OpenJPEG::Image CreateImage(const GOImageInfo& info) {
  opj_image_cmptparm_t component = {};
  component.dx = component.dy = 1;
  component.w = info.width;
  component.h = info.height;
  component.prec = info.bitsPerComponent;
  std::vector<opj_image_cmptparm_t> components(info.components, component);
  // The samples come tile by tile.
  OpenJPEG::Image image(opj_image_tile_create(info.components, components.data(), OPJ_CLRSPC_UNKNOWN));
  if (!image) throw GMemoryException();
  // The tile variant of the call does not take the image's extent from the components, so it is
  // set here. The origin stays at 0.
  image->x1 = info.width;
  image->y1 = info.height;
  return image;
}

// Cuts rows into tiles, each component by itself and two-byte samples in the order of this machine.
class TileCutter {
 public:
  TileCutter(GInStream& source, const GOImageInfo& info)
      : source_(source),
        info_(info),
        sampleBytes_(info.bitsPerComponent > 8 ? 2 : 1),
        rowBytes_(std::int64_t{info.width} * info.components * sampleBytes_) {}

  // Has to come before Cut, which takes its tiles from these rows. A source that ends too early is
  // an error, not filled up.
  void ReadRows(std::int64_t count) {
    rowCount_ = count;
    rows_.resize(static_cast<std::size_t>(count * rowBytes_));
    Check(ReadFully(source_, rows_.data(), count * rowBytes_) == count * rowBytes_);
  }
  // Turns pixels into planes, as opj_write_tile wants them: two pixels 1 2 3 and 4 5 6 become 1 4,
  // 2 5, 3 6. The result is overwritten by the next call.
  std::vector<std::uint8_t>& Cut(std::int64_t left, std::int64_t width) {
    const std::int64_t step = info_.components * sampleBytes_;
    tile_.resize(static_cast<std::size_t>(width * rowCount_ * step));
    std::uint8_t* out = tile_.data();
    for (std::int64_t c = 0; c < info_.components; ++c) {
      for (std::int64_t y = 0; y < rowCount_; ++y) {
        const std::uint8_t* in = rows_.data() + y * rowBytes_ + left * step + c * sampleBytes_;
        if (sampleBytes_ == 1) {
          for (std::int64_t x = 0; x < width; ++x) out[x] = in[x * step];
        } else {
          auto* const samples = reinterpret_cast<std::uint16_t*>(out);
          for (std::int64_t x = 0; x < width; ++x) {
            // The source has the high byte first: 0x12, 0x34 becomes the number 0x1234, stored as
            // the machine does.
            samples[x] = static_cast<std::uint16_t>(in[x * step] << 8 | in[x * step + 1]);
          }
        }
        out += width * sampleBytes_;
      }
    }
    return tile_;
  }

 private:
  GInStream& source_;
  const GOImageInfo& info_;
  std::int64_t sampleBytes_;
  std::int64_t rowBytes_;
  std::int64_t rowCount_ = 0;
  std::vector<std::uint8_t> rows_, tile_;
};

GBuffer Encode(GInStream& source, const GOImageInfo& info, const GJPXEncodeSettings& settings) {
  Output output;
  // The header goes into the buffer first, and Write appends the code-stream behind it.
  GMemoryOutStream header(output.bytes);
  GJPXWriteFileHeader(info, header);

  const OpenJPEG::Image image = CreateImage(info);
  const OpenJPEG::Codec codec(opj_create_compress(OPJ_CODEC_J2K));
  const OpenJPEG::Stream stream = OpenJPEG::CreateStream(false);
  if (!codec || !stream) throw GMemoryException();
  opj_cparameters_t parameters = GetParameters(info, settings);
  Check(opj_setup_encoder(codec.get(), &parameters, image.get()));
  // Has to stand between the setup of the encoder and the start of coding.
  opj_codec_set_threads(codec.get(),
                        OpenJPEG::GetThreadCount(std::int64_t{info.width} * info.height * info.components));
  opj_stream_set_user_data(stream.get(), &output, nullptr);
  opj_stream_set_write_function(stream.get(), Output::Write);

  output.CheckCall(opj_start_compress(codec.get(), image.get(), stream.get()));
  TileCutter cutter(source, info);
  // Tiles are numbered from left to right, then downwards, which is the order of the two loops.
  // Those at the right and lower edges are cut to the image, and their size in bytes has to match.
  OPJ_UINT32 index = 0;
  for (std::int64_t top = 0; top < info.height; top += parameters.cp_tdy) {
    cutter.ReadRows(std::min<std::int64_t>(parameters.cp_tdy, info.height - top));
    for (std::int64_t left = 0; left < info.width; left += parameters.cp_tdx) {
      std::vector<std::uint8_t>& tile = cutter.Cut(left, std::min<std::int64_t>(parameters.cp_tdx, info.width - left));
      output.CheckCall(
          opj_write_tile(codec.get(), index++, tile.data(), static_cast<OPJ_UINT32>(tile.size()), stream.get()));
    }
  }
  output.CheckCall(opj_end_compress(codec.get(), stream.get()));
  return std::move(output.bytes);
}

}  // namespace

GANativeJPXEncodeStream::GANativeJPXEncodeStream(GInStreamRef source, const GOImageInfo& info,
                                                 const GJPXEncodeSettings& settings)
    : source_(std::move(source)), info_(info), settings_(settings) {
  // The sizes are later cast to 32-bit signed numbers. A depth above 16 would not fit the two
  // bytes that TileCutter takes for a sample.
  constexpr std::uint32_t kMost = std::numeric_limits<std::int32_t>::max();
  Check(info.width > 0 && info.width <= kMost && info.height > 0 && info.height <= kMost && info.components > 0 &&
        info.components <= 0x4000 && info.bitsPerComponent > 0 && info.bitsPerComponent <= 16);
  // TileCutter needs at least a whole byte for each sample. The depth in info_ stays as it was, so
  // the file still states the original one.
  if (info.bitsPerComponent < 8) {
    source_ = std::make_unique<GImageBitExpander>(
        std::move(source_), GImageLayout(static_cast<std::int32_t>(info.width), static_cast<std::int32_t>(info.height),
                                         info.components, info.bitsPerComponent));
  }
}

// Coding uses up the source, so it is done once and the result kept. It happens in const methods
// too, hence the mutable members.
GInStream& GANativeJPXEncodeStream::GetResult() const {
  if (!result_) result_ = std::make_unique<GMemoryInStream>(Encode(*source_, info_, settings_));
  return *result_;
}

// Codes the image if that has not been done yet; the clone is a plain memory stream, independent
// of the source.
std::unique_ptr<GInStream> GANativeJPXEncodeStream::Clone() const { return GetResult().Clone(); }
std::int32_t GANativeJPXEncodeStream::ReadInto(std::uint8_t* out, std::int32_t count) {
  return GetResult().ReadInto(out, count);
}
// Skipping also codes the whole image, as the length of the result is not known before.
std::int64_t GANativeJPXEncodeStream::Skip(std::int64_t count) { return GetResult().Skip(count); }
void GANativeJPXEncodeStream::Rewind() {
  // Without a result nothing has been read yet, so there is nothing to rewind. The source itself
  // is never rewound.
  if (result_) result_->Rewind();
}
