/*
 * Moves a record of users, sessions and certificates between XMP metadata and memory. Reading
 * clones the source into the record and fills it list by list, so that sessions can look up users
 * and certificates can be held against sessions. Writing brings the record's own metadata in line
 * with memory: it drops items that are gone, adds new ones and puts certificates in order, but
 * leaves kept items as they are. Both need Initialize first, which registers the namespaces and
 * makes the registry of certificate classes.
 */
#include "VeltracePDFCoreLayer/format/Store.h"

#include <algorithm>
#include <unordered_set>

#include "PDFObjectLayer/metadata/TXMPUtils.h"
#include "VeltracePDFCoreLayer/format/Exception.h"
#include "VeltracePDFCoreLayer/format/PreflightTicket.h"
#include "VeltracePDFCoreLayer/format/XMPFields.h"

namespace {

constexpr char kUsers[] = "users";
constexpr char kSessions[] = "sessions";
constexpr char kCertificates[] = "certificates";

// Each names a list and whether that is ordered.
constexpr std::pair<const char*, bool> kLists[] = {{kUsers, false}, {kSessions, true}, {kCertificates, true}};

int useCount = 0;
std::unique_ptr<VT2::CertificateClassRegistry> registry;

std::string GetItemPath(const char* list, std::int32_t index) { return TXMPUtils::ComposeArrayItemPath(list, index); }

// One list serves both directions, with Fields a FieldReader or a FieldWriter. The user_id is left
// to the callers: reading demands it, while writing may have to make one first.
template <class Fields, class User>
void ListUserFields(const Fields& fields, User& user) {
  fields("name", user.name);
  fields("company", user.company);
  fields("street", user.street);
  fields("postal_code", user.postalCode);
  fields("city", user.city);
  fields("state", user.state);
  fields("country", user.country);
  fields("email", user.email);
  fields("phone", user.phone);
  fields("fax", user.fax);
  fields("message", user.message);
}

template <class Fields, class Session>
void ListFirstSessionFields(const Fields& fields, Session& session) {
  fields("start_byte", session.startByte);
  fields("zones", session.zones);
  fields("comment", session.comment);
  fields("change_desc", session.changeDescs);
}

template <class Fields, class Session>
void ListLastSessionFields(const Fields& fields, Session& session) {
  fields("data", session.data);
  fields("tool_id", session.toolID);
  fields("tool_version", session.toolVersion);
  fields("tool_desc", session.toolDesc);
  fields("appl_id", session.applID);
  fields("appl_version", session.applVersion);
  fields("appl_desc", session.applDesc);
}

// An empty item at the end, in a new list if there is none.
std::string AppendItem(TXMPMeta& xmp, const char* list, bool isOrdered) {
  xmp.AppendArrayItem(VT2::kCertificationSchema, list, isOrdered ? TXMPMeta::kIsOrdered : TXMPMeta::kIsArray, {},
                      TXMPMeta::kIsStruct);
  // This path means the last item, not a fixed number, so it stands for the new item only until
  // the next one is appended.
  return GetItemPath(list, TXMPMeta::kLastItem);
}

void AddPendingCertificate(const VT2::PreflightTicket& ticket, VT2::Root& record) {
  GSharedObject<VT2::Certificate> certificate = CertificateForTicket(ticket, record);
  if (!certificate) return;
  RemoveTicketCertificates(record);
  record.SetPendingCertificate(std::move(certificate));
}

}  // namespace

// Only the first call sets things up. The count rises last, so a first call that throws leaves it
// at 0 and the next one tries again.
void VT2::Initialize() {
  if (useCount == 0) {
    TXMPMeta::Initialize();
    TXMPMeta::RegisterNamespace(kCertificationSchema, "VT2");
    TXMPMeta::RegisterNamespace(kPreflightSchema, "gwg_preflight");
    registry = std::make_unique<CertificateClassRegistry>();
  }
  ++useCount;
}

void VT2::Terminate() {
  if (--useCount > 0) return;
  registry = nullptr;
  GetApplication() = {};
  TXMPMeta::Terminate();
}

VT2::CertificateClassRegistry& VT2::GetCertificateClassRegistry() {
  if (!registry) throw Exception(Exception::kUnknownCertificateClass);
  return *registry;
}

VT2::Application& VT2::GetApplication() {
  static auto& application = *new Application;
  return application;
}

