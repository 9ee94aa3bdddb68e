/*
 * Declares the descriptors that hold the settings of the stream filters and open their encoding
 * and decoding streams. Callers get one as a GAFilter from a static factory, have it read a
 * dictionary or set its fields, then ask for a stream; the As methods lead from the base type to
 * the fields without a cast. The field defaults are the same values that the WriteParams methods
 * leave out, so a default must be changed in both places or a missing entry reads back as
 * something else.
 */
#pragma once

#include <cstdint>
#include <memory>

#include "pdf-core/filters/GAFilter.h"

// The nine descriptors. Fields are public: a descriptor is a record that knows how to be written.

class GAASCIIHexFilterImp final : public GAFilterImp {
 public:
  static GAFilter Create();
  std::unique_ptr<GInStream> CreateEncodingStream(GInStreamRef source) override;
  std::unique_ptr<GInStream> CreateDecodingStream(GInStreamRef source) override;
  // True for ASCIIHex, ASCII85, Flate and LZW, false for the other five.
  bool IsGeneralFilter() const override { return true; }
  std::int32_t GetFilterType() const override { return kGAASCIIHexFilter; }
  GAASCIIHexFilterImp* AsASCIIHex() override { return this; }
};

// Has no settings, and so overrides neither ReadParams nor WriteParams; the same holds for
// ASCIIHex and RunLength.
class GAASCII85FilterImp final : public GAFilterImp {
 public:
  static GAFilter Create();
  std::unique_ptr<GInStream> CreateEncodingStream(GInStreamRef source) override;
  std::unique_ptr<GInStream> CreateDecodingStream(GInStreamRef source) override;
  bool IsGeneralFilter() const override { return true; }
  std::int32_t GetFilterType() const override { return kGAASCII85Filter; }
  GAASCII85FilterImp* AsASCII85() override { return this; }
};

class GARunLengthFilterImp final : public GAFilterImp {
 public:
  static GAFilter Create();
  std::unique_ptr<GInStream> CreateEncodingStream(GInStreamRef source) override;
  std::unique_ptr<GInStream> CreateDecodingStream(GInStreamRef source) override;
  // False here as for the image codecs, although the filter has no settings that tie it to images.
  bool IsGeneralFilter() const override { return false; }
  std::int32_t GetFilterType() const override { return kGARunLengthFilter; }
  GARunLengthFilterImp* AsRunLength() override { return this; }
};

class GACCITTFilterImp final : public GAFilterImp {
 public:
  // Create assigns every field, so these defaults win over the initialisers below and must stay
  // equal to them. CreateFromParams relies on them too.
  static GAFilter Create(std::int32_t k = 0, bool endOfLine = false, bool encodedByteAlign = false,
                         std::int32_t columns = 1728, std::int32_t rows = 0, bool endOfBlock = true,
                         bool blackIs1 = false, std::int32_t damagedRowsBeforeError = 0);
  static GAFilter CreateFromParams(const GADict& params);
  std::unique_ptr<GInStream> CreateEncodingStream(GInStreamRef source) override;
  std::unique_ptr<GInStream> CreateDecodingStream(GInStreamRef source) override;
  bool IsGeneralFilter() const override { return false; }
  std::int32_t GetFilterType() const override { return kGACCITTFilter; }
  void WriteParams(const GADict& params) const override;
  void ReadParams(const GADict& params) override;
  GACCITTFilterImp* AsCCITT() override { return this; }

  std::int32_t k = 0;
  bool endOfLine = false;
  bool encodedByteAlign = false;
  std::int32_t columns = 1728;
  std::int32_t rows = 0;
  bool endOfBlock = true;
  bool blackIs1 = false;
  std::int32_t damagedRowsBeforeError = 0;
};

// Keeps two sets of settings: WriteParams gives what a decoder needs, WriteEncodeParams what the
// encoder is told.
class GADCTFilterImp final : public GAFilterImp {
 public:
  // There are no default arguments, so a descriptor for reading a dictionary is created with all
  // five values first, with -1 for a color transform that is not given, and then given ReadParams.
  static GAFilter Create(std::int32_t colorTransform, std::int32_t columns, std::int32_t rows, std::int32_t colors,
                         std::int32_t quality);
  std::unique_ptr<GInStream> CreateEncodingStream(GInStreamRef source) override;
  std::unique_ptr<GInStream> CreateDecodingStream(GInStreamRef source) override;
  bool IsGeneralFilter() const override { return false; }
  std::int32_t GetFilterType() const override { return kGADCTFilter; }
  void WriteParams(const GADict& params) const override;
  // Only DCT and JPX override this.
  void WriteEncodeParams(const GADict& params) const override;
  void ReadParams(const GADict& params) override;
  GADCTFilterImp* AsDCT() override { return this; }

  std::int32_t decodeColorTransform = -1;  // -1: not given
  // Set by Create alone; ReadParams does not touch it and neither dictionary contains it.
  std::int32_t encodeColorTransform = -1;
  std::int32_t colors = 0;
  std::int32_t columns = 0;
  std::int32_t rows = 0;
  // Used within 1 to 95; WriteEncodeParams brings other values to the nearer end, but the field
  // keeps what was set.
  std::int32_t quality = 95;
};

