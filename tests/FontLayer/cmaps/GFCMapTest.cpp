/*
 * Tests CMaps by parsing small texts and asking for codes, CIDs and Unicode text in both
 * directions. The helpers at the top turn results into hex strings and failures into -1 or "none",
 * so that a failed expectation can be read directly. Later tests link CMaps with SetUseCMap, where
 * a child answers first and its parents fill the gaps, and feed in false ranges and cut-off files
 * to check that the work stays bounded.
 */
#include <gtest/gtest.h>

#include "FontLayer/cmaps/GFCMapCIDIterator.h"
#include "tests/FontLayer/cmaps/CMapText.h"
#include "tests/TestFolder.h"

namespace {

std::int32_t GetCID(const GFCMapCID& cmap, std::string_view code) {
  std::int32_t cid = -1;
  return cmap.GetCIDForCode(Code(code), cid) ? cid : -1;
}

std::string GetCodes(const GFCMapCID& cmap, std::int32_t cid) {
  GTable<GCharCode> codes;
  cmap.GetCodesForCID(cid, codes);
  std::string text;
  for (const GCharCode& code : codes) text += (text.empty() ? "" : " ") + ToHex(code.View());
  return text;
}

std::string GetCode(const GFCMapCID& cmap, std::int32_t cid) {
  GCharCode code;
  return cmap.GetCodeForCID(cid, code) ? ToHex(code.View()) : "none";
}

// Lists each mapping as code:CID. With `notdef` the walk gives the notdef mappings instead of the
// others, not in addition to them.
std::string Walk(const GFCMapCID& cmap, bool notdef = false) {
  std::string text;
  for (GFCMapCIDIterator i(cmap, notdef); i.Next();)
    text += ToHex(i.GetCode().View()) + ':' + std::to_string(i.GetCID()) + ' ';
  return text;
}

std::string GetText(const GFCMapUnicode& cmap, std::string_view code) {
  GBuffer units;
  if (!cmap.GetUnicodeForCode(Code(code), units)) return "none";
  GCharCode text;
  text.AssignUTF16Buffer(units);
  return ToHex(text.View());
}

std::string GetCodeOf(const GFCMapUnicode& cmap, std::uint16_t unit) {
  GBuffer bytes;
  return cmap.GetCodeForUnicode(unit, bytes) ? ToHex(bytes.View()) : "none";
}

TEST(GFCMap, MapsCodesToCIDs) {
  // A cidrange counts up from its first CID: 41 is 33 past 20, so it gives 133, and 8145 gives 633
  // + 5 = 638. A notdefrange gives the same CID, here 7, to all its codes.
  const GFCMapCID cmap = MakeCMap<GFCMapCID>({"notdefrange <00> <1f> 7", "cidrange <20> <7e> 100 <8140> <817e> 633",
                                              "cidchar <20> 2 <20> 1 <ffff> 65535", "notdefchar <05> 9 <41> 9"});
  // The length belongs to the code, so 0021 is not 21. A notdef mapping counts only where no other
  // exists: 41 stays 133 despite its notdefchar.
  const std::pair<const char*, int> kCIDs[] = {{"20", 1},   {"21", 101},   {"41", 133},     {"7e", 194},
                                               {"7f", -1},  {"8145", 638}, {"817e", 695},   {"817f", -1},
                                               {"21", 101}, {"0021", -1},  {"ffff", 65535}, {"00", 7},
                                               {"1f", 7},   {"05", 9},     {"", -1},        {"0000000020", -1}};
  for (const auto& [code, cid] : kCIDs) EXPECT_EQ(GetCID(cmap, code), cid) << code;
  EXPECT_EQ(cmap.GetMinCID(), 1);
  EXPECT_EQ(cmap.GetMaxCID(), 65535);
}

TEST(GFCMap, LaterMappingsReplaceEarlierOnesButForTexts) {
  // Single characters win over ranges even if the range comes later: 0050 stays 7 inside <0040>
  // <0300>. Among ranges the last one wins, so 0180 is 2000 + 0x140 = 2320, and among characters
  // too, so 0051 is 10.
  const GFCMapCID cmap =
      MakeCMap<GFCMapCID>({"cidrange <0000> <00ff> 1 <0080> <01ff> 500", "cidchar <0050> 7 <0051> 8",
                           "cidrange <0040> <0300> 2000", "cidrange <0000> <0000> 9", "cidchar <0051> 10"});
  const std::pair<const char*, int> kCIDs[] = {{"0000", 9},    {"0001", 2},  {"003f", 64},   {"0040", 2000},
                                               {"0050", 7},    {"0051", 10}, {"0052", 2018}, {"0180", 2320},
                                               {"0300", 2704}, {"0301", -1}};
  for (const auto& [code, cid] : kCIDs) EXPECT_EQ(GetCID(cmap, code), cid) << code;
  // For texts the first range wins where two overlap: 0f is 0041 + 0f = 0050. Code 10 lies only in
  // the second, where it is 8 past the start: 0061 + 8 = 0069.
  const GFCMapUnicode texts = MakeCMap<GFCMapUnicode>({"bfrange <00> <0f> <0041> <08> <1f> <0061>"});
  EXPECT_EQ(GetText(texts, "0f"), "0050");
  EXPECT_EQ(GetText(texts, "10"), "0069");
}

TEST(GFCMap, CutsStringsIntoCodes) {
  const GFCMapCID cmap =
      MakeCMap<GFCMapCID>({"codespacerange <00> <80> <8140> <84be> <8200> <9ffc>", "cidrange <00> <41> 1"});
  // A false result still comes with the whole string cut up. A lone 81 at the end stays a short
  // code, A0 starts no range and is taken as one byte, and 9FFD stays together because 9F starts a
  // two-byte code, though FD is too high.
  const std::tuple<const char*, bool, const char*> kStrings[] = {{"41814042", true, "41 8140 42 "},
                                                                 {"4181", false, "41 81 "},
                                                                 {"a04140", false, "A0 41 40 "},
                                                                 {"", true, ""},
                                                                 {"9ffd41", false, "9FFD 41 "}};
  for (const auto& [string, whole, expected] : kStrings) {
    // The table starts with a code in it to show that SplitCodes replaces the contents, even for
    // an empty string.
    GTable<GCharCode> codes{Code("99")};
    EXPECT_EQ(cmap.SplitCodes(Bytes(string), codes), whole) << string;
    std::string text;
    for (const GCharCode& code : codes) text += ToHex(code.View()) + ' ';
    EXPECT_EQ(text, expected);
  }
  GTable<GCharCodeRange> ranges;
  cmap.GetCodeSpaceRanges(ranges);
  // The two overlapping two-byte ranges come back as one, and the third number is the length of
  // the codes in bytes.
  EXPECT_EQ(ranges, (GTable<GCharCodeRange>{{0x00, 0x80, 1}, {0x8140, 0x9FFC, 2}}));

  GTable<std::int32_t> cids;
  EXPECT_TRUE(cmap.GetCIDsForString(Bytes("2041"), cids));
  // Code 70 can be cut but has no CID, so the call fails. The table then holds just the CIDs of 20
  // and 41, with no entry for 70.
  EXPECT_FALSE(cmap.GetCIDsForString(Bytes("207041"), cids));
  EXPECT_EQ(cids, (GTable<std::int32_t>{33, 66}));
}

TEST(GFCMap, TellsLongCodesFromShortOnesByEachByte) {
  const GFCMapCID cmap = MakeCMap<GFCMapCID>(
      {"codespacerange <00> <7f> <8140> <fefe> <81308130> <fe39fe39>", "cidrange <82308130> <82308139> 1"});
  // Byte 82 can start codes of two or four bytes, and the second byte decides: 30 fits only the
  // long range, 40 only the short one.
  const std::tuple<const char*, bool, const char*> kStrings[] = {{"41823081398240", true, "41 82308139 8240 "},
                                                                 {"ff41", false, "FF 41 "}};
  for (const auto& [string, whole, expected] : kStrings) {
    GTable<GCharCode> codes;
    EXPECT_EQ(cmap.SplitCodes(Bytes(string), codes), whole) << string;
    std::string text;
    for (const GCharCode& code : codes) text += ToHex(code.View()) + ' ';
    EXPECT_EQ(text, expected);
  }
}

TEST(GFCMap, FindsTheCodesOfACID) {
  const GFCMapCID cmap =
      MakeCMap<GFCMapCID>({"notdefrange <00> <02> 11", "cidrange <8140> <8142> 10", "cidchar <20> 11 <21> 5"});
  // The notdef codes come last, although their section is first in the file. GetCodeForCID gives
  // the first of this list.
  EXPECT_EQ(GetCodes(cmap, 11), "20 8141 00 01 02");
  EXPECT_EQ(GetCode(cmap, 11), "20");
  EXPECT_EQ(GetCodes(cmap, 13), "");
  EXPECT_EQ(GetCode(cmap, -1), "none");

  GFCMapCID parent = MakeCMap<GFCMapCID>({"cidchar <8141> 11 <8142> 12 <01> 5"});
  parent.SetUseCMap(MakeCMap<GFCMapCID>({"cidchar <02> 5"}));
  // The child maps 8141 and 01 to other CIDs, so the parent's entries for these codes no longer
  // count: 11 has no code left, while 12 is still reached through 8142.
  GFCMapCID child = MakeCMap<GFCMapCID>({"cidchar <8141> 99 <01> 98"});
  child.SetUseCMap(parent);
  EXPECT_EQ(GetCodes(child, 11), "");
  EXPECT_EQ(GetCode(child, 11), "none");
  EXPECT_EQ(GetCode(child, 12), "8142");
  EXPECT_EQ(GetCodes(child, 5), "");  // the next one has it, but not for this CMap
  // GetCodeForCID goes on up the chain past the hidden code 01 and finds 02 in the parent's
  // parent, where GetCodesForCID gave nothing.
  EXPECT_EQ(GetCode(child, 5), "02");
}

TEST(GFCMap, WalksMappingsInTheOrderOfTheirCodes) {
  // Shorter codes come first and numeric order applies within a length, so FF precedes 0000.
  EXPECT_EQ(
      Walk(MakeCMap<GFCMapCID>({"cidchar <05> 50 <0000> 3 <ff> 2", "cidrange <01> <03> 10", "notdefchar <06> 1"})),
      "01:10 02:11 03:12 05:50 FF:2 0000:3 ");
  // A code that is in both a character entry and a range is listed once, with the CID a lookup
  // gives.
  EXPECT_EQ(Walk(MakeCMap<GFCMapCID>({"cidchar <20> 1", "cidrange <20> <21> 100"})), "20:1 21:101 ");
  GFCMapCID child = MakeCMap<GFCMapCID>({"cidchar <02> 99", "notdefchar <03> 1"});
  child.SetUseCMap(MakeCMap<GFCMapCID>({"cidrange <01> <02> 10", "notdefrange <03> <05> 7"}));
  // The walk merges the chain: 02 has the child's CID, not the 11 of the parent's range.
  EXPECT_EQ(Walk(child), "01:10 02:99 ");
  EXPECT_EQ(Walk(child, true), "03:1 04:7 05:7 ");
  EXPECT_EQ(Walk(MakeCMap<GFCMapCID>({})), "");
}

TEST(GFCMap, MapsCodesToText) {
  // Counting up carries into the high byte, from 00FF to 0100, and in longer texts changes the
  // end: 00660066 becomes 00660067. The list in brackets reaches past its range, and its third
  // text still goes to code 32.
  const GFCMapUnicode cmap = MakeCMap<GFCMapUnicode>(
      {"bfrange <0020> <007e> <0020> <01> <03> <00ff> <10> <12> <00660066> <20> <22> <006600660069>",
       "bfrange <30> <31> [<0061> <0062> <0063>] <40> <41> <d835dc00>", "bfchar <41> <0041> <61> <0041> <41> <42>",
       "bfchar <50> <> <51> <7a>"});
  // For 41 the first bfchar entry beats both the range and the later <42>. Code 50 has an empty
  // text, which is not the same as having none, and the single byte 7a is read as 007A.
  const std::pair<const char*, const char*> kTexts[] = {
      {"0041", "0041"}, {"02", "0100"},     {"03", "0101"}, {"11", "00660067"}, {"21", "00660066006A"}, {"32", "0063"},
      {"41", "0041"},   {"40", "D835DC00"}, {"50", ""},     {"51", "007A"},     {"52", "none"}};
  for (const auto& [code, text] : kTexts) EXPECT_EQ(GetText(cmap, code), text) << code;
  // A is shown by 0041, 41 and 61, and the answer is 41. For B it is 0042, because the second
  // entry for 41 was ignored.
  EXPECT_EQ(GetCodeOf(cmap, 'A'), "41");
  EXPECT_EQ(GetCodeOf(cmap, 'B'), "0042");
  EXPECT_EQ(GetCodeOf(cmap, 0xA0), "0020");  // shown as a space
  EXPECT_EQ(GetCodeOf(cmap, 0xE9), "none");

  GFCMapUnicode child = MakeCMap<GFCMapUnicode>({"bfchar <41> <0042>"});
  child.SetUseCMap(MakeCMap<GFCMapUnicode>({"bfchar <41> <0041> <43> <0041>"}));
  EXPECT_EQ(GetText(child, "41"), "0042");
  // The parent's 41 also shows A, but the child has made it B, so only 43 is a correct answer.
  EXPECT_EQ(GetCodeOf(child, 'A'), "43");
  EXPECT_EQ(GetCodeOf(child, 'B'), "41");
}

TEST(GFCMap, TellsItsHeader) {
  // Octal 157 is the letter o and the hex string 4a31 spells J1. The name in the comment line must
  // not replace Test.
  constexpr std::string_view kHeader =
      "/CIDSystemInfo 3 dict dup begin /Registry (Ad\\157be\\(\\)) def /Ordering <4a31> def /Supplement 6 def end def\n"
      "% /CMapName /Comment def\n/Other-H usecmap /CMapVersion 3 def /CMapType 1 def /WMode 1 def /XUID [1 10] def";
  const GFCMapCID cmap = MakeCMap<GFCMapCID>({"cidchar <20> 1"}, kHeader);
  std::string text;
  cmap.GetCMapName(text);
  EXPECT_EQ(text, "Test");
  cmap.GetRegistry(text);
  EXPECT_EQ(text, "Adobe()");
  cmap.GetOrdering(text);
  EXPECT_EQ(text, "J1");
  EXPECT_TRUE(cmap.GetUseCMapName(text));
  EXPECT_EQ(text, "Other-H");
  EXPECT_EQ(cmap.GetSupplement(), 6);
  EXPECT_EQ(cmap.GetWMode(), 1);

  const GFCMapCID other = MakeCMap<GFCMapCID>({"cidchar <20> 1"});
  EXPECT_FALSE(other.GetUseCMapName(text));
  // A failed query leaves the caller's string as it was.
  EXPECT_EQ(text, "Other-H");
  EXPECT_EQ(other.GetWMode(), 0);
  // Both have the same single mapping, so it is the header that makes them differ; a different
  // /CMapVersion alone, as in the next check, does not.
  EXPECT_FALSE(cmap == other);
  EXPECT_TRUE(other == MakeCMap<GFCMapCID>({"cidchar <20> 1"}, "/CMapVersion 2 def"));
  EXPECT_FALSE(other == MakeCMap<GFCMapCID>({"cidchar <20> 2"}));

  // Each stream has its own position: the second still starts at the beginning after the first has
  // been read to its end.
  const auto first = cmap.GetStream(), second = cmap.GetStream();
  GBuffer bytes;
  ReadFully(*first, bytes, 1 << 18);
  EXPECT_EQ(bytes, MakeCMapText({"cidchar <20> 1"}, kHeader));
  EXPECT_EQ(ReadFully(*second, bytes, 4), 4);
}

TEST(GFCMap, CanBeANameOnly) {
  for (const auto& [name, mode, unicode] :
       {std::tuple("90ms-RKSJ-V", 1, false), {"UniJIS-UCS2-H", 0, true}, {"Identity-H", 0, false}}) {
    const GFCMapCID cmap = GFCMapCID::GFCMapCIDFromName(name);
    EXPECT_EQ(cmap.GetWMode(), mode);
    EXPECT_EQ(cmap.IsUnicodeBased(), unicode);
    // A minimum above the maximum means that there are no CIDs.
    EXPECT_EQ(cmap.GetMinCID(), 0x7FFFFFFF);
    EXPECT_EQ(cmap.GetMaxCID(), -1);
    EXPECT_EQ(GetThrownCode([&] { cmap.GetStream(); }), 700040);
  }
}

TEST(GFCMap, HandlesTakeTheirKindOnly) {
  GFCMapCID cids = MakeCMap<GFCMapCID>({"cidchar <20> 1", "bfchar <20> <0041>"});
  const GFCMapUnicode texts = MakeCMap<GFCMapUnicode>({"bfchar <20> <0041>", "cidchar <20> 1"});
  EXPECT_EQ(GetThrownCode([&] { cids.AssignFrom(texts); }), 700043);
  // The refused assignment has left the old CMap in place.
  EXPECT_EQ(GetCID(cids, "20"), 1);
  EXPECT_EQ(GetThrownCode([&] { GFCMapUnicode{cids}; }), 700042);
  EXPECT_EQ(GetThrownCode([&] { ReadCMap<GFCMap>("BT (no CMap) Tj ET"); }), 700041);
  EXPECT_EQ(GetThrownCode([&] { GFCMapCID().GetWMode(); }), 700010);
  EXPECT_EQ(GetThrownCode([&] { GFCMapCIDIterator{GFCMapCID()}; }), 700010);
  EXPECT_EQ(GetThrownCode([&] { cids.SetUseCMap(texts); }), 700044);
}

TEST(GFCMap, BuildsNoRings) {
  GFCMapCID a = MakeCMap<GFCMapCID>({"cidchar <20> 1"}), b = MakeCMap<GFCMapCID>({"cidchar <21> 2"}),
            c = MakeCMap<GFCMapCID>({"cidchar <22> 3"});
  EXPECT_EQ(GetThrownCode([&] { a.SetUseCMap(a); }), 700044);
  a.SetUseCMap(b);
  b.SetUseCMap(c);
  EXPECT_EQ(GetThrownCode([&] { c.SetUseCMap(a); }), 700044);
  GFCMap parent;
  // The refused call has not given c a parent.
  EXPECT_FALSE(c.GetUseCMap(parent));
  EXPECT_TRUE(a.GetUseCMap(parent));
  EXPECT_TRUE(parent.IsSame(b));
  // Found two steps up, in c by way of b.
  EXPECT_EQ(GetCID(a, "22"), 3);
  EXPECT_EQ(GetCID(a, "23"), -1);
}

TEST(GFCMap, LongChainsEnd) {
  const GFCMapCID top = GFCMapCID::GFCMapCIDFromName("Top");
  // Another handle on the same CMap, so what is linked through `last` can be seen from `top`.
  GFCMapCID last = top;
  for (int i = 0; i < 100'000; ++i) {  // built downwards, where nobody can tell its length
    const GFCMapCID next = GFCMapCID::GFCMapCIDFromName("Next");
    last.SetUseCMap(next);
    last = next;
  }
  EXPECT_EQ(GetCID(top, "20"), -1);
  // A chain of this length is refused as a parent, with the same code as a ring.
  EXPECT_EQ(GetThrownCode([&] { GFCMapCID::GFCMapCIDFromName("First").SetUseCMap(top); }), 700044);
}

// What a file claims costs no more than what it holds.
TEST(GFCMap, FalseRangesTakeNeitherTimeNorMemory) {
  const auto count = [](const GFCMapCID& cmap, bool notdef) {
    int mappings = 0;
    for (GFCMapCIDIterator i(cmap, notdef); i.Next();) ++mappings;
    return mappings;
  };
  // CIDs end at 65535, so the range over all four-byte codes yields only 65536 mappings. Code
  // 00010000 is past that and falls back to the notdef CID 1.
  const GFCMapCID wide =
      MakeCMap<GFCMapCID>({"codespacerange <00000000> <ffffffff>", "cidrange <00000000> <ffffffff> 0",
                           "notdefrange <00000000> <ffffffff> 1 <7f> <ffffffff> 1"});
  EXPECT_EQ(count(wide, false), 65536);
  // The notdef ranges would go on for billions of codes; the walk ends after 262144.
  EXPECT_EQ(count(wide, true), 1 << 18);
  EXPECT_EQ(wide.GetMaxCID(), 65535);
  EXPECT_EQ(GetCID(wide, "0000ffff"), 65535);
  EXPECT_EQ(GetCID(wide, "00010000"), 1);
  EXPECT_EQ(GetCode(wide, 65535), "0000FFFF");

  std::string ranges = "cidrange", texts = "bfrange";
  // The ranges are written from the highest code to the lowest, so the answers below, from
  // 0001xxxx, come from the entry that is last in the file.
  for (int i = 0; i < 20'000; ++i) {
    char range[60];
    std::snprintf(range, sizeof range, " <%04x0000> <%04xffff> ", 20'000 - i, 20'000 - i);
    ranges.append(range).append("0");
    texts.append(range).append("<0041>");
  }
  const GFCMapCID many = MakeCMap<GFCMapCID>({ranges});
  EXPECT_EQ(count(many, false), 1 << 18);
  EXPECT_EQ(GetCode(many, 5), "00010005");
  EXPECT_EQ(GetCodeOf(MakeCMap<GFCMapUnicode>({texts}), 'B'), "00010001");
  EXPECT_EQ(GetCodeOf(MakeCMap<GFCMapUnicode>({"bfrange <00000000> <ffffffff> <0041>"}), 'A'), "00000000");
}

TEST(GFCMap, CutOffFilesGiveWhatTheyHold) {
  const std::string text = MakeCMapText({"codespacerange <00> <ff>", "cidrange <20> <7e> 1", "cidchar <80> 99"});
  int read = 0;
  for (std::size_t length = 0; length <= text.size(); ++length) {
    const std::int32_t code = GetThrownCode([&] {
      const GFCMapCID cmap = ReadCMap<GFCMapCID>(text.substr(0, length));
      // Code 7e is 94 past 20, which gives 1 + 94 = 95 as soon as the range has been read.
      read += GetCID(cmap, "7e") == 95;
    });
    EXPECT_TRUE(code == 0 || code == 700043) << code;
  }
  // The range is complete once its final 1 is included, five characters after the place found.
  // Each length from there to the whole text counts, which is the size minus the place minus 5,
  // plus 1.
  EXPECT_EQ(read, static_cast<int>(text.size() - text.find("7e> 1") - 4));
}

}  // namespace
