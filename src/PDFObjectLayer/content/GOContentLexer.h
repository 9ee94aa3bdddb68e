#pragma once

#include <cstdint>
#include <memory>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "PDFObjectLayer/content/GOContentSyntaxIssue.h"
#include "pdf-core/objects/GAStream.h"

// Operands, and one kind for each operator of content streams (ISO 32000-1, annex A).
enum class GOContentTokenKind : std::uint8_t {
  kName,
  kString,
  kBeginArray,
  kEndArray,
  kBeginDictionary,
  kEndDictionary,
  kReal,
  kInteger,
  kRestore,                 // Q
  kSave,                    // q
  kConcat,                  // cm
  kExtGState,               // gs
  kFlatness,                // i
  kLineCap,                 // J
  kDash,                    // d
  kLineJoin,                // j
  kLineWidth,               // w
  kMiterLimit,              // M
  kFillCMYK,                // k
  kStrokeCMYK,              // K
  kFillColor,               // sc
  kStrokeColor,             // SC
  kFillSpace,               // cs
  kStrokeSpace,             // CS
  kFillGray,                // g
  kStrokeGray,              // G
  kFillRGB,                 // rg
  kStrokeRGB,               // RG
  kRenderingIntent,         // ri
  kFillColorN,              // scn
  kStrokeColorN,            // SCN
  kCurveTo,                 // c
  kCurveToV,                // v
  kCurveToY,                // y
  kClosePath,               // h
  kLineTo,                  // l
  kMoveTo,                  // m
  kRectangle,               // re
  kCloseStroke,             // s
  kCloseEvenOddFillStroke,  // b*
  kCloseFillStroke,         // b
  kEndPath,                 // n
  kEvenOddFill,             // f*
  kFill,                    // f, F
  kStroke,                  // S
  kEvenOddFillStroke,       // B*
  kFillStroke,              // B
  kEvenOddClip,             // W*
  kClip,                    // W
  kBeginText,               // BT
  kEndText,                 // ET
  kNextLine,                // T*
  kCharSpacing,             // Tc
  kMoveText,                // Td
  kMoveTextSetLeading,      // TD
  kFont,                    // Tf
  kShowText,                // Tj
  kShowTextArray,           // TJ
  kLeading,                 // TL
  kTextMatrix,              // Tm
  kTextRenderMode,          // Tr
  kTextRise,                // Ts
  kWordSpacing,             // Tw
  kHorizontalScaling,       // Tz
  kNextLineShowText,        // '
  kNextLineShowSpacedText,  // "
  kXObject,                 // Do
  kBeginImage,              // BI
  kImageData,               // ID
  kEndImage,                // EI
  kPostScript,              // PS
  kTrue,
  kFalse,
  kNull,
  kMarkPoint,                // MP
  kMarkPointWithProperties,  // DP
  kBeginMark,                // BMC
  kBeginMarkWithProperties,  // BDC
  kEndMark,                  // EMC
  kBeginCompatibility,       // BX
  kEndCompatibility,         // EX
  kShading,                  // sh
  kGlyphWidth,               // d0
  kGlyphWidthAndBox,         // d1
  kUnknown,
  kEnd = 86,
};

// Its receivers get a GString for what a lexer has mended.
constexpr std::intptr_t kContentWarningSignal = 300;

// Cuts the streams of one content into tokens; they are read as one, with a space between them. Malformed input always
// ends in a token: only the filters of the streams throw. The table of streams is the caller's.
class GOContentLexer final {
 public:
  static constexpr int kNoByte = -1;

  explicit GOContentLexer(const GTable<GAStream>& streams);
  GOContentLexer(const GOContentLexer&) = delete;
  GOContentLexer& operator=(const GOContentLexer&) = delete;
  ~GOContentLexer();

  GOContentTokenKind NextToken();
  // The values of the last token of that kind. GetReal serves integers too.
  std::int32_t GetInteger() const { return static_cast<std::int32_t>(number_); }
  double GetReal() const { return number_; }
  const GBuffer& GetTokenText() const { return name_; }  // of a name: without the solidus, escapes decoded
  const GBuffer& GetStringBytes() const { return string_; }
  bool IsHexString() const { return hexString_; }
  // Those met so far, each once.
  const GTable<GOContentSyntaxIssue>& GetSyntaxIssues() const { return issues_; }

  // At the end: whether some content is missing, because compressed data or a string broke off.
  bool HasBrokenOff() const { return brokenOff_; }
  std::int64_t GetReadBytes() const { return readBytes_; }

  // The bytes behind the last token, for the data of inline images; kNoByte at the end.
  int PeekByte() { return at_ != end_ || NextBuffer(at_) ? *at_ : kNoByte; }
  int ReadByte() { return at_ != end_ || NextBuffer(at_) ? *at_++ : kNoByte; }
  bool AtEnd() { return PeekByte() == kNoByte; }

 private:
  // Reads on. The bytes from `keep` to the end of the block stay, and reading goes on at the first of them.
  bool NextBuffer(const std::uint8_t* keep);
  std::int32_t ReadIntoBuffer(std::uint8_t* out, std::int32_t count);
  // The bytes up to the next delimiter, in one piece and valid until the next read.
  std::string_view ReadWord();
  GOContentTokenKind ReadNumber(std::string_view word);
  void ReadName();
  void ReadLiteralString();
  void ReadEscape();
  void ReadHexString();
  void NoteUnterminatedString();
  void SkipComment();

  const GTable<GAStream>& streams_;
  std::int32_t streamIndex_ = 0;
  std::unique_ptr<GInStream> input_;
  GBuffer block_;  // the zero behind it ends every scan, so that loops need no other test
  std::int32_t blockSize_;
  const std::uint8_t* at_ = nullptr;
  const std::uint8_t* end_ = nullptr;

  double number_ = 0;
  GBuffer name_;
  GBuffer string_;
  bool hexString_ = false;
  bool brokenOff_ = false;
  std::int64_t readBytes_ = 0, mostBytes_ = 0;
  GTable<GOContentSyntaxIssue> issues_;
};
