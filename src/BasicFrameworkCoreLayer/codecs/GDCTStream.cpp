#include "BasicFrameworkCoreLayer/codecs/GDCTStream.h"

#include <algorithm>
#include <bit>
#include <csetjmp>
#include <cstdio>
#include <cstring>
#include <exception>

#include <jpeglib.h>
// Behind it.
#include <jerror.h>

#include "BasicFrameworkCoreLayer/codecs/GDamageWatch.h"
#include "BasicFrameworkCoreLayer/core/GException.h"

bool GDCTDataComplete = true;

namespace {

constexpr std::int32_t kBlockSize = 1 << 16;
// Images of several scans keep all their coefficients in memory. This is enough for an A0 sheet in four colours at
// 400 dpi; libjpeg refuses what needs more.
constexpr long kMaxMemory = 1L << 31;

// libjpeg leaves a failing call by a jump. Its callbacks catch what they throw, leave it here and jump too.
struct Errors : jpeg_error_mgr {
  std::jmp_buf jump;
  std::exception_ptr thrown;
  bool hasLostSamples = false;

  Errors() : jpeg_error_mgr() {
    jpeg_std_error(this);
    error_exit = [](j_common_ptr jpeg) { std::longjmp(static_cast<Errors*>(jpeg->err)->jump, 1); };
    output_message = [](j_common_ptr) {};
    emit_message = [](j_common_ptr jpeg, int) {
      Errors& errors = *static_cast<Errors*>(jpeg->err);
      const int code = errors.msg_code;
      errors.hasLostSamples = errors.hasLostSamples || code == JWRN_HIT_MARKER || code == JWRN_HUFF_BAD_CODE ||
                              code == JWRN_ARITH_BAD_CODE || code == JWRN_MUST_RESYNC;
    };
  }
};

// Runs calls into libjpeg. Nothing with a destructor may live inside `calls`: a jump passes over it.
template <class Calls>
[[gnu::noinline]] void Guard(Errors& errors, Calls calls) {
  if (setjmp(errors.jump) == 0) {
    calls();
    return;
  }
  if (errors.thrown) std::rethrow_exception(std::exchange(errors.thrown, nullptr));
  throw GSimpleException(GErrorCode::kJPEG);
}

// For callbacks: what `call` throws is raised again by Guard.
template <class Call>
void CatchAndJump(j_common_ptr jpeg, Call call) {
  Errors& errors = *static_cast<Errors*>(jpeg->err);
  try {
    call();
    return;
  } catch (...) {
    errors.thrown = std::current_exception();
  }
  std::longjmp(errors.jump, 1);
}

// Coarse steps turn flat white gray, and flat black too: a faint box on the paper, or around what a soft mask cuts out.
// Powers of two hit both ends of the range.
void KeepBlackAndWhite(JQUANT_TBL& steps) {
  constexpr UINT16 kExactUpTo = 8, kCoarsest = 128;
  UINT16& flatStep = steps.quantval[0];
  if (flatStep > kExactUpTo) flatStep = std::min(std::bit_floor(flatStep), kCoarsest);
}

}  // namespace

struct GDCTDecode::Engine {
  explicit Engine(GInStream& stream) : input(stream) {
    std::memset(&jpeg, 0, sizeof jpeg);
    jpeg.err = &errors;
    jpeg.client_data = this;
    source.init_source = [](j_decompress_ptr) {};
    source.fill_input_buffer = Fill;
    source.skip_input_data = Skip;
    source.resync_to_restart = jpeg_resync_to_restart;
    source.term_source = [](j_decompress_ptr) {};
    source.next_input_byte = nullptr;
    source.bytes_in_buffer = 0;
    progress.progress_monitor = Watch;
  }
  ~Engine();

  void Start(std::int32_t colourTransform, std::int32_t rows);
  void CompleteHeader(std::int32_t rows);
  void ChooseColours(std::int32_t colourTransform);
  bool IsAtEnd() const { return started && jpeg.output_scanline >= jpeg.output_height; }
  bool LacksScans() const;

  static boolean Fill(j_decompress_ptr jpeg);
  static void Skip(j_decompress_ptr jpeg, long count);
  static void Watch(j_common_ptr jpeg);

  Errors errors;
  jpeg_decompress_struct jpeg;
  jpeg_source_mgr source;
  jpeg_progress_mgr progress;
  GByteSource input;
  GBuffer completed;       // the first block, when its header lacked the height
  std::int32_t block = 0;  // bytes of input that libjpeg was given last
  std::int64_t taken = 0;  // and all before them
  std::int64_t coefficients = 0;
  std::int32_t rowBytes = 0;
  bool started = false;
  bool failed = false;
  bool hasRunOut = false;  // the source, before the end of the image
};

