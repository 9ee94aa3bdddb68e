/*
 * Reads OPI dictionaries of versions 1.3 and 2.0 into GOOpiInfo, writes changed file paths back
 * and turns file specifications into paths. The checks look at the dictionaries afterwards, since
 * writing must neither touch shared objects nor leave old names behind.
 */
#include "PDFObjectLayer/images/GOOpiInfo.h"

#include "tests/PDFObjectLayer/shared/ContentTest.h"

namespace {

using OpiInfo = ContentTest;

TEST_F(OpiInfo, ReadsBothVersionsAndWritesIntoCopies) {
  Load("", "",
       "10 0 obj << /1.3 11 0 R /2.0 << /Size [3.5 4] /Inks [/monochrome] >> >> endobj "
       "11 0 obj << /F << /DOS (d) /Unix (u) >> /Size [1 2] /Color [0 0 0 1 (Gold)] /ColorType /Spot /Comments (by "
       "ScitexAPR) >> endobj");
  const GADict opi = GADict::FromObject(Doc().GetObject(10));
  GOOpiInfo info, changed;
  info.ReadFromDict(opi);
  EXPECT_TRUE(info.kind == GOOpiInfo::kBothVersions && info.colorType == GOOpiInfo::kSpot && info.isAPR);
  // The size 3.5 is cut to 3, and a tint that is not given reads as -1.
  EXPECT_TRUE(info.size[1] == 2 && info.proxySize[0] == 3 && info.inks == GOOpiInfo::kListedInks && info.tint == -1);
  EXPECT_EQ(info.filePath.View(), "u");
  info.filePath = info.filePath20 = GBuffer("new");
  info.WriteFilePaths(opi);
  changed.ReadFromDict(opi);
  EXPECT_EQ(changed.filePath.View(), "new");
  // The 2.0 dictionary has no /F, and writing does not add one. Object 11 keeps its old path,
  // because the change went into a copy.
  EXPECT_EQ(changed.filePath20.View(), "");
  EXPECT_EQ(GADict::FromObject(Doc().GetObject(11)).GetDict("F"_name).GetString("Unix"_name).GetBytes().View(), "u");
}

// A file specification may name a file for each system.
TEST_F(OpiInfo, ANewPathLeavesNoNameOfTheOldFile) {
  Load("", "", "10 0 obj << /1.3 << /F << /F (/old) /UF (/old) /Unix (/old) /Mac (:old) /DOS (/c/old) >> >> >> endobj");
  const GADict opi = GADict::FromObject(Doc().GetObject(10));
  const auto resolve = [&] {
    return GOOpiInfo::FileSpecToPath(opi.GetDict("1.3"_name).Get("F"_name), GPathName("/jobs")).GetNative();
  };
  GOOpiInfo info;
  info.ReadFromDict(opi);
  info.WriteFilePaths(opi);
  // Writing an unchanged path keeps all five names; a new path leaves a single one.
  EXPECT_EQ(opi.GetDict("1.3"_name).GetDict("F"_name).GetCount(), 5);
  info.filePath = GBuffer("/new");
  info.WriteFilePaths(opi);
  EXPECT_EQ(resolve(), "/new");
  EXPECT_EQ(opi.GetDict("1.3"_name).GetDict("F"_name).GetCount(), 1);
}

TEST_F(OpiInfo, FileSpecificationsBecomePaths) {
  // Relative names start from the given folder, so ../f.tif from /jobs is /f.tif. /Unix goes
  // before /F, and a /DOS name alone gives no path.
  const std::pair<std::string, std::string> cases[] = {{"(art/a.tif)", "/jobs/art/a.tif"},
                                                       {"<< /F (/f.tif) /Unix (/u.tif) >>", "/u.tif"},
                                                       {"<< /F (../f.tif) >>", "/f.tif"},
                                                       {"<< /Mac (:art:m.tif) >>", "/jobs/art/m.tif"},
                                                       {"<< /DOS (d.tif) >>", ""}};
  for (const auto& [spec, path] : cases) {
    Load("", "", "10 0 obj " + spec + " endobj");
    EXPECT_EQ(GOOpiInfo::FileSpecToPath(Doc().GetObject(10), GPathName("/jobs")).GetNative(), path);
  }
}

}  // namespace
