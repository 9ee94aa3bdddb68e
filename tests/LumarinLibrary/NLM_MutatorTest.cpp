#include <gtest/gtest.h>
#include <sys/resource.h>

#include "BasicFrameworkCoreLayer/platform/GFileFault.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "LibraryCommon/GDCFolders.h"
#include "LumarinLibrary/include/NLM.h"
#include "tests/FileLimit.h"
#include "tests/SourceFolder.h"
#include "tests/TestFolder.h"

namespace {

class MutatorExports : public testing::Test {
 protected:
  // The block of a file in the test's folder, to the end of the statement.
  struct File {
    File(const MutatorExports* test, const char* name) : path((test->folder_ / name).GetNative()) {}
    operator const NLM_FilePath*() const { return &block; }
    std::string path;
    NLM_FilePath block{sizeof block, path.c_str(), NLM_ENCODING_UTF8, NLM_PATH_NATIVE, nullptr};
  };

  void SetUp() override {
    ASSERT_LT(NLM_Initialize(nullptr), NLM_FIRST_ERROR);
    GFileSystem::SetSpecialFolder(kGlobalPrefsFolder, folder_ / "own");
    GLCRegisterDefaultMutatorFolders();
  }
  void TearDown() override { NLM_Finalize(); }

  bool Shell(const std::string& commands) const {
    setenv("COMMANDS", commands.c_str(), 1);
    return std::system(("cd " + folder_.GetPath().GetNative() + " && bash -ec '. " +
                        GetSourcePath("tests/LumarinLibrary/mutators.sh") + "; eval \"$COMMANDS\"'")
                           .c_str()) == 0;
  }
  NLM_MutatorHandle Open(const char* name, std::int32_t result = NLM_OK) const {
    NLM_MutatorHandle mutator = nullptr;
    const File file(this, name);
    const NLM_CreateMutatorBlock block{sizeof block, file, &mutator};
    EXPECT_EQ(NLM_CreateMutatorHandle(&block), result) << name;
    return mutator;
  }
  std::int32_t Save(NLM_MutatorHandle mutator, const char* name) const {
    const File file(this, name);
    const NLM_SaveMutatorBlock block{sizeof block, &mutator, file};
    return NLM_SaveMutator(&block);
  }
  // Name, year, version, the three answers with 9 for none, variables.
  static std::string Describe(NLM_MutatorHandle mutator, bool quick = false) {
    char name[100] = "";
    NLM_Text text{sizeof text, name, sizeof name};
    NLM_DateTime date{};
    date.size = sizeof date;
    const NLM_Text* variables = nullptr;
    NLM_MutatorInfo info{sizeof info, NLM_ENCODING_UTF8, &text, {}, {}, {}, &date, 0, 0, 9, 9, 9, 0,
                         quick,       &variables,        0};
    const NLM_MutatorInfoBlock block{sizeof block, &mutator, &info};
    EXPECT_EQ(NLM_GetMutatorInfo(&block), NLM_OK);
    std::ostringstream out;
    out << (info.kind == NLM_KIND_PROFILE ? "profile " : "list ") << name << ' ' << date.year << ' ' << info.version
        << ' ' << info.isUnderstood << info.isVersionSupported << info.isValid;
    for (std::int32_t i = 0; i < info.variableCount; ++i) out << ' ' << static_cast<const char*>(variables[i].text);
    return out.str();
  }
  std::int32_t Convert(const char* database, const char* target, bool keepUnmarked = false, bool again = false) const {
    const File from(this, database), to(this, target);
    const NLM_ConvertDatabaseBlock block{sizeof block, from, to, keepUnmarked, again};
    return NLM_ConvertOldDB(&block);
  }
  std::string ListBelow(const std::string& top) const {
    std::string names;
    for (const std::string& name : folder_.List()) {
      if (name.starts_with(top + '/')) names += name.substr(top.size() + 1) + '|';
    }
    return names;
  }
  void WriteDatabases() const {
    ASSERT_TRUE(Shell(R"sh(
      entry() { stored_profile "$1" "$GENERAL" "/IDWithinDatabase $2"; }
      pdf profiles.pdf 1 "/NVRL:Norvane<</Lumarin<</JobProfileDatabase[$(entry A/B 1) <</IDWithinDatabase 2>> 7]
        /JobProfileDatabase2[$(DATE=20200101 entry A/B 2) $(entry '' 3)]>>>>"
      pdf lists.pdf 1 "/NVRL:Norvane<</Lumarin<</ActionListDatabase[$(stored_actions Caps "$ROUND_CAPS")
        $(stored_actions "$(printf %0300d 0)" "$ONE_PAGE" '/IDWithinDatabase 5')]>>>>")sh"));
  }

