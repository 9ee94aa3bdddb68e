// What preflight keeps in a document's history, the check that reads it, and the configuration to compare profiles.

#include <gtest/gtest.h>

#include <utility>

#include "BasicFrameworkCoreLayer/platform/GflFlavorData.h"
#include "BasicFrameworkCoreLayer/preferences/GPrefModule.h"
#include "BasicFrameworkCoreLayer/preferences/GPrefRegistry.h"
#include "PDFObjectActions/fixes/annotations/GOVChangeAppearances.h"
#include "VeltracePDFCoreLayer/preflight/GvpPreflightData.h"
#include "VeltracePDFCoreLayer/preflight/GvpProfileCompareConfig.h"
#include "VeltracePDFCoreLayer/tools/GvwtCertifyWorkflowCoreImp.h"
#include "VisitorFrameworkLayer/certification/GvwCertifyWorkflowInterface.h"
#include "pdf-core/settings/GSettingsStore.h"
#include "tests/FontLayer/TestFonts.h"
#include "tests/MutatorLayer/shared/ProfileBench.h"
#include "tests/SourceFolder.h"

namespace {

// Make turns the " & " into a line break, which puts the profile name on one line and the item on
// the next.
constexpr char kOnePage[] = "profile \"One page\" & item NumberOfPages error Pages=1";
constexpr char kTwoPages[] = "profile \"Two pages\" & item NumberOfPages error Pages=2";

// Each test gets a fresh one-page document with the certify workflow and preflight modules
// running. Tests change the history through GvpPreflightData or the workflow and read it back
// through Check, where an empty string means that nothing was reported.
class PreflightData : public testing::Test, public ProfileBench {
 protected:
  PreflightData() {
    GPrefRegistry::Register(kPrefSystemModule, std::make_unique<GPrefMemoryModule>());
    GPrefRegistry::SetValue(kPrefSystemModule, "VeltracePDF", "KeyFolder",
                            GString::FromUTF8(GetBuildPath("Resources")));
    GflFlavorData::Values product;
    product.applicationName = GString("Norvane Test");
    GflFlavorData::Set(std::make_unique<GflFlavorData>(product));
    StartCertifyWorkflowModule();
    GvpStartModule();
    document_ = Open("0 0 9 9 re f");
  }
  ~PreflightData() override {
    // Members are destroyed only after this body has run, so without this reset the document would
    // outlive the modules stopped below. The rest undoes the constructor in reverse.
    document_ = nullptr;
    GvpStopModule();
    StopCertifyWorkflowModule();
    GflFlavorData::Set(nullptr);
    GPrefRegistry::Stop();
  }

  static std::unique_ptr<GmAcquiredProfile> Make(std::string text) {
    // Only the first " & " is replaced. Text without one makes find return npos, and replace then
    // throws std::out_of_range, so one-line profiles go straight to MakeProfile.
    text.replace(text.find(" & "), 3, "\n");
    return MakeProfile(text);
  }
  // A failed save marks the test as failed but doesn't stop it, and the path is returned either
  // way.
  GPathName WriteProfile(const char* name, const std::string& text) {
    const std::unique_ptr<GmAcquiredProfile> profile = Make(text);
    profile->SetSourcePath(folder_ / name);
    EXPECT_TRUE(profile->SaveToSource());
    return folder_ / name;
  }

  // The check with these flags, which asks for the profile.
  std::string Check(std::int32_t flags, const char* profile = nullptr) {
    // The flags become parameter 1 of the visitor: Check(12) builds "2105:1=12".
    GOVTable table = MakeVisitors("2105:1=" + std::to_string(flags));
    if (profile) {
      // The profile is a dictionary, so it goes in through the settings: the visitor is written to
      // a store, keys 1 and 2 are changed there, and the same visitor reads them back. The table
      // keeps ownership throughout.
      GSettingsStore store(WriteVisitor(*table.GetVisitors()[0]));
      GmProfile wanted(store.GetDoc());
      EXPECT_TRUE(wanted.CopyFrom(*Make(profile)->GetProfile()));
      // Bit 1 is set only when a profile is given, so kProfile with a profile is stored as 2 | 1 =
      // 3.
      store.SetLong(1, flags | 1);
      store.PutObject(2, wanted.GetDictionary());
      table.GetVisitors()[0]->ReadWithIdentity(store, nullptr);
    }
    return RunVisitors(*document_, table).GetText();
  }

  std::unique_ptr<GODocument> document_;
};

}  // namespace

