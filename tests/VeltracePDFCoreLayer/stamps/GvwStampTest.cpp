/*
 * Saves small documents that carry a stamped session and checks the stamp from several sides: with
 * the verifier, with pdfsig and qpdf, and against a digest made by openssl. A Stamper listens
 * while a document is saved, puts a session with an empty stamp into it, and hangs a finisher on
 * the save that fills in the stamp once the file is written. The fixture then reopens the file and
 * turns the verdicts on its sessions into a string of digits. Signing needs the key folder to be
 * set before a signature is requested, and the request has to come before the save.
 */
#include "VeltracePDFCoreLayer/stamps/GvwStamp.h"

#include "BasicFrameworkCoreLayer/codecs/GHexStream.h"
#include "BasicFrameworkCoreLayer/preferences/GPrefModule.h"
#include "BasicFrameworkCoreLayer/preferences/GPrefRegistry.h"
#include "VeltracePDFCoreLayer/format/Exception.h"
#include "VeltracePDFCoreLayer/signature/GvwSignatureSupport.h"
#include "VeltracePDFCoreLayer/signature/GvwSignatureTracker.h"
#include "VeltracePDFCoreLayer/stamps/GvwHistoryCheckSumVerifier.h"
#include "PDFObjectLayer/core/GOException.h"
#include "pdf-core/filters/GAFilter.h"
#include "pdf-core/objects/GASavedFile.h"
#include "pdf-core/objects/GAStream.h"
#include "tests/PDFObjectLayer/ObjectModelTest.h"
#include "tests/SourceFolder.h"

namespace {

// Does what a history does in a save: adds a session, and stamps it before the signature.
class Stamper final : private GReceiver<GADocWillSaveMessage>, private GReceiver<GADocDigSignatureMessage> {
 public:
  explicit Stamper(const GADoc& doc) : tracker_(doc), doc_(doc) {
    // Subscribing by message type and notice means that one Stamper hears both the removal of a
    // signature and the save that follows it. It has to be alive during the save, so each test
    // makes it before the first one.
    GReceiver<GADocWillSaveMessage>::Subscribe(kGAWillSave);
    GReceiver<GADocDigSignatureMessage>::Subscribe(kGAWillRemoveSignature);
  }

 private:
  // The removed signature is only kept here. The next save turns it into an entry of StampChanges,
  // so the removal has to be announced before that save's notice arrives.
  void Receive(std::intptr_t, const GADocDigSignatureMessage& message) override { removed_ = message.value; }
  void Receive(std::intptr_t, const GADocWillSaveMessage& message) override {
    // The notice is sent for whichever document is saved, so those of other documents are passed
    // over.
    if (!(message.doc == doc_)) return;
    const GADict dict(doc_);
    // The stamp goes into the file empty at first, because its value depends on the written bytes.
    // The finisher below replaces it in place.
    const GAString stamp(doc_, GvwStamp::MakeEmpty());
    stamp.SetHex(true);
    // A decoy: a string with an unbalanced parenthesis that itself reads like a stamp entry. A
    // plain text search for the stamp's place could stop at it.
    dict.Put("Comment"_name, GAString(doc_, GBuffer("(/Stamp <00>")));
    const GAArray changes(doc_);
    if (removed_.IsValid()) {
      const GADict change(doc_);
      change.Put("Type"_name, GAName(doc_, "RemovedDigSig"_name));
      // The exchange leaves removed_ empty, so one removal is listed in one session and not again
      // in the next save.
      change.Put("SigRef"_name, std::exchange(removed_, GAObject()));
      changes.Append(change);
    }
    dict.Put("StampChanges"_name, changes);
    dict.Put("Stamp"_name, stamp);
    // The counter gives each session its own content, "session 1", then "session 2".
    const GAStream session(doc_, dict, GBuffer("session " + std::to_string(++count_)), {});
    const GADict root = doc_.GetRoot();
    // The first save creates the array and later ones append to it, so the order of the sessions
    // is the order of the saves.
    if (!root.Contains("Sessions"_name)) root.Put("Sessions"_name, GAArray(doc_, kGAIndirect));
    root.GetArray("Sessions"_name).Append(session);
    // The earlier finisher is fetched while the lambda is built, before SetFinisher replaces it,
    // and is called after the stamp is written. The other way round, writing the stamp would
    // change bytes that had already been signed.
    message.params->SetFinisher([=, this, next = message.params->GetFinisher()](const GASavedFile& saved) {
      GvwStamp::WriteInto(saved, session, tracker_.GetUnsignedValue());
      if (next) next(saved);
    });
  }

