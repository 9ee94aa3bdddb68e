/*
 * Writes CMap files from short lists of sections and parses them from memory, and turns hex into
 * bytes and back.
 */
#pragma once

#include <initializer_list>
#include <string>
#include <string_view>

#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "FontLayer/cmaps/GFCMap.h"

// A CMap file with those sections: MakeCMapText({"cidrange <20> <7e> 1"}).
inline std::string MakeCMapText(std::initializer_list<std::string_view> sections, std::string_view header = "") {
  std::string text =
      "%!PS-Adobe-3.0 Resource-CMap\n/CIDInit /ProcSet findresource begin\n12 dict begin\nbegincmap\n/CMapName /Test "
      "def\n";
  text.append(header).append("\n");
  for (const std::string_view section : sections) {
    // The first word names the operators: "cidchar <20> 1" becomes "1 begincidchar <20> 1" and
    // "endcidchar". The count stays 1 however many entries follow.
    const std::string name(section.substr(0, section.find(' ')));
    text.append("1 begin").append(name).append(section.substr(name.size())).append("\nend").append(name).append("\n");
  }
  return text + "endcmap\nCMapName currentdict /CMap defineresource pop\nend\nend\n";
}

template <class CMap>
CMap ReadCMap(std::string text) {
  GMemoryInStream stream{GBuffer(std::string_view(text))};
  return CMap(stream);
}

template <class CMap>
CMap MakeCMap(std::initializer_list<std::string_view> sections, std::string_view header = "") {
  return ReadCMap<CMap>(MakeCMapText(sections, header));
}

// "8140" as the code 81 40.
inline GBuffer Bytes(std::string_view hex) {
  GBuffer bytes;
  // Takes two digits at a time and ignores a last odd one: "814" gives the byte 81. Text that
  // doesn't start with a hex digit makes std::stoi throw.
  for (std::size_t i = 0; i + 1 < hex.size(); i += 2) {
    bytes.AppendByte(static_cast<std::uint8_t>(std::stoi(std::string(hex.substr(i, 2)), nullptr, 16)));
  }
  return bytes;
}
inline GCharCode Code(std::string_view hex) { return GCharCode(Bytes(hex)); }
inline std::string ToHex(std::string_view bytes) {
  std::string hex;
  for (const char byte : bytes) {
    constexpr char kDigits[] = "0123456789ABCDEF";
    // char may be signed; without the cast, a byte from 80 upwards would give a negative index.
    hex += kDigits[static_cast<std::uint8_t>(byte) >> 4];
    hex += kDigits[byte & 15];
  }
  return hex;
}
