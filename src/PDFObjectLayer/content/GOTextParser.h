#pragma once

#include <memory>
#include <string_view>

#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "PDFObjectLayer/content/GOContentLexer.h"
#include "PDFObjectLayer/elements/GOTextImp.h"

class GOContentParser;
class GOTextBase;
class GOTextClippingGroup;

// The part of the content parser that follows the text matrices between BT and ET, and makes texts and text clips of
// what is shown. Strings that Tj shows one after the other become one GOText; an array and every other operator end it.
class GOTextParser final : GNonCopyable {
 public:
  explicit GOTextParser(GOContentParser& parser);
  ~GOTextParser();

  // For BT, and all tokens up to ET but strings, numbers and arrays, which lie on the parser's stack. False when the
  // token is the parser's business. Throws 1110000 for too few operands, 1110007 for text without a font.
  bool HandleToken(GOContentTokenKind token);

 private:
  void SetLineMatrix(const GMatrix& matrix);
  void MoveLine(double x, double y);
  void NextLine();
  void ShowSpacedString();
  void ShowArray();
  void ShowString(std::string_view codes);
  void BeginShowing();
  void FinishText();
  void FinishClip();
  void FindTextMatrix();

  GOContentParser& parser_;
  GMatrix lineMatrix_;
  GMatrix textMatrix_;
  // The text at whose end the text matrix stands. Most are followed by a move, so few need measuring.
  const GOTextBase* lastText_ = nullptr;

  GOTextImp strings_;  // shown since the last break
  // Numbers of TJ that wait for a string, and the font size and scaling that they were given under.
  double adjustment_ = 0;
  GPoint adjustmentUnit_;
  GSharedObject<GOTextClippingGroup> clips_;
};