// Users are held in a map only while reading. The record gets them through the sessions that refer
// to them, so a user without a session is not carried over.
class VT2::Store::Reader {
 public:
  Reader(const TXMPMeta& xmp, Root& record) : xmp_(xmp), record_(record) {}

  void Read() {
    ReadUsers();
    ReadSessions();
    ReadCertificates();
    if (const auto ticket = ReadPreflightTicket(xmp_)) AddPendingCertificate(*ticket, record_);
  }

 private:
  FieldReader GetFields(const std::string& path) const {
    return FieldReader(xmp_, path, record_.GetPrivateDataReaderWriter());
  }

  void ReadUsers() {
    const std::int32_t count = CountArrayItems(xmp_, kUsers, false);
    for (std::int32_t i = 1; i <= count; ++i) {
      const std::string path = GetItemPath(kUsers, i);
      const FieldReader fields = GetFields(path);
      GSharedObject<User> user(new User);
      fields("user_id", user->id_, Need::kRequired);
      ListUserFields(fields, *user);
      if (!users_.emplace(user->id_, user).second) throw Exception(Exception::kDuplicateUser, path);
    }
  }

  void ReadSessions() {
    const std::int32_t count = CountArrayItems(xmp_, kSessions, true);
    for (std::int32_t i = 1; i <= count; ++i) {
      const std::string path = GetItemPath(kSessions, i);
      const FieldReader fields = GetFields(path);
      auto session = std::make_unique<Session>();
      fields("session_id", session->id_);
      // Numbers must rise strictly: 0 is allowed for the first and a negative one is not, and
      // after 0 and 2 another 2 throws. ReadCertificates takes a higher number to mean a later
      // session.
      const std::int32_t last = record_.sessions_.empty() ? -1 : record_.sessions_.back()->id_;
      if (session->id_ <= last) throw Exception(Exception::kInvalidSession, path);
      fields("start_time", session->startTime);
      fields("end_time", session->endTime_);
      ListFirstSessionFields(fields, *session);
      std::string user;
      // A session may lack a user, but a reference that is there must be known. An empty one fails
      // too, since ReadUsers accepts no empty identifier.
      if (fields("user_id_ref", user)) {
        const auto found = users_.find(user);
        if (found == users_.end()) throw Exception(Exception::kInvalidUserReference, path);
        session->user_ = found->second;
      }
      ListLastSessionFields(fields, *session);
      // What comes from metadata counts as ended even without an end time, and as stored, so that
      // the Writer leaves its item alone.
      session->isEnded_ = session->isStored_ = true;
      record_.sessions_.push_back(std::move(session));
    }
  }

  void ReadCertificates() {
    const std::int32_t count = CountArrayItems(xmp_, kCertificates, true);
    for (std::int32_t i = 1; i <= count; ++i) {
      const std::string path = GetItemPath(kCertificates, i);
      std::string classID;
      GetFields(path)("class_id", classID);
      const CertificateClass& certificateClass = GetCertificateClassRegistry().GetClass(classID);
      GSharedObject<Certificate> certificate = certificateClass.CreateCertificate();
      certificateClass.Read(xmp_, path, record_, *certificate);
      certificate->storedPosition_ = i;
      Session& own = *certificate->session_;
      // The zones of later sessions are held against a certificate, those of its own are not. With
      // sessions 1, 2 and 3, one from session 2 meets only the zones of 3.
      for (const auto& session : record_.sessions_) {
        if (session->id_ > own.id_) certificate->InvalidateForZones(session->zones);
      }
      own.AddCertificate(certificate);
      record_.certificates_.push_back(std::move(certificate));
    }
  }

  const TXMPMeta& xmp_;
  Root& record_;
  std::map<std::string, GSharedObject<User>> users_;
};

class VT2::Store::Writer {
 public:
  explicit Writer(Root& record) : record_(record), xmp_(record.GetXMPMeta()) {}

  // The two checks come before the lists are touched. Private data go after the lists are written,
  // so that a failure on the way leaves no item whose data are gone already.
  void Write() {
    record_.ValidateActiveSession();
    CheckCertificateClasses();
    WriteUsers();  // the sessions need their identifiers
    WriteSessions();
    WriteCertificates();
    PurgePrivateData();
    WritePreflightTicket(record_, xmp_);
  }