// Looks for the end-of-image marker first: GDCTDataComplete tells also when only that is missing.
GDCTDecode::Engine::~Engine() {
  if (!failed && IsAtEnd()) {
    try {
      Guard(errors, [this] { jpeg_finish_decompress(&jpeg); });
    } catch (...) {
    }
  }
  jpeg_destroy_decompress(&jpeg);
}

boolean GDCTDecode::Engine::Fill(j_decompress_ptr jpeg) {
  static constexpr JOCTET kEndOfImage[] = {0xFF, JPEG_EOI};
  Engine& engine = *static_cast<Engine*>(jpeg->client_data);
  CatchAndJump(reinterpret_cast<j_common_ptr>(jpeg), [&engine] {
    engine.input.Advance(engine.block);
    engine.taken += engine.block;
    engine.block = 0;
    engine.source.next_input_byte = engine.input.GetBlock(engine.block);
  });
  engine.source.bytes_in_buffer = static_cast<std::size_t>(engine.block);
  if (engine.block < 1) {
    GDCTDataComplete = false;
    engine.hasRunOut = true;
    engine.source.next_input_byte = kEndOfImage;
    engine.source.bytes_in_buffer = sizeof kEndOfImage;
  }
  return TRUE;
}

// Between two scans data can end without a gap in any. Each component and each of its coefficients has its last scan.
bool GDCTDecode::Engine::LacksScans() const {
  if (!hasRunOut || !started) return false;
  for (int i = 0; i < jpeg.num_components; ++i) {
    if (!jpeg.comp_info[i].quant_table) return true;
    if (jpeg.coef_bits &&
        std::any_of(jpeg.coef_bits[i], jpeg.coef_bits[i] + DCTSIZE2, [](int bits) { return bits != 0; }))
      return true;
  }
  return false;
}

void GDCTDecode::Engine::Skip(j_decompress_ptr jpeg, long count) {
  if (count < 1) return;
  jpeg_source_mgr& source = *jpeg->src;
  std::size_t left = static_cast<std::size_t>(count);
  while (left > source.bytes_in_buffer) {
    left -= source.bytes_in_buffer;
    Fill(jpeg);
  }
  source.next_input_byte += left;
  source.bytes_in_buffer -= left;
}

// A block of 64 coefficients takes at least a bit of the data, and pages need few scans: more of either is an attack,
// or so damaged that nothing would be seen.
void GDCTDecode::Engine::Watch(j_common_ptr common) {
  constexpr std::int64_t kFreeBytes = 256 << 20;
  constexpr std::int64_t kBytesPerByte = 8 * 64 * sizeof(JCOEF);
  constexpr int kMaxScans = 200;
  const Engine& engine = *static_cast<Engine*>(common->client_data);
  const j_decompress_ptr jpeg = reinterpret_cast<j_decompress_ptr>(common);
  if (engine.coefficients == 0) return;
  const std::int64_t rows = std::max<std::int64_t>(jpeg->total_iMCU_rows, 1);
  const std::int64_t filled =
      jpeg->input_scan_number > 1 ? engine.coefficients : engine.coefficients / rows * jpeg->input_iMCU_row;
  if (jpeg->input_scan_number > kMaxScans ||
      filled > kFreeBytes + kBytesPerByte * (engine.taken + engine.block -
                                             static_cast<std::int64_t>(engine.source.bytes_in_buffer))) {
    std::longjmp(static_cast<Errors*>(jpeg->err)->jump, 1);
  }
}

void GDCTDecode::Engine::ChooseColours(std::int32_t colourTransform) {
  if (jpeg.saw_Adobe_marker) {
    // libjpeg would go by a JFIF marker first.
    if (jpeg.num_components == 3) jpeg.jpeg_color_space = jpeg.Adobe_transform == 0 ? JCS_RGB : JCS_YCbCr;
    return;
  }
  if (colourTransform < -1 || colourTransform > 1) return;  // libjpeg's choice is right
  if (jpeg.num_components == 3 && colourTransform != 0) {
    jpeg.jpeg_color_space = JCS_YCbCr;
    jpeg.out_color_space = JCS_RGB;
  } else if (jpeg.num_components == 4 && colourTransform == 1) {
    jpeg.jpeg_color_space = JCS_YCCK;
    jpeg.out_color_space = JCS_CMYK;
  } else {
    jpeg.jpeg_color_space = jpeg.out_color_space = JCS_UNKNOWN;
  }
}

