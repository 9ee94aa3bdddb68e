/*
 * Saves small documents in different modes, encryption levels and compressions, then compares the
 * bytes on disk, the document that stays open and a newly opened copy. SaveNew usually provides
 * the closed file to start from, and its title is the mark that tells old from new. Saves are
 * disturbed in two ways: GFileFault makes file calls fail, and a finisher, which Save calls while
 * the old file is still in place, acts in the middle. Process-wide state that a test changes, such
 * as the descriptor limit or the temporary folder, has to be put back before the next test.
 */
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <cstdio>

#include "BasicFrameworkCoreLayer/platform/GFileFault.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "pdf-core/file/GAPDFFile.h"
#include "pdf-core/native/GADocNativeImp.h"
#include "pdf-core/objects/GAExceptions.h"
#include "pdf-core/objects/GAObjectUtilities.h"
#include "tests/FileLimit.h"
#include "tests/pdf-core/TestDoc.h"

namespace {

class Save : public DocTest {
 protected:
  // Changes the document in memory; the title reaches the disk with the next Save. GetOrCreateInfo
  // lets this work on a new document that has no information dictionary yet.
  static void SetTitle(const GADoc& doc, const char* title) {
    GADictSetText(doc.GetOrCreateInfo(), "Title"_name, GString::FromUTF8(title));
  }
  static std::string GetTitle(const GADoc& doc) { return doc.GetInfo().GetString("Title"_name).GetText().ToUTF8(); }
  // Takes the parameters by value, since it puts its own path into them: a path set by the caller
  // is replaced, while mode, compression and security stay. Calling it again with the same name
  // replaces the file, which tests rely on to start afresh in a loop. The document is closed on
  // return, so the file can be edited or renamed.
  GPathName SaveNew(const char* name, GADocSaveParams params = GADocSaveParams()) {
    GADoc doc = MakeDoc();
    SetTitle(doc, "First");
    params.SetPathName(folder_ / name);
    doc.Save(params);
    doc.Close();
    return folder_ / name;
  }
};

TEST_F(Save, BytesOfAFile) {
  const std::string text = ReadTestFile(SaveNew("a.pdf"));
  EXPECT_EQ(text.substr(0, 10), "%PDF-1.4\r%");
  // Byte 43 is the line end before the first object, so the object itself begins at 44. The first
  // row in use of the cross-reference table, 0000000044, has to name that same place.
  EXPECT_EQ(text.substr(43, 3), "\r1 ");
  EXPECT_NE(text.find("\rxref\r0 "), std::string::npos);
  // Readers compute the place of a row instead of searching for it, so a row must have 20 bytes:
  // ten digits, a space, five digits, a space, a letter and two bytes of line end.
  EXPECT_NE(text.find("0000000000 65535 f\r\n0000000044 00000 n\r\n"), std::string::npos);
  EXPECT_TRUE(text.ends_with("\r%%EOF\r\n"));
  ExpectSound(folder_ / "a.pdf");
}

TEST_F(Save, EveryWayReadsBack) {
  // The level is cast to GASecuritySettings::Level further down; 0 means here that no security is
  // set and no password is needed.
  struct {
    const char* name;
    std::uint32_t mode;
    std::int32_t compression, level;
  } const ways[] = {{"full", 0, 0, 0},      {"packed", 0, 3, 0}, {"update", 2, 0, 0}, {"packed update", 2, 3, 0},
                    {"RC4 short", 0, 0, 1}, {"RC4", 0, 0, 2},    {"AES", 0, 3, 3}};
  for (const auto& way : ways) {
    SCOPED_TRACE(way.name);
    const GPathName path = SaveNew("first.pdf");
    const std::string before = ReadTestFile(path);
    GADoc doc(path);
    // These characters have a meaning inside a PDF string and come back unchanged only if the
    // writer escapes or encodes them: a bare backslash would swallow the parenthesis after it, and
    // a bare carriage return would be read as a line feed.
    SetTitle(doc, "Changed (\\) \r");
    // An object that first.pdf lacks, so an update has to add an entry to the cross-reference data
    // and not just replace one.
    doc.GetRoot().Put("New"_name, GADict(doc, kGAIndirect));
    GBuffer firstID, secondID, sameID, newID;
    // Read before the save, because doc goes on with the new file's ID afterwards. The first half
    // stands for the document and must stay the same; the second stands for its state and must
    // change.
    doc.GetFileID(firstID, secondID);
    GADocSaveParams params(way.mode, folder_ / "second.pdf");
    params.SetCompressionMode(way.compression);
    if (way.level) {
      GASecuritySettings settings;
      settings.level = static_cast<GASecuritySettings::Level>(way.level);
      params.SetSecuritySettings(settings);
      params.SetOwnerPassword(GBuffer("owner"));
      params.SetUserPassword(GBuffer("user"));
    }
    doc.Save(params);
    EXPECT_FALSE(doc.IsModified());
    EXPECT_EQ(GetTitle(doc), "Changed (\\) \r");  // it goes on from the new file
    doc.Close();
    EXPECT_EQ(ReadTestFile(path), before);
    // An update appends to the old bytes even if it goes to another path, so second.pdf has to
    // begin with a full copy of first.pdf.
    if (way.mode & GADocSaveParams::kIncremental) {
      EXPECT_TRUE(ReadTestFile(folder_ / "second.pdf").starts_with(before));
    }
    ExpectSound(folder_ / "second.pdf", way.level ? "--password=user" : "");

    if (way.level) {
      EXPECT_EQ(GetThrownCode([&] { GADoc{folder_ / "second.pdf"}; }), GACode::kPassword);
      // Without compression the page's text is legible in an unencrypted file, so finding it here
      // would mean that the stream was written in the clear.
      EXPECT_EQ(ReadTestFile(folder_ / "second.pdf").find("Hello"), std::string::npos);
    }
    GADoc copy(folder_ / "second.pdf", GBuffer(way.level ? "user" : ""));
    EXPECT_EQ(GetTitle(copy), "Changed (\\) \r");
    EXPECT_TRUE(copy.GetRoot().Get("New"_name).Is(kGADict));
    GBuffer content;
    GetPage(copy).GetStream("Contents"_name).GetDecodedData(content);
    EXPECT_EQ(content.ToStdString(), "BT /F1 12 Tf 20 50 Td (Hello) Tj ET");
    copy.GetFileID(sameID, newID);
    EXPECT_TRUE(sameID == firstID);
    EXPECT_FALSE(newID == secondID);
    copy.Close();
  }
}

// Each step by which a save changes files fails in turn, until one save meets no fault.
TEST_F(Save, NoFaultCostsTheOldFileOrTheChanges) {
  struct {
    const char* name;
    std::uint32_t mode;
    bool toOwnFile;
    std::int32_t compression = 0;
  } const ways[] = {{"full", 0, true},
                    {"update", 2, true},
                    {"full elsewhere", 0, false},
                    {"update elsewhere", 2, false},
                    {"merged and packed", 1, true, 3}};
  for (const auto& way : ways) {
    SCOPED_TRACE(way.name);
    // Written anew for each way, because the successful save that ends a way may have replaced
    // old.pdf.
    const GPathName path = SaveNew("old.pdf");
    const std::string before = ReadTestFile(path);
    GADoc doc(path);
    SetTitle(doc, "Kept in memory");
    const GPathName target = way.toOwnFile ? path : folder_ / "other.pdf";
    // The same document is saved again and again while the fault moves on by one step each time.
    // The loop ends at the first save that throws nothing, which is then the one that is read back
    // below.
    for (int step = 0;; ++step) {
      SCOPED_TRACE(step);
      // Keeps the loop from running forever if the save fails for some other reason than the
      // fault.
      ASSERT_LT(step, 200);
      GFileFault fault(step);
      GADocSaveParams params(way.mode, target);
      params.SetCompressionMode(way.compression);
      const std::int32_t code = GetThrownCode([&] { doc.Save(params); });
      if (code == 0) break;
      // These are ASSERTs because the next turn uses the same file and the same document: had a
      // failed save changed either, the later turns would prove nothing.
      ASSERT_EQ(ReadTestFile(path), before) << fault.GetCall();
      ASSERT_EQ(folder_.List(), std::set<std::string>{"old.pdf"}) << fault.GetCall();
      ASSERT_EQ(GetTitle(doc), "Kept in memory");
      ASSERT_TRUE(doc.IsModified());
    }
    doc.Close();
    GADoc saved(target);
    EXPECT_EQ(GetTitle(saved), "Kept in memory");
    saved.Close();
    // Otherwise the next way would find other.pdf in the folder, and the comparison with List
    // would fail after its first fault.
    GFileSystem::DeleteFileNoThrow(folder_ / "other.pdf");
  }
}

TEST_F(Save, ARefusalHasItsCode) {
  GADoc doc(SaveNew("a.pdf"));
  {
    // EROFS is what the system reports for a file system mounted read-only. The block ends the
    // fault before the document is closed.
    const GFileFault fault(0, EROFS, true);
    EXPECT_EQ(GetThrownCode([&] { doc.Save(GADocSaveParams()); }), GACode::kNotWritable);
  }
  doc.Close();
}

TEST_F(Save, NothingTakesThePlaceOfWhatAnotherProgramSavesMeanwhile) {
  const GPathName path = SaveNew("a.pdf"), other = SaveNew("b.pdf");
  const std::string text = ReadTestFile(other);
  GADoc doc(path);
  SetTitle(doc, "Second");
  GADocSaveParams params;
  // The finisher runs before the new data take the place of the old file, so this rename falls
  // between the opening of a.pdf and its replacement. It puts b.pdf there in one step, and the
  // save has to notice that a.pdf is no longer the file it opened.
  params.SetFinisher([&](const GASavedFile&) { std::filesystem::rename(other.GetNative(), path.GetNative()); });
  EXPECT_EQ(GetThrownCode([&] { doc.Save(params); }), GACode::kFileChanged);
  EXPECT_EQ(ReadTestFile(path), text);
  doc.Close();
}

// Such as when other threads have opened all files that the process may have.
TEST_F(Save, ADocumentThatCantBeReadAgainAfterItsSaveIsReadLater) {
  if (!CanDoWithoutFiles()) GTEST_SKIP();
  const GPathName path = SaveNew("a.pdf");
  GADoc doc(path);
  SetTitle(doc, "Second");
  rlimit usual;
  getrlimit(RLIMIT_NOFILE, &usual);
  GADocSaveParams params(0, path);
  params.SetFinisher([&](const GASavedFile&) {
    // A soft limit of 0 makes further opens fail, while descriptors that are already open go on
    // working. The hard limit stays as it was, since a process without privileges couldn't raise
    // it again.
    const rlimit none = {0, usual.rlim_max};
    setrlimit(RLIMIT_NOFILE, &none);
  });
  // The code is kept in a variable so that the limit can be restored before the first expectation;
  // reporting and reading need files too.
  const std::int32_t code = GetThrownCode([&] { doc.Save(params); });
  setrlimit(RLIMIT_NOFILE, &usual);
  EXPECT_EQ(code, 0);
  EXPECT_EQ(GetTitle(doc), "Second");
  // A second change and save show that the document isn't merely readable again but has found its
  // way back to the file.
  SetTitle(doc, "Third");
  doc.Save(GADocSaveParams(0, path));
  doc.Close();
  GADoc saved(path);
  EXPECT_EQ(GetTitle(saved), "Third");
  saved.Close();
}

// A network folder that went away for a moment.
TEST_F(Save, AFileThatIsOutOfReachIsNoNewDocument) {
  const GPathName path = SaveNew("a.pdf");
  {
    // Without rights to the folder, the lookup of the path itself fails. This must not be taken
    // for a file that doesn't exist, for which a new document could be begun. The rights return
    // only after the block, when the user is back to normal.
    chmod(folder_.GetPath().c_str(), 0);
    const OrdinaryUser user;
    EXPECT_NE(GetThrownCode([&] { GADoc doc(path); }), 0);
  }
  chmod(folder_.GetPath().c_str(), 0700);
  GADoc doc(path);
  const GPathName away = folder_ / "away.pdf";
  doc.Close();
  rename(path.c_str(), away.c_str());
  EXPECT_NE(GetThrownCode([&] { doc.Open(); }), 0);
  GADoc late(new GADocNativeImp(path, GBuffer(), true, nullptr));  // it went between a look at it and its opening
  EXPECT_NE(GetThrownCode([&] { late.Open(); }), 0);
  rename(away.c_str(), path.c_str());
  // The same object opens once the file is back, so a failed Open must leave it in a state from
  // which it can be tried again.
  doc.Open();
  EXPECT_EQ(GetTitle(doc), "First");
  doc.Close();
}

TEST_F(Save, AKilledProcessLeavesTheOldFileAndNothingElse) {
  const GPathName path = SaveNew("a.pdf");
  const std::string before = ReadTestFile(path);
  for (const std::uint32_t mode : {0u, GADocSaveParams::kIncremental, GADocSaveParams::kLinearize}) {
    GADoc doc(path);
    GADocSaveParams params(mode);
    params.SetFinisher([](const GASavedFile&) { raise(SIGKILL); });
    // The child gets a copy of the open document and dies in the finisher, in the middle of its
    // save. The parent's copy knows nothing of that save and is closed as usual.
    const pid_t child = fork();
    // Reached only if the finisher didn't kill the child. _exit then skips destructors and exit
    // handlers, so the child can't clean up the folder that the parent still uses, and WIFSIGNALED
    // fails in the parent.
    if (child == 0) _exit(GetThrownCode([&] { doc.Save(params); }) != 0);
    int status = 0;
    waitpid(child, &status, 0);
    EXPECT_TRUE(WIFSIGNALED(status));
    EXPECT_EQ(ReadTestFile(path), before);
    // SIGKILL leaves no time to clean up, so whatever the save had given a name in the folder by
    // then would be listed here.
    EXPECT_EQ(folder_.List(), std::set<std::string>{"a.pdf"});
    doc.Close();
  }
}

// Points the folder for temporary files to one of the test's own, so that its contents can be
// listed without what other programs put there.
class NewDocument : public Save {
 protected:
  NewDocument() { GFileSystem::SetSpecialFolder(kSystemGlobalTempFolder, work_.GetPath()); }
  ~NewDocument() override { GFileSystem::SetSpecialFolder(kSystemGlobalTempFolder, usual_); }

