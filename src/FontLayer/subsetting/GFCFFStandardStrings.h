#pragma once

#include <cstddef>
#include <cstdint>
#include <string_view>
#include <vector>

// The texts and charsets that every reader of CFF knows, so that fonts refer to them by number.
constexpr int kCFFStandardStringCount = 391;
std::string_view GFGetCFFStandardString(std::size_t number);
// -1 when the text is none of them.
int GFFindCFFStandardString(std::string_view text);
// Numbers of glyph names in glyph order: 0 ISOAdobe, 1 Expert, 2 ExpertSubset.
std::vector<std::uint16_t> GFGetCFFPredefinedCharset(int number);
