/*
 * Opens fonts installed on the machine and makes altered ones for tests. An altered font starts
 * from an installed one: its bytes are read into a buffer, a table or the CFF program is changed,
 * and the result is written out and opened again from memory. The tables and the parsed program
 * refer to bytes held elsewhere, so the source buffers have to live until the writing is done.
 */
#pragma once

#include <array>
#include <cstdio>
#include <string>

#include "BasicFrameworkCoreLayer/streams/GFileStream.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "BasicFrameworkCoreLayer/streams/GStreamUtilities.h"
#include "FontLayer/files/GFParsedStreamManager.h"
#include "FontLayer/fonts/GFFont.h"
#include "FontLayer/fonts/GFSFNT.h"
#include "FontLayer/subsetting/GFCFFToCFF.h"

constexpr const char* kOpenTypeFonts = "/usr/share/fonts/opentype/urw-base35";
constexpr const char* kType1Fonts = "/usr/share/fonts/type1/urw-base35";
constexpr const char* kTrueTypeFonts = "/usr/share/fonts/truetype/liberation";

inline GFFont OpenFont(const std::string& path) {
  GFileInStream file{GPathName(path)};
  return GFFont(file);
}
inline GFFont OpenOpenTypeFont(const std::string& name = "NimbusSans-Regular") {
  return OpenFont(std::string(kOpenTypeFonts) + "/" + name + ".otf");
}
inline GFFont OpenType1Font(const std::string& name = "NimbusRoman-Regular") {
  return OpenFont(std::string(kType1Fonts) + "/" + name + ".t1");
}
inline GFFont OpenTrueTypeFont(const std::string& name = "LiberationSans-Regular") {
  return OpenFont(std::string(kTrueTypeFonts) + "/" + name + ".ttf");
}

// Liberation Sans with another table, and without the names of its glyphs if wanted.
inline GFFont OpenFontWithTable(const char (&tag)[5], const GBuffer& bytes, bool hasNames = true) {
  GBuffer data;
  GFileInStream file{GPathName(std::string(kTrueTypeFonts) + "/LiberationSans-Regular.ttf")};
  GInStreamReadAll(file, data);
  std::vector<GFSFNT::Table> tables = GFSFNT(data.View()).GetTables();
  // Only a table that the font already has is replaced; a tag it lacks changes nothing.
  for (GFSFNT::Table& table : tables) {
    if (table.tag == GFSFNT::Tag(tag)) table.bytes = bytes.View();
  }
  // In a TrueType font the glyph names are in the post table, so dropping it removes them.
  if (!hasNames) std::erase_if(tables, [](const GFSFNT::Table& table) { return table.tag == GFSFNT::Tag("post"); });
  GMemoryInStream stream(GFSFNT::Write(0x10000, std::move(tables)));
  return GFFont(stream);
}

// Nimbus Sans after `rename(GFCFF&)` has changed the names of its glyphs.
template <class Rename>
GFFont OpenFontWithOtherNames(Rename rename) {
  GBuffer data, written;
  GInternedName kind;
  GInStreamReadAll(*OpenOpenTypeFont().GetFontProgram(kind), data);
  const GFSFNT source(data.View());
  GFCFF program = GFCFF::Read(source.GetTable("CFF ").GetBytes());
  rename(program);
  GFReportException report;
  GFCFFToCFF(program).Write(written, report);
  // The other tables are taken over as they are, so the character map still leads to the same
  // glyph indices under their new names.
  std::vector<GFSFNT::Table> tables = source.GetTables();
  for (GFSFNT::Table& table : tables) {
    if (table.tag == GFSFNT::Tag("CFF ")) table.bytes = written.View();
  }
  GMemoryInStream stream(GFSFNT::Write(source.GetVersion(), std::move(tables)));
  return GFFont(stream);
}

// With glyphs named g1, g2 and so on: only the character map tells what they show.
inline GFFont OpenFontWithoutTellingNames() {
  return OpenFontWithOtherNames([](GFCFF& program) {
    // The index gives the number in the name: glyph 2 becomes g2.
    for (std::size_t i = 2; i < program.charset.size(); ++i) {  // behind the space
      program.charset[i] = program.AddString("g" + std::to_string(i));
    }
  });
}

// 20000 glyphs, each of which calls subroutines that call forty others, to that depth (at most 9).
inline GFFont OpenFontWithSlowGlyphs(int depth) {
  GBuffer data, written;
  GInStreamReadAll(*GFFontOTFCFF(OpenOpenTypeFont()).GetCFFStream(), data);
  GFCFF program = GFCFF::Read(data.View());
  // A Type 2 number from -107 to 107 is one byte, the value plus 139, and operator 29 calls a
  // global subroutine after adding a bias of 107. Subroutine 0 is thus byte 32, which means -107.
  const auto call = [](int subr) { return std::string{static_cast<char>(139 + subr - 107), 29}; };
  // Subroutine 0 only returns. Number i + 1 calls number i forty times, so the work grows by a
  // factor of forty with each level: depth 2 already makes 1600 calls of subroutine 0 per glyph.
  program.globalSubrs = {"\x0b"};
  for (int i = 0; i < 9; ++i) {
    std::string calls;
    for (int k = 0; k < 40; ++k) calls += call(i);
    program.globalSubrs.push_back(program.Keep(calls + '\x0b'));
  }
  program.charset.resize(20000);
  // The glyphs share one charstring: a move by 0 0, the call and endchar. Depth 9 nests ten calls,
  // the most that Type 2 charstrings allow.
  program.glyphs.assign(program.charset.size(), program.Keep("\x8b\x8b\x15" + call(depth) + '\x0e'));
  GFReportException report;
  GFCFFToCFF(program).Write(written, report);
  GMemoryInStream stream(std::move(written));
  return GFFont(stream);
}

// Finds what is installed on the machine.
inline GSharedObject<GFParsedStreamManager> MakeCMapManager() {
  auto files = std::make_unique<GFFileManager>();
  files->AddFolder(GPathName("/usr/share/poppler/cMap"));
  return GSharedObject<GFParsedStreamManager>(new GFParsedStreamManagerFiles(std::move(files)));
}

inline GSharedObject<const GEncoding> Shared(const GEncoding* encoding) {
  return GSharedObject<const GEncoding>(encoding);
}

// What a command writes to its standard output.
inline std::string RunCommand(const std::string& command) {
  // Comes back empty if the pipe can't be opened, which looks the same as a command that prints
  // nothing. The exit status is dropped, and standard error is not collected.
  std::string out;
  std::array<char, 4096> block;
  FILE* pipe = popen(command.c_str(), "r");
  if (!pipe) return out;
  while (const std::size_t read = fread(block.data(), 1, block.size(), pipe)) out.append(block.data(), read);
  pclose(pipe);
  return out;
}
