#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"

// Compares a value of the document, such as its title, with a text that the user wrote. `matched`, where given, gets
// each wanted text that was found, as the user wrote it.
namespace GOVTextCompare {

enum Operation : std::int32_t { kEquals = 1, kDoesNotEqual, kIsEmpty, kContains, kDoesNotContain };

// False for an unknown operation. Only the first two know regular expressions.
bool CompareText(const GString& text, const GString& wanted, bool matchCase, Operation operation, bool useRegex,
                 GTable<GString>* matched = nullptr);
bool TextEquals(const GString& text, const GString& wanted, bool matchCase, bool useRegex,
                GTable<GString>* matched = nullptr);
// Any item of the list; an empty item stands for the empty text.
bool TextContains(const GString& text, const GString& list, bool matchCase, GTable<GString>* matched = nullptr);
// At commas outside double quotes; two quotes stand for one. There is always one item at least.
GTable<GString> SplitList(const GString& list);

}  // namespace GOVTextCompare
