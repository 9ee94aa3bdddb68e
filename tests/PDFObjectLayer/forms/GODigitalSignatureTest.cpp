/*
 * Signs documents and checks the result with up to three judges: the library's own field state,
 * pdfsig, and openssl run over the signed bytes. The fixture makes the credentials once per suite,
 * while each test gets its own log of error texts and its own list of signing notifications. Most
 * tests open a page with an empty signature field, save with signing parameters, and then change
 * the file or make a step fail. A second fixture starts from the bytes of a signed file and
 * rewrites its byte range or its signature. Edits to finished files mostly keep the length,
 * because the cross-reference offsets must still fit.
 */
#include <cerrno>
#include <cstdio>
#include <vector>

#include "BasicFrameworkCoreLayer/codecs/GHexStream.h"
#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "BasicFrameworkCoreLayer/platform/GFileFault.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "EncryptionLayer/GPKCS12.h"
#include "EncryptionLayer/GPKCS7.h"
#include "PDFObjectLayer/forms/GODigitalSignatureSupport.h"
#include "PDFObjectLayer/forms/GOInteractiveFormManager.h"
#include "PDFObjectLayer/metadata/GOXMPMetadata.h"
#include "pdf-core/filters/GAFilter.h"
#include "pdf-core/objects/GAStream.h"
#include "tests/PDFObjectLayer/ObjectModelTest.h"

namespace {

const GString kFieldName("Approval");

// Signs with credentials that the openssl program makes; pdfsig judges, too.
class GODigitalSignatureTest : public ObjectModelTest, private GReceiver<GADocDigSignatureMessage> {
 protected:
  class Log final : public GODocSignParams::ErrorLogger {
   public:
    void LogError(const GString& text) override { texts.push_back(text.ToUTF8()); }
    std::vector<std::string> texts;
  };

  // Key generation is slow, so the tests of a suite share the files. ForgedSignatureTest inherits
  // this and is a suite of its own, so googletest runs it there again with a new folder.
  static void SetUpTestSuite() {
    keys_ = std::make_unique<TestFolder>();
    for (const char* bits : {"2048", "4096"}) {
      const std::string base = (*keys_ / bits).GetNative();
      const std::string result =
          Run("openssl req -x509 -newkey rsa:" + std::string(bits) + " -nodes -keyout " + base + ".key -out " + base +
              ".pem -days 30 -utf8 -subj '/CN=Jörg Prüfer' && " + "openssl pkcs12 -export -inkey " + base +
              ".key -in " + base + ".pem -passout pass:secret -out " + base + ".p12");
      // Run reports a failed command with text that begins with "exit". Stopping here keeps the
      // tests from running on credentials that were not made.
      ASSERT_NE(result.substr(0, 4), "exit") << result;
    }
  }
  static void TearDownTestSuite() { keys_.reset(); }

  GODigitalSignatureTest() {
    // Relies on the notification keys being consecutive numbers from the first to the last one
    // named here.
    for (std::intptr_t key = kGAWillSign; key <= kGADidRemoveSignature; ++key) Subscribe(key);
  }

  // Each set of parameters shares the test's one log, so the texts of several saves add up until a
  // test clears them.
  GODocSignParams With(const char* credential) {
    GODocSignParams sign;
    sign.SetCredential(*keys_ / credential, GBuffer("secret"));
    sign.SetFieldName(kFieldName);
    sign.SetErrorLogger(log_);
    return sign;
  }
  std::unique_ptr<GODocument> OpenWithField() {
    auto document = OpenPage("/MediaBox [0 0 200 200]");
    // Adding the field already sends a notification, so steps_ starts with kGADidAddSignatureField
    // in a test that uses this document.
    GODigitalSignatureSupport::AddSignatureField(document->GetGADocRef(), kFieldName, 0, {10, 10, 90, 40}, GAObject());
    return document;
  }
  static GSharedObject<GOSignatureField> GetField(GODocument& document, const GString& name = kFieldName) {
    return GOObjectFactory::GetInstance()->GetInteractiveFormManager(document.GetGADocRef())->FindSignatureField(name);
  }
  static std::int32_t GetState(GODocument& document, const GString& name = kFieldName) {
    const auto field = GetField(document, name);
    // -1 stands for a missing field, to keep it apart from a field whose signature is not valid.
    return field ? field->GetSignatureState() : -1;
  }
  // Opens the file anew, so the answer depends on what is on the disk and not on a document that
  // is still in memory.
  static std::int32_t GetState(const GPathName& path, const char* password = "") {
    GODocument document(GADoc(path, GBuffer(password)), false);
    const std::int32_t state = GetState(document);
    document.GetGADocRef().Close();
    return state;
  }
  // What pdfsig says.
  static testing::AssertionResult Says(const GPathName& path, const std::string& options,
                                       const std::vector<std::string>& texts) {
    // The options go straight in front of the path, so a caller has to end them with a space.
    const std::string verdict = Run("pdfsig -nocert " + options + path.GetNative());
    for (const std::string& text : texts) {
      if (verdict.find(text) == std::string::npos) return testing::AssertionFailure() << verdict;
    }
    return testing::AssertionSuccess();
  }

