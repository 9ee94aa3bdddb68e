#pragma once

#include "BasicFrameworkCoreLayer/text/GSimpleEncoding.h"

// The built-in encodings of the two standard fonts that show no letters. Between start and stop of the font engine
// there is an instance of each.
class GFEncodingBaseSymbol final : public GSimpleEncoding {
 public:
  GFEncodingBaseSymbol();  // "SymbolEncoding"
  static const GFEncodingBaseSymbol* GetInstance();
  static void SetInstance(const GFEncodingBaseSymbol* encoding);
};

class GFEncodingBaseZapfDingbats final : public GSimpleEncoding {
 public:
  GFEncodingBaseZapfDingbats();  // "ZapfDingbatsEncoding"
  static const GFEncodingBaseZapfDingbats* GetInstance();
  static void SetInstance(const GFEncodingBaseZapfDingbats* encoding);
};

// "MacRomanEncodingTT", the Mac Roman character map of TrueType fonts: MacRomanEncoding with the Euro sign at 219.
void GFCreateMacRomanEncodingTT();
const GSimpleEncoding* GFGetMacRomanEncodingTT();
void GFReleaseMacRomanEncodingTT();