// Who scans a sheet of unknown height writes 0, and the number behind the image, where libjpeg does not look for it.
void GDCTDecode::Engine::CompleteHeader(std::int32_t rows) {
  std::int32_t have;
  const std::uint8_t* data = input.GetBlock(have);
  for (std::int32_t at = 2; at + 7 <= have && data[at] == 0xFF; at += 2 + (data[at + 2] << 8 | data[at + 3])) {
    const int marker = data[at + 1];
    if (marker < 0xC0 || marker > 0xCF || marker == 0xC4 || marker == 0xC8 || marker == 0xCC) continue;  // no frame
    if (data[at + 5] != 0 || data[at + 6] != 0) return;
    completed = GBuffer::FromData(data, have);
    completed.GetWritable()[at + 5] = static_cast<std::uint8_t>(rows >> 8);
    completed.GetWritable()[at + 6] = static_cast<std::uint8_t>(rows);
    source.next_input_byte = completed.GetData();
    source.bytes_in_buffer = static_cast<std::size_t>(have);
    block = have;
    return;
  }
}

void GDCTDecode::Engine::Start(std::int32_t colourTransform, std::int32_t rows) {
  failed = true;  // unless all goes well
  // Some writers put line ends, spaces or other bytes in front, most of all in inline images.
  for (int next = input.PeekByte(); next >= 0 && next != 0xFF; next = input.PeekByte()) input.Advance(1);
  if (rows > 0 && rows <= JPEG_MAX_DIMENSION) CompleteHeader(rows);
  Guard(errors, [this, colourTransform] {
    jpeg_create_decompress(&jpeg);
    jpeg.mem->max_memory_to_use = kMaxMemory;
    jpeg.client_data = this;
    jpeg.src = &source;
    jpeg.progress = &progress;
    jpeg_read_header(&jpeg, TRUE);
    ChooseColours(colourTransform);
    if (jpeg_has_multiple_scans(&jpeg)) {
      for (int i = 0; i < jpeg.num_components; ++i) {
        const jpeg_component_info& component = jpeg.comp_info[i];
        coefficients += static_cast<std::int64_t>(component.width_in_blocks) * component.height_in_blocks *
                        static_cast<std::int64_t>(sizeof(JBLOCK));
      }
    }
    jpeg_start_decompress(&jpeg);
  });
  rowBytes = static_cast<std::int32_t>(jpeg.output_width) * jpeg.output_components;
  started = true;
  failed = false;
}

GDCTDecode::GDCTDecode(GInStreamRef source, std::int32_t colourTransform, std::int32_t rows)
    : source_(std::move(source)), colourTransform_(colourTransform), rows_(rows) {}

GDCTDecode::~GDCTDecode() = default;

std::int32_t GDCTDecode::TakePending(std::uint8_t* out, std::int32_t count) {
  const std::int32_t taken = std::min(count, pending_);
  if (taken > 0) std::memcpy(out, line_.end() - pending_, static_cast<std::size_t>(taken));
  pending_ -= taken;
  return taken;
}

std::int32_t GDCTDecode::ReadInto(std::uint8_t* out, std::int32_t count) {
  if (!engine_) {
    engine_ = std::make_unique<Engine>(*source_);
    engine_->Start(colourTransform_, rows_);
  }
  Engine& engine = *engine_;
  if (engine.failed) throw GSimpleException(GErrorCode::kJPEG);
  count = std::max(count, 0);
  std::int32_t done = TakePending(out, count);
  if (done < count && !engine.IsAtEnd()) {
    line_.SetLength(engine.rowBytes);
    JSAMPROW line = line_.GetWritable();
    engine.failed = true;  // unless all goes well
    Guard(engine.errors, [this, &engine, &done, out, count, line] {
      while (count - done >= engine.rowBytes && !engine.IsAtEnd()) {
        JSAMPROW row = out + done;
        jpeg_read_scanlines(&engine.jpeg, &row, 1);
        done += engine.rowBytes;
      }
      if (done < count && !engine.IsAtEnd()) {
        JSAMPROW row = line;
        jpeg_read_scanlines(&engine.jpeg, &row, 1);
        pending_ = engine.rowBytes;
      }
    });
    engine.failed = false;
    done += TakePending(out + done, count - done);
  }
  delivered_ += done;
  if (engine.errors.hasLostSamples || (GDamageWatch::IsOn() && engine.LacksScans())) GDamageWatch::Report();
  return done == 0 && pending_ == 0 && engine.IsAtEnd() ? -1 : done;
}

void GDCTDecode::Rewind() {
  engine_.reset();
  pending_ = 0;
  delivered_ = 0;
  source_->Rewind();
}

std::unique_ptr<GInStream> GDCTDecode::Clone() const {
  std::unique_ptr<GInStream> source = source_->Clone();
  if (!source) return nullptr;
  if (engine_) source->Rewind();
  auto copy = std::make_unique<GDCTDecode>(std::move(source), colourTransform_, rows_);
  if (delivered_ > 0) copy->Skip(delivered_);
  return copy;
}