 private:
  void CheckCertificateClasses() {
    for (const Certificate* certificate : record_.GetCertificates()) {
      // Only certificates still to be written need their class here. Stored ones are moved whole,
      // without their class taking part.
      if (certificate->storedPosition_ == 0 && !GetCertificateClassRegistry().IsRegistered(certificate->GetClassID())) {
        throw Exception(Exception::kUnknownCertificateClass);
      }
    }
  }

  // Those that `isKept` does not know by this field.
  template <class Value, class IsKept>
  void DeleteItems(const char* list, bool isOrdered, const char* field, const IsKept& isKept) {
    // From the end, because a deletion renumbers only the items behind it, which are done. The
    // field is optional here, so an item without it yields an empty text or 0 for `isKept` to
    // judge instead of throwing.
    for (std::int32_t i = CountArrayItems(xmp_, list, isOrdered); i > 0; --i) {
      const std::string path = GetItemPath(list, i);
      Value value;
      FieldReader(xmp_, path, record_.GetPrivateDataReaderWriter())(field, value, Need::kOptional);
      if (!isKept(value)) xmp_.DeleteProperty(kCertificationSchema, path);
    }
  }

  void WriteUsers() {
    const std::vector<User*> users = record_.GetUsers();
    if (users.empty()) return xmp_.DeleteProperty(kCertificationSchema, kUsers);
    std::set<std::string> ids, stored;
    for (const User* user : users) ids.insert(user->id_);
    // Drops items without an identifier, those of users no longer in the record, and repeats. The
    // walk starts at the end, so the last of equal ones stays: items A, B, A with users A and C
    // leave one A, and C is appended below.
    DeleteItems<std::string>(kUsers, false, "user_id", [&](const std::string& id) {
      return !id.empty() && ids.contains(id) && stored.insert(id).second;
    });
    for (User* user : users) {
      if (stored.contains(user->id_)) continue;
      // The new identifier stays in the user, since WriteSessions writes it as the reference and a
      // later write finds the item by it.
      if (user->id_.empty()) user->id_ = MakeUniqueUserID(*user, ids);
      const FieldWriter fields(xmp_, AppendItem(xmp_, kUsers, false));
      fields("user_id", user->id_);
      ListUserFields(fields, *user);
    }
  }

  // Tries the plain name, then numbers it from 1, and adds the result to `taken` so that the next
  // user can't get it too. With "Studio" and "Studio 1" taken, a user named Studio becomes "Studio
  // 2".
  static std::string MakeUniqueUserID(const User& user, std::set<std::string>& taken) {
    std::string id = user.name;
    for (std::size_t number = 1; id.empty() || !taken.insert(id).second; ++number) {
      id = user.name + " " + std::to_string(number);
    }
    return id;
  }

  void WriteSessions() {
    const std::vector<Session*> sessions = record_.GetSessions();
    if (sessions.empty()) return xmp_.DeleteProperty(kCertificationSchema, kSessions);
    std::unordered_set<std::int32_t> ids;
    // Only stored sessions protect their items. Writing doesn't mark a new session as stored, so
    // the next write deletes its earlier item here and appends it again with its current values.
    for (const Session* session : sessions) {
      if (session->isStored_) ids.insert(session->id_);
    }
    DeleteItems<std::int32_t>(kSessions, true, "session_id", [&](std::int32_t id) { return ids.contains(id); });
    for (const Session* session : sessions) {
      if (session->isStored_) continue;
      const FieldWriter fields(xmp_, AppendItem(xmp_, kSessions, true));
      fields("session_id", session->id_);
      fields("start_time", session->startTime);
      fields("end_time", session->GetEndTime());
      ListFirstSessionFields(fields, *session);
      if (const User* user = session->GetUser()) fields("user_id_ref", user->id_);
      ListLastSessionFields(fields, *session);
    }
  }