  // Members are initialized before the constructor's body runs, so this still holds the folder
  // from before the redirection. The destructor's body restores it before work_ is destroyed.
  const GPathName usual_ = GFileSystem::GetSpecialFolder(kSystemGlobalTempFolder);
  TestFolder work_;
};

TEST_F(NewDocument, HasNoFileThatCouldStayBehind) {
  GADoc doc = MakeDoc();
  EXPECT_EQ(work_.List(), std::set<std::string>());
  doc.Close();
  // Nothing was saved, so there is no file in work_ to go back to, and Open still has to give a
  // document.
  doc.Open();
  EXPECT_EQ(doc.GetPDFFile()->GetLength(), 114);
  doc.Close();
}

TEST_F(NewDocument, LeavesAloneWhatTookItsName) {
  // With a target the save goes to a.pdf and work_ gains nothing. Without one the document would
  // take its own name, which is occupied by then, so it has to find another and work_ gains one
  // file.
  for (const bool hasTarget : {true, false}) {
    GADoc doc = MakeDoc();
    const GPathName name = doc.GetPathName();
    WriteTestFile(name, "another's");
    const std::set<std::string> before = work_.List();
    GADocSaveParams params(GADocSaveParams::kIncremental, hasTarget ? folder_ / "a.pdf" : GPathName());
    {
      // The first attempt runs out of space, and the second, after the block, must succeed with
      // the same parameters and still keep away from the occupied name.
      const GFileFault fault(1, ENOSPC, true);
      EXPECT_NE(GetThrownCode([&] { doc.Save(params); }), 0);
    }
    doc.Save(params);
    EXPECT_EQ(work_.List().size(), before.size() + (hasTarget ? 0 : 1));
    ExpectSound(doc.GetPathName());
    doc.Close();
    EXPECT_EQ(ReadTestFile(name), "another's");
  }
}

TEST_F(Save, EachPermissionIsWritten) {
  using S = GASecuritySettings;
  // The expected P is the sum of the bits that the standard defines for the revision. Printing in
  // full, for example, with changes to pages gives 4 + 2048 + 1024 = 3076, and annotations with
  // forms give 32 + 256 = 288.
  struct {
    GASecuritySettings settings;
    const char* shown;
  } const cases[] = {
      {{S::kRC4With40Bits, S::kPrintNothing, S::kChangeNothing, S::kCopyNothing}, "R = 2 P = 0"},
      {{S::kRC4With40Bits, S::kPrintAll, S::kChangeNothing, S::kCopyNothing}, "R = 2 P = 4"},
      {{S::kRC4With40Bits, S::kPrintNothing, S::kChangeLayout, S::kCopyNothing}, "R = 2 P = 8"},
      {{S::kRC4With40Bits, S::kPrintNothing, S::kChangeAnnotations, S::kCopyAll}, "R = 2 P = 48"},
      {{S::kRC4With128Bits, S::kPrintLowResolution, S::kChangeNothing, S::kCopyNothing, S::kEncryptMetadata},
       "R = 3 P = 4"},
      {{S::kRC4With128Bits, S::kPrintAll, S::kChangePages, S::kCopyNothing, S::kEncryptMetadata}, "R = 3 P = 3076"},
      {{S::kRC4With128Bits, S::kPrintNothing, S::kChangeForms, S::kCopyForAccessibility, S::kClearMetadata},
       "R = 4 P = 768"},
      {{S::kAES128, S::kPrintNothing, S::kChangeAnnotations, S::kCopyNothing}, "R = 4 P = 288"},
      {{S::kAES128, S::kPrintNothing, S::kChangeAll, S::kCopyNothing}, "R = 4 P = 296"},
      {{S::kAES128, S::kPrintNothing, S::kChangeNothing, S::kCopyAll, S::kClearMetadata}, "R = 4 P = 528"},
  };
  for (const auto& item : cases) {
    GADocSaveParams params;
    params.SetSecuritySettings(item.settings);
    params.SetOwnerPassword(GBuffer("owner"));
    const GPathName path = SaveNew("a.pdf", params);
    const std::string shown = Run("qpdf --show-encryption " + path.GetNative());
    // If qpdf prints something else, both stay 0 and the comparison fails with "R = 0 P = 0",
    // which matches no case.
    int revision = 0, word = 0;
    std::sscanf(shown.c_str(), "R = %d P = %d", &revision, &word);
    // P is a signed number in which reserved bits may be set, so it is usually negative. The mask
    // leaves the bits that the revision knows: -60 & 0x3C is 4. Revision 2 knows four of them,
    // later ones four more.
    const int known = revision == 2 ? 0x3C : 0xF3C;
    EXPECT_EQ("R = " + std::to_string(revision) + " P = " + std::to_string(word & known), item.shown);
    EXPECT_EQ(ReadTestFile(path).find("Hello"), std::string::npos);
  }
}

TEST_F(Save, TheValueOfASignatureIsNeverEncrypted) {
  GADoc doc = MakeDoc();
  // No Type is set, so ByteRange beside Contents is what makes this look like a signature.
  const GADict signature(doc, kGAIndirect);
  signature.Put("ByteRange"_name, GAArray(doc));
  signature.Put("Contents"_name, GAString(doc, GBuffer("the value")));
  signature.Put("Name"_name, GAString(doc, GBuffer("the signer")));
  doc.GetRoot().Put("Signature"_name, signature);
  GADocSaveParams params(GADocSaveParams::kLinearize, folder_ / "a.pdf");
  params.SetUserPassword(GBuffer("user"));
  doc.Save(params);
  EXPECT_EQ(doc.GetEncryptionKind(), 64) << "AES without a level";
  const std::string text = ReadTestFile(folder_ / "a.pdf");
  EXPECT_NE(text.find("(the value)"), std::string::npos);
  EXPECT_EQ(text.find("the signer"), std::string::npos);
  // Reading has to make the same exception as writing: if Contents were decrypted although it
  // stands in the clear, garbage would come out, while Name does need decryption.
  EXPECT_EQ(doc.GetRoot().GetDict("Signature"_name).GetString("Contents"_name).GetBytes().View(), "the value");
  EXPECT_EQ(doc.GetRoot().GetDict("Signature"_name).GetString("Name"_name).GetBytes().View(), "the signer");
  doc.Close();
}

TEST_F(Save, SecurityIsKeptChangedAndRemoved) {
  GADocSaveParams params;
  GASecuritySettings settings;
  settings.level = GASecuritySettings::kAES128;
  settings.printing = GASecuritySettings::kPrintNothing;
  settings.changes = GASecuritySettings::kChangeAnnotations;
  settings.copying = GASecuritySettings::kCopyForAccessibility;
  params.SetSecuritySettings(settings);
  params.SetOwnerPassword(GBuffer("owner"));
  // With an owner password alone, the file opens without a password but with the restricted rights
  // of a user.
  const GPathName path = SaveNew("a.pdf", params);
  EXPECT_EQ(ReadTestFile(path).substr(0, 9), "%PDF-1.6\r");  // the first that knows AES
  const std::string shown = Run("qpdf --show-encryption " + path.GetNative());
  EXPECT_NE(shown.find("R = 4"), std::string::npos) << shown;
  EXPECT_NE(shown.find("print high resolution: not allowed"), std::string::npos) << shown;
  EXPECT_NE(shown.find("modify annotations: allowed"), std::string::npos) << shown;

  GADoc user(path);
  EXPECT_EQ(user.GetEncryptionKind(), 64);
  // The bit 0x100 is clear for the user here and set for the owner below.
  EXPECT_EQ(user.GetPermissions() & 0x101, 0u);
  SetTitle(user, "By the user");
  GADocSaveParams change(0, path);
  change.SetUserPassword(GBuffer("mine"));
  EXPECT_EQ(GetThrownCode([&] { user.Save(change); }), GACode::kPasswordRights);
  user.Save(GADocSaveParams());  // the security stays, and what failed is forgotten
  user.Close();

  GADoc owner(path, GBuffer("owner"));
  EXPECT_EQ(GetTitle(owner), "By the user");
  EXPECT_EQ(owner.GetPermissions() & 0x100, 0x100u);
  // Appending alone would leave the page's stream encrypted in the old part. The test looks for
  // (Hello) in the clear afterwards, so removing security has to write the old objects again in
  // spite of the incremental mode.
  owner.Save(GADocSaveParams(GADocSaveParams::kIncremental).SetRemoveSecurity(true));
  EXPECT_FALSE(owner.IsEncrypted());
  owner.Close();
  ExpectSound(path);
  EXPECT_NE(ReadTestFile(path).find("(Hello)"), std::string::npos);
}

TEST_F(Save, APackedCatalogIsReadWhereMetadataStandInTheClear) {
  GADoc doc = MakeDoc();
  doc.GetRoot().Remove("Type"_name);  // so it goes into an object stream, where other writers put any catalog
  GADocSaveParams params(0, folder_ / "a.pdf");
  params.SetSecuritySettings({.level = GASecuritySettings::kAES128, .metadata = GASecuritySettings::kClearMetadata});
  params.SetOwnerPassword(GBuffer("owner"));
  params.SetCompressionMode(3);
  doc.Save(params);
  doc.Close();
  GADoc copy(folder_ / "a.pdf");
  EXPECT_TRUE(GetPage(copy).Contains("Contents"_name));
  // A reader that failed on the catalog and rebuilt the document by a search might still find the
  // page, so the check above isn't enough by itself.
  EXPECT_FALSE(copy.WasRepaired());
  copy.Close();
}

// Others write strings without encrypting them, and streams without padding. That costs neither them nor the file.
TEST_F(Save, WhatIsBadlyEncryptedIsReadAsFarAsItGoes) {
  GADocSaveParams params;
  GASecuritySettings settings;
  settings.level = GASecuritySettings::kAES128;
  params.SetSecuritySettings(settings);
  params.SetOwnerPassword(GBuffer("owner"));
  const GPathName path = SaveNew("a.pdf", params);
  std::string text = ReadTestFile(path);
  // The 35 bytes of page content are padded to 48, and 16 bytes of initialization vector in front
  // make 64.
  const std::size_t length = text.find("/Length 64"), box = text.find("/MediaBox\r[ 0 0 200 100\r]");
  ASSERT_NE(length, std::string::npos);
  ASSERT_NE(box, std::string::npos);
  // Changes the last byte of the encrypted data. With chained blocks this garbles the last 16
  // bytes of the text, its padding included, and leaves the 32 before them intact, which are
  // compared below.
  text[text.find("\nendstream", length) - 1] ^= 1;
  // The new text has 25 bytes like the old one, so the offsets in the cross-reference table stay
  // right. Its strings are shorter than an initialization vector of 16 bytes and can't be AES
  // data.
  text.replace(box, 25, "/X (plain) /Y (text) /Z 1");
  WriteTestFile(path, text);

  GADoc doc(path);
  EXPECT_EQ(GetPage(doc).GetString("X"_name).GetBytes().View(), "plain");
  GBuffer content;
  GetPage(doc).GetStream("Contents"_name).GetDecodedData(content);
  EXPECT_GE(content.GetLength(), 47);  // one end in 256 looks like padding of one byte
  EXPECT_EQ(content.View().substr(0, 32), "BT /F1 12 Tf 20 50 Td (Hello) Tj");
  doc.Save(GADocSaveParams(0, folder_ / "b.pdf"));
  doc.Close();
  GADoc saved(folder_ / "b.pdf");
  EXPECT_EQ(GetPage(saved).GetString("X"_name).GetBytes().View(), "plain");
  saved.Close();
}

TEST_F(Save, ANullObjectStaysNull) {
  const GPathName path = SaveNew("a.pdf");
  GADoc doc(path);
  doc.GetRoot().Put("Outlines"_name, GANumber(doc, 12345, kGAIndirect));
  doc.Save(GADocSaveParams());
  doc.Close();
  std::string text = ReadTestFile(path);
  const std::size_t at = text.find(" obj\r12345\r");
  ASSERT_NE(at, std::string::npos) << text;
  // The number begins 5 bytes after the match, behind " obj\r". The space after null keeps the
  // length at 5, so no offset moves.
  WriteTestFile(path, text.replace(at + 5, 5, "null "));
  for (const std::uint32_t mode : {0u, 2u}) {
    GADoc damaged(path);
    EXPECT_TRUE(damaged.GetRoot().Get("Outlines"_name).IsNull());
    // New objects must not get the number to which the catalog still refers.
    for (int i = 0; i < 5; ++i) {
      damaged.GetRoot().Put(GInternedName("K" + std::to_string(i)), GADict(damaged, kGAIndirect));
    }
    damaged.Save(GADocSaveParams(mode, folder_ / "b.pdf"));
    EXPECT_TRUE(damaged.GetRoot().Get("Outlines"_name).IsNull());
    damaged.Close();
    if (mode != 0) continue;
    // A new file's table is one section without gaps: its rows of 20 bytes reach from the header to the trailer.
    const std::string saved = ReadTestFile(folder_ / "b.pdf");
    // The 8 is the length of the text sought, so this is where the number of rows begins; stoul
    // stops at the line end after it.
    const std::size_t count = saved.find("\rxref\r0 ") + 8;
    // The rows start after that line end. With 12 of them, the trailer has to follow 240 bytes
    // later.
    EXPECT_EQ(saved.find("trailer"), saved.find('\r', count) + 1 + 20 * std::stoul(saved.substr(count))) << saved;
  }
}

TEST_F(Save, VersionsOfHeaderAndCatalog) {
  const GPathName path = SaveNew("a.pdf");
  std::int32_t major, minor;
  GADoc doc(path);
  doc.SetPDFVersion(1, 7);
  EXPECT_TRUE(doc.GetRoot().GetName("Version"_name).EqualsCString("1.7"));
  doc.Save(GADocSaveParams());
  doc.GetPDFVersion(major, minor);
  EXPECT_EQ(major * 10 + minor, 17);
  // A version in the catalog counts only if it is later than the header's, so the entry can't
  // express 1.3 and has to go; the full save then writes 1.3 into the header.
  doc.SetPDFVersion(1, 3);
  EXPECT_FALSE(doc.GetRoot().Contains("Version"_name));
  doc.Save(GADocSaveParams());
  doc.Close();
  EXPECT_EQ(ReadTestFile(path).substr(0, 9), "%PDF-1.3\r");

  // An update touches the header only to name a version that the catalog can't, and not under a signature.
  doc.Open();
  doc.Save(GADocSaveParams(GADocSaveParams::kIncremental, path, 1, 2));
  EXPECT_EQ(ReadTestFile(path).substr(0, 9), "%PDF-1.2\r");
  const GADict form(doc);
  // 3 is 1 for existing signatures plus 2 for a file that may only be appended to. A signature
  // covers the header's bytes, so a change there would break it.
  form.Put("SigFlags"_name, GANumber(doc, 3));
  doc.GetRoot().Put("AcroForm"_name, form);
  // 1.3 is later than the header's 1.2, so the catalog can name it and the header keeps its bytes.
  doc.Save(GADocSaveParams(GADocSaveParams::kIncremental, path, 1, 3));
  EXPECT_EQ(ReadTestFile(path).substr(0, 9), "%PDF-1.2\r");

  GADocSaveParams packed(GADocSaveParams::kIncremental);
  // Object streams came with PDF 1.5, so packing has to raise the version from 1.3.
  packed.SetCompressionMode(3);
  GetPage(doc).Put("New"_name, GADict(doc, kGAIndirect));
  doc.Save(packed);
  doc.GetPDFVersion(major, minor);
  EXPECT_EQ(major * 10 + minor, 15);
  EXPECT_TRUE(GetPage(doc).Get("New"_name).IsInObjectStream());
  EXPECT_FALSE(doc.GetInfo().IsInObjectStream());
  doc.Close();
  ExpectSound(path);
}

// Poppler takes the numbers of object streams for offsets, and loses objects with long texts in front of those.
TEST_F(Save, PopplerReadsLongTextsBesideObjectStreams) {
  GADoc doc = MakeDoc();
  const GAArray contents(doc);
  // Twenty notes of 300 letters take up more than 6000 bytes, and the 3000 objects added below
  // raise the numbers of later object streams to values that can fall into that range when taken
  // for offsets.
  for (int i = 0; i < 20; ++i) {
    const GADict dict(doc);
    dict.Put("Note"_name, GAString(doc, GBuffer(std::string(300, 'x').c_str())));
    contents.Append(GAStream(doc, dict, GBuffer("BT /F1 9 Tf (Word) Tj ET"), {}));
  }
  GetPage(doc).Put("Contents"_name, contents);
  for (const std::uint32_t mode : {0U, GADocSaveParams::kIncremental}) {
    const GAArray packed(doc, kGAIndirect);
    for (int i = 0; i < 3000; ++i) packed.Append(GADict(doc, kGAIndirect));
    // Two different keys keep the objects of the first pass in use while the second adds its own
    // by an update.
    doc.GetRoot().Put(mode == 0 ? "Old"_name : "New"_name, packed);
    GADocSaveParams params(mode, folder_ / "a.pdf");
    params.SetCompressionMode(3);
    doc.Save(params);
    const std::string text = Run("pdftotext " + (folder_ / "a.pdf").GetNative() + " -");
    EXPECT_EQ(text.find("Error"), std::string::npos) << mode << text;
  }
  doc.Close();
  ExpectSound(folder_ / "a.pdf");
}

TEST_F(Save, NothingStaysInAnObjectStreamWhereTheDocumentIsToHaveNone) {
  GADocSaveParams packed;
  packed.SetCompressionMode(3);
  GADoc doc(SaveNew("a.pdf", packed));
  // Default parameters keep the packing that the file already has; the setting below is what ends
  // it.
  doc.Save(GADocSaveParams());
  EXPECT_NE(ReadTestFile(folder_ / "a.pdf").find("/ObjStm"), std::string::npos);
  doc.SetIntSetting(kGAWithoutObjectStreams);
  doc.Save(GADocSaveParams());
  EXPECT_EQ(ReadTestFile(folder_ / "a.pdf").find("/ObjStm"), std::string::npos);
  doc.Close();
}

TEST_F(Save, RevisionsAreKnownByTheirEnds) {
  const GPathName path = SaveNew("a.pdf");
  const std::size_t first = ReadTestFile(path).size();
  GADoc doc(path);
  const GADict info = doc.GetInfo();
  const std::uint32_t number = info.GetObjectNumber();
  SetTitle(doc, "Second");
  doc.Save(GADocSaveParams(GADocSaveParams::kIncremental));
  std::vector<std::uint64_t> ends;
  doc.GetRevisionOffsets(ends);
  ASSERT_EQ(ends.size(), 2u);
  EXPECT_EQ(ends[1], ReadTestFile(path).size());
  EXPECT_EQ(doc.FindRevision(first), 0);
  // An offset a few bytes past the end of a revision isn't the end of one.
  EXPECT_EQ(doc.FindRevision(first + 8), -1);
  // The update writes the information dictionary again under the same number, so the object stands
  // twice: before the old end of the file for revision 0, and after it for revision 1.
  EXPECT_LT(doc.GetByteOffsetInRevision(number, 0, 0), first);
  EXPECT_GE(doc.GetByteOffsetInRevision(number, 0, 1), first);
  doc.Close();
}

TEST_F(Save, EveryIndirectObjectBeginsALine) {
  GADoc doc = MakeDoc();
  const GADict root = doc.GetRoot();
  root.Put("A"_name, GAName(doc, "Name"_name, kGAIndirect));
  root.Put("B"_name, GAString(doc, GBuffer("text"), kGAIndirect));
  root.Put("C"_name, GANumber(doc, 12345, kGAIndirect));
  root.Put("D"_name, GABool(doc, true, kGAIndirect));
  doc.Save(GADocSaveParams(0, folder_ / "a.pdf"));
  doc.Close();
  const std::string text = ReadTestFile(folder_ / "a.pdf");
  for (const char* value : {"/Name", "(text)", "12345", "true"}) {
    // A reader would also accept these values without line ends around them, so the check is on
    // the bytes and not on a document that is read back.
    EXPECT_NE(text.find(std::string(" obj\r") + value + "\rendobj"), std::string::npos) << value;
  }
}

// LibreOffice no longer opens it once other bytes stand around it, but it holds what was taken off the pages since.
TEST_F(Save, TheEditableSourceOfAHybridFileStaysBehind) {
  const GPathName path = folder_ / "a.pdf";
  GADoc doc = MakeDoc();
  doc.GetRoot().Put("Source"_name, GAStream(doc, GADict(doc), GBuffer("Secret"), {}));
  doc.Save(GADocSaveParams(0, path));
  doc.Close();
  std::string hybrid = ReadTestFile(path);
  const std::size_t entry = hybrid.find("/Source "), end = hybrid.find('R', entry) + 1;
  // Starts at the space after /Source, so it holds a reference such as " 7 0 R" and can directly
  // follow /odt in the trailer.
  const std::string source = hybrid.substr(entry + 7, end - entry - 7);
  // Spaces of the same length keep the offsets of later objects. The insertion into the trailer
  // needs no such care, as it stands behind the objects and the table.
  hybrid.replace(entry, end - entry, end - entry, ' ');
  hybrid.insert(hybrid.find("<<", hybrid.find("trailer")) + 2, "/DocChecksum/AB/AdditionalStreams[/odt" + source + "]");
  for (const std::int32_t compression : {0, 3}) {
    // Written again for each compression, because the save replaces the hybrid file.
    WriteTestFile(path, hybrid);
    ExpectSound(path);
    GADoc opened(path);
    GADocSaveParams params;
    params.SetCompressionMode(compression);
    opened.Save(params);
    opened.Close();
    ExpectSound(path);
    const std::string text = ReadTestFile(path);
    for (const char* word : {"Secret", "AdditionalStreams", "DocChecksum"}) {
      EXPECT_EQ(text.find(word), std::string::npos) << word;
    }
  }
}

// An update keeps the bytes that they were given for; the signature of a certified document is no such right.
TEST_F(Save, UsageRightsStayWithTheirBytes) {
  const GPathName path = SaveNew("a.pdf");
  for (const std::uint32_t mode : {GADocSaveParams::kIncremental, GADocSaveParams::kLinearize, 0u}) {
    for (const bool isCertified : {true, false}) {
      GADoc doc(path);
      const GADict permissions(doc, kGAIndirect);
      for (const auto& key : {"UR"_name, "UR3"_name}) permissions.Put(key, GADict(doc, kGAIndirect));
      if (isCertified) permissions.Put("DocMDP"_name, GADict(doc, kGAIndirect));
      doc.GetRoot().Put("Perms"_name, permissions);
      doc.Save(GADocSaveParams(mode));
      const GAObject saved = doc.GetRoot().Get("Perms"_name);
      const std::int32_t count = saved.Is(kGADict) ? GADict::FromObject(saved).GetCount() : -1;
      // An update keeps UR and UR3, and DocMDP if it is there, which makes 2 or 3. Any other save
      // drops the two: DocMDP alone leaves 1, and without it the whole Perms entry goes, shown as
      // -1.
      EXPECT_EQ(count, mode == GADocSaveParams::kIncremental ? 2 + isCertified : isCertified ? 1 : -1) << mode;
      doc.Close();
      ExpectSound(path);
    }
  }
}

TEST_F(Save, NumbersKeepTheirDigits) {
  // PDF has no exponents, so 1e20 is written out. Rounding noise goes, as in 0.1 + 0.2 or a float
  // such as 0.001f, but small values keep significant digits: six places would turn 1.0 / 300000
  // into 0.000003. The space before each text separates the elements, so the texts can be joined
  // into the whole array.
  struct {
    double value;
    const char* text;
  } const cases[] = {{0.70710679, " 0.70710679"},
                     {0.1 + 0.2, " 0.3"},
                     {-0.0, " 0"},
                     {1e-7, " 0.0000001"},
                     {-12.5, " -12.5"},
                     {1e15, " 1000000000000000"},
                     {595.276, " 595.276"},
                     {1.0 / 2048, " 0.00048828125"},
                     {2.0 / 3, " 0.666667"},
                     {1.0 / 300000, " 0.000003333333"},  // of the matrix of a pattern
                     {0.001f, " 0.001"},
                     {0.1f, " 0.1"},
                     {1e20, " 100000000000000000000.0"}};
  GADoc doc = MakeDoc();
  const GAArray array(doc);
  std::string expected = "[";
  for (const auto& item : cases) {
    array.Append(GANumber(doc, item.value));
    expected += item.text;
  }
  doc.GetRoot().Put("N"_name, array);
  doc.Save(GADocSaveParams(0, folder_ / "a.pdf"));
  doc.Close();
  EXPECT_NE(ReadTestFile(folder_ / "a.pdf").find(expected + "\r]"), std::string::npos);
}

TEST_F(Save, AWrongLengthIsPutRight) {
  const GPathName path = SaveNew("a.pdf");
  const std::string text = ReadTestFile(path);
  // Too long, too short, negative and absent. Each text has the 10 bytes of the original, so
  // offsets stay valid and the length is the sole fault; the 35 bytes must then be found by the
  // end of the stream.
  for (const char* length : {"/Length 99", "/Length 03", "/Length -1", "/Lengtx 35"}) {
    SCOPED_TRACE(length);
    std::string damaged = text;
    damaged.replace(damaged.find("/Length 35"), 10, length);
    WriteTestFile(path, damaged);
    GADoc doc(path);
    GBuffer content;
    GetPage(doc).GetStream("Contents"_name).GetDecodedData(content);
    EXPECT_EQ(content.ToStdString(), "BT /F1 12 Tf 20 50 Td (Hello) Tj ET");
    doc.Save(GADocSaveParams(0, folder_ / "b.pdf"));
    doc.Close();
    ExpectSound(folder_ / "b.pdf");
  }
}

}  // namespace
