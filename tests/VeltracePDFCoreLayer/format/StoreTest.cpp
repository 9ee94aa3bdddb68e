/*
 * Checks how a certification record is stored as XMP and read back, which rules its sessions
 * follow, and how it refuses damaged input. The fixture keeps private data in a map that outlives
 * each record, so a test can write the record, replace it with a fresh one and read the packet
 * into that. Certificates can be added only while a session is active, so tests start a session,
 * add to it and end it before reopening. The last test covers the language lists by themselves.
 */
#include "VeltracePDFCoreLayer/format/Store.h"

#include <gtest/gtest.h>

#include "PDFObjectLayer/metadata/TXMPUtils.h"
#include "VeltracePDFCoreLayer/format/Exception.h"
#include "VeltracePDFCoreLayer/format/PreflightTicket.h"

namespace {

using namespace VT2;

// Holds the map by reference, so a new instance over the same map sees what an earlier record
// stored. The map has to outlive the record that owns this object.
class MemoryData final : public PrivateDataReaderWriter {
 public:
  explicit MemoryData(std::map<std::string, std::string>& data) : data_(data) {}
  std::string Read(const std::string& key) override { return data_.at(key); }
  void Write(const std::string& key, const std::string& data) override { data_[key] = data; }
  void Remove(const std::string& key) override { data_.erase(key); }
  std::set<std::string> GetKeys() override {
    std::set<std::string> keys;
    for (const auto& [key, value] : data_) keys.insert(key);
    return keys;
  }

 private:
  std::map<std::string, std::string>& data_;
};

// Fills in enough for a session with this certificate to end without an exception. The name also
// gives the fingerprint, so "A" shows up as "f-A" in the stored lists.
GSharedObject<Certificate> MakePreflight(const std::string& name, const Zones& zones = {kAllZones}) {
  GSharedObject<Certificate> certificate(new PreflightCertificate);
  certificate->typeID = "type";
  certificate->typeVersion = "1.0";
  certificate->typeDesc = LangAltFromText("Type");
  certificate->implID = "tool";
  certificate->implVersion = "7";
  certificate->implDesc = LangAltFromText("Tool");
  certificate->statementDesc = LangAltFromText(name);
  certificate->dataDesc = LangAltFromText(name);
  certificate->fingerprint = "f-" + name;
  certificate->zones = zones;
  certificate->SetState(CertificateState::kSuccess);
  return certificate;
}

class StoreTest : public testing::Test {
 protected:
  StoreTest() {
    Initialize();
    record_ = std::make_unique<Root>(std::make_unique<MemoryData>(data_));
    GetApplication().id = "app";
  }
  ~StoreTest() override {
    // The record has to go before Terminate, as it was created after Initialize and still holds
    // toolkit objects.
    record_ = nullptr;
    Terminate();
  }
  Session& Start(const std::string& user) {
    // Each call makes a new user object, so two sessions by "Ann" bring two users of the same
    // name.
    GSharedObject<User> person(new User);
    person->name = user;
    record_->SetCurrentUser(person);
    Session& session = record_->StartSession(true);
    // Five billion doesn't fit in 32 bits, so a narrower type anywhere on the way to the packet
    // and back would show.
    session.startByte = 5'000'000'000;
    return session;
  }
  // As a save and the next opening do it.
  void Reopen() {
    TXMPMeta document, read;
    std::string packet;
    Store::WriteTo(*record_, document);
    document.SerializeToBuffer(packet);
    read.ParseFromBuffer(packet);
    // Only the packet and data_ carry over. References to sessions or certificates of the old
    // record are invalid from here on.
    record_ = std::make_unique<Root>(std::make_unique<MemoryData>(data_));
    Store::Read(read, *record_);
  }
  // What the list holds of the field, in order.
  std::string List(const char* list, const char* field) {
    std::string values;
    const TXMPMeta& xmp = record_->GetXMPMeta();
    const std::int32_t count = xmp.CountArrayItems(kCertificationSchema, list);
    // XMP arrays count from 1, so the last item is at count itself.
    for (std::int32_t i = 1; i <= count; ++i) {
      std::string value;
      const std::string item = TXMPUtils::ComposeArrayItemPath(list, i);
      xmp.GetProperty(kCertificationSchema, TXMPUtils::ComposeStructFieldPath(item, kCertificationSchema, field),
                      &value);
      values += (i > 1 ? " " : "") + value;
    }
    return values;
  }
  std::string ListStatements() {
    std::string names;
    for (const Certificate* certificate : record_->GetCertificates()) {
      // An exclamation mark stands for an invalidated certificate: "A! B " means that A no longer
      // holds and B does.
      names += GetDefaultLangAltText(certificate->statementDesc) + (certificate->IsInvalidated() ? "! " : " ");
    }
    return names;
  }

