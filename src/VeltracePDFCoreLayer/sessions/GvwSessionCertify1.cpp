/*
 * Finds a session's profile, databases and record of earlier sessions in its private data. What a
 * session did not store itself is looked for in the previous ones, from the newest back, and the
 * first session with a value for the key ends the search, even if the value has the wrong type.
 * The record of earlier sessions is the exception: it comes from this session alone. The Open
 * methods return an empty stream where there is nothing to read.
 */
#include "VeltracePDFCoreLayer/sessions/GvwSessionCertify1.h"

#include "BasicFrameworkCoreLayer/core/GMD4.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "MutatorLayer/profiles/GmProfile.h"
#include "pdf-core/objects/GAStream.h"

namespace {

// The session's own data; null where it has none.
GAObject GetOwnData(const GvwSessionCertify1& session, const GInternedName& key) {
  GADict dict;
  // A stored session that is loaded answers MayHaveData from its cached keys, so a walk along the
  // chain doesn't open files that lack the key.
  if (session.MayHaveData(key)) session.GetPrivateData(dict);
  return dict.IsValid() ? dict.Get(key) : GANull();
}

}  // namespace

const GvwSessionCertify1* GvwSessionCertify1::GetDataSession() const {
  for (const GvwSessionCertify1* session = this; session; session = session->previous_) {
    for (const GInternedName& key :
         {"NewProfile"_name, "ProfileDB"_name, "ReportDatabase"_name, "SignOffDatabase"_name}) {
      // Any value but null counts here, whatever its type.
      if (!GetOwnData(*session, key).IsNull()) return session;
    }
  }
  return nullptr;
}

bool GvwSessionCertify1::HasOwnProfile() const { return !GetOwnData(*this, "NewProfile"_name).IsNull(); }

GADict GvwSessionCertify1::GetProfile() const {
  for (const GvwSessionCertify1* session = this; session; session = session->previous_) {
    const GAObject profile = GetOwnData(*session, "NewProfile"_name);
    // A value that is no dictionary gives an invalid handle, not the profile of an older session,
    // which would be out of date.
    if (!profile.IsNull()) return profile.Is(kGADict) ? GADict::FromObject(profile) : GADict();
  }
  return {};
}

GADict GvwSessionCertify1::GetDromalRecord() const {
  const GAObject record = GetOwnData(*this, "Dromal"_name);
  return record.Is(kGADict) ? GADict::FromObject(record) : GADict();
}

GADict GvwSessionCertify1::GetDromalSession(std::int32_t index) const {
  const GADict record = GetDromalRecord();
  if (!record.IsValid() || !record.Get("Sessions"_name).Is(kGAArray)) return {};
  const GAArray sessions = record.GetArray("Sessions"_name);
  // An index out of range, or an element that is no dictionary, gives an invalid handle, which the
  // callers test for.
  if (index < 0 || index >= sessions.GetCount() || !sessions.GetAt(index).Is(kGADict)) return {};
  return sessions.GetDictAt(index);
}

bool GvwSessionCertify1::GetDromalFileID(std::int32_t index, GInternedName& name) const {
  const GADict session = GetDromalSession(index);
  if (!session.IsValid() || !session.Get("FileID"_name).Is(kGAName)) return false;
  name = session.GetName("FileID"_name).GetName();
  return true;
}

bool GvwSessionCertify1::GetProfileName(GString& text) const {
  text.Clear();
  const GADict profile = GetProfile();
  if (!profile.IsValid()) return false;
  text = GmProfile(profile).GetName();
  return true;
}

// In one session the current kind goes before the old one. If session 3 has neither, session 2 a
// "ProfileDB" stream and session 1 a "ReportDatabase" stream, the answer is kOld.
GvwSessionCertify1::ReportDatabaseKind GvwSessionCertify1::GetReportDatabaseKind() const {
  for (const GvwSessionCertify1* session = this; session; session = session->previous_) {
    const GAObject current = GetOwnData(*session, "ReportDatabase"_name);
    if (current.Is(kGAStream)) return ReportDatabaseKind::kCurrent;
    const GAObject old = GetOwnData(*session, "ProfileDB"_name);
    if (old.Is(kGAStream)) return ReportDatabaseKind::kOld;
    // Something is stored here, but neither value is a stream: the search ends without looking at
    // older sessions.
    if (!current.IsNull() || !old.IsNull()) return ReportDatabaseKind::kNone;
  }
  return ReportDatabaseKind::kNone;
}

std::unique_ptr<GInStream> GvwSessionCertify1::OpenDataStream(const GInternedName& key) const {
  for (const GvwSessionCertify1* session = this; session; session = session->previous_) {
    const GAObject value = GetOwnData(*session, key);
    if (value.Is(kGAStream)) return GAStream::FromObject(value).GetInStream(true);
    if (!value.IsNull()) break;
  }
  return std::make_unique<GMemoryInStream>(GBuffer());
}

std::unique_ptr<GInStream> GvwSessionCertify1::OpenSignOffDatabase() const {
  return OpenDataStream("SignOffDatabase"_name);
}

std::unique_ptr<GInStream> GvwSessionCertify1::OpenReportDatabase() const {
  // Without asking for the kind, the search would pass over a newer session that has only the old
  // kind, and return an outdated database.
  if (GetReportDatabaseKind() == ReportDatabaseKind::kCurrent) return OpenDataStream("ReportDatabase"_name);
  return std::make_unique<GMemoryInStream>(GBuffer());
}

std::unique_ptr<GInStream> GvwSessionCertify1::OpenProfileDatabase() const {
  if (GetReportDatabaseKind() == ReportDatabaseKind::kOld) return OpenDataStream("ProfileDB"_name);
  return std::make_unique<GMemoryInStream>(GBuffer());
}

// The digest is cleared first and stays empty for an invalid handle. Otherwise it has 16 bytes,
// also for a stream without content.
bool GvwDigestStream(const GAStream& stream, GBuffer& digest) {
  digest.Clear();
  if (!stream.IsValid()) return false;
  GMD4Context context;
  GMD4Init(context);
  GMD4UpdateStream(context, *stream.GetInStream(true));
  std::uint8_t bytes[16];
  GMD4Final(context, bytes);
  digest.AssignData(bytes, sizeof bytes);
  return true;
}