struct GDCTEncode::Engine {
  explicit Engine(GPendingBytes& out) : coded(out) {
    std::memset(&jpeg, 0, sizeof jpeg);
    jpeg.err = &errors;
    destination.init_destination = Offer;
    destination.empty_output_buffer = [](j_compress_ptr compressor) -> boolean {
      Deliver(compressor, kBlockSize);
      Offer(compressor);
      return TRUE;
    };
    destination.term_destination = [](j_compress_ptr compressor) {
      Deliver(compressor, kBlockSize - static_cast<std::int32_t>(compressor->dest->free_in_buffer));
    };
  }
  ~Engine() { jpeg_destroy_compress(&jpeg); }

  static void Offer(j_compress_ptr compressor) {
    compressor->dest->next_output_byte = static_cast<Engine*>(compressor->client_data)->block;
    compressor->dest->free_in_buffer = kBlockSize;
  }
  static void Deliver(j_compress_ptr compressor, std::int32_t count) {
    Engine& engine = *static_cast<Engine*>(compressor->client_data);
    CatchAndJump(reinterpret_cast<j_common_ptr>(compressor),
                 [&engine, count] { engine.coded.Append(engine.block, count); });
  }

  Errors errors;
  jpeg_compress_struct jpeg;
  jpeg_destination_mgr destination;
  GPendingBytes& coded;
  JOCTET block[kBlockSize];
};

GDCTEncode::GDCTEncode(GInStreamRef source, std::int32_t width, std::int32_t height, std::int32_t components,
                       std::int32_t colourTransform, std::int32_t quality)
    : source_(std::move(source)),
      width_(width),
      height_(height),
      components_(components),
      colourTransform_(colourTransform),
      quality_(std::clamp(quality, 0, 95)) {}

GDCTEncode::~GDCTEncode() = default;

void GDCTEncode::Start() {
  engine_ = std::make_unique<Engine>(coded_);
  Engine& engine = *engine_;
  Guard(engine.errors, [this, &engine] {
    jpeg_compress_struct& jpeg = engine.jpeg;
    jpeg_create_compress(&jpeg);
    jpeg.client_data = &engine;
    jpeg.dest = &engine.destination;
    jpeg.image_width = static_cast<JDIMENSION>(width_);
    jpeg.image_height = static_cast<JDIMENSION>(height_);
    jpeg.input_components = components_;
    const bool toYCC = components_ == 3 && colourTransform_ != 0;
    const bool toYCCK = components_ == 4 && colourTransform_ > 0;
    jpeg.in_color_space = toYCC ? JCS_RGB : toYCCK ? JCS_CMYK : JCS_UNKNOWN;
    jpeg_set_defaults(&jpeg);
    if (toYCC || toYCCK) jpeg_set_colorspace(&jpeg, toYCC ? JCS_YCbCr : JCS_YCCK);
    jpeg.write_JFIF_header = FALSE;
    jpeg.write_Adobe_marker = TRUE;
    jpeg_set_quality(&jpeg, quality_, TRUE);
    // Colours of half the resolution are seen as rims around red and black, which the best quality is to keep out.
    constexpr std::int32_t kFullColours = 90;
    if (quality_ >= kFullColours) {
      for (std::int32_t i = 0; i < jpeg.num_components; ++i) {
        jpeg.comp_info[i].h_samp_factor = jpeg.comp_info[i].v_samp_factor = 1;
      }
    }
    KeepBlackAndWhite(*jpeg.quant_tbl_ptrs[0]);
    jpeg_start_compress(&jpeg, TRUE);
  });
}

std::int32_t GDCTEncode::ReadInto(std::uint8_t* out, std::int32_t count) {
  if (!engine_) Start();
  jpeg_compress_struct& jpeg = engine_->jpeg;
  while (!finished_ && coded_.GetLength() < count) {
    if (jpeg.next_scanline < jpeg.image_height) {
      const std::int32_t rowBytes = width_ * components_;
      if (ReadFully(*source_, row_, rowBytes) != rowBytes) throw GSimpleException(GErrorCode::kUnexpectedEnd);
      JSAMPROW row = row_.GetWritable();
      Guard(engine_->errors, [&jpeg, row] {
        JSAMPROW rows = row;
        jpeg_write_scanlines(&jpeg, &rows, 1);
      });
    } else {
      Guard(engine_->errors, [&jpeg] { jpeg_finish_compress(&jpeg); });
      finished_ = true;
    }
  }
  const std::int32_t delivered = coded_.Take(out, count);
  return delivered > 0 ? delivered : -1;
}

void GDCTEncode::Rewind() {
  engine_.reset();
  coded_.Clear();
  finished_ = false;
  source_->Rewind();
}

std::unique_ptr<GInStream> GDCTEncode::Clone() const { return nullptr; }