  std::map<std::string, std::string> data_;
  std::unique_ptr<Root> record_;
};

TEST_F(StoreTest, AllFieldsSurvive) {
  Session& session = Start("Zoë");
  session.GetUser()->message = {{kDefaultLanguage, "Hello"}, {"de-DE", "Hallo"}};
  session.startTime = 1'700'000'001;
  session.zones = {"/All/PDF/Metadata", "/All/PDF/PageProperties"};
  session.comment = LangAltFromText("<first> & only");
  session.changeDescs = {LangAltFromText("one"), {{kDefaultLanguage, "two"}, {"fr-FR", "deux"}}};
  session.data["plain"] = DataValue("text", DataEncoding::kText);
  // The length is given because the string starts with a null byte; these bytes couldn't stand as
  // text in XML, hence Base64.
  session.data["bytes"] = DataValue(std::string("\0\xff\x80", 3), DataEncoding::kBase64);
  session.data["large"] = DataValue("a report", DataEncoding::kReference, &record_->GetPrivateDataReaderWriter());
  record_->AddCertificate(MakePreflight("A"));
  static_cast<PreflightCertificate*>(record_->GetCertificates()[0])->isProofOfPreflight = false;
  record_->EndSession();
  // Has to be read between EndSession, which sets it, and Reopen, which destroys the session.
  const Time end = session.GetEndTime();
  // No data value refers to this key. After reopening, only the entry behind "large" may be left,
  // under key "1".
  data_["99"] = "nobody's";
  Reopen();

  EXPECT_EQ(data_, (std::map<std::string, std::string>{{"1", "a report"}}));
  ASSERT_EQ(record_->GetSessions().size(), 1u);
  const Session& read = *record_->GetSessions()[0];
  EXPECT_EQ(read.GetID(), 1);
  EXPECT_EQ(read.GetUser()->GetID(), "Zoë");
  EXPECT_EQ(read.GetUser()->message, (LangAlt{{kDefaultLanguage, "Hello"}, {"de-DE", "Hallo"}}));
  EXPECT_EQ(read.startTime, Time(1'700'000'001));
  EXPECT_EQ(read.GetEndTime(), end);
  EXPECT_EQ(read.startByte, 5'000'000'000);
  EXPECT_EQ(read.zones, (Zones{"/All/PDF/Metadata", "/All/PDF/PageProperties"}));
  EXPECT_EQ(read.comment, LangAltFromText("<first> & only"));
  ASSERT_EQ(read.changeDescs.size(), 2u);
  EXPECT_EQ(read.changeDescs[1], (LangAlt{{kDefaultLanguage, "two"}, {"fr-FR", "deux"}}));
  EXPECT_EQ(read.data.at("plain").GetValue(), "text");
  EXPECT_EQ(read.data.at("bytes").GetValue(), std::string("\0\xff\x80", 3));
  EXPECT_EQ(read.data.at("large").GetValue(), "a report");
  EXPECT_EQ(read.toolID, "com.norvane.vt2xmp-toolkit");
  EXPECT_EQ(read.applID, "app");
  const auto* certificate = dynamic_cast<const PreflightCertificate*>(record_->GetCertificates().at(0));
  ASSERT_TRUE(certificate);
  EXPECT_FALSE(certificate->isProofOfPreflight);
  // The stored session number must be resolved to the very session object of the new record, not
  // to a copy.
  EXPECT_EQ(certificate->GetSession(), &read);
  EXPECT_EQ(certificate->GetState(), CertificateState::kSuccess);
  EXPECT_EQ(certificate->zones, Zones{kAllZones});
}

TEST_F(StoreTest, LaterSessionsAddToWhatIsStored) {
  Start("Ann");
  record_->AddCertificate(MakePreflight("A", {"/All/PDF/Metadata/XMP"}));
  record_->AddCertificate(MakePreflight("B", {"/All/PDF/PageProperties"}));
  record_->EndSession();
  Reopen();
  Start("Ann").startTime = 7;
  record_->AddCertificate(MakePreflight("C"));
  // The changed zone contains A's zone, so A is invalidated, while B's zone lies elsewhere. C
  // covers everything but belongs to the active session: it isn't invalidated, yet its success
  // falls back to unknown.
  EXPECT_TRUE(record_->RegisterChanges({"/All/PDF/Metadata"}));
  EXPECT_EQ(ListStatements(), "A! B C ");
  EXPECT_EQ(record_->GetCertificates()[2]->GetState(), CertificateState::kUnknown);
  const std::vector<Certificate*> all = record_->GetCertificates();
  record_->SortCertificates({all[2], all[1], all[0]});
  // The new order must name each certificate once; here all[1] comes twice and all[0] is absent.
  EXPECT_THROW(record_->SortCertificates({all[2], all[1], all[1]}), Exception);
  Store::Write(*record_);
  // A second write must replace the lists of the first and not append to them, or the counts below
  // would double.
  Store::Write(*record_);
  EXPECT_EQ(List("certificates", "fingerprint"), "f-C f-B f-A");
  EXPECT_EQ(List("certificates", "session_id_ref"), "2 1 1");
  EXPECT_EQ(List("sessions", "session_id"), "1 2");
  // Two users share the name Ann, so the second gets the ID "Ann 1" and the session refers to
  // that.
  EXPECT_EQ(List("sessions", "user_id_ref"), "Ann Ann 1");
  EXPECT_EQ(List("users", "name"), "Ann Ann");
  record_->EndSession();
  Reopen();
  EXPECT_EQ(ListStatements(), "C B A! ");
  // The certificates A and B go with their session. Its user is no longer referred to and goes as
  // well, while "Ann 1" keeps its ID.
  record_->RemoveSession(*record_->GetSessions()[0], false);
  EXPECT_EQ(ListStatements(), "C ");
  Store::Write(*record_);
  EXPECT_EQ(List("certificates", "fingerprint") + List("users", "user_id"), "f-CAnn 1");
}

TEST_F(StoreTest, ActiveSessionsFollowTheRules) {
  EXPECT_THROW(record_->EndSession(), Exception);
  EXPECT_THROW(record_->AddCertificate(MakePreflight("A")), Exception);
  Session& session = Start("Ann");
  EXPECT_THROW(record_->StartSession(true), Exception);
  // A session that fails the check stays active, so it can be corrected and ended again.
  session.startByte = -1;
  EXPECT_THROW(record_->EndSession(), Exception);
  EXPECT_EQ(record_->GetActiveSession(), &session);
  session.startByte = 0;
  record_->AddCertificate(GSharedObject<Certificate>(new Certificate));
  EXPECT_THROW(record_->EndSession(), Exception);  // it says nothing
  record_->RemoveCertificate(*record_->GetCertificates()[0]);
  record_->EndSession();
  EXPECT_EQ(record_->GetActiveSession(), nullptr);
}

TEST_F(StoreTest, TicketsAndCertificatesSayTheSame) {
  TXMPMeta document;
  const std::pair<const char*, const char*> properties[] = {
      {"profile_name", "Magazine"},      {"profile_creator", "Checker"},
      {"profile_creator_version", "3"},  {"profile_format_version", "2"},
      {"preflight_results", "Warnings"}, {"preflight_executed_date", "2024-05-06T10:00:00+02:00"},
      {"profile_fingerprint", "abc"}};
  // Each round checks before it adds the next property, so every incomplete set from none to six
  // of seven is shown not to be a ticket.
  for (const auto& [name, value] : properties) {
    EXPECT_FALSE(ReadPreflightTicket(document)) << name;
    EXPECT_FALSE(Store::ImportPreflightTicket(document, *record_));
    document.SetProperty(kPreflightSchema, name, value);
  }
  EXPECT_TRUE(Store::ImportPreflightTicket(document, *record_));
  // The same ticket isn't imported twice. It waits as a pending certificate until a session starts
  // and takes it in.
  EXPECT_FALSE(Store::ImportPreflightTicket(document, *record_));
  EXPECT_TRUE(record_->HasPendingCertificate());
  Start("Ann");
  ASSERT_TRUE(record_->GetLatestProofOfPreflight());
  EXPECT_EQ(ListStatements(), "Conforms to the Magazine preflight profile ");
  // 10:00 at +02:00 is 08:00 UTC, which is 1714982400.
  EXPECT_EQ(record_->GetLatestProofOfPreflight()->time, Time(1'714'982'400));
  record_->EndSession();
  // The record's ticket has no description, so writing must delete this one rather than leave it
  // beside the new values.
  document.SetProperty(kPreflightSchema, "preflight_results_description", "old");
  Store::WriteTo(*record_, document);
  EXPECT_FALSE(document.DoesPropertyExist(kPreflightSchema, "preflight_results_description"));
  EXPECT_EQ(ReadPreflightTicket(document)->profileName, "Magazine");
  Reopen();
  EXPECT_FALSE(record_->HasPendingCertificate());  // it is the record's own ticket

  Start("Ann");
  // A change to everything takes away the proof, so the ticket has to disappear from the document
  // too.
  record_->RegisterChanges({kAllZones});
  Store::WriteTo(*record_, document);
  EXPECT_FALSE(document.DoesPropertyExist(kPreflightSchema, "profile_name"));
}

TEST_F(StoreTest, DamagedRecordsAreRefused) {
  struct Case {
    const char* path;
    const char* value;  // null deletes
    Exception::Kind kind;
  };
  // Each case breaks one value of a record that is valid otherwise. The first gives session 1 the
  // number of session 2; the last adds a reference to a data item that already holds text.
  const Case cases[] = {{"sessions[1]/VT2:session_id", "2", Exception::kInvalidSession},
                        {"sessions[1]/VT2:session_id", "x", Exception::kToolkit},
                        {"sessions[2]/VT2:start_byte", "-1", Exception::kWrongPropertyType},
                        {"sessions[2]/VT2:start_byte", nullptr, Exception::kAbsentProperty},
                        {"sessions[2]/VT2:user_id_ref", "Eve", Exception::kInvalidUserReference},
                        {"users[1]/VT2:user_id", "Bob", Exception::kDuplicateUser},
                        {"users[1]/VT2:user_id", "", Exception::kAbsentProperty},
                        {"certificates[1]/VT2:session_id_ref", "7", Exception::kInvalidSessionReference},
                        {"certificates[1]/VT2:state", "success", Exception::kUnknownState},
                        {"certificates[1]/VT2:statement_desc", nullptr, Exception::kAbsentProperty},
                        {"certificates[1]/VT2:data[1]/VT2:ref", "1", Exception::kWrongPropertyType}};
  Start("Ann");
  record_->EndSession();
  Start("Bob");
  record_->AddCertificate(MakePreflight("A"));
  record_->GetCertificates()[0]->data["x"] = DataValue("text", DataEncoding::kText);
  record_->EndSession();
  Store::Write(*record_);
  for (const Case& damage : cases) {
    // Each case starts from a fresh copy, so damage doesn't add up and the exception belongs to
    // this path alone.
    const auto xmp = record_->GetXMPMeta().Clone();
    if (damage.value) {
      xmp->SetProperty(kCertificationSchema, damage.path, damage.value);
    } else {
      xmp->DeleteProperty(kCertificationSchema, damage.path);
    }
    Root read(std::make_unique<MemoryData>(data_));
    try {
      Store::Read(*xmp, read);
      ADD_FAILURE() << damage.path;
    } catch (const Exception& exception) {
      EXPECT_EQ(exception.GetKind(), damage.kind) << damage.path << ": " << exception.GetText().ToUTF8();
    }
    // A refused read must leave the record empty, not filled up to the place of the damage.
    EXPECT_TRUE(read.GetSessions().empty());
  }
}

TEST(LangAltTest, SettingKeepsTheDefaultInStep) {
  struct Case {
    LangAlt list;
    const char *generic, *specific;
    LangAlt result;
  };
  // The default follows the new text if it is absent, stands alone or equals the text being
  // replaced: "O" beside "O" becomes "T", but "P" beside "O" stays. A lone "en-GB" is replaced
  // when "en-US" is set with the generic "en"; with two English texts, "en-US" is added instead.
  const Case cases[] = {
      {{}, "en", "en-US", {{"x-default", "T"}, {"en-US", "T"}}},
      {{}, "", "x-default", {{"x-default", "T"}}},
      {{{"x-default", "H"}, {"it-IT", "H2"}}, "de", "de-DE", {{"x-default", "H"}, {"it-IT", "H2"}, {"de-DE", "T"}}},
      {{{"x-default", "H"}}, "de", "de-DE", {{"x-default", "T"}, {"de-DE", "T"}}},
      {{{"de-DE", "O"}, {"x-default", "O"}}, "de", "de-DE", {{"de-DE", "T"}, {"x-default", "T"}}},
      {{{"de-DE", "O"}, {"x-default", "P"}}, "de", "de-DE", {{"de-DE", "T"}, {"x-default", "P"}}},
      {{{"en-US", "A"}}, "en", "en-US", {{"x-default", "T"}, {"en-US", "T"}}},
      {{{"en-GB", "B"}, {"x-default", "B"}}, "en", "en-US", {{"en-GB", "T"}, {"x-default", "T"}}},
      {{{"en-GB", "B"}, {"en-AU", "C"}}, "en", "en-US", {{"en-GB", "B"}, {"en-AU", "C"}, {"en-US", "T"}}}};
  for (const Case& row : cases) {
    LangAlt list = row.list;
    SetLangAltText(list, row.generic, row.specific, "T");
    EXPECT_EQ(list, row.result);
  }
  EXPECT_EQ(NormalizeLanguage("EN-us"), "en-US");
  EXPECT_EQ(NormalizeLanguage("de-ch-1901"), "de-CH-1901");
  EXPECT_EQ(NormalizeLanguage("X-Default"), "x-default");
}

}  // namespace
