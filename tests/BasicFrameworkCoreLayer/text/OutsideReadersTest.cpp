// What others read in the texts that our encodings write, and the other way round.
#include <cstdio>
#include <algorithm>
#include <fstream>
#include <string>

#include <gtest/gtest.h>
#include <iconv.h>

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/text/GPlatformEncoding.h"
#include "BasicFrameworkCoreLayer/text/GSimpleEncoding.h"
#include "BasicFrameworkCoreLayer/text/GUTF8Encoding.h"
#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"

namespace {

std::string RunAndRead(const std::string& command) {
  std::string output;
  FILE* pipe = popen(command.c_str(), "r");
  char block[4096];
  while (const std::size_t count = std::fread(block, 1, sizeof block, pipe)) output.append(block, count);
  pclose(pipe);
  return output;
}

// Empty when iconv refuses the text.
std::string Convert(iconv_t converter, std::string text) {
  char out[16];
  char *from = text.data(), *to = out;
  std::size_t left = text.size(), room = sizeof out;
  iconv(converter, nullptr, nullptr, nullptr, nullptr);
  if (iconv(converter, &from, &left, &to, &room) == static_cast<std::size_t>(-1)) return {};
  return std::string(out, to);
}

std::string Bytes(char32_t character) {
  std::string units;
  const auto add = [&units](char32_t unit) { units += {static_cast<char>(unit), static_cast<char>(unit >> 8)}; };
  if (character > 0xFFFF) add(0xD7C0 + (character >> 10));
  add(character > 0xFFFF ? 0xDC00 | (character & 0x3FF) : character);
  return units;
}

TEST(OutsideReaders, IconvAgreesOnEveryCharacter) {
  // Surrogates are no characters, and private ones belong to nobody.
  const struct {
    const GEncoding* encoding;
    const char* name;
    std::u32string_view differences;  // written differently, each for a reason
  } cases[] = {
      // Control characters have no place in these sets, the unused codes show a bullet.
      {GWinAnsiEncoding::GetInstance(), "CP1252", U"\u007F\u0081\u008D\u008F\u0090\u009D"},
      // The characters that PDF leaves out of this set; the older set has the currency sign where iconv has the euro.
      {GMacRomanEncoding::GetInstance(), "MACINTOSH",
       U"\u0394\u2260\u221E\u2264\u2265\u2202\u2211\u220F\u03C0\u222B\u03A9\u2126\u221A\u2248\u2206\u25CA\uF8FF\u20AC"
       U"\u00A4"},
      {GPlatformEncoding::GetMacJapaneseEncoding(), "CP932", U""},
      {GUTF8Encoding::GetInstance(), "UTF-8", U""},
      {GPlatformEncoding::GetSystemEncoding(), "UTF-8", U""},
  };
  for (const auto& c : cases) {
    const iconv_t write = iconv_open(c.name, "UTF-16LE"), read = iconv_open("UTF-16LE", c.name);
    ASSERT_NE(write, reinterpret_cast<iconv_t>(-1)) << c.name;
    int differences = 0, compared = 0;
    for (char32_t character = 0x20; character < 0x11000; ++character) {
      if ((character >= 0xD800 && character < 0xF900) || c.differences.find(character) != c.differences.npos) continue;
      const GBuffer units(Bytes(character));
      GBuffer ours, back;
      const bool whole = c.encoding->ConvertFrom(units, *GUnicodeEncoding::GetInstance(), ours) == GEncoding::kComplete;
      const std::string theirs = Convert(write, Bytes(character));
      compared += whole;
      differences += whole ? ours != theirs : !theirs.empty();
      if (whole && character != 0xA0 && character != 0xAD) {  // these read as what fonts show: space and hyphen
        c.encoding->ToUnicode(ours, back);
        differences += back != Convert(read, theirs);
      }
      if (differences) {
        ADD_FAILURE() << c.name << " differs at U+" << std::hex << static_cast<unsigned>(character);
        break;
      }
    }
    EXPECT_GT(compared, 190) << c.name;
    iconv_close(write);
    iconv_close(read);
  }
}

// A document whose title is given as the bytes of a PDF string.
std::string TitleThatOthersRead(const std::string& bytes, const std::string& path) {
  std::string hex;
  for (const unsigned char byte : bytes) hex += {"0123456789abcdef"[byte >> 4], "0123456789abcdef"[byte & 15]};
  std::ofstream(path)
      << "%PDF-1.7\n1 0 obj<</Type/Catalog/Pages 2 0 R>>endobj 2 0 obj<</Type/Pages/Kids[4 0 R]/Count 1>>"
         "endobj 3 0 obj<</Title<"
      << hex
      << ">>>endobj 4 0 obj<</Type/Page/Parent 2 0 R/MediaBox[0 0 9 9]>>endobj\ntrailer<</Root 1 0 R/Info 3 0 R/Size "
         "5>>\n%%EOF\n";
  std::string info = RunAndRead("pdfinfo -enc UTF-8 " + path + " 2>/dev/null");
  info.erase(0, info.find("Title:"));
  return info.substr(std::min<std::size_t>(17, info.size()), info.find('\n') - 17);
}

TEST(OutsideReaders, ReadOurTitles) {
  const std::string path = ::testing::TempDir() + "outside-readers-" + std::to_string(getpid());
  const GString plain = GString::FromUTF8("6\u00F72 \u2212 10 % \u2044 \u20AC \u0142");
  GBuffer bytes;
  ASSERT_EQ(plain.ConvertTo(bytes, GPDFDocEncoding::GetInstance()), GEncoding::kComplete);
  EXPECT_EQ(TitleThatOthersRead(bytes.ToStdString(), path), plain.ToUTF8());

  const GString any = GString::FromUTF8("6\u00F72 \u2212 10\u00A0% \U0001F600");
  GBuffer units = any.ToUnicodeBuffer();
  EXPECT_EQ(TitleThatOthersRead("\xFF\xFE" + units.ToStdString(), path), any.ToUTF8());

  std::ofstream(path) << "<t>" << any.ToUTF8() << GString(GBuffer("\x3D\xD8"), GUnicodeEncoding::GetInstance()).ToUTF8()
                      << "</t>";
  EXPECT_EQ(RunAndRead("xmllint --xpath 'string(/t)' " + path + " 2>&1"), any.ToUTF8() + "@\n");
  std::remove(path.c_str());
}

}  // namespace
