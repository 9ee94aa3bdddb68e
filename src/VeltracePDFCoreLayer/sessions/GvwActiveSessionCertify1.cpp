/*
 * Gathers what a session leaves in the first generation of the history and writes it as a stream
 * for the document. Setters and stored databases fill members and a dictionary in a scratch file,
 * which is created on first need. SaveSession completes that dictionary, embeds the scratch file
 * in the document and adds the stamp and removed signatures outside it. Signatures move from the
 * member list into the stream on a save, and StampChanges brings them back if the stream is
 * dropped.
 */
#include "VeltracePDFCoreLayer/sessions/GvwActiveSessionCertify1.h"

#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "PDFObjectLayer/core/GODictCopy.h"
#include "VeltracePDFCoreLayer/certificates/GvwCertificateLegacyPreflight.h"
#include "VeltracePDFCoreLayer/editlog/GvwApplicationRegistry.h"
#include "VeltracePDFCoreLayer/manager/GvwCoreLayer.h"
#include "VeltracePDFCoreLayer/manager/GvwSessionManager.h"
#include "VeltracePDFCoreLayer/sessions/GvwProfileBytes.h"
#include "VeltracePDFCoreLayer/sessions/GvwSessionCertify2.h"
#include "VeltracePDFCoreLayer/stamps/GvwStamp.h"
#include "pdf-core/file/GAPDFFile.h"

namespace {

// Stores the date as a PDF name, not as a string.
void PutSessionDate(const GADict& dict, const GInternedName& key, const GDateTime& date) {
  GBuffer text;
  date.ToPDFString(text);
  dict.Put(key, GAName(dict.GetDoc(), text));
}

}  // namespace

GvwActiveSessionCertify1::GvwActiveSessionCertify1(GvwSessionManager& manager, GvwSessionCertify1* previous)
    : GvwSessionCertify1(&manager, previous), doc_(manager.GetDoc()), start_(GDateTime::Now()), end_(GvwNoDate()) {
  // What was checked still holds, until something changes it.
  const GvwDocumentState before = previous ? previous->GetState() : GvwDocumentState::kNotPreflighted;
  // Set directly and not by SetState, so that starting a session doesn't mark the document as
  // modified. Other earlier states, such as kEditedOutside, are not taken over.
  if (before == GvwDocumentState::kErrors || before == GvwDocumentState::kSuccess) state_ = before;
  // Both messages end in Receive. The other constructor subscribes to neither, so a session that
  // is already over collects no signatures.
  Subscribe(kGADidRemoveSignatureField);
  Subscribe(kGAWillRemoveSignature);
}

GvwActiveSessionCertify1::GvwActiveSessionCertify1(GvwSessionManager& manager, const GvwSessionCertify2* source,
                                                   const GString& comment, const GADoc& stampSource,
                                                   std::int64_t stampLength)
    : GvwSessionCertify1(&manager, nullptr),
      doc_(manager.GetDoc()),
      comment_(comment),
      state_(GvwDocumentState::kEditedOutside),
      stampSource_(stampSource),
      stampLength_(stampLength),
      start_(GvwNoDate()),
      end_(GvwNoDate()) {
  // Without a source the given comment stays and there are no dates. As kEditedOutside isn't a
  // state in progress, SaveSession then writes neither times nor the present user.
  if (!source) return;
  source->GetStartDate(start_);
  source->GetEndDate(end_);
  source->GetComment(comment_);
  user_ = std::make_unique<GvwUserInfo>();
  source->GetOperatorInfo(*user_);
}

GvwActiveSessionCertify1::~GvwActiveSessionCertify1() = default;

bool GvwActiveSessionCertify1::GetStartDate(GDateTime& date) const {
  // The date is set even when the answer is no; SaveSession relies on that for a session in
  // progress.
  date = start_;
  return !(date == GvwNoDate());
}

bool GvwActiveSessionCertify1::GetEndDate(GDateTime& date) const {
  date = end_;
  return !(date == GvwNoDate());
}

// A session rebuilt from the second generation has its stored user. Otherwise the present operator
// and system are read at each call, so a change during the session shows up in the next save.
void GvwActiveSessionCertify1::GetUserInfo(GvwUserInfo& info) const {
  if (user_) {
    info = *user_;
    return;
  }
  const GvwCoreLayer* core = GvwCoreLayer::Instance();
  info = core ? GvwUserInfo(core->GetOperatorInfo(), core->GetSystemInfo()) : GvwUserInfo();
  GvwApplicationUserRegistry::CollectAll(info.applications);
}

void GvwActiveSessionCertify1::GetApplication(GString& text) const {
  const GvwCertifyWorkflowInterface* workflow = GvwCertifyWorkflowInterface::Instance();
  const GvwApplicationRecord* application =
      workflow ? GvwApplicationRegistry::Lookup(workflow->GetCurrentApplicationID()) : nullptr;
  text = application ? application->GetFullName() : GString();
}

