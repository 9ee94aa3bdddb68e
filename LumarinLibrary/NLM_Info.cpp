#include <algorithm>

#include "BasicFrameworkCoreLayer/text/GLanguageFiles.h"
#include "BasicFrameworkCoreLayer/text/GMessageTable.h"
#include "LibraryCommon/GLCErrorDescription.h"
#include "LibraryCommon/GLCException.h"
#include "LibraryCommon/GLCExceptionHandler.h"
#include "LibraryCommon/GPrModules.h"
#include "LumarinLibrary/GLCHelperFunctions.h"
#include "LumarinLibrary/GVLAssertCallback.h"
#include "LumarinLibrary/GVLSupportInfo.h"
#include "LumarinLibrary/NLM_Frame.h"

namespace {

// What the functions need that work without a start.
class BasicScope {
 public:
  BasicScope() { GLCBasicInitialize(); }
  BasicScope(const BasicScope&) = delete;
  BasicScope& operator=(const BasicScope&) = delete;
  ~BasicScope() { GLCBasicTerminate(); }
};

bool IsTextEncoding(std::int32_t encoding) { return encoding >= NLM_ENCODING_ASCII && encoding <= NLM_ENCODING_UTF16; }

void WriteName(const GString& name, std::int32_t encoding, NLM_Text* target) {
  if (!target) return;
  GLCCheckBlock(target);
  if (encoding == NLM_ENCODING_NONE) {
    target->length = -1;
  } else {
    GLCStringToBlock(name, encoding, target);
  }
}

void WriteInfo(const GflFlavorData& product, NLM_LibraryInfo* info) {
  GLCCheckBlock(info);
  info->majorVersion = product.GetMajorVersion();
  info->minorVersion = product.GetMinorVersion();
  info->buildType = NLM_BUILD_ALPHA + product.GetReleaseKind() - GflFlavorData::kAlpha;
  info->releaseNumber = product.GetReleaseNumber();
  info->buildNumber = product.GetBuildNumber();
  info->day = 31;
  info->month = 12;
  info->year = 9999;
  const std::int32_t encoding = IsTextEncoding(info->encoding) ? info->encoding : std::int32_t{NLM_ENCODING_NONE};
  WriteName(product.GetApplicationName(), encoding, info->productName);
  WriteName(product.GetInternalName(), encoding, info->folderName);
  WriteName(product.GetProductCode(), encoding, info->productCode);
  GLCEncodingFromEnum(info->encoding);
}

void WriteReport(GflSupportInfo& support, bool headerOnly, std::int32_t encoding, NLM_Text* target) {
  GLCCheckBlock(target);
  if (!IsTextEncoding(encoding)) {
    target->length = -1;
    return;
  }
  GString report;
  support.GetReport(report, headerOnly);
  const bool asksForLength = !target->text;
  GLCStringToBlock(report, encoding, target);
  // The next report tells of other processes and may be longer.
  constexpr std::int32_t kMostRoom = 256000;
  if (asksForLength) target->length += std::min(target->length / 4, kMostRoom);
}

// What a language calls itself.
const GString& GetLanguageName(const GString& language, std::uint32_t number) {
  const GString& name = LookupMessageForLanguage(language, number);
  return name.IsEmpty() ? LookupMessageForLanguage(GString("enUS"), number) : name;
}

NLM_AssertCallback assertCallback = nullptr;

void PassAssertion(void* userData, const GString& condition, const GString& file, std::int32_t line) {
  GBuffer texts[2];
  condition.ConvertTo(texts[0], GEncoding::GetDefault());
  file.ConvertTo(texts[1], GEncoding::GetDefault());
  NLM_Text blocks[2];
  for (int i = 0; i < 2; ++i) {
    blocks[i] = {sizeof(NLM_Text), const_cast<char*>(texts[i].CStr()), texts[i].GetLength()};
  }
  const GVLHostCall call;
  const NLM_Assertion assertion = {&blocks[0], &blocks[1], line, userData};
  assertCallback(&assertion);
}

}  // namespace

void GVLSetAssertCallback(NLM_AssertCallback callback, void* userData) {
  assertCallback = callback;
  GLCAssertHandler::Set(callback ? PassAssertion : nullptr, userData);
}