  // Whether openssl takes the signature for one over the bytes that its range names.
  bool OpenSSLAccepts(const std::string& bytes) {
    std::size_t gap = 0, gapEnd = 0;
    // The range reads [0 gap gapEnd rest]: the first part is gap bytes long, the second starts at
    // gapEnd. The last signature in the file is the one taken.
    EXPECT_EQ(std::sscanf(bytes.c_str() + bytes.rfind("/ByteRange") + 10, " [ 0 %zu %zu", &gap, &gapEnd), 2);
    GBuffer signature;
    // The gap holds the hex string with its angle brackets, which are cut off. With gap 100 and
    // gapEnd 110, the eight digits from 101 to 108 remain.
    HexDecodeBuffer(GBuffer(bytes.substr(gap + 1, gapEnd - gap - 2)), signature);
    WriteTestFile(folder_ / "signature", signature.ToStdString());
    // Takes the second part up to the end of the file and does not read its length, so this suits
    // only a file that ends where the signature's range does.
    WriteTestFile(folder_ / "ranges", bytes.substr(0, gap) + bytes.substr(gapEnd));
    // -binary keeps openssl from converting line ends, which would change the digest. -noverify
    // leaves out the certificate chain, since the certificate is self-signed and has none.
    return Run("cd " + folder_.GetPath().GetNative() +
               " && openssl cms -verify -binary -inform DER -in signature -content ranges -noverify -out copy")
        .starts_with("CMS Verification successful");
  }

  void Receive(std::intptr_t key, const GADocDigSignatureMessage&) override {
    steps_.push_back(static_cast<std::int32_t>(key));
    // The step is recorded before it is refused, and the flag is cleared before the throw, so
    // exactly one notification fails and those after it go through.
    if (std::exchange(refuses_, false)) throw GSimpleException(1);
  }

