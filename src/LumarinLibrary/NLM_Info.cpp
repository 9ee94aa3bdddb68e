/*
 * Answers questions about the library itself, its languages and its error texts, and lets the host
 * install a callback for assertions. The library information and the two error queries run in
 * NLM_CallQuietly, as the usual frame would clear the error context. The callback and its user
 * data come together in PassAssertion, which is what the assertion handler is given.
 */
#include "BasicFrameworkCoreLayer/text/GLanguageFiles.h"
#include "BasicFrameworkCoreLayer/text/GMessageTable.h"
#include "LibraryCommon/GLCErrorDescription.h"
#include "LibraryCommon/GLCException.h"
#include "LibraryCommon/GLCExceptionHandler.h"
#include "LibraryCommon/GPrSupportedLanguages.h"
#include "LumarinLibrary/GLCHelperFunctions.h"
#include "LumarinLibrary/GVLAssertCallback.h"
#include "LumarinLibrary/GVLGetLibraryInfo.h"
#include "LumarinLibrary/NLM_Frame.h"

namespace {

NLM_AssertCallback assertCallback = nullptr;

void PassAssertion(void* userData, const GString& condition, const GString& file, std::int32_t line) {
  GBuffer texts[2];
  condition.ConvertTo(texts[0], GEncoding::GetDefault());
  file.ConvertTo(texts[1], GEncoding::GetDefault());
  NLM_Text blocks[2];
  for (int i = 0; i < 2; ++i) {
    // The blocks point into the local buffers, so the texts are good only until the callback
    // returns.
    blocks[i] = {sizeof(NLM_Text), const_cast<char*>(texts[i].CStr()), texts[i].GetLength()};
  }
  const GVLHostCall call;
  const NLM_Assertion assertion = {&blocks[0], &blocks[1], line, userData};
  assertCallback(&assertion);
}

}  // namespace

void GVLSetAssertCallback(NLM_AssertCallback callback, void* userData) {
  // Stored before the handler is set, because PassAssertion calls it without a test.
  assertCallback = callback;
  GLCAssertHandler::Set(callback ? PassAssertion : nullptr, userData);
}

std::int32_t NLM_GetLibraryInfo(const NLM_LibraryInfoBlock* block) {
  return NLM_CallQuietly([=] {
    GVLGetLibraryInfo::Get(block);
    return NLM_OK;
  });
}

std::int32_t NLM_GetLanguageCount(std::int32_t* count) {
  const std::int32_t result = NLM_Call([=] {
    if (!count) throw GLCException(NLM_E_NO_RESULT_MEMORY);
    *count = GetAvailableLanguages().GetCount();
  });
  // An error overwrites the count with -1, so the host finds no stale number there; a result below
  // NLM_FIRST_ERROR keeps the count.
  if (count && result >= NLM_FIRST_ERROR) *count = -1;
  return result;
}

std::int32_t NLM_GetSupportedLanguages(const NLM_LanguagesBlock* block) {
  return NLM_Call([=] {
    GLCCheckBlock(block);
    GPrSupportedLanguages languages;
    languages.SetLanguages(GetAvailableLanguages());
    // The Unicode names need a separator of two bytes, the other lists one of a single byte.
    const GBuffer zero = GBuffer::FromData("", 1), zeroUnit = GBuffer::FromData("\0", 2);
    GLCJoinToBlock(languages.GetCodes(), zero, block->codes);
    GLCJoinToBlock(languages.GetNames(), zero, block->names);
    GLCJoinToBlock(languages.GetUnicodeNames(), zeroUnit, block->unicodeNames);
  });
}

std::int32_t NLM_GetLastErrorDescription(const NLM_LastErrorBlock* block) {
  return NLM_CallQuietly([=] {
    // The quiet frame does not check the state of the library, so it is done here; without a
    // started library the call fails.
    GVLExportPrologue();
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
    // Set before the interface is asked for, so the English text is available even before the
    // start, then with a warning as the result.
    block->english = GLCGetErrorDescription(block->code);
    if (!GVLGetInterface()) return NLM_W_NOT_INITIALIZED;
    if (!block->text || !block->language) return NLM_OK;
    const GString language = GLCStringFromCharPtr(block->language, NLM_ENCODING_ASCII);
    GPrCheckLanguage(language);
    GString text;
    // Added in 64 bits, since a large code could overflow 32. Code 2002 looks up kFirstMessage +
    // 2002; code -1, or a sum above INT32_MAX, skips the lookup and gets the general text at
    // kFirstMessage + 1.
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
