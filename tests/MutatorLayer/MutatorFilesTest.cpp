/*
 * Writes profiles and action lists as PDF files, reads them back and has qpdf, mutool and a Python
 * script judge the stored form independently. Inputs come from profile text through Write, or as
 * raw objects through WriteList and WriteStoredProfile, so that damage and old forms can be given
 * too. Changes and locks are set on the properties object that an open file owns and reach the
 * disk with the next save, after which tests open the path anew. Shell runs its commands in the
 * folder where Write and WriteList put their files.
 */
#include <gtest/gtest.h>

#include "BasicFrameworkCoreLayer/codecs/GCipherStream.h"
#include "BasicFrameworkCoreLayer/codecs/GMD5.h"
#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "BasicFrameworkCoreLayer/platform/GFileFault.h"
#include "BasicFrameworkCoreLayer/platform/GFileTypeRegistry.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "BasicFrameworkCoreLayer/streams/GStreamUtilities.h"
#include "MutatorLayer/compile/GmtActionListVisitors.h"
#include "MutatorLayer/files/GfmFactoryRegistry.h"
#include "MutatorLayer/files/GfmtEditorTool.h"
#include "MutatorLayer/itemcore/GpetItem.h"
#include "MutatorLayer/profiles/GmCanonicalText.h"
#include "PDFObjectActions/support/GOVSettingsCarrier.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "pdf-core/objects/GADefaultDoc.h"
#include "pdf-core/objects/GAObjectUtilities.h"
#include "tests/MutatorLayer/shared/ProfileBench.h"
#include "tools/profile-text/ProfileText.h"

namespace {

class MutatorFiles : public testing::Test, public ProfileBench {
 protected:
  // Both texts ask for 7 pages, and tests look for that 7 to see whether the content survived.
  static constexpr const char* kProfile = "profile \"Pages\"\nitem NumberOfPages error Pages=7";
  static constexpr const char* kList = "actions \"Pages\"\n1163 error NumOfPages=7 CompareOperator=3";

  GPathName Write(const char* text, const char* name) {
    WriteMutatorFile(text, "", (folder_ / name).GetNative());
    return folder_ / name;
  }
  // The status is that of the last command, while the braces collect the output of all. The line
  // break before the closing brace lets a script end in a here-document, whose END must stand
  // alone on its line.
  std::string Shell(const std::string& command) {
    EXPECT_EQ(std::system(("cd " + folder_.GetPath().GetNative() + " && { " + command + "\n} > out").c_str()), 0)
        << command;
    return ReadTestFile(folder_ / "out");
  }
  // The caller's entries come after the defaults in the same dictionary, so one such as /Version/3
  // gives a key for the second time; info goes into Info in the same way.
  GPathName WriteList(const std::string& entries, const std::string& info = "", const char* name = "stored.nal") {
    WriteTestFile(folder_ / name, TestPdf("root /NVRL:Norvane<</Lumarin<</ActionListDatabase[10 0 R]>>>> & obj 10 <<"
                                          "/Type/ActionList/Creator/Lumarin/Version 1"
                                          "/Info<</LastChanged(D:20240101000000Z)" +
                                          info + ">>" + entries + ">>")
                                      .GetBytes());
    return folder_ / name;
  }
  static void Lock(GmMutator& mutator, std::int32_t state = 1) {
    mutator.SetPassword(GBuffer("secret"));
    mutator.SetLockState(state);
  }
};

// RC4 and the check value, as another program would compute them.
constexpr const char* kUnlockScript = R"(python3 - <<'END'
import hashlib, subprocess
def rc4(key, data):
    s, j, out = list(range(256)), 0, bytearray()
    for i in range(256):
        j = (j + s[i] + key[i % len(key)]) % 256
        s[i], s[j] = s[j], s[i]
    i = j = 0
    for byte in data:
        i = (i + 1) % 256
        j = (j + s[i]) % 256
        s[i], s[j] = s[j], s[i]
        out.append(byte ^ s[(s[i] + s[j]) % 256])
    return bytes(out)
def show(key):
    return subprocess.check_output(['mutool', 'show', '-b', 'a.lpp', 'trailer/Root/NVRL:Norvane/JobProfile3/' + key])
key = rc4(b'secret', b'secret')
assert show('Epw') == key and b'Items' not in show('Data')
assert b'/Elm 4294967294' in subprocess.check_output(['qpdf', '--qdf', 'a.lpp', '-'])
assert show('Emd5') == hashlib.md5(b'-2' + key + show('Eal')).digest()
open('inner.lpp', 'wb').write(rc4(key, show('Eal')))
END)";

