#include "BasicFrameworkCoreLayer/text/GFoldCase.h"

#include <unicode/unistr.h>

GString GFoldCase(const GString& text) {
  std::string folded;
  const GString result = GString::FromUTF8(icu::UnicodeString::fromUTF8(text.ToUTF8()).foldCase().toUTF8String(folded));
  return result.MakeUnicode();  // composed: texts in UTF-8 compare by their bytes
}
