/*
 * Checks the standard security handler in both directions: files encrypted by qpdf and Ghostscript
 * are opened here, and files saved here are judged by qpdf, mutool and pdfinfo. The usual path is
 * a document with known secrets, a save under passwords, a reopening with one of them, and a
 * comparison of contents, permissions and encryption kind. The tests write to the same path again
 * and again, so a document is closed before the next file takes its place. Some files are put
 * together by hand to get entries that a save would not write.
 */
#include "pdf-core/security/GAStandardSecurity.h"

#include <random>

#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "pdf-core/objects/GAExceptions.h"
#include "pdf-core/objects/GAObjectUtilities.h"
#include "tests/pdf-core/TestDoc.h"

namespace {

class Security : public DocTest {
 protected:
  static constexpr char kTitle[] = "A title of some secrecy";
  static constexpr char kMetadata[] = "<x:xmpmeta xmlns:x='adobe:ns:meta/'/>";

  // Metadata belong to the page, too: only the catalog's may stand in the clear, but others leave out all.
  static GADoc MakeSecretDoc() {
    const GADoc doc = MakeDoc();
    doc.GetInfo().PutStringIfChanged("Title"_name, GBuffer(kTitle));
    for (const GADict& owner : {doc.GetRoot(), GetPage(doc)}) {
      const GAStream metadata = GANewStreamFromBuffer(GBuffer(kMetadata), doc);
      metadata.GetDict().Put("Type"_name, GAName(doc, "Metadata"_name));
      metadata.GetDict().Put("Subtype"_name, GAName(doc, "XML"_name));
      owner.Put("Metadata"_name, metadata);
    }
    return doc;
  }
  static std::string GetData(const GADict& dict, const GInternedName& key) {
    GBuffer data;
    GADictGetStreamData(dict, key, data);
    return data.ToStdString();
  }
  // Covers what is encrypted in different ways: a string, the catalog's metadata, which may be
  // exempt, the page's metadata and an ordinary content stream.
  static void ExpectSecrets(const GADoc& doc) {
    EXPECT_EQ(doc.GetInfo().GetString("Title"_name).GetBytes().ToStdString(), kTitle);
    EXPECT_EQ(GetData(doc.GetRoot(), "Metadata"_name), kMetadata);
    EXPECT_EQ(GetData(GetPage(doc), "Metadata"_name), kMetadata);
    EXPECT_NE(GetData(GetPage(doc), "Contents"_name).find("(Hello) Tj"), std::string::npos);
  }
  std::string MakePassword() {
    // Gives 1 to 40 letters. Up to revision 4 the standard handler uses the first 32 bytes of a
    // password, so lengths on both sides of that limit occur. Small letters need no quoting in the
    // shell.
    std::string password(1 + random_() % 40, ' ');
    for (char& letter : password) letter = static_cast<char>('a' + random_() % 26);
    return password;
  }
  // Saves the document under the passwords "user" and `owner`.
  void SaveEncrypted(GADoc doc, const GASecuritySettings& settings, const char* owner = "owner") const {
    GADocSaveParams params(0, path_);
    params.SetUserPassword(GBuffer("user"));
    params.SetOwnerPassword(GBuffer(owner));
    params.SetSecuritySettings(settings);
    // The document is closed after the save, so callers reopen the file to look at it, and handles
    // to its objects serve no further purpose.
    doc.Save(params);
    doc.Close();
  }
  bool Shows(const std::string& text, const std::string& password = "user") const {
    return Run("qpdf --show-encryption --password=" + password + " " + path_.GetNative()).find(text) !=
           std::string::npos;
  }