TEST_F(MutatorFiles, NewOnesHaveTheStoredForm) {
  Write(kProfile, "a.lpp");
  Write(kList, "a.nal");
  Shell("qpdf --check a.lpp && qpdf --check a.nal");
  EXPECT_EQ(Shell("qpdf --show-npages a.lpp; qpdf --show-npages a.nal"), "1\n2\n");
  EXPECT_EQ(Shell("mutool show -g a.lpp trailer/Root/NVRL:Norvane/JobProfile3/Version"), "3.00004\n");
  const GmProfileFile profile(folder_ / "a.lpp", false);
  EXPECT_EQ(DescribeObject(profile.GetProfile()->GetCategory(kGmPages)),
            "<</Items [<</100000 43 /100004 1 /100005 1 /6041 3 /6042 7 /6053 false /6054 0 /6055 0>>] /On (1)>>");
  EXPECT_FALSE(profile.GetProfile()->IsModified());
  const GmActionListFile list(folder_ / "a.nal", false);
  EXPECT_EQ(list.GetActionList()->GetName(), GString("Pages"));
  EXPECT_EQ(list.GetActionList()->GetActionCount(), 1);
  EXPECT_EQ(list.GetActionList()->GetMajorVersion(), 1);
}

TEST_F(MutatorFiles, DamagedOnesAreNotValid) {
  // Each of these alone spoils an otherwise valid file. An Elm of 1 announces a protected payload
  // that is not there, while 0 below is accepted.
  for (const char* entries :
       {"/Type/Other", "/Creator(Lumarin)", "/Version/3", "/Info 5", "/Info<<>>", "/Elm/A", "/Elm 1"}) {
    EXPECT_FALSE(GmAcquiredProfile(WriteStoredProfile("", entries)).IsValid()) << entries;
    EXPECT_FALSE(GmAcquiredActionList(WriteList(entries)).IsValid()) << entries;
  }
  for (const char* entries : {"/Version 3", "/Data[1]", "/Data[<</100008<<>>>>]"}) {
    EXPECT_FALSE(GmAcquiredActionList(WriteList(entries)).IsValid()) << entries;
  }
  // A list's version must be below 3, so 2.999 is still read, and a null under 100008 passes where
  // a dictionary is refused.
  for (const char* entries : {"/Version 2.999", "/Data[<</100008 null>>]", "/Elm 0"}) {
    EXPECT_TRUE(GmAcquiredActionList(WriteList(entries)).IsValid()) << entries;
  }
  EXPECT_FALSE(GmAcquiredProfile(WriteList("")).IsValid());
  EXPECT_FALSE(GmAcquiredProfile(folder_ / "missing.lpp").IsValid());
  // A payload that an older program left behind.
  EXPECT_TRUE(GmAcquiredActionList(WriteList("/Elm 1", "/LastChanged2(D:20230101000000Z)")).IsValid());
  const GPathName change = WriteList("", "/GlobalChangeInfo<</LastChanged(D:20240101000000Z)>>", "a.pdf");
  EXPECT_FALSE(GmActionListFile(change, false).IsWritable());
  EXPECT_TRUE(GmAcquiredActionList(change).IsValid());
}

TEST_F(MutatorFiles, ALockedProfileIsReadByAnotherProgram) {
  GmAcquiredProfile file(Write(kProfile, "a.lpp"));
  // A negative state is stored as unsigned: -2 becomes 4294967296 - 2 = 4294967294 in Elm, whereas
  // the check value hashes the text -2. The script asserts both.
  Lock(*file.GetProfile(), -2);
  ASSERT_TRUE(file.SaveToSource());
  // The script encrypts the password with itself to get the key, decrypts the payload with it and
  // leaves the result as inner.lpp. It must run before the loop, which opens that file as a
  // profile in its own right.
  Shell(kUnlockScript);
  for (const char* name : {"a.lpp", "inner.lpp"}) {
    const GmAcquiredProfile again(folder_ / name);
    ASSERT_TRUE(again.IsValid());
    EXPECT_EQ(GpetLoadOnlyItem(43, *again.GetProfile())->Get<std::int32_t>(6042), 7);
    EXPECT_FALSE(again.GetProfile()->IsModified());
  }
  EXPECT_EQ(file.GetProfile()->GetLockState(), -2);
  EXPECT_TRUE(file.GetProfile()->CheckPassword(GBuffer("secret")));
  EXPECT_FALSE(file.GetProfile()->CheckPassword(GBuffer("secrex")));
  EXPECT_FALSE(file.GetProfile()->CheckPassword(GBuffer()));

  // State 0 takes the payload away at the next save, and the item has to be readable from the
  // plain data again.
  file.GetProfile()->SetLockState(0);
  ASSERT_TRUE(file.SaveToSource());
  EXPECT_FALSE(file.GetProfile()->HasProtectedPayload());
  EXPECT_TRUE(GpetLoadOnlyItem(43, *file.GetProfile()));
}