  // A new certificate keeps no position: it is written again each time, and its earlier item goes with the rest.
  void WriteCertificates() {
    // Works forward through the wanted order. After each round the items up to `position` are the
    // record's first certificates, and a storedPosition_ above 0 tells where its item lies now.
    // Take items X, A, B and a record of a new N, then B, A: inserting N gives N, X, A, B; moving
    // B from 4 to 2 gives N, B, X, A; moving A from 4 to 3 gives N, B, A, X, and X is cut off at
    // the end.
    const std::vector<Certificate*> certificates = record_.GetCertificates();
    const auto count = static_cast<std::int32_t>(certificates.size());
    if (count == 0) return xmp_.DeleteProperty(kCertificationSchema, kCertificates);
    for (std::int32_t position = 1; position <= count; ++position) {
      const Certificate& certificate = *certificates[position - 1];
      const std::int32_t stored = certificate.storedPosition_;
      if (stored == 0) {
        InsertItem(position);
        const CertificateClass& certificateClass = GetCertificateClassRegistry().GetClass(certificate.GetClassID());
        certificateClass.Write(xmp_, GetItemPath(kCertificates, position), certificate);
        // The insertion pushed these back by one. New certificates have 0, which is below every
        // position, so they stay at 0.
        for (Certificate* other : certificates) other->storedPosition_ += other->storedPosition_ >= position;
      } else if (stored != position) {
        MoveArrayItem(xmp_, kCertificates, stored, position);
        // Those in between make room; all that lie before this position have theirs already.
        for (Certificate* other : certificates) {
          std::int32_t& place = other->storedPosition_;
          place = place == stored ? position : place + (place >= position && place < stored);
        }
      }
    }
    for (std::int32_t i = CountArrayItems(xmp_, kCertificates, true); i > count; --i) {
      xmp_.DeleteProperty(kCertificationSchema, GetItemPath(kCertificates, i));
    }
  }

  void InsertItem(std::int32_t position) {
    // There is no item to insert before, and perhaps no list yet. This happens only at position 1.
    if (CountArrayItems(xmp_, kCertificates, true) == 0) {
      AppendItem(xmp_, kCertificates, true);
    } else {
      xmp_.SetArrayItem(kCertificationSchema, kCertificates, position, {},
                        TXMPMeta::kInsertBefore | TXMPMeta::kIsStruct);
    }
  }

  void PurgePrivateData() {
    PrivateDataReaderWriter& data = record_.GetPrivateDataReaderWriter();
    const std::set<std::string> referenced = record_.GetReferencedKeys();
    for (const std::string& key : data.GetKeys()) {
      if (!referenced.contains(key)) data.Remove(key);
    }
  }

  Root& record_;
  TXMPMeta& xmp_;
};

void VT2::Store::Read(const TXMPMeta& source, Root& record) {
  record.Clear();
  record.xmp_ = source.Clone();
  // The Reader fills the record as it goes, so a failure must clear what is there so far. Errors
  // of the toolkit become kToolkit with their text; others keep their type.
  try {
    Reader(*record.xmp_, record).Read();
  } catch (const XMP_Error& error) {
    record.Clear();
    throw Exception(Exception::kToolkit, error.GetErrMsg());
  } catch (...) {
    record.Clear();
    throw;
  }
}

void VT2::Store::Write(Root& record) { Writer(record).Write(); }

void VT2::Store::WriteTo(Root& record, TXMPMeta& destination) {
  Write(record);
  CopyCertificationProperties(record.GetXMPMeta(), destination);
}

bool VT2::Store::HasCertificationProperties(const TXMPMeta& source) {
  return std::any_of(std::begin(kLists), std::end(kLists),
                     [&](const auto& list) { return source.DoesPropertyExist(kCertificationSchema, list.first); });
}

void VT2::Store::CopyCertificationProperties(const TXMPMeta& source, TXMPMeta& destination) {
  // Within one object the deletion below would take away the only copy.
  if (&source == &destination) return;
  for (const auto& [list, isOrdered] : kLists) {
    destination.DeleteProperty(kCertificationSchema, list);
    if (source.DoesPropertyExist(kCertificationSchema, list)) {
      TXMPUtils::DuplicateSubtree(source, destination, kCertificationSchema, list, kCertificationSchema, list);
    }
  }
  CopyTicketProperties(source, destination);
}

bool VT2::Store::ImportPreflightTicket(const TXMPMeta& source, Root& record) {
  const auto ticket = ReadPreflightTicket(source);
  GSharedObject<Certificate> certificate;
  // Compared before the copy below overwrites the ticket that the record knows. That copy is made
  // even if no certificate comes of the ticket.
  if (ticket && ticket != ReadPreflightTicket(record.GetXMPMeta())) certificate = CertificateForTicket(*ticket, record);
  CopyTicketProperties(source, record.GetXMPMeta());
  if (!certificate) return false;
  RemoveTicketCertificates(record);
  if (record.GetActiveSession() && !record.HasPendingCertificate()) {
    record.AddCertificate(std::move(certificate));
  } else {
    record.SetPendingCertificate(std::move(certificate));
  }
  return true;
}
