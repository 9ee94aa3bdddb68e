/*
 * Asks two online services how they stand and translates their answers into the host's codes. The
 * font service's state goes into the block, whereas failures of the account service become the
 * result of the call.
 */
#include "LibraryCommon/GDCVpdfNetSettings.h"
#include "LumarinLibrary/GLCHelperFunctions.h"
#include "LumarinLibrary/NLM_Frame.h"
#include "font-services/GSkyFontsManager.h"
#include "font-services/client/SkyFontsStatus.h"

namespace {

std::int32_t MapFontServiceCode(SkyFontsCode code) {
  switch (code) {
    case kSkyFontsSuccess:
      return NLM_FONT_SERVICE_READY;
    case kSkyFontsNoConnection:
      return NLM_FONT_SERVICE_UNREACHABLE;
    case kSkyFontsNotAuthorized:
      return NLM_FONT_SERVICE_WRONG_TOKEN;
    // Codes without a case of their own count as a general failure, so the host gets no raw
    // service code.
    default:
      return NLM_FONT_SERVICE_FAILED;
  }
}

std::int32_t MapServiceFailure(std::int32_t message) {
  switch (message) {
    case GDException::kNoConnection:
      return NLM_E_NO_CONNECTION;
    case GDException::kNotLoggedOn:
      return NLM_E_LOGIN;
    case GDException::kNoServer:
      return NLM_E_NO_SERVER;
    case GDException::kUnknownProblem:
      return NLM_E_SERVER;
    case GDException::kNoLocalFile:
      return NLM_E_LOCAL_RIGHTS;
    default:
      return NLM_E_VELTRACENET;
  }
}

}  // namespace

std::int32_t NLM_CheckMonotypeBaselinePlatformStatus(NLM_FontServiceBlock* block) {
  return NLM_Call([=] {
    GLCCheckBlock(block);
    GLCCheckBlock(block->token);
    const GString token = GLCStringFromCharPtr(block->token->text, block->token->encoding);
    block->status =
        MapFontServiceCode(SkyFontsCheckPlatformStatus(token, GSkyFontsManager::Instance()->GetApplicationID()));
  });
}

std::int32_t NLM_CheckVpdfNetStatus(NLM_AccountStatusBlock* block) {
  // Lives outside the call's body, which therefore captures by reference, so that the specific
  // code gets past NLM_Call.
  std::int32_t failure = NLM_OK;
  const std::int32_t result = NLM_Call([&] {
    constexpr std::int32_t kAnswers[] = {1, 4, 2, 3};
    GLCCheckBlock(block);
    try {
      // The status is an index, so 1 gives 4, and a new status needs an entry. If the check
      // throws, the host's field stays unchanged.
      block->status = kAnswers[GDCVpdfNetSettings::Instance().CheckStatus()];
    } catch (const GDException& exception) {
      failure = MapServiceFailure(exception.GetCode());
    }
  });
  // After a caught failure the body ended normally, so NLM_Call's result wouldn't show it.
  return failure != NLM_OK ? failure : result;
}
