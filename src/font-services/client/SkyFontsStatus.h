#pragma once

#include <cstdint>
#include <string>
#include <string_view>

class GLngMessage;
class GString;

namespace MonotypeMFS {

// What the font service, or the way to it, answers to each request.
enum Status : std::int32_t {
  kSuccess = 0,
  kUnspecified = 1,
  kNoCredit = 2,
  kNotAuthorized = 1000,
  kBadPrivateData = 1001,
  kNoSuchFont = 1002,
  kUnsupportedFormat = 1003,
  kNoConnection = 2000,
  kBadAnswer = 2001,
};

// By the text with which the service refuses.
Status MapServiceError(std::string_view message);

}  // namespace MonotypeMFS

// What is told to the rest of the library and to hosts.
enum SkyFontsCode : std::int32_t {
  kSkyFontsSuccess = 0,
  kSkyFontsFailed = 1,
  kSkyFontsNoConnection = 10000,
  kSkyFontsNotAuthorized = 10001,
  kSkyFontsNoSuchFont = 20000,
  kSkyFontsNoCredit = 20001,
  kSkyFontsNotRemoved = 30000,  // a font that was not paid for stays in the document
};

SkyFontsCode SkyFontsMapStatus(std::int32_t status);
GLngMessage SkyFontsErrorText(std::int32_t code);

// The preferences of section "SkyFonts". No service is asked before one has an address.
std::string SkyFontsServiceURL();
std::int32_t SkyFontsTimeout();  // in seconds; 0 for the usual one

// Whether the account can be used.
SkyFontsCode SkyFontsCheckPlatformStatus(const GString& token, const GString& applicationID);
