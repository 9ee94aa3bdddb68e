#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "PDFObjectLayer/metadata/TXMPMeta.h"

// Paths, dates and binary values as XMP writes them, and copies between packets. Failures are XMP_Errors.
namespace TXMPUtils {

// Items count from 1; TXMPMeta::kLastItem is the last one. The namespaces have to be registered.
std::string ComposeArrayItemPath(const std::string& array, std::int32_t index);
std::string ComposeStructFieldPath(const std::string& structure, const std::string& fieldSchema,
                                   const std::string& field);
std::string ComposeQualifierPath(const std::string& path, const std::string& qualifierSchema,
                                 const std::string& qualifier);

// Copies a node with all that is below it, in place of what is there. Both packets may be the same one.
void DuplicateSubtree(const TXMPMeta& source, TXMPMeta& target, const std::string& sourceSchema,
                      const std::string& sourcePath, const std::string& targetSchema, const std::string& targetPath);

// The machine's clock and zone.
XMP_DateTime CurrentDateTime();
// 2024, 2024-01, 2024-01-02, 2024-01-02T03:04, 2024-01-02T03:04:05.678; the times with "Z", "+01:00" or no zone.
XMP_DateTime ConvertToDate(std::string_view text);
std::string ConvertFromDate(const XMP_DateTime& date);
// A date without a zone stays as it is.
void ConvertToUTCTime(XMP_DateTime& date);

// In lines of 76 characters.
std::string EncodeToBase64(std::string_view bytes);
// White space does not count.
std::string DecodeFromBase64(std::string_view text);

}  // namespace TXMPUtils