TEST_F(MutatorFiles, ADamagedPayloadIsRefused) {
  // Locks a profile, lets change tamper with key and payload in place, writes both back and reads
  // the dictionary as new. change returns whether the check value is renewed, so a refusal can be
  // traced either to the check or to the content itself.
  const auto loadsWith = [&](auto change) {
    const auto file = MakeProfile(kProfile);
    Lock(*file->GetProfile());
    EXPECT_TRUE(file->GetProfile()->StoreProtectedPayload());
    const GADict root = file->GetProfile()->GetDictionary();
    GBuffer key, payload, digest;
    GADictGetStreamData(root, "Epw"_name, key);
    GADictGetStreamData(root, "Eal"_name, payload);
    const bool renewsCheck = change(key, payload);
    GMD5Digest(GBuffer("1" + key.ToStdString() + payload.ToStdString()), digest);
    root.Put("Epw"_name, GANewStreamFromBuffer(key, root.GetDoc()));
    root.Put("Eal"_name, GANewStreamFromBuffer(payload, root.GetDoc()));
    if (renewsCheck) root.Put("Emd5"_name, GANewStreamFromBuffer(digest, root.GetDoc()));
    return GmProfile(root).IsValid();
  };
  // Nothing is altered here, which proves that the digest above is computed as the reader does;
  // the refusals below then come from the tampering.
  EXPECT_TRUE(loadsWith([](GBuffer&, GBuffer&) { return true; }));
  EXPECT_FALSE(loadsWith([](GBuffer&, GBuffer& payload) { return payload.GetWritable()[12] ^= 1, false; }));
  EXPECT_FALSE(loadsWith([](GBuffer& key, GBuffer&) { return key.Clear(), true; }));

  GmAcquiredProfile locked(Write(kProfile, "a.lpp"));
  Lock(*locked.GetProfile());
  ASSERT_TRUE(locked.SaveToSource());
  // The payload becomes a profile that is itself locked, encrypted with the right key and given a
  // fitting check value, and is refused all the same. RC4 is symmetrical, so the reading cipher
  // encrypts as well.
  EXPECT_FALSE(loadsWith([&](GBuffer& key, GBuffer& payload) {
    GMemoryInStream inner(GfmReadFile(folder_ / "a.lpp"));
    GRC4EnDeCrypt cipher(inner, key);
    payload.Clear();
    return GInStreamReadAll(cipher, payload) > 0;
  }));
}

TEST_F(MutatorFiles, TheOldLockIsTakenOver) {
  const GmAcquiredActionList locked(WriteList("", "/LockState true/Password(old)"));
  GDateTime date;
  EXPECT_TRUE(locked.GetActionList()->GetLastChanged(date) && date.GetYear() == 2024);
  EXPECT_FALSE(locked.GetActionList()->IsModified());
  EXPECT_TRUE(locked.GetActionList()->CheckPassword(GBuffer("old")));
  EXPECT_FALSE(locked.GetActionList()->CheckPassword(GBuffer("new")));
  // An empty password leaves the list unlocked, whatever LockState says.
  EXPECT_FALSE(GmAcquiredActionList(WriteList("", "/LockState true/Password()")).GetActionList()->IsLocked());
}

TEST_F(MutatorFiles, ALockedListKeepsItsObjectsAndVariables) {
  GmAcquiredActionList file(Write("actions \"A\"\n1163 NumOfPages=$Count", "a.nal"));
  GSettingsStore action;
  file.GetActionList()->GetActionAt(0, action);
  action.SetBytes(GOVisitorBase::kDataTag, GBuffer("colour"), true);
  file.GetActionList()->GetRepository().StoreEntry(GBuffer("colour"), *GOVSettingsCarrier::MakePath());
  Lock(*file.GetActionList());
  // The second round saves a list that was already locked when last saved, which must neither lose
  // nor double the repository entry.
  for (int round = 0; round < 2; ++round) {
    file.GetActionList()->SetAuthor(GString("Me"));
    ASSERT_TRUE(file.SaveToSource());
    GmActionList& list = *file.GetActionList();
    ASSERT_TRUE(list.IsLocked() && list.GetActionAt(0, action));
    EXPECT_EQ(list.GetMajorVersion(), 2);
    EXPECT_EQ(list.GetRepository().GetEntry(action, GOVisitorBase::kDataTag).GetCount(), 1);
    EXPECT_EQ(list.GetRepository().ListEntryNames().GetCount(), 1);
  }
  // grep exits with 1 when it counts nothing, and Shell would take that as a failure; hence the
  // true.
  EXPECT_EQ(Shell("qpdf --qdf a.nal - | grep -ac 100000 || true"), "0\n");
}

