#pragma once

#include <cstdint>

class GInStream;
class GPathName;

// What a file holds, told from its first bytes and its length, never from its name.
enum GFileKind : std::int32_t {
  kUnknownKind = 0,
  kEmptyKind = 1,
  kPDFKind = 2,
  kPostScriptKind = 3,
  kEPSKind = 4,
  kJPEGKind = 5,
  kGIFKind = 6,
  kTIFFKind = 7,
  kBitmapKind = 8,
  kCMapKind = 9,
  kMMType1Kind = 10,
  kWinType1Kind = 11,
  kPSType1Kind = 12,
  kOpenTypeCFFKind = 13,
  kTrueTypeKind = 14,
  kOpenTypeCFFTrueTypeKind = 15,
  kTrueTypeCollectionKind = 16,
  kMacType1SfntKind = 17,
  kMacTrueTypeKind = 18,
  kResourceForkKind = 19,
  kICCProfileKind = 20,
  kFontMetricsKind = 21,
  kXMLKind = 22,
};

// The stream keeps its position; 2452 when it cannot be cloned.
std::int32_t DetectStreamKind(const GInStream& stream);
// Whether the stream passes the test of that one kind: an EPS file is PostScript too.
bool IsStreamOfKind(const GInStream& stream, std::int32_t kind);
// The same of a file; 0 and false where there is none.
std::int32_t DetectFileKind(const GPathName& path);
bool IsFileOfKind(const GPathName& path, std::int32_t kind);
