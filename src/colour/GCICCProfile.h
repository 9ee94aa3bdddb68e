#pragma once

#include <cstdint>
#include <optional>

#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/platform/GPathName.h"

class GInStream;

// Colour families. ICC-based spaces, calibrated spaces and profiles are all reduced to these.
constexpr std::int32_t kGCGray = 2;
constexpr std::int32_t kGCRGB = 3;
constexpr std::int32_t kGCCMYK = 4;
constexpr std::int32_t kGCLab = 8;
constexpr std::int32_t kGCXYZ = 15;

// An ICC profile, never changed. One made from a path reads the first bytes when its header is asked and the rest when
// more is; a file that cannot be read, or is too long to be a profile, gives an empty profile. Nothing here throws:
// what a damaged profile lacks has the value that is told with each function.
class GCICCProfile final : public GRefCount {
 public:
  // Longer ones are taken for something else.
  static constexpr std::int32_t kMaxLength = 32 << 20;
  // What is left in the stream; nothing when that is longer than a profile can be.
  static GBuffer ReadData(GInStream& stream);

  GCICCProfile() = default;
  explicit GCICCProfile(GBuffer data) : head_(std::move(data)), state_(kComplete) {}
  explicit GCICCProfile(const GPathName& path) : path_(path), state_(kUnread) {}

  // Whether the data colour space is one of the five families.
  bool IsValid() const { return GetColorSpace() != 0; }
  std::int32_t GetColorSpace() const;  // family of the data; 0 for any other
  const GBuffer& GetData() const;

  // Of the "desc" tag: its plain text, else its Unicode or script form; the English one where there are several.
  const GString& GetDescription() const;
  // Signature of one of the seven device classes, else 0.
  std::uint32_t GetDeviceClass() const;
  std::uint32_t GetVersion() const;  // header bytes 8 to 11
  std::int32_t GetMajorVersion() const;
  std::int32_t GetMinorVersion() const;
  std::int32_t GetBugFixVersion() const;

  const GBuffer& GetMD5() const;  // of all bytes
  std::uint32_t GetDataHash() const;
  // The 16 bytes of the header; where they are all zero and `compute` is set, the digest that belongs there. Empty when
  // the profile is.
  GBuffer GetProfileID(bool compute) const;

  bool HasTag(std::uint32_t signature) const;
  void GetWhitePoint(double (&xyz)[3]) const;  // 0.9505 1 1.089 without the tag
  void GetBlackPoint(double (&xyz)[3]) const;  // 0 0 0 without the tag

  // The same object, or two that hold the same bytes.
  bool IsEqual(const GCICCProfile& other) const;
  // Whether both give the same colours to the same numbers, under the same name: a renewed profile finds other numbers
  // for a colour, and what has the older one keeps its own beside it.
  bool IsEditionOf(const GCICCProfile& other) const;

 private:
  enum State { kUnread, kHeader, kComplete };

  std::string_view GetHeader() const;
  std::uint32_t GetHeaderWord(std::size_t offset) const;  // 0 beyond the end
  std::string_view FindTag(std::uint32_t signature) const;
  bool ReadXYZTag(std::uint32_t signature, double (&xyz)[3]) const;
  void Read(State state) const;

  GPathName path_;
  mutable GBuffer head_;  // the header, or everything once that was read
  mutable State state_ = kComplete;
  mutable GBuffer md5_;
  mutable std::optional<std::uint32_t> dataHash_;
  mutable GBuffer computedID_;
  mutable GString description_;
  mutable bool hasDescription_ = false;
};

using GCICCProfileRef = GSharedObject<GCICCProfile>;

constexpr std::uint32_t GCSignature(const char (&text)[5]) {
  std::uint32_t value = 0;
  for (int i = 0; i < 4; ++i) value = value << 8 | static_cast<unsigned char>(text[i]);
  return value;
}