std::int32_t NLM_GetLibraryInfo(const NLM_LibraryInfoBlock* block) {
  return NLM_CallQuietly([=] {
    const std::int32_t version = GLCCheckBlockSize(block, {offsetof(NLM_LibraryInfoBlock, reportForm), sizeof *block});
    const BasicScope scope;
    std::unique_ptr<GflFlavorData> ownProduct;
    if (!GflFlavorData::Get()) ownProduct = GVLCreateFlavorData();
    if (block->info) WriteInfo(ownProduct ? *ownProduct : *GflFlavorData::Get(), block->info);
    if (block->report) {
      // The report asks for the product itself.
      if (ownProduct) GflFlavorData::Set(std::move(ownProduct));
      GVLSupportInfo support;
      WriteReport(support, version > 1 && block->reportForm == 1, block->encoding, block->report);
      if (!GVLGetInterface()) GflFlavorData::Set(nullptr);
    }
    return NLM_OK;
  });
}

std::int32_t NLM_GetLanguageCount(std::int32_t* count) {
  const std::int32_t result = NLM_Call([=] {
    if (!count) throw GLCException(NLM_E_NO_RESULT_MEMORY);
    *count = GetAvailableLanguages().GetCount();
  });
  if (count && result >= NLM_FIRST_ERROR) *count = -1;
  return result;
}

std::int32_t NLM_GetSupportedLanguages(const NLM_LanguagesBlock* block) {
  return NLM_Call([=] {
    GLCCheckBlock(block);
    std::vector<GBuffer> codes, names, unicodeNames;
    for (const GString& language : GetAvailableLanguages()) {
      codes.push_back(GLCStringToBytes(language, NLM_ENCODING_ASCII));
      names.push_back(GLCStringToBytes(GetLanguageName(language, kLanguageNameRoman), NLM_ENCODING_SYSTEM));
      unicodeNames.push_back(GLCStringToBytes(GetLanguageName(language, kLanguageNameJapanese), NLM_ENCODING_UTF16));
    }
    const GBuffer zero = GBuffer::FromData("", 1), zeroUnit = GBuffer::FromData("\0", 2);
    GLCJoinToBlock(codes, zero, block->codes);
    GLCJoinToBlock(names, zero, block->names);
    GLCJoinToBlock(unicodeNames, zeroUnit, block->unicodeNames);
  });
}

std::int32_t NLM_GetLastErrorDescription(const NLM_LastErrorBlock* block) {
  return NLM_CallQuietly([=] {
    GLCCheckErrorFlag();
    if (!GVLGetInterface()) throw GLCException(NLM_E_NOT_INITIALIZED);
    GLCCheckBlock(block);
    const GDCErrorContext& context = GDCErrorContext::Instance();
    if (block->description) GLCStringToBlock(context.GetDescription(false), block->encoding, block->description);
    if (block->englishDescription) {
      GLCStringToBlock(context.GetDescription(true), block->encoding, block->englishDescription);
    }
    return NLM_OK;
  });
}

std::int32_t NLM_GetErrorString(NLM_ErrorStringBlock* block) {
  return NLM_CallQuietly([=]() -> std::int32_t {
    if (!block) throw GLCException(NLM_E_NO_RESULT_MEMORY);
    GLCCheckBlock(block);
    block->english = GLCGetErrorDescription(block->code);
    if (!GVLGetInterface()) return NLM_W_NOT_INITIALIZED;
    if (!block->text || !block->language) return NLM_OK;
    const GString language = GLCStringFromCharPtr(block->language, NLM_ENCODING_ASCII);
    const GTable<GString>& languages = GetAvailableLanguages();
    if (std::find(languages.begin(), languages.end(), language) == languages.end()) {
      throw GLCException(NLM_E_NO_LANGUAGE_FILE);
    }
    GString text;
    const std::int64_t number = std::int64_t{GLCException::kFirstMessage} + block->code;
    if (block->code >= 0 && number <= INT32_MAX) {
      LookupMessageForLanguageInto(language, static_cast<std::uint32_t>(number), text);
    }
    if (text.IsEmpty()) text = LookupMessage(GLCException::kFirstMessage + 1);
    GLCStringToBlock(text, block->encoding, block->text);
    return NLM_OK;
  });
}

std::int32_t NLM_SetAssertCallback(const NLM_AssertBlock* block) {
  return NLM_Call([=] {
    GLCCheckBlock(block);
    if (!block->callback) throw GLCException(NLM_E_NO_CALLBACK);
    GVLSetAssertCallback(block->callback, block->userData);
  });
}

std::int32_t NLM_ResetAssertCallback() {
  return NLM_Call([] { GVLSetAssertCallback(nullptr, nullptr); });
}