TEST_F(MutatorFiles, AFailedSaveLosesNeitherTheFileNorTheChanges) {
  const auto tryAllSteps = [&](auto acquire, const GPathName& path, bool locked) {
    const std::string before = ReadTestFile(path);
    // Step by step the fault is set for a later file operation, until a round ends without it
    // having struck. Each round starts from the original file again.
    for (int step = 0;; ++step) {
      WriteTestFile(path, before);
      const auto file = acquire(path);
      file->GetFileProperties()->SetName(GString("Changed"));
      if (locked) Lock(static_cast<GmMutator&>(*file->GetFileProperties()));
      bool saved, struck;
      {
        // The fault must end with this block, since the retry and the reading below need working
        // files.
        const GFileFault fault(step);
        saved = file->SaveToSource();
        struck = fault.GetCall();
      }
      if (!saved) {
        EXPECT_EQ(ReadTestFile(path), before) << step;
        EXPECT_TRUE(file->SaveToSource()) << step;
      }
      const auto again = acquire(path);
      ASSERT_TRUE(again->IsValid()) << step;
      EXPECT_EQ(again->GetFileProperties()->GetName(), GString("Changed")) << step;
      const GADict root = static_cast<GmMutator&>(*again->GetFileProperties()).GetDictionary();
      EXPECT_NE(DescribeObject(root.Get("Data"_name)).find(" 7 "), std::string::npos) << step;
      if (!struck) break;
    }
  };
  for (const bool locked : {false, true}) {
    tryAllSteps([](auto& path) { return std::make_unique<GmAcquiredProfile>(path); }, Write(kProfile, "a.lpp"), locked);
    tryAllSteps([](auto& path) { return std::make_unique<GmAcquiredActionList>(path); }, Write(kList, "a.nal"), locked);
  }
}

TEST_F(MutatorFiles, TheDigestFollowsTheCanonicalText) {
  const GmAcquiredProfile file(WriteStoredProfile("/b[5.9 -0.5 -2.5 true null/N(s)]/B<</AB 1/A 2>>/c 10 0 R"));
  GBuffer text, digest;
  GmWriteCanonicalText(file.GetProfile()->GetDictionary().Get("Data"_name), text);
  // Keys come in byte order, B before b, and A before AB inside. Numbers are cut to whole ones, so
  // 5.9, -0.5 and -2.5 give 5, 0 and -2. The reference leads back to the dictionary that holds
  // Data, and there Data gives just its key, which keeps the walk from going round forever.
  EXPECT_TRUE(text.View().starts_with("BA2AB1b50-2truenullNscCreatorLumarinDataInfo")) << text.View();
  GmAcquiredProfile(WriteStoredProfile("/102<</On(1)>>")).GetProfile()->ComputeDigest(digest);
  EXPECT_EQ(digest.View(), Shell("printf Test030102On1 | md5sum").substr(0, 32));
}

TEST_F(MutatorFiles, OnlyAChangeStampsAProfile) {
  const GmAcquiredProfile file(WriteStoredProfile("/7(text)/8 8/101<</On 1>>/102<</On(001)>>"));
  GmProfile& profile = *file.GetProfile();
  // The calls up to the check ask for what already holds or remove what is not there, so none may
  // mark the profile as modified.
  profile.SetName(GString("Test"));
  profile.SetVersion(3, 0);
  profile.SetOldKeyString(7, GString("text"));
  profile.RemoveOldKey(9);
  profile.SetCategoryOn(kGmDocument, false);
  profile.SetCategoryOn(kGmPages, true);
  profile.SetCategoryItems(kGmFonts, GANull());
  EXPECT_TRUE(profile.GetOldKeyString(8).IsEmpty());
  EXPECT_FALSE(profile.IsModified());
  profile.SetVersion(2, 998);
  profile.SetDescription(GString("Old"));
  EXPECT_TRUE(profile.IsModified());
  EXPECT_EQ(profile.GetMinorVersion(), 998);
  EXPECT_TRUE(profile.GetDictionary().GetDict("Info"_name).Contains("Creator"_name));
}

