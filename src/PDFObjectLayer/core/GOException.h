#pragma once

#include <functional>
#include <memory>

#include "pdf-core/objects/GAExceptions.h"

// Failures of the object model.
class GOException : public GAException {
 public:
  using GAException::GAException;
};

// A failure that one numbered message describes.
class GOSimpleException : public GOException {
 public:
  using GOException::GOException;
};

namespace GOCode {
constexpr std::int32_t kWrongOperandCount = 1110000;
constexpr std::int32_t kBadInlineArray = 1110001;
constexpr std::int32_t kBadInlineDictionary = 1110002;
constexpr std::int32_t kBadInlineImage = 1110003;
constexpr std::int32_t kUnterminatedArray = 1110004;
constexpr std::int32_t kUnknownOperator = 1110005;
constexpr std::int32_t kUnexpectedToken = 1110006;
constexpr std::int32_t kNoFontSet = 1110007;
constexpr std::int32_t kExtGStateMissing = 1111000;
constexpr std::int32_t kColorSpaceMissing = 1111001;
constexpr std::int32_t kXObjectMissing = 1111002;
constexpr std::int32_t kFontMissing = 1111003;
constexpr std::int32_t kPropertiesMissing = 1111004;
constexpr std::int32_t kShadingMissing = 1111005;
constexpr std::int32_t kPatternMissing = 1111006;
constexpr std::int32_t kExtGStateNotMade = 1111007;
constexpr std::int32_t kUnknownResourceType = 1111008;
constexpr std::int32_t kFontHasNoName = 1114000;
constexpr std::int32_t kFontMetricsMissing = 1114001;
constexpr std::int32_t kFontEncodingMissing = 1114002;
constexpr std::int32_t kFontEmbedStatus = 1114003;
constexpr std::int32_t kFontSubsetStatus = 1114004;
constexpr std::int32_t kFontUnembed = 1114005;
constexpr std::int32_t kFontDescriptorInvalid = 1114006;
constexpr std::int32_t kFontConversion = 1114007;  // of one of the next four to another
constexpr std::int32_t kFontCharCodes = 1114008;
constexpr std::int32_t kFontUnicode = 1114009;
constexpr std::int32_t kFontCIDs = 1114010;
constexpr std::int32_t kFontGlyphNames = 1114011;
constexpr std::int32_t kFontCIDsMeaningless = 1114012;
constexpr std::int32_t kFontReencode = 1114013;
constexpr std::int32_t kFontDoesNotExist = 1114014;
constexpr std::int32_t kFontCIDToGIDMap = 1114015;
constexpr std::int32_t kFontWidths = 1114016;
constexpr std::int32_t kWritingModeUnknown = 1114017;
constexpr std::int32_t kWritingModeUnchanged = 1114018;
constexpr std::int32_t kTextWidthChanged = 1114019;
constexpr std::int32_t kNoFontName = 1114020;
constexpr std::int32_t kPageNotFound = 1119000;
constexpr std::int32_t kPageInsertion = 1119001;
constexpr std::int32_t kPageCount = 1119002;
constexpr std::int32_t kPageRemoval = 1119003;
constexpr std::int32_t kBadInfoText = 1119004;
constexpr std::int32_t kXMPFailure = 1119500;
constexpr std::int32_t kXMPStart = 1119501;
constexpr std::int32_t kXMPUnknownSchema = 1119503;
constexpr std::int32_t kXMPBadValue = 1119504;
constexpr std::int32_t kXMPSerialize = 1119505;
constexpr std::int32_t kGroupColorSpace = 1121000;
constexpr std::int32_t kMayNotModify = 1122100;
constexpr std::int32_t kMayNotAnnotate = 1122101;
constexpr std::int32_t kInvalidExtGState = 1113000;
constexpr std::int32_t kContentNotGenerated = 1121015;
constexpr std::int32_t kNoContextForObject = 1122500;
constexpr std::int32_t kCorruptPageSignature = 1122200;
constexpr std::int32_t kDefaultConfigMissing = 1122300;
constexpr std::int32_t kSignatureFieldMissing = 1130600;
}  // namespace GOCode

// Part of exception handlers: gets the object model's failures.
class GOExceptionHandler {
 public:
  virtual ~GOExceptionHandler();
  // Only inside a catch block; others pass on.
  virtual void HandleCurrentException();
  virtual void HandleGOException(const GOException& exception) = 0;
  virtual void HandleGOSimpleException(const GOSimpleException& exception) = 0;
};

// While it lives, failures name the font being worked on. Where looking the name up fails itself, that failure carries
// a fixed text instead.
class GOExceptionContextGOFontResource final : public GExceptionContext {
 public:
  explicit GOExceptionContextGOFontResource(std::function<GString()> getFontName)
      : getFontName_(std::move(getFontName)) {}
  GLngMessage GetMessage() const override;

 private:
  std::function<GString()> getFontName_;
  mutable bool asking_ = false;
};

// Takes the texts of failures that no report takes.
class GOErrorReporter {
 public:
  virtual ~GOErrorReporter();
  virtual void Report(const GString& text) = 0;

  // Null while the object model is not started.
  static GOErrorReporter* Get();
  static void Set(std::unique_ptr<GOErrorReporter> reporter);
};

// Drops them.
class GOErrorReporterDebugLog final : public GOErrorReporter {
 public:
  void Report(const GString&) override {}
};