  GvwSignatureTracker tracker_;
  GADoc doc_;
  GAObject removed_;
  int count_ = 0;
};

class GvwStampTest : public ObjectModelTest {
 protected:
  GvwStampTest() {
    // The module is registered first, since SetKeyFolder stores its value under the same module
    // name.
    GPrefRegistry::Register(kPrefSystemModule, std::make_unique<GPrefMemoryModule>());
    SetKeyFolder(GetBuildPath("Resources"));
  }
  static void SetKeyFolder(const std::string& folder) {
    GPrefRegistry::SetValue(kPrefSystemModule, "VeltracePDF", "KeyFolder", GString::FromUTF8(folder));
  }
  static std::vector<GAObject> GetSessions(const GADoc& doc) {
    std::vector<GAObject> sessions;
    GAArrayIterator elements(doc.GetRoot().GetArray("Sessions"_name));
    for (GAObject session; elements.Next(session);) sessions.push_back(session);
    return sessions;
  }
  static GBuffer GetStamp(const GAObject& session) {
    return GAStream::FromObject(session).GetDict().GetString("Stamp"_name).GetBytes();
  }
  // "10" when the stamp of the first of two sessions holds.
  static std::string Verify(const GPathName& path, const char* password = "") {
    // The file is opened anew with the given password, so the verdict rests on what is on disk and
    // not on the document in memory.
    const GADoc doc(path, GBuffer(password));
    std::string verdict;
    {
      // The inner block ends the life of the session objects and the verifier before the document
      // they refer to is closed.
      const std::vector<GAObject> sessions = GetSessions(doc);
      GvwHistoryCheckSumVerifier verifier(doc, sessions);
      for (std::size_t i = 0; i < sessions.size(); ++i) {
        // One digit for each session, oldest first. After two saves "01" means that just the newer
        // stamp holds.
        verdict += verifier.VerifySession(GetStamp(sessions[i]), static_cast<std::int32_t>(i)) ? '1' : '0';
      }
    }
    doc.Close();
    return verdict;
  }
};

TEST_F(GvwStampTest, StampsHoldInEveryKindOfFileUntilAByteChanges) {
  // Twelve combinations in all: three ways to do the second save, each with and without encryption
  // and signature. The first save is a full one each time.
  for (const std::uint32_t mode : {0u, GADocSaveParams::kLinearize, GADocSaveParams::kIncremental}) {
    for (const bool isEncrypted : {false, true}) {
      for (const bool isSigned : {false, true}) {
        SCOPED_TRACE(std::to_string(mode) + (isEncrypted ? " encrypted" : "") + (isSigned ? " signed" : ""));
        const auto document = OpenPage("/MediaBox [0 0 200 200]");
        const GPathName path = folder_ / "stamped.pdf";
        const char* password = isEncrypted ? "user" : "";
        GADocSaveParams first(0, path, 1, 7);
        if (isEncrypted) {
          GASecuritySettings settings;
          settings.level = GASecuritySettings::kAES128;
          first.SetSecuritySettings(settings);
          first.SetOwnerPassword(GBuffer("owner"));
          first.SetUserPassword(GBuffer(password));
        }
        const Stamper stamper(document->GetGADocRef());
        const auto save = [&](const GADocSaveParams& params) {
          // The request counts for the coming save, so it is repeated in front of each one.
          if (isSigned) GvwSignatureSupport::RequestHistorySignature(*document, false);
          document->Save(params);
        };
        save(first);
        EXPECT_EQ(Verify(path, password), "1");
        // No path is given here, and the checks that follow expect the result in the file of the
        // first save.
        save(GADocSaveParams(mode));
        // An incremental save appends and leaves the bytes of the first revision alone, so the
        // first stamp still holds: "11". The other two modes write the file anew, and the first
        // stamp no longer fits: "01".
        const bool keepsFirst = mode == GADocSaveParams::kIncremental;
        EXPECT_EQ(Verify(path, password), keepsFirst ? "11" : "01");
        // -nocert leaves out the check of the certificate, so the verdict is about the signed
        // bytes. The quotes keep an empty password as an argument of its own.
        const std::string verdict = Run("pdfsig -nocert -upw '" + std::string(password) + "' " + path.GetNative());
        EXPECT_EQ(verdict.find("Signature is Valid") != std::string::npos, isSigned) << verdict;
        EXPECT_EQ(verdict.find("Total document signed") != std::string::npos, isSigned) << verdict;
        EXPECT_EQ(
            Run("qpdf --check --password=" + std::string(password) + " " + path.GetNative()).substr(0, 4) == "exit",
            false);

        std::string bytes = ReadTestFile(path);
        // Flipping the lowest bit turns the M into an L, so the name is damaged while the length
        // and all offsets stay the same. Names are not encrypted, so the search works in encrypted
        // files too.
        bytes[bytes.rfind("/MediaBox") + 1] ^= 1;
        WriteTestFile(path, bytes);
        // Just the last verdict is looked at, because the newest stamp covers the whole file,
        // wherever the changed byte lies.
        EXPECT_EQ(Verify(path, password).back(), '0');
      }
    }
  }
}

// By hand, with another program's digest.
TEST_F(GvwStampTest, TheStampIsTheDigestOfAllElse) {
  const auto document = OpenPage("");
  const GPathName path = folder_ / "stamped.pdf";
  const Stamper stamper(document->GetGADocRef());
  GvwSignatureSupport::RequestHistorySignature(*document, true);
  document->Save(GADocSaveParams(0, path));
  GBuffer stamp;
  // The stamp comes from the document still in memory, so the search further down also shows that
  // memory and file agree on it.
  HexEncodeBuffer(GetStamp(GetSessions(document->GetGADocRef())[0]), stamp);

  std::string bytes = ReadTestFile(path);
  // Measured before anything is cut out, because the stamp tells the length of the whole file, its
  // own place included.
  const std::size_t length = bytes.size();
  const std::size_t contents = bytes.find('<', bytes.find("/Contents"));
  const std::size_t contentsEnd = bytes.find('>', contents);
  // The stamp was made before the signature was filled in, so the digits of the signature go back
  // to zeros. Both angle brackets stay.
  std::fill(bytes.begin() + contents + 1, bytes.begin() + contentsEnd, '0');
  const std::size_t range = bytes.find('[', bytes.find("/ByteRange")), rangeEnd = bytes.find(']', range);
  // The byte range is put back to its placeholder as well, padded with spaces to the same length.
  // The mask has 36 characters, so the bracketed text in the file must be at least that long, or
  // resize would cut it.
  std::string mask = "[0 2147483647 2147483647 2147483647]";
  mask.resize(rangeEnd + 1 - range, ' ');
  bytes.replace(range, mask.size(), mask);
  const std::size_t slot = bytes.find("<" + stamp.ToStdString() + ">");
  ASSERT_NE(slot, std::string::npos);
  // 34 characters are the 32 hex digits of the 16-byte stamp and its two brackets. The digest
  // covers what is left without them.
  bytes.erase(slot, 34);
  WriteTestFile(folder_ / "rest", bytes);
  // -r prints the digest first on the line. MD4 is in the legacy provider, and once a provider is
  // named the default one is no longer loaded by itself, so both are named.
  const std::string digest =
      Run("openssl dgst -r -md4 -provider legacy -provider default " + (folder_ / "rest").GetNative());
  char end[9];
  // Eight hex digits for the length, so 4660 bytes give "00001234". With the first 24 digits of
  // the digest that makes the 32 digits of the stamp.
  std::snprintf(end, sizeof end, "%08zx", length);
  EXPECT_EQ(stamp.ToStdString(), digest.substr(0, 24) + end);
  EXPECT_NE(Run("pdfsig -nocert " + path.GetNative()).find("Preflight Ticket Signature"), std::string::npos);
}

TEST_F(GvwStampTest, WhatCannotBeSignedIsNotSaved) {
  const auto document = OpenPage("");
  const GPathName path = folder_ / "signed.pdf";
  GvwSignatureSupport::RequestHistorySignature(*document, false);
  document->Save(GADocSaveParams(0, path));
  // The bytes of the good save are kept to show at the end that the failed save did not touch the
  // file.
  const std::string old = ReadTestFile(path);
  EXPECT_EQ(GvwSignatureSupport::GetHistorySignature(document->GetGADocRef()).state, GOSignatureField::kValid);
  // The test's own folder has no keys to sign with, so the request itself fails, before any save.
  SetKeyFolder(folder_.GetPath().GetNative());
  EXPECT_EQ(GetThrownCode([&] { GvwSignatureSupport::RequestHistorySignature(*document, false); }),
            VT2::Exception::kCode);
  // With the keys back the request succeeds, so the failure below comes from the field that is
  // taken away between request and save.
  SetKeyFolder(GetBuildPath("Resources"));
  GvwSignatureSupport::RequestHistorySignature(*document, false);
  GvwSignatureSupport::RemoveHistorySignatureField(document->GetGADocRef());
  EXPECT_EQ(GetThrownCode([&] { document->Save(GADocSaveParams()); }), GOCode::kSignatureFieldMissing);
  EXPECT_EQ(ReadTestFile(path), old);
}

}  // namespace