TEST_F(MutatorFiles, ADirectProfileMovesToTheKeyOfItsVersion) {
  // The profile is a direct dictionary under JobProfile2, with no object of its own, so after the
  // move it must stand under the new key and no longer under the old.
  WriteTestFile(folder_ / "a.lpp",
                TestPdf("root /NVRL:Norvane<</JobProfile2<</Type/JobProfile/Creator/Lumarin/Version 2"
                        "/Info<</LastChanged(D:20240101000000Z)>>>>>>")
                    .GetBytes());
  GmProfileFile file(folder_ / "a.lpp", false);
  file.GetProfile()->SetVersion(3, 0);
  ASSERT_TRUE(file.Save());
  EXPECT_EQ(file.GetProfile()->GetMajorVersion(), 3);
  EXPECT_EQ(Shell("qpdf --qdf a.lpp - | grep -ao '/JobProfile[0-9]'"), "/JobProfile3\n");
}

TEST_F(MutatorFiles, ClientsKnowTheirOwnFiles) {
  const GFileTypeRecord *profiles = GFileTypeRegistry::FindByID(2), *lists = GFileTypeRegistry::FindByID(5);
  const GfmFileBaseFactoryClient& client = *GfmFactoryRegistry::GetInstance().FindClient(profiles);
  EXPECT_TRUE(client.OpenFile(Write(kProfile, "a.lpp"), profiles));
  // A good profile is refused under the record for lists, and a list under the one for profiles.
  EXPECT_FALSE(client.OpenFile(folder_ / "a.lpp", lists));
  EXPECT_FALSE(client.CreateAcquiredFile(Write(kList, "a.nal"), profiles));
  const auto profile = client.CreateNewAcquiredFile(profiles);
  EXPECT_TRUE(GpetGeneralFixesEnabled(static_cast<GmProfile&>(*profile->GetFileProperties())));
  const auto list = GfmFactoryRegistry::GetInstance().FindClient(lists)->CreateNewAcquiredFile(lists);
  EXPECT_EQ(static_cast<GmActionList&>(*list->GetFileProperties()).GetActionCount(), 1);
}

TEST_F(MutatorFiles, AnEditorNamesANewFileAfterItsContent) {
  struct Tree : GfmtEditorContext {
    void RescanFolderOf(const GPathName&) override {}
    void RemoveEntryAtPath(const GPathName&) override { ++removed; }
    void RedirectLinks(const GPathName&, const GPathName& to) override { linked = to; }
    GPathName SyncNameToFile(const GPathName& path) override { return path; }
    GPathName linked;
    int removed = 0;
  } tree;
  // The profile name A/B asks for A_B.lpp, as a slash cannot stand in a file name, and that place
  // is taken. The editor must find another name and not overwrite.
  WriteTestFile(folder_ / "A_B.lpp", "somebody else's");
  GmAcquiredProfile file(Write("profile A/B", "new.lpp"));
  GfmtEditorTool tool(file, &tree);
  tool.SetNewFile(true);
  ASSERT_TRUE(tool.CanSave() && tool.Commit());
  EXPECT_EQ(ReadTestFile(folder_ / "A_B.lpp"), "somebody else's");
  EXPECT_TRUE(GmAcquiredProfile(tree.linked).IsValid());
  EXPECT_EQ(tree.selection.Get(), GTable<GPathName>{tree.linked});

  // This tool goes away at the end of the statement without a commit, so its new file is dropped
  // from disk and tree.
  GfmtEditorTool(std::make_unique<GmAcquiredProfile>(Write(kProfile, "dropped.lpp")), &tree).SetNewFile(true);
  EXPECT_EQ(tree.removed, 1);
  // Left are the occupied A_B.lpp and the renamed profile; new.lpp and dropped.lpp are gone.
  EXPECT_EQ(folder_.List().size(), 2u);

  GfmReadOnlyFiles::GetInstance().Add(folder_.GetPath());
  EXPECT_FALSE(GfmtEditorTool(file, &tree).CanSave());
  EXPECT_FALSE(tool.Commit());
  // The collection of read-only files is shared by the whole program, so the folder must come out
  // again for later tests.
  GfmReadOnlyFiles::GetInstance().Remove(folder_.GetPath());
  EXPECT_EQ(GetThrownCode([] { GfmtEditorTool{std::unique_ptr<GfmAcquiredFile>()}; }), 2450);
}

}  // namespace
