#pragma once

#include <array>
#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"

class GADict;
class GAObject;
class GPathName;

// What the OPI dictionary of an image or a form says about the file that it stands for. Entries that are absent keep
// the values below. The numbers of the enumerations are stored in old reports.
class GOOpiInfo {
 public:
  enum Kind : std::int32_t { kNone = 0, kVersion13 = 1, kVersion20 = 2, kBothVersions = 3 };
  enum ColorType : std::int32_t { kNoColorType = 0, kSpot = 1, kProcess = 2, kSeparation = 3 };
  enum Inks : std::int32_t { kNoInks = 0, kFullColor = 1, kRegistration = 2, kListedInks = 3 };
  static constexpr std::int32_t kUnset = -1;

  // An array that is too short or holds other things leaves its values as they are.
  void ReadFromDict(const GADict& opi);
  // Into copies of the version dictionaries, which others may share. A version without a path gets none.
  void WriteFilePaths(const GADict& opi) const;

  // The bytes of a file specification: the string itself, else the first of "F", "Unix", "Mac" and "DOS". The path
  // stays when there are none.
  static void ReadFileSpecPath(const GAObject& fileSpec, GBuffer& path);
  static void WriteFileSpecPath(const GADict& version, const GBuffer& path);
  // The file on this machine that a specification names: by "Unix", else "F", else "Mac". A relative one lies in the
  // folder. Empty when it names none, or is relative and the folder is empty.
  static GPathName FileSpecToPath(const GAObject& fileSpec, const GPathName& folder);

  Kind kind = kNone;

  // Version 1.3.
  GBuffer filePath;
  std::array<std::int32_t, 4> cropRect{};
  std::array<double, 4> cropFixed{};
  std::array<double, 4> colorValues{kUnset, kUnset, kUnset, kUnset};
  GBuffer colorName;
  ColorType colorType = kNoColorType;
  double tint = kUnset;
  GBuffer comments;
  std::int32_t samplesPerPixel = kUnset, bitsPerSample = kUnset;
  bool overprint = false;
  std::array<double, 8> position{kUnset, kUnset, kUnset, kUnset, kUnset, kUnset, kUnset, kUnset};
  std::array<double, 2> resolution{};
  std::array<std::int32_t, 2> size{};
  std::int32_t transparency = kUnset;  // else 0 or 1
  bool isAPR = false;                  // by its comments

  // Version 2.0.
  GBuffer filePath20;
  std::array<double, 2> proxySize{};
  std::array<double, 4> cropRect20{};
  std::array<std::int32_t, 2> includedImageDimensions{};
  std::int32_t includedImageQuality = kUnset;
  Inks inks = kNoInks;
  GBuffer mainImage;
  bool overprint20 = false;

 private:
  void ReadVersion13(const GADict& dict);
  void ReadVersion20(const GADict& dict);
};
