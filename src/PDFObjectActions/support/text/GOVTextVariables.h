#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"
#include "BasicFrameworkCoreLayer/core/GDict.h"
#include "BasicFrameworkCoreLayer/core/GString.h"

class GODocument;
class GOPage;

// Variables in the texts that visitors write into documents: "%Date%", or with options "%Page Number;padding=4%". Names
// are known in any case, the keys of options only as they are. Stored settings have older forms: short codes such as
// "%#p", the names "%Padded Page Number%" and "%Padded Page Count%", and one offset for all page numbers.
namespace GOVTextVariables {

using Options = GDict<GBuffer, GString>;

// At or after `start`, or -1. `name` has its percent signs; `occurrence` gets the variable with its options.
std::int32_t FindVariable(const GString& text, const GString& name, std::int32_t start, GString& occurrence);
// False for what is no variable. A known name comes back in its proper case.
bool ParseVariable(const GString& occurrence, GBuffer& name, Options& options);
// What stands between the variables: the part of a text that is the same on every page.
GString RemoveVariables(const GString& text);
// With blanks for line breaks and tabs, which no font has. Titles of presentations and job tickets hold them.
GString OnOneLine(GString text);
// The GOVFacts that the values hang on.
std::uint32_t GetNeededFacts(const GString& text);

void ExpandShortCodes(GString& text);
// From the stored form.
void UpgradeVariables(GString& text, std::int32_t offset);
// To the stored form; the second also expands short codes. False, with the text as it was, when that form can't say it.
bool CollapseVariables(GString& text, std::int32_t& offset);
bool DowngradeVariables(GString& text, std::int32_t& offset);

}  // namespace GOVTextVariables

// Replaces the variables of a text by their values; what a value brings in is not looked at again. Without a page the
// page number is 1, and without a document the page count; other values that need them are empty.
class GOVVariableTranslator {
 public:
  static GString GetValue(GODocument* document, const GOPage* page, const GString& variable);

  static void TranslateForDocument(GODocument* document, GString& text);
  // `title`: that of the document, where it may have changed by now.
  static void TranslateForPage(const GOPage* page, GString& text, const GString* title = nullptr);
  static void TranslateForCurrentPage(GString& text);
};