TEST_F(PreflightData, TheCheckReadsTheHistory) {
  // These are bits to be combined: kPreflight | kAnyResult is 12.
  constexpr int kProfile = 2, kPreflight = 4, kAnyResult = 8;
  EXPECT_EQ(Check(kProfile), "Document is not Veltrace");

  const GADoc& doc = document_->GetGADocRef();
  GvwCertifyWorkflowInterface::Instance()->StartWorkflow(doc);
  EXPECT_EQ(Check(kProfile), "");
  // A started workflow satisfies the check while no profile is asked for. Asking for one fails
  // here because none has been stored yet.
  EXPECT_EQ(Check(kProfile, kOnePage), "Document is Veltrace with a different Preflight Profile");

  GvpPreflightData& data = GvpPreflightData::Get(doc);
  EXPECT_EQ(data.SetProfile(Make(kOnePage)->GetProfile()), GvpPreflightData::Stored::kDone);
  EXPECT_EQ(Check(kProfile, kOnePage), "");
  EXPECT_EQ(Check(kProfile, kTwoPages), "Document is Veltrace with a different Preflight Profile");
  // Storing a profile doesn't count as a run; that takes SetPreflightResult.
  EXPECT_EQ(Check(kPreflight | kAnyResult), "Veltrace PDF document is not preflighted");

  EXPECT_TRUE(data.SetPreflightResult(GvpPreflightState::kErrors, GString("1 error")));
  EXPECT_EQ(Check(kPreflight | kAnyResult), "");
  // The same stored result passes with 12 and fails with 4, because kAnyResult is what lets a run
  // with errors through.
  EXPECT_EQ(Check(kPreflight), "Veltrace PDF document is not preflighted without errors");
}

TEST_F(PreflightData, FindingsComeAndGo) {
  const GADoc& doc = document_->GetGADocRef();
  GvwCertifyWorkflowInterface::Instance()->StartWorkflow(doc);
  GvpPreflightData& data = GvpPreflightData::Get(doc);
  data.SetProfile(Make(kOnePage)->GetProfile());
  const GPathName file = folder_ / "findings", out = folder_ / "out";
  WriteTestFile(file, "some");
  EXPECT_TRUE(data.SetReportDatabase(file) && data.SetSignOffDatabase(file));
  EXPECT_EQ(data.ExtractReportDatabase(out), 0);  // nothing says yet how the run ended
  EXPECT_TRUE(data.SetPreflightResult(GvpPreflightState::kErrors, GString("1 error")));
  EXPECT_EQ(data.ExtractReportDatabase(out), 2);
  EXPECT_EQ(ReadTestFile(out), "some");
  EXPECT_TRUE(data.ExtractSignOffDatabase(out));

  // An empty path removes a stored database. The result is then set again, and the version falls
  // from 2 to 0.
  EXPECT_TRUE(data.SetReportDatabase(GPathName()) && data.SetSignOffDatabase(GPathName()));
  data.SetPreflightResult(GvpPreflightState::kErrors, GString("1 error"));
  EXPECT_EQ(data.GetReportDatabaseVersion(), 0);
  EXPECT_FALSE(data.ExtractSignOffDatabase(out));
}

TEST_F(PreflightData, TheCheckHearsOfSessionsThatDontHold) {
  // The shift binds tighter than the bitwise or, so kLastSession is 16 | 32 = 48: the session
  // check narrowed to the last one.
  constexpr int kAllSessions = 16, kLastSession = 16 | 1 << 5;
  const GADoc& doc = document_->GetGADocRef();
  const GPathName saved = folder_ / "saved.pdf", rewritten = folder_ / "rewritten.pdf";
  GvwCertifyWorkflowInterface::Instance()->StartWorkflow(doc);
  GvwCertifyWorkflowInterface::Instance()->SaveDocument(doc, GString(), GvwCertifyWorkflowInterface::kSaveInFull,
                                                        saved);
  // The check has to see what was written to disk, so the saved file is opened anew. This destroys
  // the first document, and doc must not be used from here on.
  document_ = std::make_unique<GODocument>(saved);
  EXPECT_EQ(Check(kAllSessions) + Check(kLastSession), "");
  // qpdf writes the whole file anew, so its bytes no longer match what the session was saved with,
  // even though the page is unchanged.
  RunCommand("qpdf " + saved.GetNative() + " " + rewritten.GetNative());
  document_ = std::make_unique<GODocument>(rewritten);
  EXPECT_EQ(Check(kAllSessions), "Not all the saved Veltrace sessions are valid");
  EXPECT_EQ(Check(kLastSession), "Last saved Veltrace session is not valid");
}

