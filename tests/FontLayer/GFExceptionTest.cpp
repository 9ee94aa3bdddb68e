/*
 * Checks the codes and texts of font exceptions, the life of the base encodings and the handler
 * that sorts exceptions. The texts and encodings are looked at between GFFontEngine::Initialize
 * and Terminate; the handler test runs without them.
 */
#include "FontLayer/GFException.h"

#include <gtest/gtest.h>

#include "FontLayer/GFFontEngine.h"
#include "FontLayer/encodings/GFBaseEncodings.h"

namespace {

TEST(GFException, HasTheTextsOfTheEngine) {
  GFFontEngine::Initialize();
  // The middle three cases share code 2450, so only their texts tell them apart.
  const struct {
    GFException exception;
    std::int32_t code;
    const char* text;
  } cases[] = {{GFException(700050), 700050, "glyph not found"},
               {GFException::GFExceptionDefault(), 2450, "unknown font error"},
               {GFException::GFExceptionText(GString("any text")), 2450, "any text"},
               {GFException::GFExceptionMessage(GLngMessage(700205)), 2450, "license does not allow subsetting"},
               {GFFreeTypeException(6), 700001, "the font library reports error 6"}};
  for (const auto& c : cases) {
    EXPECT_EQ(c.exception.GetCode(), c.code);
    EXPECT_EQ(c.exception.GetMessageText(), GString(c.text));
  }
  GFFontEngine::Terminate();
}

TEST(GFFontEngine, HasBaseEncodingsWhileItRuns) {
  GFFontEngine::Initialize();
  GFFontEngine::Initialize();
  // The engine was started twice, so this first Terminate must leave the encodings in place; after
  // the second, both getters give null.
  GFFontEngine::Terminate();
  EXPECT_TRUE(GFEncodingBaseSymbol::GetInstance() && GFGetMacRomanEncodingTT());
  GFFontEngine::Terminate();
  EXPECT_FALSE(GFEncodingBaseSymbol::GetInstance() || GFGetMacRomanEncodingTT());
}

struct Handler final : GFExceptionHandler {
  void HandleFontException(const GFException& exception) override { code = exception.GetCode(); }
  std::int32_t code = 0;
};

TEST(GFExceptionHandler, TakesFontExceptionsOnly) {
  Handler handler;
  try {
    throw GFException(700021);
  } catch (...) {
    // HandleCurrent works on the exception being handled, so the call has to stay inside the catch
    // block.
    handler.HandleCurrent();
  }
  EXPECT_EQ(handler.code, 700021);
  EXPECT_THROW(
      {
        try {
          throw GSimpleException(2452);
        } catch (...) {
          handler.HandleCurrent();
        }
      },
      GSimpleException);
}

}  // namespace