  static inline std::unique_ptr<TestFolder> keys_;
  std::shared_ptr<Log> log_ = std::make_shared<Log>();
  std::vector<std::int32_t> steps_;
  bool refuses_ = false;  // the next step
};

TEST_F(GODigitalSignatureTest, SignaturesHoldUntilAByteChanges) {
  struct Case {
    const char* credential;
    std::uint32_t mode;
    std::int32_t compression;
    bool isEncrypted;
  };
  // Covers two key sizes with full, linearized and incremental saves, plain and encrypted, as each
  // of them lays out the file differently around the space for the signature.
  constexpr Case kCases[] = {
      {"2048.p12", 0, 0, false},
      {"2048.p12", 0, 3, true},
      {"4096.p12", 0, 3, false},
      {"4096.p12", 0, 3, true},
      {"4096.p12", GADocSaveParams::kLinearize, 0, false},
      {"2048.p12", GADocSaveParams::kIncremental, 3, false},
  };
  for (const Case& test : kCases) {
    SCOPED_TRACE(&test - kCases);
    const auto document = OpenWithField();
    const GPathName path = folder_ / ("signed" + std::to_string(&test - kCases) + ".pdf");
    GADocSaveParams params(test.mode, path, 1, 7);
    params.SetCompressionMode(test.compression);
    if (test.isEncrypted) {
      GASecuritySettings settings;
      settings.level = GASecuritySettings::kAES128;
      params.SetSecuritySettings(settings);
      params.SetOwnerPassword(GBuffer("owner"));
      params.SetUserPassword(GBuffer("user"));
    }
    document->SetSignParams(With(test.credential));
    document->Save(params);
    EXPECT_EQ(log_->texts, std::vector<std::string>());
    EXPECT_EQ(GetState(*document), GOSignatureField::kValid);
    const char* password = test.isEncrypted ? "user" : "";
    const std::string options = test.isEncrypted ? "-upw user " : "";
    EXPECT_EQ(GetState(path, password), GOSignatureField::kValid);
    EXPECT_TRUE(Says(path, options, {"Signature is Valid", "Total document signed", "Prüfer"}));
    // This check is given only the path and no password, so encrypted files are left out.
    if (!test.isEncrypted) ExpectSound(path);

    const std::string bytes = ReadTestFile(path);
    std::string changed = bytes;
    // Index 7 of "%PDF-1.7" is the last digit. Making it 1.6 changes a signed byte but leaves a
    // file of the same length that still opens.
    changed[7] = '6';  // of the version
    EXPECT_TRUE(OpenSSLAccepts(bytes));
    EXPECT_FALSE(OpenSSLAccepts(changed));
    WriteTestFile(folder_ / "new", changed);
    // Renaming puts a new file in place of the old one, which the open document goes on reading.
    // Writing into the old file would change the bytes under that document too.
    ASSERT_EQ(std::rename((folder_ / "new").c_str(), path.c_str()), 0);
    EXPECT_EQ(GetState(*document), GOSignatureField::kValid);  // which is open, and another file now
    EXPECT_EQ(GetState(path, password), GOSignatureField::kInvalid);
    EXPECT_TRUE(Says(path, options, {"Signature is Invalid"}));
    // A comment after the end leaves the signed bytes alone but lies outside the range. The
    // signature is therefore still good, only no longer for the whole file.
    WriteTestFile(path, bytes + "% more\n");
    EXPECT_EQ(GetState(path, password), GOSignatureField::kChangedSince);
    EXPECT_TRUE(Says(path, options, {"Not total document signed"}));
  }
}

TEST_F(GODigitalSignatureTest, WhatCannotBeSignedIsSavedWithTheValueItHad) {
  const auto document = OpenWithField();
  GADoc& doc = document->GetGADocRef();
  const GPathName path = folder_ / "signed.pdf";
  GODigitalSignatureSupport::SaveSigned(doc, GADocSaveParams(0, path), With("2048.p12"));
  ASSERT_EQ(GetState(path), GOSignatureField::kValid);
  EXPECT_EQ(steps_, (std::vector<std::int32_t>{kGADidAddSignatureField, kGAWillSign, kGADidSign}));

  GODocSignParams wrong = With("2048.p12");
  wrong.SetCredential(*keys_ / "2048.p12", GBuffer("wrong"));
  const GADocSaveParams update(GADocSaveParams::kIncremental);
  // A password that does not open the credential costs only the new signature. The update is still
  // written, with the former value in the field, and what it appends turns kValid into
  // kChangedSince.
  GODigitalSignatureSupport::SaveSigned(doc, update, wrong);
  EXPECT_EQ(GetState(path), GOSignatureField::kChangedSince);
  wrong.SetFieldName(GString("Other"));
  GODigitalSignatureSupport::SaveSigned(doc, update, wrong);
  EXPECT_EQ(GetState(path), GOSignatureField::kChangedSince);
  ASSERT_EQ(log_->texts.size(), 2u);
  EXPECT_EQ(log_->texts[1], "could not find signature with name \"Other\"");

  // A save that fails after the new value was prepared.
  steps_.clear();
  // The target lies below a regular file as if that were a folder, so it cannot be created,
  // whoever runs the test.
  const GADocSaveParams nowhere(0, folder_ / "signed.pdf/below.pdf");
  EXPECT_NE(GetThrownCode([&] { GODigitalSignatureSupport::SaveSigned(doc, nowhere, With("2048.p12")); }), 0);
  // A field that is signed already loses its old value first, hence the two removal steps before
  // signing begins. The state checked next shows that the failure brought that value back.
  EXPECT_EQ(steps_,
            (std::vector<std::int32_t>{kGAWillRemoveSignature, kGADidRemoveSignature, kGAWillSign, kGASigningFailed}));
  EXPECT_EQ(GetState(*document), GOSignatureField::kChangedSince);
  GODigitalSignatureSupport::SaveSigned(doc, update, With("4096.p12"));
  EXPECT_EQ(GetState(path), GOSignatureField::kValid);
  // Bit 1 says that signatures exist, bit 2 that the file may only be appended to; 1 + 2 = 3.
  EXPECT_EQ(GOInteractiveFormManager::GetSigFlags(doc), 3);

  // One that fails before anything has changed.
  log_->texts.clear();
  // Refuses the first notification of the next save. The save must not throw: it logs one text and
  // writes the copy without a new signature.
  refuses_ = true;
  GODigitalSignatureSupport::SaveSigned(doc, GADocSaveParams(0, folder_ / "copy.pdf"), With("2048.p12"));
  EXPECT_EQ(log_->texts.size(), 1u);
  EXPECT_EQ(folder_.List().count("copy.pdf"), 1u);
}

TEST_F(GODigitalSignatureTest, CancellingSavesNothingAndIsNoFailureToSign) {
  class CancelOnce final : public GDefaultProgressCenter {
    void PushRange(double share) override {
      // The exchange returns the old flag, so the first range aborts and later ones take the
      // normal way.
      if (!std::exchange(isSpent_, true)) throw GAbortException();
      GDefaultProgressCenter::PushRange(share);
    }
    bool isSpent_ = false;
  };
  const auto document = OpenWithField();
  const GPathName path = folder_ / "signed.pdf";
  document->SetSignParams(With("2048.p12"));
  GProgressCenter::SetCurrent(std::make_unique<CancelOnce>());
  EXPECT_THROW(document->Save(GADocSaveParams(0, path)), GAbortException);
  // The progress center is set for more than this save, so it has to be put back before the
  // document is saved again.
  GProgressCenter::SetCurrent(nullptr);
  // The attempt is closed with kGASigningFailed, yet the log stays empty, because cancelling is
  // the user's choice and no error. No file, no /V and no append-only bit may remain; the flags
  // keep just the 1.
  EXPECT_EQ(steps_, (std::vector<std::int32_t>{kGADidAddSignatureField, kGAWillSign, kGASigningFailed}));
  EXPECT_EQ(log_->texts, std::vector<std::string>());
  EXPECT_EQ(folder_.List().count("signed.pdf"), 0u);
  EXPECT_FALSE(GetField(*document)->GetDict().Contains("V"_name));
  EXPECT_EQ(GOInteractiveFormManager::GetSigFlags(document->GetGADocRef()), 1);

  // The parameters are spent.
  document->Save(GADocSaveParams(0, path));
  // The parameters given to the document serve one save, even a cancelled one, so this file is
  // written without a signature.
  EXPECT_EQ(ReadTestFile(path).find("ByteRange"), std::string::npos);
}

// Whatever fails on the disk, and when: the old file is whole, and so are the changes.
TEST_F(GODigitalSignatureTest, NoFailureLeavesAHalfSignedFile) {
  const auto document = OpenWithField();
  GADoc& doc = document->GetGADocRef();
  const GPathName path = folder_ / "signed.pdf";
  GODigitalSignatureSupport::SaveSigned(doc, GADocSaveParams(0, path), With("2048.p12"));
  const std::string old = ReadTestFile(path);
  // Gives the update something to save, so that a failed save can be shown to have kept a pending
  // change.
  doc.GetRoot().Put("Changed"_name, GABool(doc, true));
  const GADocSaveParams update(GADocSaveParams::kIncremental);
  // Lets the file call with the number step fail, one number further each round, until a save gets
  // through without reaching the fault. That way each call in the save has its turn, without a
  // list of them. The limit of 1000 keeps a save that never gets through from looping forever.
  for (int step = 0;; ++step) {
    SCOPED_TRACE(step);
    ASSERT_LT(step, 1000);
    const GFileFault fault(step, ENOSPC, true);
    const std::int32_t code =
        GetThrownCode([&] { GODigitalSignatureSupport::SaveSigned(doc, update, With("2048.p12")); });
    if (!fault.GetCall()) {
      EXPECT_EQ(code, 0);
      break;
    }
    if (ReadTestFile(path) != old) continue;  // what failed came after the new file was in its place
    EXPECT_NE(code, 0);
    EXPECT_TRUE(doc.IsModified());
    EXPECT_TRUE(doc.GetRoot().Contains("Changed"_name));
    // The failed attempt had to take out the old value to sign again, so a valid state shows that
    // it was put back.
    EXPECT_EQ(GetState(*document), GOSignatureField::kValid);
  }
  EXPECT_EQ(GetState(path), GOSignatureField::kValid);

  // A single failure while signing costs the signature, not the save.
  log_->texts.clear();
  std::int32_t unsignedSaves = 0;
  for (int step = 0; step < 1000; ++step) {
    const GFileFault fault(step);
    // Called without a catch, so an exception from this save would end the test: one failed call
    // may cost the signature but must not stop the save.
    GODigitalSignatureSupport::SaveSigned(doc, GADocSaveParams(0, folder_ / "other.pdf"), With("2048.p12"));
    if (!fault.GetCall()) break;
    const std::int32_t state = GetState(folder_ / "other.pdf");
    EXPECT_NE(state, GOSignatureField::kChangedSince);
    unsignedSaves += state == GOSignatureField::kInvalid;
  }
  // Each save that came out unsigned has to be matched by one logged text, so none loses its
  // signature silently. The check for more than zero makes sure that the loop did hit the signing
  // at all.
  EXPECT_EQ(static_cast<std::size_t>(unsignedSaves), log_->texts.size());
  EXPECT_GT(unsignedSaves, 0);
}

TEST_F(GODigitalSignatureTest, SeveralSignWithoutHarmToEachOther) {
  const auto document = OpenWithField();
  GADoc& doc = document->GetGADocRef();
  const GPathName path = folder_ / "signed.pdf";
  GODigitalSignatureSupport::SaveSigned(doc, GADocSaveParams(0, path), With("2048.p12"));
  const GString second("Second"), third("Third");
  const GADocSaveParams update(GADocSaveParams::kIncremental);
  for (const GString& name : {second, third}) {
    GODigitalSignatureSupport::AddSignatureField(doc, name, 0, {100, 10, 190, 40}, GAObject());
    GODocSignParams sign = With("4096.p12");
    sign.SetFieldName(name);
    // Each signature is appended by an incremental save. A full save would move the bytes that the
    // earlier signatures cover.
    GODigitalSignatureSupport::SaveSigned(doc, update, sign);
  }
  EXPECT_EQ(log_->texts, std::vector<std::string>());
  // Only the last signature covers the whole file. The two before it still hold for their own
  // ranges, which is why pdfsig counts three valid ones.
  EXPECT_EQ(GetState(*document), GOSignatureField::kChangedSince);
  EXPECT_EQ(GetState(*document, second), GOSignatureField::kChangedSince);
  EXPECT_EQ(GetState(*document, third), GOSignatureField::kValid);
  const std::string verdict = Run("pdfsig -nocert " + path.GetNative());
  std::int32_t valid = 0;
  // The step of one character moves past the start of the last match; without it the search would
  // find the same text forever.
  for (std::size_t at = 0; (at = verdict.find("Signature is Valid", at)) != std::string::npos; ++at) ++valid;
  EXPECT_EQ(valid, 3) << verdict;
  ExpectSound(path);

  // Content that comes later is no signed content.
  document->GetPage(0)->SetRotation(90);
  doc.Save(update);
  EXPECT_EQ(GetState(*document, third), GOSignatureField::kChangedSince);
  EXPECT_TRUE(Says(path, "", {"Not total document signed"}));
}

TEST_F(GODigitalSignatureTest, ACopyWithoutChangesKeepsTheSignatures) {
  // The cases are a listed field without and with encryption, and a field that only the page
  // knows.
  for (const auto& [isEncrypted, isListed] : {std::pair(false, true), {true, true}, {false, false}}) {
    const GPathName path = folder_ / "signed.pdf", copy = folder_ / "copy.pdf", other = folder_ / "other.pdf";
    GADocSaveParams params(0, path);
    if (isEncrypted) params.SetUserPassword(GBuffer("user"));
    const auto made = OpenWithField();
    made->SetSignParams(With("2048.p12"));
    made->Save(params);
    std::string bytes = ReadTestFile(path);
    const std::size_t flags = bytes.rfind("/SigFlags");  // not every program writes them
    ASSERT_NE(flags, std::string::npos);
    // Both names take nine characters, the new one with its trailing space, so no offset in the
    // file moves. The edit breaks the signature itself, but this test asks only whether the bytes
    // are kept.
    bytes.replace(flags, 9, "/NoFlags ");
    if (!isListed) {  // nor do all add their field to the form: some leave it to the page
      // Blanks out what stands between the brackets of the last /Fields array and leaves an empty
      // array of the same length.
      const std::size_t list = bytes.find('[', bytes.rfind("/Fields")) + 1, length = bytes.find(']', list) - list;
      bytes.replace(list, length, length, ' ');
    }
    WriteTestFile(path, bytes);

    GODocument document(GADoc(path, GBuffer("user")), false);
    // Reading a page, or a setting that has no effect on this file, must not count as a change.
    // The save is then expected to give the same file byte for byte, and the document goes on with
    // the copy as its own.
    document.GetPage(0)->GetRotation();
    document.GetGADocRef().SetIntSetting(kGAWithoutObjectStreams);  // it has none
    document.Save(GADocSaveParams(0, copy));
    EXPECT_TRUE(ReadTestFile(copy) == ReadTestFile(path));
    EXPECT_TRUE(document.GetGADocRef().GetPathName() == copy);

    ASSERT_NE(document.GetXMPMetadata(true), nullptr);
    // From here on there are real changes, and keeping the old bytes must not swallow them: first
    // metadata, then a requested linearization, then a page rotation that is read back from the
    // disk.
    document.GetXMPMetadata(true)->SetText(GOXMPSchema::kPDF, "Keywords", GString("kept"));
    document.Save(GADocSaveParams(0, other));
    EXPECT_EQ(document.GetXMPInfoEntry("Keywords"_name), GString("kept"));

    document.Save(GADocSaveParams(GADocSaveParams::kLinearize, other));
    EXPECT_TRUE(document.GetGADocRef().IsLinearized());
    document.GetPage(0)->SetRotation(90);
    document.Save(GADocSaveParams(0, other));
    document.GetGADocRef().Close();
    GODocument changed(GADoc(other, GBuffer("user")), false);
    EXPECT_EQ(changed.GetPage(0)->GetRotation(), 90);
    changed.GetGADocRef().Close();
  }
}

class ForgedSignatureTest : public GODigitalSignatureTest {
 protected:
  ForgedSignatureTest() {
    const auto document = OpenWithField();
    GODigitalSignatureSupport::SaveSigned(document->GetGADocRef(), GADocSaveParams(0, path_), With("2048.p12"));
    bytes_ = ReadTestFile(path_);
    // Keeps the signature as raw bytes, so that another document can carry it.
    contents_ = GetField(*document)->GetDict().GetDict("V"_name).GetString("Contents"_name).GetBytes();
    const std::size_t range = bytes_.find("/ByteRange") + 10;
    EXPECT_EQ(std::sscanf(bytes_.c_str() + range, " [ 0 %ld %ld %ld", &gap_, &gapEnd_, &rest_), 3);
  }
  std::string WithRange(const std::string& numbers) const {
    const std::size_t range = bytes_.find("/ByteRange"), end = bytes_.find(']', range);
    std::string text = "/ByteRange" + numbers;
    // Pads with blanks to the old length so that nothing behind it moves. Longer text would be cut
    // off, so the numbers must fit in the room of the original array.
    text.resize(end + 1 - range, ' ');
    return std::string(bytes_).replace(range, text.size(), text);
  }

