/*
 * Copies the entries of an OPI dictionary into plain fields, writes file paths back, and turns
 * file specifications into paths. Reading sets the kind from the version dictionaries that are
 * there, and writing goes by that kind, so without a ReadFromDict or a kind set by the caller
 * WriteFilePaths changes nothing. Reading and writing a path pick its key in the same way, so that
 * it goes back to the entry it came from.
 */
#include "PDFObjectLayer/images/GOOpiInfo.h"

#include <optional>
#include <type_traits>

#include "BasicFrameworkCoreLayer/platform/GPathName.h"
#include "pdf-core/graph/GAClone.h"
#include "pdf-core/objects/GADoc.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

// False, and nothing is read, unless the entry is an array that begins with so many numbers.
template <class Number, std::size_t kCount>
bool ReadOpiNumbers(const GADict& dict, const GInternedName& key, std::array<Number, kCount>& out, bool whole = false) {
  const GAObject entry = dict.Get(key);
  if (!entry.Is(kGAArray)) return false;
  // Collected apart from the result, so that a wrong element halfway changes nothing: [1 2 /X 4]
  // fails at index 2 and the caller keeps all four former values.
  std::array<Number, kCount> read;
  for (std::size_t i = 0; i < kCount; ++i) {
    const GAObject element = GAArray::FromObject(entry).GetAt(static_cast<std::int32_t>(i));
    if (!element.Is(kGANumber)) return false;
    const GANumber number = GANumber::FromObject(element);
    // With whole set, even a field of doubles gets integer values, as the size and crop rectangle
    // of version 2.0 do.
    read[i] = static_cast<Number>(whole || std::is_integral_v<Number> ? number.GetInteger() : number.GetDouble());
  }
  out = read;
  return true;
}

// The entry of a file specification dictionary that holds its path.
std::optional<GInternedName> FindFileSpecPathKey(const GAObject& fileSpec) {
  if (!fileSpec.Is(kGADict)) return std::nullopt;
  for (const GInternedName& key : {"F"_name, "Unix"_name, "Mac"_name, "DOS"_name}) {
    // Only a string counts, so an "F" of another type gives way to the next key.
    if (GADict::FromObject(fileSpec).Get(key).Is(kGAString)) return key;
  }
  return std::nullopt;
}

// ISO 32000-1, 7.11.2: such a string has slashes between its names, as paths here do.
GPathName FileSpecStringToPath(const GBuffer& bytes) {
  GString text;
  GADecodeTextBytes(text, bytes);
  return GPathName(text);
}

}  // namespace

void GOOpiInfo::ReadFromDict(const GADict& opi) {
  // Most fields keep what they hold when their entry is missing, so only a freshly made object is
  // sure to end up with the defaults.
  kind = kNone;
  if (const GAObject version = opi.Get("1.3"_name); version.Is(kGADict)) {
    kind = kVersion13;
    ReadVersion13(GADict::FromObject(version));
  }
  if (const GAObject version = opi.Get("2.0"_name); version.Is(kGADict)) {
    // The kinds are bits: 1 and 2 make 3 for both, on which the test in WriteFilePaths relies.
    kind = kind == kVersion13 ? kBothVersions : kVersion20;
    ReadVersion20(GADict::FromObject(version));
  }
}

void GOOpiInfo::ReadVersion13(const GADict& dict) {
  ReadFileSpecPath(dict.Get("F"_name), filePath);
  ReadOpiNumbers(dict, "CropRect"_name, cropRect);
  ReadOpiNumbers(dict, "Position"_name, position);
  ReadOpiNumbers(dict, "Size"_name, size);
  if (ReadOpiNumbers(dict, "Color"_name, colorValues)) {
    // The name follows the numbers: in [0 1 0 0 (Green)] the first four go to colorValues and
    // index 4 gives the name.
    const GAObject name = dict.GetArray("Color"_name).GetAt(static_cast<std::int32_t>(colorValues.size()));
    if (name.Is(kGAString)) colorName = GAString::FromObject(name).GetBytes();
  }
  const GAObject type = dict.Get("ColorType"_name);
  colorType = GAIsName(type, "Spot"_name)         ? kSpot
              : GAIsName(type, "Process"_name)    ? kProcess
              : GAIsName(type, "Separation"_name) ? kSeparation
                                                  : kNoColorType;
  // Find gives a position, so a match at the very start, 0, counts too.
  if (GADictGetBytes(dict, "Comments"_name, comments)) isAPR = comments.Find(GBuffer("ScitexAPR")) >= 0;
  ReadOpiNumbers(dict, "CropFixed"_name, cropFixed);
  if (std::array<std::int32_t, 2> imageType{}; ReadOpiNumbers(dict, "ImageType"_name, imageType)) {
    samplesPerPixel = imageType[0], bitsPerSample = imageType[1];
  }
  overprint = false;
  GADictGetBool(dict, "Overprint"_name, overprint);
  ReadOpiNumbers(dict, "Resolution"_name, resolution);
  if (const GAObject value = dict.Get("Tint"_name); value.Is(kGANumber)) tint = GANumber::FromObject(value).GetDouble();
  // Kept as a number, so that an absent entry, kUnset, differs from false.
  if (bool isTransparent = false; GADictGetBool(dict, "Transparency"_name, isTransparent)) transparency = isTransparent;
}