  TestFolder folder_;
};

TEST_F(MutatorExports, TellsWhatAFileHolds) {
  ASSERT_TRUE(Shell(R"sh(
    profile good.lpp "$GENERAL$(pages_item 1)"
    profile bound.lpp "$GENERAL$(pages_item 1 "$(bound 6042 Count)")"
    profile bare.lpp ""
    actions good.nal "$ONE_PAGE"
    actions odd.nal "<</100000 999999>>"
    pdf broken.lpp 1 "/NVRL:Norvane<</JobProfile3<<>>>>")sh"));
  NLM_MutatorHandle good = Open("good.lpp"), twin = Open("good.lpp");
  EXPECT_EQ(Describe(good, true), "profile Test 2024 3000 999");
  EXPECT_EQ(Describe(twin), "profile Test 2024 3000 111");
  EXPECT_EQ(NLM_DeletePdfHandle(reinterpret_cast<NLM_PdfHandle*>(&twin)), NLM_E_ARGUMENT);
  EXPECT_EQ(NLM_DeleteMutatorHandle(&twin), NLM_OK);
  EXPECT_EQ(Describe(good, true), "profile Test 2024 3000 111");
  EXPECT_EQ(Describe(Open("bound.lpp")), "profile Test 2024 3000 111 Count");
  EXPECT_EQ(Describe(Open("bare.lpp")), "profile Test 2024 3000 010");
  EXPECT_EQ(Describe(Open("good.nal")), "list Test 2024 1000 111");
  EXPECT_EQ(Describe(Open("odd.nal")), "list Test 2024 1000 010");
  Open("broken.lpp", NLM_E_MUTATOR_FILE);
  Open("missing.lpp", NLM_E_FILE_NOT_FOUND);
}

TEST_F(MutatorExports, ASaveKeepsWhatIsUnknownAndRefusesLaterFormats) {
  ASSERT_TRUE(Shell(R"sh(
    profile a.lpp "$GENERAL/102<</On(1)/Items[<</100000 999>>]>>"
    VERSION=4.00004 profile later.lpp "$GENERAL"
    actions b.lpp "$ONE_PAGE")sh"));
  const NLM_MutatorHandle profile = Open("a.lpp"), replaced = Open("b.lpp");
  EXPECT_EQ(Describe(replaced), "list Test 2024 1000 111");
  EXPECT_EQ(Save(profile, "b.lpp"), NLM_OK);
  EXPECT_TRUE(Shell("qpdf --check b.lpp > log; qpdf --qdf b.lpp - | grep -aq '/100000 999'"));
  EXPECT_EQ(Describe(replaced), "list Test 2024 1000 111");
  EXPECT_TRUE(Describe(Open("b.lpp")).starts_with("profile"));
  EXPECT_EQ(Save(Open("later.lpp"), "c.lpp"), NLM_E_PROFILE_VERSION);
}

TEST_F(MutatorExports, OldProfilesAreSavedInTheCurrentForm) {
  ASSERT_TRUE(Shell(R"sh(
    VERSION=1.00004 profile first.lpp '/12001(3)/12002(1)/12003(1)/14503(1)'
    VERSION=2.01504 profile second.lpp '/1005(1)/8003(1)/8101(1)/8005(4)/8006(1)'
    VERSION=2.01504 profile lossy.lpp '/1010(1)/13000(1)/13001(1)/13100(1)'
    VERSION=2.01604 profile later.lpp '/1005(1)/8003(1)')sh"));
  for (const char* name : {"first.lpp", "second.lpp"}) {
    EXPECT_EQ(Save(Open(name), "saved.lpp"), NLM_OK) << name;
    EXPECT_EQ(Describe(Open("saved.lpp")).substr(18), "3000 111");
    EXPECT_TRUE(Shell("qpdf --qdf saved.lpp - | grep -aq '/100000 43'")) << name;
  }
  EXPECT_EQ(Describe(Open("second.lpp")), "profile Test 2024 2015 111");
  EXPECT_EQ(Describe(Open("later.lpp")).substr(0, 25), "profile Test 2024 2016 01");
  for (const char* name : {"later.lpp", "lossy.lpp"}) {  // neither runs as it is
    EXPECT_EQ(Save(Open(name), "c.lpp"), NLM_E_ACTION_LIST_UNKNOWN) << name;
  }
}

TEST_F(MutatorExports, AFailedSaveSaysSoAndLeavesTheOldFile) {
  ASSERT_TRUE(Shell(R"(profile a.lpp "$GENERAL"; actions a.nal "$ONE_PAGE")"));
  for (const char* name : {"a.lpp", "a.nal"}) {
    int step = 0;
    for (;; ++step) {
      WriteTestFile(folder_ / "target", "old");
      NLM_MutatorHandle mutator = Open(name);
      std::int32_t result;
      {
        const GFileFault fault(step, ENOSPC, true);
        result = Save(mutator, "target");
      }
      if (result != NLM_OK) {
        ASSERT_EQ(result, NLM_E_SAVE) << name << step;
        ASSERT_EQ(ReadTestFile(folder_ / "target"), "old") << name << step;
        EXPECT_EQ(Save(mutator, "target"), NLM_OK);
      }
      NLM_DeleteMutatorHandle(&mutator);
      mutator = Open("target");
      EXPECT_TRUE(Describe(mutator).ends_with("111"));
      NLM_DeleteMutatorHandle(&mutator);
      if (result == NLM_OK) break;
    }
    EXPECT_GT(step, 2);
  }
}

TEST_F(MutatorExports, AFullDiskIsNoFaultOfTheFile) {
  ASSERT_TRUE(Shell(R"(profile a.lpp "$GENERAL"; actions a.nal "$ONE_PAGE")"));
  for (const char* name : {"a.lpp", "a.nal"}) {
    const GFileFault fault(1, ENOSPC, true);  // from the first write on
    Open(name, NLM_E_BASIC_TOOLS);
  }
}

// A host may have too many files open.
TEST_F(MutatorExports, AFailedSaveCanBeTriedAgain) {
  if (!CanDoWithoutFiles()) GTEST_SKIP();
  ASSERT_TRUE(Shell(R"(profile a.lpp "$GENERAL"; actions a.nal "$ONE_PAGE")"));
  for (const char* name : {"a.lpp", "a.nal"}) {
    NLM_MutatorHandle mutator = Open(name);
    rlimit usual;
    getrlimit(RLIMIT_NOFILE, &usual);
    std::int32_t failures = 0;
    for (rlim_t files = 0; files < 40; ++files) {
      const rlimit few = {files, usual.rlim_max};
      setrlimit(RLIMIT_NOFILE, &few);
      const std::int32_t result = Save(mutator, "target");
      setrlimit(RLIMIT_NOFILE, &usual);
      failures += result != NLM_OK;
      ASSERT_TRUE(Describe(mutator).ends_with("111")) << files;
    }
    EXPECT_GT(failures, 3);
    EXPECT_EQ(Save(mutator, "target"), NLM_OK);
    NLM_DeleteMutatorHandle(&mutator);
  }
}

TEST_F(MutatorExports, OldDatabasesBecomeFilesOnce) {
  WriteDatabases();
  EXPECT_EQ(Convert("profiles.pdf", "a", true), NLM_OK);
  EXPECT_EQ(ListBelow("a"), "A_B.lpp|A_B_001.lpp|Norvane Preflight Profiles.lpp|");
  EXPECT_EQ(Describe(Open("a/A_B_001.lpp")), "profile A/B 2020 3000 111");
  EXPECT_EQ(Convert("profiles.pdf", "b"), NLM_OK);
  EXPECT_EQ(Convert("profiles.pdf", "c"), NLM_OK);
  EXPECT_EQ(ListBelow("c"), "");
  EXPECT_EQ(Convert("profiles.pdf", "c", false, true), NLM_OK);
  EXPECT_EQ(ListBelow("c"), ListBelow("a"));
  EXPECT_EQ(Convert("lists.pdf", "d"), NLM_OK);
  EXPECT_EQ(ListBelow("d"), std::string(243, '0') + ".nal|Caps.nal|");
  EXPECT_EQ(Describe(Open("d/Caps.nal")), "list Caps 2024 1000 111");
  ASSERT_TRUE(Shell("test $(qpdf --show-npages lists.pdf) = 1; pdf plain.pdf 1"));
  EXPECT_EQ(Convert("plain.pdf", "e"), NLM_E_MUTATOR_FILE);
}

TEST_F(MutatorExports, ADatabaseIsMarkedOnlyWhenAllWasWritten) {
  WriteDatabases();
  const std::string before = ReadTestFile(folder_ / "profiles.pdf");
  int step = 0;
  for (;; ++step) {
    std::filesystem::remove_all((folder_ / "a").GetNative());
    const GFileFault fault(step);
    if (Convert("profiles.pdf", "a") == NLM_OK) break;
    ASSERT_EQ(ReadTestFile(folder_ / "profiles.pdf"), before) << step;
  }
  EXPECT_GT(step, 2);
  EXPECT_EQ(ListBelow("a"), "A_B.lpp|A_B_001.lpp|Norvane Preflight Profiles.lpp|");
}

TEST_F(MutatorExports, OneEntryIsFoundAgain) {
  WriteDatabases();
  ASSERT_TRUE(Shell("mkdir -p own; cp profiles.pdf 'own/Lumarin 4 Profiles DB.pdf'"));
  const auto get = [](std::int32_t id) {
    char path[300] = "";
    NLM_Text text{sizeof text, path, sizeof path};
    const NLM_OwnConvertedMutatorBlock block{sizeof block, NLM_DATABASE_PROFILES, id, NLM_ENCODING_UTF8, &text};
    const std::int32_t result = NLM_GetConvertedMutatorFromOldNorvaneDB(&block);
    return result == NLM_OK ? std::string(GPathName(path).GetNativeLeaf()) : std::to_string(result);
  };
  EXPECT_EQ(get(2), "A_B.lpp");
  EXPECT_EQ(get(1), "A_B_001.lpp");
  EXPECT_EQ(get(2), "A_B.lpp");
  EXPECT_EQ(get(9), "3203");

  // The same from any database into any folder, which the host names.
  char path[300] = "";
  NLM_Text text{sizeof text, path, sizeof path};
  const File database(this, "profiles.pdf"), folder(this, "one");
  const NLM_ConvertedMutatorBlock named{sizeof named, database, 2, folder, NLM_ENCODING_UTF8, &text};
  for (int time = 0; time < 2; ++time) {
    text.length = sizeof path;
    EXPECT_EQ(NLM_GetConvertedMutator(&named), NLM_OK);
    EXPECT_EQ(path, (folder_ / "one/A_B.lpp").GetNative());
    EXPECT_EQ(ListBelow("one"), "A_B.lpp|");
  }

  NLM_ConvertOwnDatabaseBlock all{sizeof all, NLM_DATABASE_PROFILES, 0};
  EXPECT_EQ(NLM_ConvertOldNorvaneDB(&all), NLM_OK);
  EXPECT_EQ(NLM_ConvertOldNorvaneDB(&all), NLM_OK);
  EXPECT_EQ(ListBelow("own/PDF Profiles/From Old Database"),
            "A_B.lpp|A_B_001.lpp|A_B_002.lpp|A_B_003.lpp|Norvane Preflight Profiles.lpp|");
  all.database = NLM_DATABASE_USER_PROFILES;
  EXPECT_EQ(NLM_ConvertOldNorvaneDB(&all), NLM_E_ARGUMENT);
}

TEST_F(MutatorExports, EntriesWithOneNameAndDateAreToldApart) {
  ASSERT_TRUE(Shell(R"sh(
    entry() { stored_profile Press "$GENERAL$(pages_item $1)" "/IDWithinDatabase $1"; }
    pdf twins.pdf 1 "/NVRL:Norvane<</Lumarin<</JobProfileDatabase2[$(entry 1) $(entry 2)]>>>>")sh"));
  const File database(this, "twins.pdf"), folder(this, "one");
  for (const std::int32_t id : {1, 2, 1, 2}) {
    char path[300] = "";
    NLM_Text text{sizeof text, path, sizeof path};
    const NLM_ConvertedMutatorBlock block{sizeof block, database, id, folder, NLM_ENCODING_UTF8, &text};
    ASSERT_EQ(NLM_GetConvertedMutator(&block), NLM_OK);
    EXPECT_TRUE(Shell("qpdf --qdf '" + std::string(path) + "' - | grep -aq '/6042 " + std::to_string(id) + "'")) << id;
  }
  EXPECT_EQ(ListBelow("one"), "Press.lpp|Press_001.lpp|");
}

TEST_F(MutatorExports, AnUpdateLosesNothing) {
  ASSERT_TRUE(Shell(R"sh(
    mkdir -p 'own/PDF Profiles/Press' new/en lists
    printf '\xFF\xFEP\0r\0e\0s\0s\0\r\0' > new/en/Foldername.txt
    profile new/en/same.lpp "$GENERAL"
    cp new/en/same.lpp 'own/PDF Profiles/Press/same.lpp'
    cp new/en/same.lpp 'own/PDF Profiles/Press/changed.lpp'
    DATE=20250101 profile new/en/changed.lpp "$GENERAL"
    profile new/en/undated.lpp "$GENERAL$(pages_item 1)"
    cp new/en/same.lpp 'own/PDF Profiles/Press/undated.lpp'
    actions lists/a.nal "$ONE_PAGE"
    echo mine > new/notes.txt)sh"));
  const auto update = [&](const char* profiles) {
    const File first(this, profiles), second(this, "lists");
    const NLM_UpdateMutatorsBlock block{sizeof block, first, second};
    return NLM_UpdateNorvaneMutatorDB(&block);
  };
  EXPECT_EQ(update("new"), NLM_OK);
  EXPECT_EQ(update("own/PDF Profiles"), NLM_OK);
  EXPECT_EQ(ListBelow("new"), "notes.txt|");
  EXPECT_EQ(ListBelow("own/PDF Profiles/Press"), "changed.lpp|same.lpp|undated.lpp|");
  EXPECT_EQ(Describe(Open("own/PDF Profiles/Press/changed.lpp")), "profile Test 2025 3000 111");
  EXPECT_TRUE(Shell(R"(test ! -e lists -a -f 'own/Action Lists/a.nal'; cd 'own/PDF Profiles'
    cmp Press/same.lpp 'Outdated PDF Profiles'/20??-??-??/Press/changed.lpp
    cmp Press/same.lpp 'Outdated PDF Profiles'/20??-??-??/Press/undated.lpp
    qpdf --qdf Press/undated.lpp - | grep -aq '/100000 43')"));

  ASSERT_TRUE(Shell("mkdir lists; actions lists/b.nal ''; rm -r 'own/Action Lists'; touch 'own/Action Lists'"));
  EXPECT_GE(update("new"), NLM_FIRST_ERROR);
  EXPECT_EQ(ListBelow("lists"), "b.nal|");
}

}  // namespace