const GvwOperatorInfo* GvwActiveSessionCertify1::LoadJobInfo() const {
  return GetPreviousSession() ? GetPreviousSession()->LoadJobInfo() : nullptr;
}

void GvwActiveSessionCertify1::GetPrivateData(GADict& dict) const {
  // Asking doesn't create the scratch file; before anything was stored, the dictionary is invalid.
  dict = scratch_ ? GetOrCreatePrivateData() : GADict();
}

// Works on a const session because the scratch file is mutable. The same dictionary is found again
// under the root at later calls, so what different setters store gathers in one place.
GADict GvwActiveSessionCertify1::GetOrCreatePrivateData() const {
  if (!scratch_) scratch_ = std::make_unique<GvwSessionScratchFile>();
  const GADict root = scratch_->GetDoc().GetRoot();
  const GAObject value = root.Get("VeltraceWF"_name);
  if (value.Is(kGADict)) return GADict::FromObject(value);
  const GADict dict(scratch_->GetDoc(), kGAIndirect);
  root.Put("VeltraceWF"_name, dict);
  return dict;
}

void GvwActiveSessionCertify1::SetState(GvwDocumentState state) {
  if (state == state_) return;
  state_ = state;
  doc_.SetModified(true);
}

void GvwActiveSessionCertify1::SetComment(const GString& text) {
  comment_ = text;
  doc_.SetModified(true);
}

void GvwActiveSessionCertify1::Receive(std::intptr_t, const GADocDigSignatureMessage& message) {
  if (message.doc != doc_) return;
  // The signature is the value of its field if the message names one, else the value that came
  // with it. Fields that were never signed have no dictionary there and are passed over.
  const GAObject value = message.field.IsValid() ? message.field.Get("V"_name) : message.value;
  if (!value.Is(kGADict)) return;
  // One that lies in its field can't be named elsewhere.
  removedSignatures_.push_back(value.IsIndirect() ? value : GOCopyDict(GADict::FromObject(value), kGAIndirect));
}

GvwCertificateLegacyPreflight* GvwActiveSessionCertify1::GetLegacyPreflight(bool create) {
  if (!legacy_ && (create || GetProfile().IsValid())) {
    legacy_ = std::make_unique<GvwCertificateLegacyPreflight>(*this, *GetManager());
  }
  return legacy_.get();
}

// Clears the data before the certificate is deleted, and sets the state back, as a result without
// preflight data would mean nothing. If no certificate was created, the state stays as it is.
void GvwActiveSessionCertify1::CloseLegacyPreflight() {
  if (!legacy_) return;
  legacy_->ClearData();
  SetState(GvwDocumentState::kNotPreflighted);
  legacy_.reset();
}

void GvwActiveSessionCertify1::StoreDatabase(Database database, const GBuffer* data) {
  const GADict dict = GetOrCreatePrivateData();
  const GADoc doc = dict.GetDoc();
  const GInternedName& key = database == Database::kOldReport ? "ProfileDB"_name
                             : database == Database::kReport  ? "ReportDatabase"_name
                                                              : "SignOffDatabase"_name;
  if (data) {
    const GAStream stream = GvwStreamFilter(GAName(doc, "FlateDecode"_name)).MakeStream(doc, *data);
    // The old report has version 1, the newer report and the sign-offs have version 2.
    stream.GetDict().Put("Version"_name, GANumber(doc, database == Database::kOldReport ? 1 : 2));
    dict.Put(key, stream);
  } else {
    // The key stays, with a name in place of the stream, so that data taken away differ from data
    // that were never set.
    dict.Put(key, GAName(doc, "Deleted"_name));
  }
  // The data went into the scratch file, so the document itself has to be told that there is
  // something to save.
  doc_.SetModified(true);
}

void GvwActiveSessionCertify1::SetNewProfile(const GBuffer* profile) {
  const GADict dict = GetOrCreatePrivateData();
  const GADict embedded = profile ? GvwEmbedProfile(*profile, dict.GetDoc()) : GADict();
  // A profile that can't be embedded is recorded like one taken away.
  dict.Put("NewProfile"_name, embedded.IsValid() ? GAObject(embedded) : GAName(dict.GetDoc(), "Deleted"_name));
  doc_.SetModified(true);
}

GADict GvwActiveSessionCertify1::GetOrCreateDromalRecord() const {
  // A record that is already found is used as it is; a new one is created in the scratch file
  // otherwise.
  const GADict record = GetDromalRecord();
  if (record.IsValid()) return record;
  const GADict dict = GetOrCreatePrivateData();
  const GADict created(dict.GetDoc(), kGAIndirect);
  dict.Put("Dromal"_name, created);
  return created;
}

// Tells the states a running session can have from those of sessions that are over, which must not
// get today's user, application or edit log.
bool GvwActiveSessionCertify1::IsInProgress() const {
  return state_ == GvwDocumentState::kNotPreflighted || state_ == GvwDocumentState::kErrors ||
         state_ == GvwDocumentState::kSuccess;
}