void GOOpiInfo::ReadVersion20(const GADict& dict) {
  ReadFileSpecPath(dict.Get("F"_name), filePath20);
  ReadOpiNumbers(dict, "Size"_name, proxySize, true);
  ReadOpiNumbers(dict, "CropRect"_name, cropRect20, true);
  ReadOpiNumbers(dict, "IncludedImageDimensions"_name, includedImageDimensions);
  if (const GAObject quality = dict.Get("IncludedImageQuality"_name); quality.Is(kGANumber)) {
    includedImageQuality = GANumber::FromObject(quality).GetInteger();
  }
  const GAObject used = dict.Get("Inks"_name);
  // Of an array only the fact that inks are listed is kept, not the inks.
  inks = GAIsName(used, "full_color"_name)     ? kFullColor
         : GAIsName(used, "registration"_name) ? kRegistration
         : used.Is(kGAArray)                   ? kListedInks
                                               : kNoInks;
  GADictGetBytes(dict, "MainImage"_name, mainImage);
  overprint20 = false;
  GADictGetBool(dict, "Overprint"_name, overprint20);
}

void GOOpiInfo::WriteFilePaths(const GADict& opi) const {
  const auto write = [&](Kind version, const GInternedName& key, const GBuffer& path) {
    GAObject copy = opi.Get(key);
    // With both versions the kind is 3, and 3 & 1 as well as 3 & 2 hold, so each call below does
    // its work.
    if (!(kind & version) || !copy.Is(kGADict)) return;
    GADeepCloneStrategy strategy;
    // The copy has to reach down to the file specification, because WriteFileSpecPath may change
    // that nested dictionary in place.
    copy.ReplaceWithCopy(strategy, opi.GetDoc());
    WriteFileSpecPath(GADict::FromObject(copy), path);
    opi.Put(key, copy);
  };
  write(kVersion13, "1.3"_name, filePath);
  write(kVersion20, "2.0"_name, filePath20);
}

void GOOpiInfo::ReadFileSpecPath(const GAObject& fileSpec, GBuffer& path) {
  if (fileSpec.Is(kGAString)) {
    path = GAString::FromObject(fileSpec).GetBytes();
  } else if (const auto key = FindFileSpecPathKey(fileSpec)) {
    path = GADict::FromObject(fileSpec).GetString(*key).GetBytes();
  }
}

void GOOpiInfo::WriteFileSpecPath(const GADict& version, const GBuffer& path) {
  const GAObject fileSpec = version.Get("F"_name);
  if (fileSpec.Is(kGAString)) {
    version.PutStringIfChanged("F"_name, path);
  } else if (const auto key = FindFileSpecPathKey(fileSpec)) {
    const GADict names = GADict::FromObject(fileSpec);
    // An unchanged path ends it here, so that a specification nobody edited keeps its entries for
    // other platforms.
    if (!names.PutStringIfChanged(*key, path)) return;
    // Readers prefer these to the one that was written, and would go on to find the old file.
    for (const GInternedName& other : {"UF"_name, "Unix"_name, "Mac"_name, "DOS"_name}) {
      // The key just written may itself be in this list, as when only "Unix" held a string.
      if (other != *key) names.Remove(other);
    }
  }
}

GPathName GOOpiInfo::FileSpecToPath(const GAObject& fileSpec, const GPathName& folder) {
  GPathName path;
  GBuffer bytes;
  // Also fills bytes for the branch that asked. An empty string counts as absent, and the next key
  // gets its turn.
  const auto has = [&](const GInternedName& key) {
    return fileSpec.Is(kGADict) && GADictGetBytes(GADict::FromObject(fileSpec), key, bytes) && !bytes.IsEmpty();
  };
  if (fileSpec.Is(kGAString)) {
    path = FileSpecStringToPath(GAString::FromObject(fileSpec).GetBytes());
  } else if (has("Unix"_name)) {
    path.SetPath(bytes.View());
  } else if (has("F"_name)) {
    path = FileSpecStringToPath(bytes);
  } else if (has("Mac"_name)) {
    path.SetFromColonPath(GString::FromBytesDetectEncoding(bytes));
  }
  if (path.IsEmpty() || !path.IsRelative()) return path;
  return folder.IsEmpty() ? GPathName() : GPathName(folder, path);
}