  const GPathName path_ = folder_ / "secret.pdf";
  // The fixed seed gives the same passwords in each run, so a failure can be repeated.
  std::mt19937 random_{7};
};

TEST_F(Security, ReadsWhatOthersEncrypt) {
  GADoc plain = MakeSecretDoc();
  plain.Save(GADocSaveParams(0, folder_ / "plain.pdf"));
  plain.Close();
  const struct {
    const char* options;
    std::int32_t kind;
    std::uint32_t permissions;
  } cases[] = {
      {"40 --print=n", 8, 252},
      {"40 --modify=n --extract=n --annotate=n", 8, 3},
      {"128 --use-aes=n --print=low --modify=none", 16, 193},
      {"128 --use-aes=n --force-V4 --modify=form --extract=n", 32, 115},
      {"128 --use-aes=n --cleartext-metadata --modify=annotate", 32, 251},
      {"128 --use-aes=y --print=none --modify=assembly", 64, 224},
      {"128 --use-aes=y --cleartext-metadata", 64, 255},
  };
  for (const auto& item : cases) {
    // With "generate" objects are packed into streams, where strings are covered by the encryption
    // of their stream and must not be decrypted once more. The same switch decides about the user
    // password: packed files have an empty one.
    for (const char* packing : {"disable", "generate"}) {
      const std::string user = packing[0] == 'd' ? MakePassword() : "", owner = MakePassword();
      SCOPED_TRACE(std::string(item.options) + " '" + user + "' " + owner);
      ASSERT_EQ(
          Run(std::string("qpdf --allow-weak-crypto --object-streams=") + packing + " --encrypt '" + user + "' " +
              owner + " " + item.options + " -- " + (folder_ / "plain.pdf").GetNative() + " " + path_.GetNative()),
          "[0]");
      for (const std::string& password : {user, owner}) {
        const GADoc doc(path_, GBuffer(password));
        ExpectSecrets(doc);
        EXPECT_EQ(doc.GetEncryptionKind(), item.kind);
        // The owner gets the bit 256 on top of the file's own permissions: 252 for the user
        // becomes 508.
        EXPECT_EQ(doc.GetPermissions(), item.permissions | (password == owner ? 256 : 0));
        doc.Close();
      }
      // With an empty user password a wrong one does no harm, as the document opens without any.
      // Otherwise kPassword is thrown.
      EXPECT_EQ(GetThrownCode([&] { GADoc(path_, GBuffer("wrong")).Close(); }), user.empty() ? 0 : GACode::kPassword);
    }
  }
}

// Some programs encrypt with PDFDocEncoding, some with UTF-8. Without a user password each opens the document.
TEST_F(Security, UmlautsMakeNobodyLessOfAnOwner) {
  GADoc plain = MakeSecretDoc();
  plain.Save(GADocSaveParams(0, folder_ / "plain.pdf"));
  plain.Close();
  for (const char* options : {"40 --modify=n", "128 --use-aes=n --modify=none", "128 --use-aes=y --modify=none"}) {
    // The two quotes are for the shell, which turns them into an empty argument.
    for (const std::string user : {"''", "ä"}) {
      // With "unicode" qpdf turns the password into PDFDocEncoding, while with "bytes" it takes
      // the UTF-8 as it comes. The password given below is the same UTF-8 for both, so opening has
      // to try both forms.
      for (const char* encoding : {"unicode", "bytes"}) {
        SCOPED_TRACE(std::string(options) + " " + user + " " + encoding);
        ASSERT_EQ(
            Run(std::string("LC_ALL=C.UTF-8 qpdf --allow-weak-crypto --password-mode=") + encoding + " --encrypt " +
                user + " grün " + options + " -- " + (folder_ / "plain.pdf").GetNative() + " " + path_.GetNative()),
            "[0]");
        const GADoc doc(path_, GBuffer("grün"));
        ExpectSecrets(doc);
        // Opening is not enough, since an empty user password would do that as well. The owner's
        // bit shows that the password itself was recognised.
        EXPECT_NE(doc.GetPermissions() & 256, 0u);
        doc.Close();
        // This password is cut in the middle of a UTF-8 character, so it must cope with broken
        // input and fit neither form.
        EXPECT_EQ(GetThrownCode([&] { GADoc(path_, GBuffer("gr\xC3")).Close(); }),
                  user == "''" ? 0 : GACode::kPassword);
      }
    }
  }
}

TEST_F(Security, ZerosAtTheEndOfACheckValueDoNotCount) {
  GASecuritySettings settings;
  settings.level = GASecuritySettings::kRC4With128Bits;
  SaveEncrypted(MakeSecretDoc(), settings);
  const GADoc doc(path_, GBuffer("user"));
  const GADict dict = doc.GetTrailer().GetDict("Encrypt"_name);
  GBuffer longer = GBuffer(dict.GetString("O"_name).GetBytes().View()), first, second;
  // A check value of 32 bytes grows to 35 here, and /U is cut to its first 16 bytes below, the
  // part that revision 3 compares. Both passwords must pass all the same.
  longer.Append("\0\0\0", 3);
  dict.Put("O"_name, GAString(doc, longer));
  dict.Put("U"_name, GAString(doc, GBuffer(dict.GetString("U"_name).GetBytes().View().substr(0, 16))));
  // The file's first ID goes into the key, so the check below needs the one that this file was
  // saved with.
  doc.GetFileID(first, second);
  GAEncryptParams params;
  GAStandardSecurity::ReadEncryptDict(dict, params);
  for (const char* password : {"user", "owner"}) {
    EXPECT_EQ(GetThrownCode([&] { GAStandardSecurity(params, first, GBuffer(password)); }), 0) << password;
  }
  doc.Close();
}

TEST_F(Security, ALongKeyIsFoundWithoutItsLengthAndWithThatInBytes) {
  GASecuritySettings settings;
  settings.level = GASecuritySettings::kRC4With128Bits;
  // Both replacements are as long as "/Length 128", so no object moves and the file's offsets stay
  // right. The first hides the entry under a misspelled key, the second gives 16 bytes where bits
  // are due.
  for (const char* length : {"/Lenght 128", "/Length 16 "}) {
    SCOPED_TRACE(length);
    SaveEncrypted(MakeSecretDoc(), settings);
    // The C locale makes sed treat the file as bytes, since encrypted data are not valid text in
    // other encodings.
    ASSERT_EQ(Run("LC_ALL=C sed -i 's,/Length 128," + std::string(length) + ",' " + path_.GetNative()), "[0]");
    for (const char* password : {"user", "owner"}) {
      const GADoc doc(path_, GBuffer(password));
      ExpectSecrets(doc);
      doc.Close();
    }
    EXPECT_EQ(GetThrownCode([&] { GADoc(path_, GBuffer("wrong")).Close(); }), GACode::kPassword);
  }
}

TEST_F(Security, OthersSeeEveryPermissionAsItWasAsked) {
  // The word for each value of a setting, from 1 on: at level 1, and above it. Bits without a meaning are set besides.
  using S = GASecuritySettings;
  const struct {
    // Moves one setting on by a step. The settings live through the list of words, so the first
    // word belongs to value 1, the second to value 2 and so on.
    void (*raise)(S&);
    std::vector<int> words[2];
  } cases[] = {
      {[](S& s) { s.printing = S::Printing{s.printing + 1}; }, {{0, 4, 4}, {0, 4, 2052}}},
      {[](S& s) { s.changes = S::Changes{s.changes + 1}; }, {{0, 0, 0, 8, 32, 40}, {0, 1024, 256, 0, 288, 296}}},
      {[](S& s) { s.copying = S::Copying{s.copying + 1}; }, {{0, 16, 0}, {0, 528, 512}}},
  };
  for (const std::int32_t level : {1, 2, 3}) {
    for (const auto& item : cases) {
      GASecuritySettings settings;
      settings.level = static_cast<GASecuritySettings::Level>(level);
      for (const int word : item.words[level > 1]) {
        item.raise(settings);
        SaveEncrypted(MakeDoc(), settings);
        // Adds the bits without a meaning, which are set. Printing at value 2 gives 4 and, at
        // level 1, 4 | ~0x3F = -60. At level 3 the value 3 gives 2052 | ~0xF3F = -1852.
        const int whole = word | (level == 1 ? ~0x3F : ~0xF3F);
        // The revision is one above the level. The line break after the number keeps a longer
        // number with the same beginning from matching.
        EXPECT_TRUE(Shows("R = " + std::to_string(level + 1) + "\nP = " + std::to_string(whole) + "\n"))
            << level << ": " << settings.printing << settings.changes << settings.copying;
      }
    }
  }
}

TEST_F(Security, RightsStayTheSameUnderANewerCipher) {
  const struct {
    const char* options;
    std::uint32_t permissions;
  } cases[] = {{"", 255}, {"--print=n", 252}, {"--modify=n", 219}, {"--annotate=n --extract=n", 39}};
  GADoc plain = MakeDoc();
  plain.Save(GADocSaveParams(0, folder_ / "plain.pdf"));
  plain.Close();
  for (const auto& item : cases) {
    // Level 0 leaves the choice to the save. The file has RC4, so it stays RC4, but clear metadata
    // need crypt filters, and the kind becomes 32 as at level 2.
    for (const std::int32_t level : {0, 2, 3}) {
      SCOPED_TRACE(item.options + std::to_string(level));
      ASSERT_EQ(Run("qpdf --allow-weak-crypto --encrypt user owner 40 " + std::string(item.options) + " -- " +
                    (folder_ / "plain.pdf").GetNative() + " " + path_.GetNative()),
                "[0]");
      GADoc doc(path_, GBuffer("owner"));
      // No passwords are given, so the save has to keep the old ones. The reopening with "user"
      // proves it.
      GADocSaveParams params;
      GASecuritySettings settings;
      settings.level = static_cast<GASecuritySettings::Level>(level);
      settings.metadata = GASecuritySettings::kClearMetadata;
      params.SetSecuritySettings(settings);
      doc.Save(params);
      doc.Close();
      const GADoc saved(path_, GBuffer("user"));
      // The file was opened and saved by its owner, yet the user must get the rights from the old
      // file and not the owner's.
      EXPECT_EQ(saved.GetPermissions(), item.permissions);
      EXPECT_EQ(saved.GetEncryptionKind(), level == 3 ? 64 : 32) << "which leaves metadata in the clear";
      saved.Close();
    }
  }
}

TEST_F(Security, OthersReadWhatIsEncryptedHere) {
  // Level 1 cannot exempt metadata, so its first row asks for clear metadata and still gets them
  // encrypted. At level 2 that wish changes the kind from 16 to 32, as crypt filters are needed.
  // Level 0 on a document without encryption gives AES.
  const struct {
    std::int32_t level, metadata, kind;
    const char* shown;
    bool isMetadataPlain;
  } cases[] = {
      {1, 2, 8, "R = 2", false},
      {2, 0, 16, "R = 3", false},
      {2, 2, 32, "stream encryption method: RC4", true},
      {3, 1, 64, "stream encryption method: AESv2", false},
      {3, 2, 64, "string encryption method: AESv2", true},
      {0, 0, 64, "stream encryption method: AESv2", false},
  };
  for (const auto& item : cases) {
    SCOPED_TRACE(std::to_string(item.level) + " " + std::to_string(item.metadata));
    SaveEncrypted(MakeSecretDoc(), {.level = GASecuritySettings::Level{item.level},
                                    .metadata = GASecuritySettings::Metadata{item.metadata}});
    EXPECT_TRUE(Shows(item.shown));
    EXPECT_TRUE(Shows("Supplied password is owner password", "owner"));
    // The wording depends on the version of qpdf, so either will do.
    EXPECT_TRUE(Shows("Incorrect password", "wrong") || Shows("invalid password", "wrong"));
    EXPECT_NE(Run("mutool draw -F txt -p user " + path_.GetNative()).find("Hello"), std::string::npos);
    EXPECT_NE(Run("pdfinfo -upw user " + path_.GetNative()).find(kTitle), std::string::npos);
    const std::string bytes = ReadTestFile(path_);
    // The minimum is npos just when neither text is found, as npos is the largest value.
    EXPECT_EQ(std::min(bytes.find("Hello"), bytes.find("secrecy")), std::string::npos);
    EXPECT_EQ(bytes.find(kMetadata) != std::string::npos, item.isMetadataPlain);
    const GADoc doc(path_, GBuffer("user"));
    ExpectSecrets(doc);
    EXPECT_EQ(doc.GetEncryptionKind(), item.kind);
    doc.Close();
  }
  // Nobody is restricted who is the owner.
  for (const char* owner : {"", "user"}) {
    SaveEncrypted(MakeDoc(), {}, owner);
    EXPECT_TRUE(Shows("R = 4\nP = -1028\n"));
  }
}

TEST_F(Security, MetadataBecomeReadableWithoutAnotherLevel) {
  for (const auto level : {GASecuritySettings::kRC4With128Bits, GASecuritySettings::kAES128}) {
    SaveEncrypted(MakeSecretDoc(), {.level = level});
    EXPECT_EQ(ReadTestFile(path_).find(kMetadata), std::string::npos);
    GADoc doc(path_, GBuffer("owner"));
    GADocSaveParams save;
    // The level is not given here. The save must keep the file's cipher and exempt the metadata,
    // even for RC4, where crypt filters have to come in.
    save.SetSecuritySettings({.metadata = GASecuritySettings::kClearMetadata});
    doc.Save(save);
    // The document was saved over its own file and is still open, so its objects must remain
    // readable through the new encryption.
    ExpectSecrets(doc);
    doc.Close();
    EXPECT_NE(ReadTestFile(path_).find(kMetadata), std::string::npos);
    EXPECT_TRUE(Shows(level == GASecuritySettings::kAES128 ? "method: AESv2" : "method: RC4"));
  }
}

TEST_F(Security, AStreamWithTheIdentityFilterStaysInTheClear) {
  const GADoc made = MakeDoc();
  const GADict dict = GetPage(made).GetStream("Contents"_name).GetDict(), params(made);
  params.Put("Name"_name, GAName(made, "Identity"_name));
  // A /Crypt filter named Identity exempts this one stream, although the rest of the file is
  // encrypted with AES. Writing must leave its data alone, and reading must not try to decrypt
  // them.
  dict.Put("Filter"_name, GAName(made, "Crypt"_name));
  dict.Put("DecodeParms"_name, params);
  SaveEncrypted(made, {.level = GASecuritySettings::kAES128});
  EXPECT_NE(ReadTestFile(path_).find("(Hello) Tj"), std::string::npos);
  const GADoc doc(path_, GBuffer("user"));
  EXPECT_NE(GetData(GetPage(doc), "Contents"_name).find("(Hello) Tj"), std::string::npos);
  doc.Close();
}

// Writes bytes as a hex string of PDF, so that binary values can stand in a file put together as
// text: the byte 0A becomes "0A".
std::string ToHex(const GBuffer& bytes) {
  std::string text = "<";
  for (const std::uint8_t byte : bytes) {
    for (const int digit : {byte >> 4, byte & 15}) text += "0123456789ABCDEF"[digit];
  }
  return text + ">";
}

// A file may encrypt nothing but its attachments, or only its strings. Both are done by the crypt filter "StdCF".
TEST_F(Security, SavesKeepWhatACryptFilterEncrypts) {
  const std::string attached = "Attached, with some secrecy.";
  // The ID given here must be the one in the trailer below, since it goes into the key. With
  // another one neither password would open the file.
  const GAStandardSecurity made(GBuffer("user"), GBuffer("owner"), GBuffer("id"), {GASecuritySettings::kAES128});
  const GAEncryptParams& params = made.GetParams();
  // Streams use Identity by default, so the attachment is encrypted just because it names StdCF
  // itself. The value of /StrF is left open and added for each file, as Identity or StdCF.
  const std::string encrypt = "/Encrypt << /Filter /Standard /V 4 /R 4 /Length 128 /P " +
                              std::to_string(params.permissions) + " /O " + ToHex(params.ownerValue) + " /U " +
                              ToHex(params.userValue) +
                              " /CF << /StdCF << /CFM /AESV2 /AuthEvent /EFOpen >> >> /StmF /Identity /StrF ";
  GBuffer data, title(kTitle);
  // Under this handler each object has its own key, made from its number and generation. The
  // attachment must therefore become object 4 and the title object 5 in the file below.
  ReadFully(*made.CreateEncryptStream(std::make_unique<GMemoryInStream>(GBuffer(attached)), kGACryptAES, 4, 0), data,
            1000);
  made.EncryptString(title, 5, 0);

  // Has a name, unlike the other changes, so that the loop can recognise this row by comparing the
  // pointers.
  void (*const changePassword)(GADocSaveParams&) = [](GADocSaveParams& save) {
    save.SetUserPassword(GBuffer("other"));
  };
  const struct {
    const char* name;
    void (*change)(GADocSaveParams& params);
    bool isEncrypted;
  } cases[] = {
      {"nothing", [](GADocSaveParams&) {}, true},
      {"the password", changePassword, true},
      {"all is encrypted", [](GADocSaveParams& save) { save.SetSecuritySettings({GASecuritySettings::kAES128}); },
       true},
      {"without crypt filters",
       [](GADocSaveParams& save) { save.SetSecuritySettings({GASecuritySettings::kRC4With128Bits}); }, true},
      {"nothing is encrypted", [](GADocSaveParams& save) { save.SetRemoveSecurity(true); }, false},
  };
  // Each change is tried on a file with a plain title and on one with an encrypted title, since a
  // save has to know which parts were encrypted.
  for (const bool hasPlainStrings : {true, false}) {
    for (const auto& item : cases) {
      SCOPED_TRACE(std::string(item.name) + (hasPlainStrings ? ", plain strings" : ""));
      WriteTestFile(
          folder_ / "a.pdf",
          "%PDF-1.6\n1 0 obj << /Type /Catalog /Pages 2 0 R /Names << /EmbeddedFiles << /Names [(a) 3 0 R] >> >> "
          ">> endobj\n2 0 obj << /Type /Pages /Count 0 /Kids [] >> endobj\n3 0 obj << /Type /Filespec /F (a) /EF "
          "<< /F 4 0 R >> >> endobj\n4 0 obj << /Type /EmbeddedFile /Filter [/Crypt] /DecodeParms [<< /Name /StdCF "
          ">>] /Length " +
              std::to_string(data.GetLength()) + " >>\nstream\n" + data.ToStdString() +
              "\nendstream endobj\n5 0 obj << /Title " + ToHex(hasPlainStrings ? GBuffer(kTitle) : title) +
              " >> endobj\ntrailer << /Root 1 0 R /Info 5 0 R /ID [(id) (id)] " + encrypt +
              (hasPlainStrings ? "/Identity" : "/StdCF") + " >> >>\n");
      GADoc doc(folder_ / "a.pdf", GBuffer("owner"));
      GBuffer read;
      // Reading the attachment first shows that its filter is followed before a save rewrites
      // anything.
      GAStream::FromObject(doc.GetObject(4)).GetDecodedData(read);
      EXPECT_EQ(read.ToStdString(), attached);
      GADocSaveParams save(0, path_);
      item.change(save);
      doc.Save(save);
      doc.Close();
      const std::string password = item.isEncrypted ? "--password=owner " : "";
      // The attachment has to come out whole whatever was changed, and "[0]" is the status of a
      // program that ended well.
      EXPECT_EQ(Run("qpdf " + password + "--show-attachment=a " + path_.GetNative()), attached + "[0]");
      EXPECT_NE(Run("mutool show -p owner " + path_.GetNative() + " trailer/Info").find(kTitle), std::string::npos);
      const std::string bytes = ReadTestFile(path_);
      // The full stop matters: the attachment ends in "secrecy." but the title in "secrecy", so a
      // title in the clear is not mistaken for the attachment.
      EXPECT_EQ(bytes.find("secrecy.") != std::string::npos, !item.isEncrypted);
      // With plain strings a new password keeps the file's own crypt filter, along with its
      // /EFOpen. With encrypted strings that entry is gone after the save.
      if (item.change == changePassword) {
        EXPECT_EQ(bytes.find("/EFOpen") != std::string::npos, hasPlainStrings);
      }
    }
  }
}

TEST_F(Security, OwnersOfShortKeysStayOwners) {
  GADoc plain = MakeSecretDoc();
  plain.Save(GADocSaveParams(0, folder_ / "plain.pdf"));
  plain.Close();
  // Revision 3 allows key lengths from 40 to 128 bits, and the owner's value is made with the same
  // length. Taking a fixed length would fail for some of these files.
  for (const char* length : {"40", "64", "128"}) {
    SCOPED_TRACE(length);
    ASSERT_EQ(Run("gs -q -sDEVICE=pdfwrite -sOwnerPassword=owner -sUserPassword=user -dEncryptionR=3 -dKeyLength=" +
                  std::string(length) + " -o " + path_.GetNative() + " " + (folder_ / "plain.pdf").GetNative()),
              "[0]");
    GADoc doc(path_, GBuffer("owner"));
    EXPECT_NE(doc.GetPermissions() & 256, 0u);
    GADocSaveParams params(0, path_);
    // Only the owner password is replaced. The user's must go on working, although it was not
    // given when the file was opened.
    params.SetOwnerPassword(GBuffer("other"));
    doc.Save(params);
    doc.Close();
    EXPECT_TRUE(Shows("Supplied password is owner password", "other"));
    EXPECT_TRUE(Shows("Supplied password is user password", "user"));
  }
}

// The key length of crypt filters is theirs.
TEST_F(Security, AShortKeyOutlivesANewPassword) {
  // The key length of 5 stands inside the crypt filter, and there is no /Length beside /V 4 to
  // fall back on. The title is object 61, and its number has to stay because it is part of the key
  // of this string.
  WriteTestFile(
      folder_ / "a.pdf",
      "%PDF-1.6\n1 0 obj << /Type /Catalog /Pages 2 0 R >> endobj\n2 0 obj << /Type /Pages /Count 0 /Kids [] >> "
      "endobj\n61 0 obj << /Title <f2c67a574a3a08> >> endobj\ntrailer << /Root 1 0 R /Info 61 0 R /ID "
      "[(0123456789abcdef)] /Encrypt << /Filter /Standard /V 4 /R 4 /P -4 /StmF /StdCF /StrF /StdCF /O "
      "<1645868598a0a5a280ede4c3346576b08dc88486b95af30c46198bf6faaaf68d> /U "
      "<1c43e5f84ae4df54013bda501388bfc100000000000000000000000000000000> /CF << /StdCF << /CFM /V2 /Length 5 >> "
      ">> >> >>\n");
  GADoc doc(folder_ / "a.pdf", GBuffer("op"));
  GADocSaveParams save(0, path_);
  // The file is opened by its owner and gets a new user password, so the key is made anew and the
  // title must be encrypted again. It is then read with that password.
  save.SetUserPassword(GBuffer("user"));
  doc.Save(save);
  doc.Close();
  const GADoc saved(path_, GBuffer("user"));
  EXPECT_EQ(saved.GetInfo().GetString("Title"_name).GetBytes().View(), "A title");
  saved.Close();
}

TEST_F(Security, WhatCannotBeOpenedIsRefusedWithItsCode) {
  // Both values have the right length of 32 bytes but are mere filler, so rows whose entries are
  // acceptable get as far as the password and fail there with 1000123.
  const std::string values = " /O (" + std::string(32, 'o') + ") /U (" + std::string(32, 'u') + ") /P -4";
  const std::string standard = "/Filter /Standard" + values, filters = standard + " /V 4 /R 4 /StmF /StdCF";
  // The codes tell the stages apart. 1000119 is another handler, 1000121 a missing or unknown /V,
  // 1000122 a missing /R, and 1000124 an unusable length, filter or check value. A /Length of 0 or
  // 4096 beside /V is tolerated, but 4 and -128 are not. In a crypt filter 0 is refused, while 128
  // for AESV2 passes as a length in bits.
  const std::pair<std::string, std::int32_t> cases[] = {
      {standard + " /V 2 /R 3 /Length 128", 1000123},
      {standard + " /V 2 /R 3 /Length 4096", 1000123},
      {standard + " /V 1 /R 2 /Length 0", 1000123},
      {standard + " /V 2 /R 3 /Length 4", 1000124},
      {standard + " /V 2 /R 3 /Length -128", 1000124},
      {filters + " /CF << /StdCF << /CFM /V2 /Length 0 >> >>", 1000124},
      {filters + " /CF << /StdCF << /CFM /AESV2 /Length 128 >> >>", 1000123},
      {filters + " /CF << /StdCF << /CFM /AESV3 >> >>", 1000124},
      {filters + " /CF << >>", 1000124},
      {standard + " /V 4 /R 4 /StrF /Mine", 1000124},
      {standard + " /R 3", 1000121},
      {standard + " /V 3 /R 3", 1000121},
      {standard + " /V 5 /R 6 /StmF /StdCF /CF << /StdCF << /CFM /AESV3 >> >>", GACode::kAES256},
      {standard + " /V 2", 1000122},
      {"/Filter /Standard /V 1 /R 2 /O (short) /U (short)", 1000124},
      {"/Filter /Standard /V 1 /R 2 /O 5", 1000124},
      {"/Filter /Adobe.PubSec /V 4", 1000119},
  };
  for (const auto& [entries, code] : cases) {
    WriteTestFile(path_, "%PDF-1.4\n1 0 obj << /Type /Catalog >> endobj\ntrailer << /Root 1 0 R /Encrypt << " +
                             entries + " >> >>\n");
    EXPECT_EQ(GetThrownCode([&] { GADoc(path_).Close(); }), code) << entries;
  }
}

}  // namespace
