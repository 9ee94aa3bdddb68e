/*
 * Runs the font service client against a local HTTPS server and compares what the calls return
 * with the requests the server logged. The fixture prepares a folder with a certificate and a
 * font, keeps the preferences in memory and starts the server on demand. Connections are given the
 * address directly, while the account check finds it in the preferences. The log shows which calls
 * are answered by the client itself, as they leave no line there.
 */
#include "font-services/client/MFSConnection.h"

#include <gtest/gtest.h>

#include <chrono>
#include <filesystem>

#include "BasicFrameworkCoreLayer/preferences/GPrefModule.h"
#include "BasicFrameworkCoreLayer/preferences/GPrefRegistry.h"
#include "BasicFrameworkCoreLayer/text/GLngMessage.h"
#include "font-services/client/SkyFontsStatus.h"
#include "tests/NetworkSupportLayer/shared/TestServer.h"
#include "tests/TestFolder.h"

using namespace MonotypeMFS;

namespace {

// folder_ is declared first because trusted_ takes its path from it, and because it must outlive
// the server that works in it. trusted_ is constructed before SetUp runs, so before the
// certificate is made.
class FontServiceClient : public testing::Test {
 protected:
  void SetUp() override {
    MakeTestCertificate(folder_.GetPath().GetNative());
    std::filesystem::create_directory((folder_ / "fonts").GetNative());
    WriteTestFile(folder_ / "fonts/Gill Sans & Co.ttf", "the font");
    GPrefRegistry::Register(kPrefLibraryModule, std::make_unique<GPrefMemoryModule>());
    GPrefRegistry::SetLong(kPrefLibraryModule, "SkyFonts", "SkyFontsTimeout", 20);
  }
  void TearDown() override { GPrefRegistry::Stop(); }

  // Can be called again within a test: the new server is constructed before the assignment
  // destroys the old one, so both exist for a moment, and the address has to be asked for anew
  // each time.
  void Start(const std::string& mode = "") {
    server_ = std::make_unique<TestServer>("font-services/font_service.py",
                                           std::vector<std::string>{folder_.GetPath().GetNative(), mode});
    url_ = "https://" + server_->GetAddress() + "/RestAPI/MonotypeMFSService.svc";
    GPrefRegistry::SetValue(kPrefLibraryModule, "SkyFonts", "SkyFontsURL", GString::FromUTF8(url_));
  }
  std::string GetLog() const { return ReadTestFile(folder_ / "log"); }

  TestFolder folder_;
  TrustedAuthority trusted_{(folder_ / "authority.pem").GetNative()};
  std::unique_ptr<TestServer> server_;
  std::string url_;
};

}  // namespace

TEST_F(FontServiceClient, FindsDownloadsAndPaysForFonts) {
  Start();
  {
    // The block ends the connection before the log is read. Its destructor cancels the job that is
    // still open, which gives the last log line with mfsCancel=true.
    Connection connection("application", "token", url_);
    ASSERT_EQ(connection.GetStatus(), kSuccess);
    // Starts at 9 so that the 0 is seen to be written. Without a job the price is 0, and no
    // GetJobDetails is sent.
    std::uint32_t price = 9;
    EXPECT_EQ(connection.GetJobPrice(price), kSuccess);
    EXPECT_EQ(price, 0u);
    // Text that is not well-formed XML is refused without a request. Accepted data wait in the
    // client and travel as the body of the next StartJob.
    EXPECT_EQ(connection.UpdateJobPrivateData(kPurchase, "<open>"), kBadPrivateData);
    EXPECT_EQ(connection.UpdateJobPrivateData(kPurchase, "<a>ü</a>"), kSuccess);

    std::vector<std::string> found;
    EXPECT_EQ(connection.FindFontByName("Unknown", 1, found, kTrueType, kAnyMatch), kSuccess);
    EXPECT_TRUE(found.empty());
    // The blanks and the ampersand have to arrive as %20 and %26, or the query would be cut apart
    // at the "&".
    EXPECT_EQ(connection.FindFontByName("Gill Sans & Co", 1, found, MonotypeMFS::kType1, kNormalized), kSuccess);
    ASSERT_EQ(found, std::vector<std::string>{"Gill Sans & Co"});
    std::string program;
    // No job has been started yet, so the download opens one first: the log has StartJob just
    // before DownloadFontByID.
    EXPECT_EQ(connection.DownloadFont(found[0], program), kSuccess);
    EXPECT_EQ(program, "the font");
    // The downloaded font already belongs to the job, so adding it sends nothing. "another" is new
    // and is requested with mfsUpdateCache=false.
    EXPECT_EQ(connection.AddFontToJob(found[0]), kSuccess);
    EXPECT_EQ(connection.AddFontToJob("another"), kSuccess);
    EXPECT_EQ(connection.RemoveFontFromJob("third", kUnusedFont, ""), kNoSuchFont);
    EXPECT_EQ(connection.RemoveFontFromJob("another", kUnusedFont, ""), kSuccess);
    EXPECT_EQ(connection.GetJobPrice(price), kSuccess);
    EXPECT_EQ(price, 17u);
    EXPECT_EQ(connection.CloseJob(), kSuccess);
    // Closing without an open job succeeds and sends nothing; the log holds a single plain
    // CloseJob.
    EXPECT_EQ(connection.CloseJob(), kSuccess);
    // The new job goes out with reason 0 and no body, so the private data of the first one are not
    // carried over.
    EXPECT_EQ(connection.StartJob(), kSuccess);
  }
  EXPECT_EQ(GetLog(),
            "GET Authenticate  \n"
            "GET FindFontByName mfsFontName=Unknown&mfsMaxList=1&mfsFontFormat=TTF \n"
            "GET FindFontByName mfsFontName=Gill%20Sans%20%26%20Co&mfsMaxList=1&mfsFontFormat=Type%201&"
            "mfsMatchingRule=Normalized \n"
            "POST StartJob mfsReasonCode=1 <a>ü</a>\n"
            "POST DownloadFontByID mfsFontContentId=Gill%20Sans%20%26%20Co&mfsJobId=job%201&mfsUpdateCache=true \n"
            "POST DownloadFontByID mfsFontContentId=another&mfsJobId=job%201&mfsUpdateCache=false \n"
            "POST DeleteFontByID mfsFontContentId=another&mfsJobId=job%201 \n"
            "GET GetJobDetails mfsJobId=job%201 \n"
            "POST CloseJob mfsJobId=job%201 \n"
            "POST StartJob mfsReasonCode=0 \n"
            "POST CloseJob mfsJobId=job%201&mfsCancel=true \n");
}

