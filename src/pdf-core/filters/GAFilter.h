#pragma once

#include <cstdint>
#include <memory>

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/core/GValue.h"
#include "BasicFrameworkCoreLayer/streams/GInStream.h"
#include "pdf-core/objects/GAContainers.h"

class GAASCII85FilterImp;
class GAASCIIHexFilterImp;
class GACCITTFilterImp;
class GADCTFilterImp;
class GAFlateFilterImp;
class GAJBIG2FilterImp;
class GAJPXFilterImp;
class GALZWFilterImp;
class GARunLengthFilterImp;

enum GAFilterType : std::int32_t {
  kGAASCIIHexFilter = 0,
  kGAASCII85Filter = 1,
  kGACCITTFilter = 2,
  kGADCTFilter = 3,
  kGAFlateFilter = 4,
  kGALZWFilter = 5,
  kGARunLengthFilter = 6,
  kGAJBIG2Filter = 7,
  kGAJPXFilter = 8,
  kGANoFilter = 255,
};

// Describes one PDF filter with its parameters and makes the streams that encode and decode with it, all through the
// document factory. A stream over a reference borrows its source, which must outlive it. The result is null when there
// is no codec for the parameters.
class GAFilterImp : public GRefCount {
 public:
  virtual std::unique_ptr<GInStream> CreateEncodingStream(GInStreamRef source) = 0;
  virtual std::unique_ptr<GInStream> CreateDecodingStream(GInStreamRef source) = 0;
  // ASCIIHex, ASCII85, Flate and LZW take any data.
  virtual bool IsGeneralFilter() const = 0;
  virtual std::int32_t GetFilterType() const = 0;
  // DecodeParms: only what differs from the defaults of PDF. Both empty the dictionary first.
  virtual void WriteParams(const GADict& params) const;
  virtual void WriteEncodeParams(const GADict& params) const;
  virtual void ReadParams(const GADict& params);

  virtual GAASCIIHexFilterImp* AsASCIIHex() { return nullptr; }
  virtual GAASCII85FilterImp* AsASCII85() { return nullptr; }
  virtual GACCITTFilterImp* AsCCITT() { return nullptr; }
  virtual GADCTFilterImp* AsDCT() { return nullptr; }
  virtual GAFlateFilterImp* AsFlate() { return nullptr; }
  virtual GAJBIG2FilterImp* AsJBIG2() { return nullptr; }
  virtual GAJPXFilterImp* AsJPX() { return nullptr; }
  virtual GALZWFilterImp* AsLZW() { return nullptr; }
  virtual GARunLengthFilterImp* AsRunLength() { return nullptr; }
};

// Handle on a filter descriptor; an empty one means "no filter". The accessors of one kind need a filter of that kind.
class GAFilter {
 public:
  GAFilter() = default;
  explicit GAFilter(GAFilterImp* imp) : imp_(imp) {}
  bool IsValid() const { return static_cast<bool>(imp_); }
  GAFilterImp* GetImp() const { return imp_.Get(); }

  std::unique_ptr<GInStream> CreateEncodingStream(GInStreamRef source) const {
    return imp_->CreateEncodingStream(std::move(source));
  }
  std::unique_ptr<GInStream> CreateDecodingStream(GInStreamRef source) const {
    return imp_->CreateDecodingStream(std::move(source));
  }
  std::int32_t GetFilterType() const { return imp_->GetFilterType(); }
  void WriteParams(const GADict& params) const { imp_->WriteParams(params); }
  void ReadParams(const GADict& params) const { imp_->ReadParams(params); }

  // Fax.
  std::int32_t GetK() const;
  void SetRows(std::int32_t rows) const;
  // Fax and Flate.
  void SetColumns(std::int32_t columns) const;
  // DCT.
  std::int32_t GetColorTransform(bool decoding) const;
  void SetColorTransform(std::int32_t value, bool decoding) const;
  // DCT 1 to 100, JPX 0 to 1.
  double GetQuality() const;
  void SetQuality(double quality) const;
  // Flate and JPX.
  void SetColors(std::int32_t colors) const;
  std::int32_t GetBitsPerComponent() const;
  void SetBitsPerComponent(std::int32_t bits) const;
  // JPX.
  void SetSize(std::int32_t width, std::int32_t height) const;
  void SetColorSpace(std::int32_t code) const;
  void SetEncodeLosslessly(bool losslessly) const;
  bool GetEncodeLosslessly() const;

  friend bool operator==(const GAFilter& a, const GAFilter& b) { return a.imp_ == b.imp_; }

 private:
  GSharedObject<GAFilterImp> imp_;
};

template <>
struct GValueType<GAFilter> : GValueTypeCode<1> {};

const GInternedName& GAFilterNameOfType(std::int32_t type);  // 0 to 8
GString GetFilterName(std::int32_t type);
// By the first characters only, so abbreviations count; "Crypt" reads as fax. 255 when unknown.
std::int32_t GAFilterTypeFromName(const GString& name);
bool IsModernFilterType(std::int32_t type);