// A file that was checked no longer counts as such when an action has changed what a check looks at.
TEST_F(PreflightData, ActionsVoidTheChecksThatTheyMayChange) {
  constexpr std::pair<const char*, const char*> kRows[] = {
      {"InkCoverage", "GOVChangeMove"},
      {"InkCoverage", "GOVChangeOCVisibility"},
      {"ColorRGB", "GOVAddPages"},
      {"NumberOfPages", "GOVChangeSplitPagesInHalf"},
      {"PageSize", "GOVChangeFitPageToRowsCols"},
      {"EmptyPage", "GOVRemoveAnnot"},
      {"Layers", "GOVChangeOC"},
      {"LineArtLineWeight", "GOVChangeFillStroke"},
      {"AnnotationsPrintSetting", "GOVRemoveFormFields"},
      {"OtherObjectsFormFields", "GOVChangeFlattenFormFields"},
      {"ImagesColorGrayCmpr Flate=true", "GOVCompressStreams"},
      {"ImagesBlackWhiteCmpr Flate=true", "GOVChangeRemoveLZWCompression"}};
  for (const auto& [item, action] : kRows) {
    const auto profile = MakeProfile(std::string("item ") + item + " error");
    // The flags are copied out as a number, since the temporary table and its visitor are gone
    // after this statement.
    const std::uint32_t changed = MakeVisitors(action).GetVisitors()[0]->GetCertifyFlags();
    // Both sides are bit masks, and one shared bit is enough: zones 6 and changes 4 would give 4,
    // which voids the check.
    EXPECT_NE(GvpGetCheckedZones(Compile(*profile->GetProfile())) & changed, 0u) << item << " after " << action;
  }
  // What is drawn for an annotation has lines, colours and fonts of its own.
  for (const char* item : {"LineArtLineWeight", "ColorRGB", "FontNotEmbedded"}) {
    const auto profile = MakeProfile(std::string("item ") + item + " error");
    EXPECT_NE(GvpGetCheckedZones(Compile(*profile->GetProfile())) & GOVChangeAppearances(true).GetCertifyFlags(), 0u);
  }
}

TEST_F(PreflightData, AConfigurationToCompareProfilesComesBack) {
  using Added = GvpProfileCompareConfig::Added;
  const GPathName one = WriteProfile("one.lpp", kOnePage), two = WriteProfile("two.lpp", kTwoPages);
  const GPathName path = folder_ / "compare.cfg";
  GvpProfileCompareConfigFile file(path, true);
  GvpProfileCompareConfig& config = *file.GetConfig();
  EXPECT_EQ(config.AddProfile(std::make_unique<GmAcquiredProfile>(one)), Added::kDone);
  EXPECT_EQ(config.AddProfile(std::make_unique<GmAcquiredProfile>(two)), Added::kDone);
  // This is a new object read from the same file, and it is still recognised as listed.
  EXPECT_EQ(config.AddProfile(std::make_unique<GmAcquiredProfile>(two)), Added::kListed);
  // No file was written under this name, so the profile can't be loaded and is refused.
  EXPECT_EQ(config.AddProfile(std::make_unique<GmAcquiredProfile>(folder_ / "none.lpp")), Added::kInvalid);
  config.SetName(GString::FromUTF8("Zoë's"));
  config.SetMethod(GvpProfileCompareConfig::kAll);
  config.SetAllowStricterProfiles(false);
  EXPECT_TRUE(file.Save());

  const GvpProfileCompareConfigFile again(path, false);
  // The lines below dereference the configuration, so the test has to stop here if it didn't load.
  ASSERT_TRUE(again.GetConfig() && again.GetConfig()->IsValid());
  const GvpProfileCompareConfig& read = *again.GetConfig();
  EXPECT_EQ(read.GetName().ToUTF8(), "Zoë's");
  EXPECT_EQ(read.GetMethod(), GvpProfileCompareConfig::kAll);
  EXPECT_FALSE(read.AllowsStricterProfiles());
  // This setting was never touched above, so turning off stricter profiles must not have affected
  // it.
  EXPECT_TRUE(read.AllowsAdditionalProfiles());
  // Four profiles were offered and two accepted. The assertion also guards the index below, which
  // checks that the order of adding is kept.
  ASSERT_EQ(read.GetProfiles().size(), 2u);
  EXPECT_EQ(read.GetProfiles()[1]->GetSourcePath(), two);
}
