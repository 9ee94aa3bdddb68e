#include "font-services/client/SkyFontsStatus.h"

#include <algorithm>
#include <iterator>

#include "BasicFrameworkCoreLayer/preferences/GPrefRegistry.h"
#include "BasicFrameworkCoreLayer/text/GLngMessage.h"
#include "BasicFrameworkCoreLayer/text/GText.h"
#include "font-services/client/MFSConnection.h"

namespace {

using namespace MonotypeMFS;

constexpr std::string_view kSection = "SkyFonts";
// The token of a stand-in for the service, for hosts that test themselves: good without a request.
constexpr const char* kTestToken = "baseline.fonts.test";

const GText kNotConnected{4515000, "Could not connect to Monotype Baseline™ platform"};
const GText kWrongCredentials{4515001, "Wrong Monotype Baseline™ platform credentials"};
const GText kMissingFont{4515002, "Missing font"};
const GText kNotEnoughTokens{4515003, "Not enough Monotype Baseline™ platform tokens"};
const GText kUnspecifiedError{4515004, "Unspecified Monotype Baseline™ platform error"};
const GText kUnpaidFontsStay{4515005, "Could not remove unpaid Monotype Baseline™ platform fonts from the document"};

struct ServiceError {
  std::string_view message;
  Status status;
};

constexpr ServiceError kServiceErrors[] = {
    {"app key not supplied", kNotAuthorized},
    {"authenticate does take any query string parameters", kNotAuthorized},
    {"authentication failed - other exception", kNotAuthorized},
    {"authentication failed - session id invalid", kNotAuthorized},
    {"authentication failed -session id invalid", kNotAuthorized},
    {"authorization key (session id) not supplied", kNotAuthorized},
    {"authorization key not supplied", kNotAuthorized},
    {"font content id not supplied", kNoSuchFont},
    {"font format (mfsfontformat) contains invalid format (ttf/type 1 is allowed)", kUnsupportedFormat},
    {"font name not supplied", kNoSuchFont},
    {"font not found", kNoSuchFont},
    {"invalid authorization key (session id) format", kNotAuthorized},
    {"invalid authorization key format", kNotAuthorized},
    {"quota completed", kNoCredit},
    {"unsupported font format", kUnsupportedFormat},
    {"user has no credit to close the job", kNoCredit},
};

char ToLower(char letter) { return letter >= 'A' && letter <= 'Z' ? static_cast<char>(letter + 'a' - 'A') : letter; }

GString GetTestToken() {
  const GString& own = GPrefRegistry::GetValue(kSection, "SkyFontsTestToken");
  return own.IsEmpty() ? GString(kTestToken) : own;
}

}  // namespace

Status MonotypeMFS::MapServiceError(std::string_view message) {
  std::string lower(message);
  std::transform(lower.begin(), lower.end(), lower.begin(), ToLower);
  for (const ServiceError& error : kServiceErrors) {
    if (error.message == lower) return error.status;
  }
  return kUnspecified;
}

SkyFontsCode SkyFontsMapStatus(std::int32_t status) {
  switch (status) {
    case kSuccess:
      return kSkyFontsSuccess;
    case kNoCredit:
      return kSkyFontsNoCredit;
    case kNotAuthorized:
      return kSkyFontsNotAuthorized;
    case kNoSuchFont:
      return kSkyFontsNoSuchFont;
    case kNoConnection:
      return kSkyFontsNoConnection;
    default:
      return kSkyFontsFailed;
  }
}

GLngMessage SkyFontsErrorText(std::int32_t code) {
  switch (code) {
    case kSkyFontsFailed:
      return GLngMessage(kUnspecifiedError);
    case kSkyFontsNoConnection:
      return GLngMessage(kNotConnected);
    case kSkyFontsNotAuthorized:
      return GLngMessage(kWrongCredentials);
    case kSkyFontsNoSuchFont:
      return GLngMessage(kMissingFont);
    case kSkyFontsNoCredit:
      return GLngMessage(kNotEnoughTokens);
    case kSkyFontsNotRemoved:
      return GLngMessage(kUnpaidFontsStay);
    default:
      return GLngMessage(GString("SkyFonts ErrorCode %1")).AddArgString(GString::GStringFromLong(code));
  }
}

std::string SkyFontsServiceURL() { return GPrefRegistry::GetValue(kSection, "SkyFontsURL").ToUTF8(); }
std::int32_t SkyFontsTimeout() { return GPrefRegistry::GetLong(kSection, "SkyFontsTimeout"); }

SkyFontsCode SkyFontsCheckPlatformStatus(const GString& token, const GString& applicationID) {
  if (token == GetTestToken()) return kSkyFontsSuccess;
  const std::int32_t status = Connection(applicationID.ToUTF8(), token.ToUTF8(), SkyFontsServiceURL()).GetStatus();
  return SkyFontsMapStatus(status == kBadAnswer ? +kNoConnection : status);
}