TEST_F(FontServiceClient, TellsWhyAnAccountCannotBeUsed) {
  const auto check = [](const char* token, const char* application = "application") {
    return SkyFontsCheckPlatformStatus(GString(token), GString(application));
  };
  EXPECT_EQ(check("token"), kSkyFontsNoConnection);  // no service has been named
  // This token succeeds although no server runs yet, so the answer cannot come from one.
  EXPECT_EQ(check("baseline.fonts.test"), kSkyFontsSuccess);
  Start();
  EXPECT_EQ(check("token"), kSkyFontsSuccess);
  EXPECT_EQ(check("tokem"), kSkyFontsNotAuthorized);
  EXPECT_EQ(check("token", "stranger"), kSkyFontsNotAuthorized);
  const std::string log = GetLog();
  EXPECT_EQ(check(""), kSkyFontsNotAuthorized);
  {
    // In this block the server's certificate has no trusted issuer, so the handshake fails before
    // any request, and with it the token, is sent.
    const TrustedAuthority other("/etc/ssl/certs/ca-certificates.crt");
    EXPECT_EQ(check("token"), kSkyFontsNoConnection);
  }
  EXPECT_EQ(GetLog(), log);  // nobody who is not trusted hears anything
}

TEST_F(FontServiceClient, TakesNothingButAnAnswerForSuccess) {
  Start("page");
  EXPECT_EQ(Connection("application", "token", url_).GetStatus(), kBadAnswer);
  Start("blank");
  Connection blank("application", "token", url_);
  EXPECT_EQ(blank.StartJob(), kBadAnswer);  // a job without a name could never be closed
  Start("keyless");
  EXPECT_EQ(Connection("application", "token", url_).GetStatus(), kBadAnswer);
  for (const char* mode : {"stall", "drip"}) {
    Start(mode);
    Connection connection("application", "token", url_);
    ASSERT_EQ(connection.GetStatus(), kSuccess);
    // Shortened after the connection stands, so that authenticating still has the long timeout.
    // The bound of 40 seconds makes sure that a server which does not finish its answer cannot
    // hold the caller.
    GPrefRegistry::SetLong(kPrefLibraryModule, "SkyFonts", "SkyFontsTimeout", 1);
    const auto start = std::chrono::steady_clock::now();
    EXPECT_EQ(connection.StartJob(), kNoConnection) << mode;
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(40)) << mode;
    GPrefRegistry::SetLong(kPrefLibraryModule, "SkyFonts", "SkyFontsTimeout", 20);
  }
  Start("poor");
  Connection poor("application", "token", url_);
  EXPECT_EQ(poor.AddFontToJob("any"), kSuccess);
  EXPECT_EQ(poor.CloseJob(), kNoCredit);
  // A refused payment leaves the job and its font in place.
  EXPECT_EQ(poor.GetJob().fonts.size(), 1u);
}

TEST(SkyFontsStatus, HasATextForEachCode) {
  EXPECT_EQ(SkyFontsErrorText(-3).ToString(), GString("SkyFonts ErrorCode -3"));
  EXPECT_EQ(SkyFontsErrorText(kSkyFontsNoSuchFont).ToString(), GString("Missing font"));
  // The whole text has to match: the second one differs in case and by its full stop.
  EXPECT_EQ(MapServiceError("QUOTA completed"), kNoCredit);
  EXPECT_EQ(MapServiceError("quota completed."), kUnspecified);
}
