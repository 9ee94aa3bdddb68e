/*
 * Compares a text with what the user wrote, as a whole, by a regular expression or by a list of
 * items to be found in it. CompareText turns the operation into a call of TextEquals or
 * TextContains and reverses the answer for the negative ones. Case is ignored by folding both
 * sides, or by a prefix to the pattern.
 */
#include "PDFObjectActions/support/GOVTextCompare.h"

#include <string>

#include "BasicFrameworkCoreLayer/text/GFoldCase.h"
#include "PDFObjectToolsLayer/content/GOTextMatch.h"

namespace GOVTextCompare {
namespace {

GString Fold(const GString& text, bool matchCase) { return matchCase ? text : GFoldCase(text); }

}  // namespace

bool CompareText(const GString& text, const GString& wanted, bool matchCase, Operation operation, bool useRegex,
                 GTable<GString>* matched) {
  switch (operation) {
    case kEquals:
    case kDoesNotEqual:
      // Comparing the two truth values reverses the answer for kDoesNotEqual. In that case
      // `matched` still gets the wanted text when the texts are equal, though the result is false.
      return TextEquals(text, wanted, matchCase, useRegex, matched) == (operation == kEquals);
    case kIsEmpty:
      return text.IsEmpty();
    case kContains:
    case kDoesNotContain:
      return TextContains(text, wanted, matchCase, matched) == (operation == kContains);
  }
  return false;
}

bool TextEquals(const GString& text, const GString& wanted, bool matchCase, bool useRegex, GTable<GString>* matched) {
  // A pattern is not folded: "\d" would become its opposite.
  const bool equal = useRegex ? GOTextMatch::TextMatches(matchCase ? wanted : GString("(?i)") + wanted, text, true)
                              : Fold(text, matchCase) == Fold(wanted, matchCase);
  if (equal && matched) matched->Append(wanted);
  return equal;
}

bool TextContains(const GString& text, const GString& list, bool matchCase, GTable<GString>* matched) {
  const GString folded = Fold(text, matchCase);
  // Inches and titles have quotes that enclose no item: 24" x 36" poster.
  if (list.Find(GString("\"")) >= 0 && folded.Find(Fold(list, matchCase)) >= 0) {
    if (matched) matched->Append(list);
    return true;
  }
  bool found = false;
  for (GString& item : SplitList(list)) {
    item.TrimLeft();
    item.TrimRight();
    if (item.IsEmpty()) {
      // An empty item fits only an empty text and is not added to `matched`. Without this case,
      // searching for it could succeed in every text.
      found = found || text.IsEmpty();
    } else if (!text.IsEmpty() && folded.Find(Fold(item, matchCase)) >= 0) {
      found = true;
      if (matched) matched->Append(item);
    }
  }
  return found;
}

GTable<GString> SplitList(const GString& list) {
  GTable<GString> items;
  std::string item;
  bool quoted = false, afterQuote = false;
  // Going by bytes is enough: in UTF-8, a comma or a quote is never part of a longer character.
  for (const char byte : list.ToUTF8()) {
    if (byte == '"') {
      // A quote directly after another stands for itself. Thus "a ""b""",c gives the items a "b"
      // and c: each inner pair leaves the quoted state and enters it again, adding one quote.
      if (afterQuote) item += byte;
      quoted = !quoted;
    } else if (byte == ',' && !quoted) {
      items.Append(GString::FromUTF8(std::exchange(item, {})));
    } else {
      item += byte;
    }
    afterQuote = byte == '"' && !afterQuote;
  }
  // The last item has no comma behind it. An empty list therefore gives one empty item, which
  // TextContains finds in an empty text.
  items.Append(GString::FromUTF8(item));
  return items;
}

}  // namespace GOVTextCompare
