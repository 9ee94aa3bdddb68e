#pragma once

#include <cstddef>
#include <string>
#include <string_view>

constexpr std::size_t kBase64MailLine = 76;
// In lines of that many characters, a multiple of 4, or in one.
std::string GEncodeBase64(std::string_view bytes, std::size_t lineLength = 0);
// White space does not count. False, and nothing, for what is no Base64.
bool GDecodeBase64(std::string_view text, std::string& bytes);