void GvwActiveSessionCertify1::WriteInProgress(const GADict& dict) const {
  const GADoc doc = dict.GetDoc();
  GString application;
  GetApplication(application);
  dict.Put("SessionEnv"_name, GAName(doc, GBuffer(application.ToUTF8())));
  GAObject records, applications;
  editLog_.Write(doc, records, applications);
  // Without any edits these are null, which takes away what a save that failed has left.
  dict.Put("Applications"_name, applications);
  dict.Put("EditLog"_name, records);
  GvwUserInfo user;
  GetUserInfo(user);
  dict.Put("UserID"_name, GvwUserInfo::ToDict(user, doc, true));
}

GAStream GvwActiveSessionCertify1::SaveSession(const GvwStreamFilter& filter) {
  const GADict dict = GetOrCreatePrivateData();
  const GADoc doc = dict.GetDoc();
  // A report from an earlier check would contradict a state that says nothing is checked, so it is
  // kept for kErrors and kSuccess alone.
  if (state_ != GvwDocumentState::kErrors && state_ != GvwDocumentState::kSuccess) dict.Remove("ProfileDB"_name);
  dict.Put("Version"_name, GANumber(doc, 1));
  dict.Put("Comment"_name, GAString(doc, comment_));
  dict.Put("DocState"_name, GANumber(doc, static_cast<std::int32_t>(state_)));
  GDateTime date;
  if (GetStartDate(date) || IsInProgress()) PutSessionDate(dict, "StartTime"_name, date);
  if (GetEndDate(date)) {
    PutSessionDate(dict, "EndTime"_name, date);
  } else if (IsInProgress()) {
    // Goes into the dictionary but not into end_, so a further save of the same session writes its
    // own, later time.
    PutSessionDate(dict, "EndTime"_name, GDateTime::Now());
  }
  if (IsInProgress()) WriteInProgress(dict);

  // Takes the scratch file as it is now, so what belongs in the session's dictionary has to be
  // there already. What follows goes into the stream's own dictionary in the document.
  const GAStream entry = scratch_->EmbedAsStream(doc_, filter);
  const GADict entryDict = entry.GetDict();
  entryDict.Put("Version"_name, GANumber(doc_, 1));
  // Stays empty for a running session, as the file it would describe isn't written yet. For one
  // that is over, it is computed from the first stampLength_ bytes' worth of the source file, if
  // that is at hand.
  GBuffer stamp = GvwStamp::MakeEmpty();
  if (stampLength_ > 0 && stampSource_.GetPDFFile()) {
    stamp = GvwStamp::Compute(*stampSource_.GetPDFFile(), stampLength_);
  }
  const GAString stampString(doc_, stamp);
  stampString.SetHex(true);
  entryDict.Put("Stamp"_name, stampString);
  // Replaces a reference by the number itself: a length given as "12 0 R" that leads to 4096
  // becomes 4096 in the dictionary.
  if (entryDict.Get("Length"_name).IsIndirect()) {
    entryDict.Put("Length"_name, GANumber(doc_, entryDict.GetNumber("Length"_name).GetDouble()));
  }
  if (!removedSignatures_.empty()) {
    const GAArray changes = GvwWorkflowDict::GetOrCreateStampChanges(entryDict);
    // Written last to first: A and B removed in this order are stored as B, A.
    for (auto signature = removedSignatures_.rbegin(); signature != removedSignatures_.rend(); ++signature) {
      const GADict change(doc_);
      change.Put("Type"_name, GAName(doc_, "RemovedDigSig"_name));
      change.Put("SigRef"_name, *signature);
      changes.Append(change);
    }
    // The stream has them now, and a second save must not record them twice. If the stream doesn't
    // stay, StampChanges has to be called with it, or they are lost.
    removedSignatures_.clear();
  }
  return entry;
}

void GvwActiveSessionCertify1::StampChanges(const GAObject& entry) {
  if (!entry.Is(kGAStream)) return;
  const GAArray changes = GvwWorkflowDict::GetStampChanges(GAStream::FromObject(entry).GetDict());
  if (!changes.IsValid()) return;
  // Reads from the end and so undoes the reversal in SaveSession: B, A comes back as A, B. Changes
  // of other types, and entries without a signature dictionary, are skipped.
  for (std::int32_t i = changes.GetCount() - 1; i >= 0; --i) {
    if (!changes.GetAt(i).Is(kGADict)) continue;
    const GADict change = changes.GetDictAt(i);
    const GAObject type = change.Get("Type"_name), signature = change.Get("SigRef"_name);
    if (type.Is(kGAName) && GAName::FromObject(type).Equals("RemovedDigSig"_name) && signature.Is(kGADict)) {
      removedSignatures_.push_back(signature);
    }
  }
}