class GAFlateFilterImp final : public GAFilterImp {
 public:
  // Columns come second here but fourth in the LZW filter.
  static GAFilter Create(std::int32_t predictor = 1, std::int32_t columns = 1, std::int32_t colors = 1,
                         std::int32_t bitsPerComponent = 8);
  static GAFilter CreateFromParams(const GADict& params);
  std::unique_ptr<GInStream> CreateEncodingStream(GInStreamRef source) override;
  std::unique_ptr<GInStream> CreateDecodingStream(GInStreamRef source) override;
  bool IsGeneralFilter() const override { return true; }
  std::int32_t GetFilterType() const override { return kGAFlateFilter; }
  void WriteParams(const GADict& params) const override;
  void ReadParams(const GADict& params) override;
  GAFlateFilterImp* AsFlate() override { return this; }

  std::int32_t predictor = 1;  // encoding with 15 makes it 1: that is what is written
  // This and the two fields below count only while predictor is not 1; otherwise they are neither
  // read nor written.
  std::int32_t colors = 1;
  std::int32_t bitsPerComponent = 8;
  std::int32_t columns = 1;
};

class GALZWFilterImp final : public GAFilterImp {
 public:
  // The order follows the fields below, not the Flate factory.
  static GAFilter Create(std::int32_t predictor = 1, std::int32_t colors = 1, std::int32_t bitsPerComponent = 8,
                         std::int32_t columns = 1, std::int32_t earlyChange = 1);
  static GAFilter CreateFromParams(const GADict& params);
  std::unique_ptr<GInStream> CreateEncodingStream(GInStreamRef source) override;
  std::unique_ptr<GInStream> CreateDecodingStream(GInStreamRef source) override;
  bool IsGeneralFilter() const override { return true; }
  std::int32_t GetFilterType() const override { return kGALZWFilter; }
  void WriteParams(const GADict& params) const override;
  void ReadParams(const GADict& params) override;
  GALZWFilterImp* AsLZW() override { return this; }

  std::int32_t predictor = 1;
  std::int32_t colors = 1;
  std::int32_t bitsPerComponent = 8;
  std::int32_t columns = 1;
  // A number although it acts as a switch, because the entry is numeric: a bool field would skip
  // it on reading and write true or false.
  std::int32_t earlyChange = 1;
};

// ReadParams sets both members together, and globals alone decides whether WriteParams writes
// anything. The owning pointer means that a descriptor cannot be copied.
class GAJBIG2FilterImp final : public GAFilterImp {
 public:
  static GAFilter Create();
  std::unique_ptr<GInStream> CreateEncodingStream(GInStreamRef source) override;
  std::unique_ptr<GInStream> CreateDecodingStream(GInStreamRef source) override;
  bool IsGeneralFilter() const override { return false; }
  std::int32_t GetFilterType() const override { return kGAJBIG2Filter; }
  void WriteParams(const GADict& params) const override;
  void ReadParams(const GADict& params) override;
  GAJBIG2FilterImp* AsJBIG2() override { return this; }

  // Used only through Clone, so any number of decoders can start from it.
  std::unique_ptr<GInStream> globals;  // decoded; may be null
  // Put back as it is when writing into its own document, which keeps the sharing.
  GAObject globalsStream;              // that they come from, which other images may share
};

// Overrides neither ReadParams nor WriteParams: for decoding, the description comes from the image
// data itself. For encoding, the fields must be set beforehand.
class GAJPXFilterImp final : public GAFilterImp {
 public:
  static GAFilter Create(std::int32_t width, std::int32_t height, std::int32_t colors, std::int32_t bitsPerComponent,
                         double quality, bool encodeLosslessly);
  // Suits decoding, where size and colors are not known yet; they are 0 by 0 and one color until
  // the image supplies them.
  static GAFilter CreateDefault();
  std::unique_ptr<GInStream> CreateEncodingStream(GInStreamRef source) override;
  // Takes the image's description over.
  std::unique_ptr<GInStream> CreateDecodingStream(GInStreamRef source) override;
  bool IsGeneralFilter() const override { return false; }
  std::int32_t GetFilterType() const override { return kGAJPXFilter; }
  void WriteEncodeParams(const GADict& params) const override;
  GAJPXFilterImp* AsJPX() override { return this; }

  std::int32_t width = 0;
  std::int32_t height = 0;
  std::int32_t colors = 1;
  std::int32_t bitsPerComponent = 8;
  std::int32_t colorSpaceCode = -1;  // 12 CMYK, 14 Lab, 16 sRGB, 17 gray, 0 by profile, -1 none
  GBuffer iccProfile;
  // From 0 to 1, unlike the DCT scale; values outside are clamped on writing.
  double quality = 0.5;
  // Takes precedence over quality, which then has no effect on the written settings.
  bool encodeLosslessly = false;
};