  const GPathName path_ = folder_ / "signed.pdf";
  std::string bytes_;
  GBuffer contents_;
  long gap_ = 0, gapEnd_ = 0, rest_ = 0;
};

TEST_F(ForgedSignatureTest, TheRangeMustBeThatOfTheFile) {
  // Besides ranges that do not fit the file, the list has negative and huge numbers, a name in
  // place of a number, a start other than 0, and arrays with too few entries. Each must give
  // kInvalid rather than an exception.
  for (const char* numbers : {"[0 1 2 3]", "[0 -1 5 9]", "[0 10 9000000000 1]", "[0 10 20]", "[0 /A 20 30]",
                              "[1 9 20 30]", "[0 1e99 20 30]", "[]"}) {
    SCOPED_TRACE(numbers);
    WriteTestFile(path_, WithRange(numbers));
    EXPECT_EQ(GetState(path_), GOSignatureField::kInvalid);
  }
}

// Another document that carries the signed one about, and points to it.
TEST_F(ForgedSignatureTest, ASignatureOfAnotherDocumentProvesNothing) {
  const auto document = OpenWithField();
  const GADoc& doc = document->GetGADocRef();
  const GADict signature(doc, kGAIndirect);
  signature.Put("Contents"_name, GAString(doc, contents_));
  const GAArray range(doc);
  // Placeholders that hold the room: four numbers of ten digits with three spaces between them
  // make the 43 characters that are overwritten below.
  for (int i = 0; i < 4; ++i) range.Append(GANumber(doc, 1000000000));
  signature.Put("ByteRange"_name, range);
  GetField(*document)->GetDict().Put("V"_name, signature);
  // Stored without a filter, so the signed file appears in the new one unaltered and can be found
  // there by its bytes.
  doc.GetRoot().Put("Hidden"_name, GAStream(doc, GADict(doc), GBuffer(bytes_), {}));
  const GPathName path = Save(*document, "forged.pdf");

  std::string forged = ReadTestFile(path);
  const long start = static_cast<long>(forged.find(bytes_));
  ASSERT_GT(start, 0);
  // Moves the two starting points by the place of the embedded file and keeps the lengths. With
  // start 500, gap 100 and gapEnd 110, the range begins 500 100 610. It names exactly the bytes
  // once signed, so the digest fits, and only the check against the whole file can turn it down.
  std::string numbers = std::to_string(start) + " " + std::to_string(gap_) + " " + std::to_string(start + gapEnd_) +
                        " " + std::to_string(rest_);
  numbers.resize(43, ' ');
  forged.replace(forged.find("1000000000 1000000000"), numbers.size(), numbers);
  WriteTestFile(path, forged);
  EXPECT_EQ(GetState(path), GOSignatureField::kInvalid);
}

// A signature that leaves out more than itself lets anybody change that.
TEST_F(ForgedSignatureTest, NothingHidesBesideTheSignature) {
  const GPKCS12 credential(*keys_ / "2048.p12", GBuffer("secret"));
  for (const long hidden : {0, 12}) {
    SCOPED_TRACE(hidden);
    // The range is itself among the signed bytes, so it must have its final numbers before the
    // digest is made. A hidden value of 12 starts the second part 12 bytes later and shortens it
    // by as much, so it still ends with the file.
    std::string forged = WithRange("[0 " + std::to_string(gap_) + " " + std::to_string(gapEnd_ + hidden) + " " +
                                   std::to_string(rest_ - hidden) + "]");
    GMemoryInStream data(GBuffer(forged.substr(0, static_cast<std::size_t>(gap_)) +
                                 forged.substr(static_cast<std::size_t>(gapEnd_ + hidden))));
    GBuffer digits;
    HexEncodeBuffer(
        GPKCS7(data, GBuffer("SHA-256"), credential.GetPrivateKey(), credential.GetCertificate(), {}).GetEncoded(),
        digits);
    // Writes the new digits just behind the opening bracket of the hex string, over the old ones.
    forged.replace(static_cast<std::size_t>(gap_) + 1, static_cast<std::size_t>(digits.GetLength()),
                   digits.ToStdString());
    WriteTestFile(path_, forged);
    // With 0 the newly made signature is valid, which proves that the signing done here is right.
    // With 12 the only difference is the wider gap, so that alone must make it invalid.
    EXPECT_EQ(GetState(path_), hidden ? GOSignatureField::kInvalid : GOSignatureField::kValid);
  }
}

TEST_F(GODigitalSignatureTest, ARemovedFieldLeavesNothing) {
  const auto document = OpenWithField();
  GADoc& doc = document->GetGADocRef();
  const GADict page = document->GetPage(0)->GetGAObject();
  EXPECT_EQ(page.GetArray("Annots"_name).GetCount(), 1);
  // A name that no field has must leave the form as it is.
  GODigitalSignatureSupport::RemoveSignatureField(doc, GString("Other"));
  EXPECT_TRUE(doc.GetRoot().Contains("AcroForm"_name));
  GODigitalSignatureSupport::RemoveSignatureField(doc, kFieldName);
  // The form and the page's annotation list held nothing but this field, so both entries go with
  // it instead of staying behind empty.
  EXPECT_FALSE(doc.GetRoot().Contains("AcroForm"_name));
  EXPECT_FALSE(page.Contains("Annots"_name));
  EXPECT_EQ(GetState(*document), -1);
}

}  // namespace
