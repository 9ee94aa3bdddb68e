/*
 * Keeps what is known of a document's preflight in one certificate of its history, and holds one
 * GvpPreflightData per document in a module-wide table that is filled on first use and emptied as
 * documents close. Methods that need the certificate look it up anew through FindCertificate, then
 * read or write named data on it through the certification workflow; only SetProfile can create
 * it. Between calls the object keeps just the sign-offs and a cache of opened profiles, which
 * messages from certification help to keep in step. A run's result has to be stored after its
 * profile, because storing a profile resets the result.
 */
#include "VeltracePDFCoreLayer/preflight/GvpPreflightData.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GModuleStart.h"
#include "BasicFrameworkCoreLayer/streams/GFileStream.h"
#include "BasicFrameworkCoreLayer/text/GText.h"
#include "MutatorLayer/compile/GpetProfileCompiler.h"
#include "MutatorLayer/compile/GpetVariables.h"
#include "MutatorLayer/itemcore/GpetItemServices.h"
#include "MutatorLayer/profiles/GmAcquiredMutators.h"
#include "VariablesCoreLayer/engine/GvVariableContext.h"
#include "VeltracePDFCoreLayer/preflight/GvpProfileCompareConfig.h"
#include "VeltracePDFCoreLayer/sessions/GvwActiveSession.h"
#include "VeltracePDFCoreLayer/sessions/GvwHistorySession.h"
#include "VeltracePDFCoreLayer/sessions/GvwProfileBytes.h"
#include "VeltracePDFCoreLayer/tools/GvwtVeltraceDocumentTool.h"
#include "VisitorFrameworkLayer/certification/GvwCertifyWorkflowInterface.h"
#include "VisitorFrameworkLayer/certification/GvwEditLogRecord.h"
#include "VisitorFrameworkLayer/kinds/GOVSelect.h"
#include "VisitorFrameworkLayer/runner/GOVTable.h"
#include "pdf-core/objects/GADocMessages.h"

namespace {

const GText kConforms{1600000, "Conforms to Preflight Profile %1"};
const GText kConformsToNone{1600002, "Conforms to Preflight Profile (no Preflight Profile set)"};
const GText kCertificateName{1600010, "Norvane Preflight Certificate v%1"};
const GText kProfileChanged{1600030, "Veltrace Preflight Profile Changed"};

constexpr char kType[] = "com.norvane.preflight";
constexpr char kVersion[] = "1.0";
// ReportDatabase1 is read and removed here but not written; new findings go under ReportDatabase2.
// These keys end up in saved documents, so renaming one would hide what was stored under it.
constexpr char kReportDatabase1[] = "ReportDatabase1";
constexpr char kReportDatabase2[] = "ReportDatabase2";
constexpr char kSignOffDatabase[] = "SignOffDatabase2";
constexpr char kEditCount[] = "EditCount";
constexpr char kColorSettings[] = "ColorSettings";

GvwCertifyWorkflowInterface& Workflow() { return *GvwCertifyWorkflowInterface::Instance(); }

GvwtVeltraceDocumentTool* GetTool(const GADoc& doc) {
  return GvwtVeltraceDocumentToolManager::Instance().GetDocumentTool(doc);
}

// Empty when the document has no tool, and also when the session manager gives no count. Callers
// take both to mean that the findings can't be shown to be current.
std::optional<std::int32_t> CountEdits(const GADoc& doc) {
  GvwtVeltraceDocumentTool* tool = GetTool(doc);
  return tool ? tool->GetSessionManager().CountEdits() : std::nullopt;
}

// Serves both as the identity given to certification and as the pattern that
// IsPreflightCertificate matches against, so the two can't drift apart.
GvwCertificateID MakeCertificateID() {
  return {.type = GBuffer(kType),
          .version = GBuffer(kVersion),
          .description = kCertificateName.Format(GString(kVersion)),
          .kind = GvwCertificateID::kPreflight};
}

// Says to certification what a certificate of preflight is.
class PreflightCertificateType final : public GvwClientInterface {
 public:
  void GetCertificateID(GvwCertificateID& id) const override { id = MakeCertificateID(); }
  bool AcceptCertificate(const GADoc&, const GBuffer&) override { return true; }
};

// The data of the open documents.
class DataTable final : private GReceiver<GADoc> {
 public:
  DataTable() { Subscribe(kGAWillClose); }
  // The profiles in it are documents, too, and tell of their end.
  ~DataTable() override { const auto data = std::exchange(data_, {}); }
  // The lookup puts a null slot in place before the object is made. Should the constructor throw,
  // the slot stays null and the next call tries again.
  GvpPreflightData& Get(const GADoc& doc) {
    std::unique_ptr<GvpPreflightData>& data = data_[doc];
    if (!data) data = std::make_unique<GvpPreflightData>(doc);
    return *data;
  }

 private:
  void Receive(std::intptr_t, const GADoc& doc) override { data_.erase(doc); }
  // The destructor first moves this map into a local one. A profile that announces its closing
  // while it is destroyed then makes Receive erase from an empty map, not from one that is being
  // torn down.
  std::unordered_map<GAObject, std::unique_ptr<GvpPreflightData>> data_;
};

// Set by the module's start step and reset by its stop step. Get dereferences it without a test,
// so it may be called only between the two.
std::unique_ptr<DataTable> table;

}  // namespace

GvpPreflightData& GvpPreflightData::Get(const GADoc& doc) { return table->Get(doc); }

// The subscription names the type of certificate, not the document, so Update has to compare
// documents itself.
GvpPreflightData::GvpPreflightData(const GADoc& doc) : doc_(doc) { Subscribe(GBuffer(kType)); }

// The kind of the message decides which class it may be cast to, so the kind is tested before each
// cast. A changed certificate loses only its cached profile, which is read again on demand; a
// removed one takes the sign-offs with it.
void GvpPreflightData::Update(const GvwClientMessage& message) {
  if (message.GetKind() == GvwClientMessage::kWillStoreSession) {
    if (static_cast<const GvwClientMessageCertDoc&>(message).GetDoc() == doc_) signOffs_.PutBack();
    return;
  }
  if (message.GetKind() != GvwClientMessage::kModifiedCertificate &&
      message.GetKind() != GvwClientMessage::kRemovedCertificate) {
    return;
  }
  const auto& about = static_cast<const GvwClientMessageAboutSingleCertificate&>(message);
  if (about.GetDoc() != doc_) return;
  profiles_.erase(about.GetInstanceID().ToStdString());
  if (message.GetKind() == GvwClientMessage::kRemovedCertificate) signOffs_.Forget();
}

bool GvpPreflightData::IsPreflightCertificate(const GBuffer& instance) const {
  GvwCertificateID id;
  Workflow().GetCertificateTypeInfo(doc_, instance, id);
  return id.Matches(MakeCertificateID());
}

// One that came from the old form of the history goes before the others.
bool GvpPreflightData::FindCertificate(GBuffer& instance) const {
  GTable<GBuffer> all;
  Workflow().GetCertificateIDs(doc_, all);
  std::vector<GBuffer> found;
  for (const GBuffer& candidate : all) {
    if (!IsPreflightCertificate(candidate)) continue;
    // Declared inside the loop so that the mark of one candidate can't be carried over to the
    // next.
    GBuffer legacy;
    GvwDataStorage storage{};
    Workflow().GetCertificateData(doc_, candidate, "Legacy"_name, legacy, storage);
    found.insert(legacy.View() == "true" ? found.begin() : found.end(), candidate);
    if (legacy.View() == "true") break;
  }
  if (found.empty()) return false;
  instance = found.front();
  return true;
}

// Adds a certificate only when the search fails, which keeps repeated calls from piling them up.
// The type must be registered by then, since its index is looked up. Though const, this can change
// the document.
bool GvpPreflightData::FindOrCreateCertificate(GBuffer& instance) const {
  return FindCertificate(instance) ||
         Workflow().AddCertificate(doc_, Workflow().IndexOfCertificateType(GBuffer(kType)), instance);
}

// The profile is tested before a certificate is looked for or made, so a refused profile leaves
// the document without a new, empty certificate. Null without a certificate is simply done.
GvpPreflightData::Stored GvpPreflightData::SetProfile(GmProfile* profile) {
  GBuffer instance;
  if (!profile) {
    if (FindCertificate(instance)) StoreProfile(instance, nullptr);
    return Stored::kDone;
  }
  if (!profile->IsValid()) return Stored::kInvalidProfile;
  if (GpetProfileUsesVariables(*profile)) return Stored::kUsesVariables;
  if (!FindOrCreateCertificate(instance)) return Stored::kNoCertificate;
  StoreProfile(instance, profile);
  return Stored::kDone;
}

void GvpPreflightData::StoreProfile(const GBuffer& instance, GmProfile* profile) {
  // Has to be read before the new data is written over it. The call also puts the former profile,
  // or null, into the cache, which is why the entry is erased further down.
  const std::shared_ptr<GmProfile> former = GetCertificateProfile(instance);
  // True only if there is both a new and a former profile with the same content. Setting a first
  // profile or taking one away therefore counts as a change and is logged.
  const bool isSame = profile && former && profile->HasContentOf(*former);
  GvwCertifyWorkflowInterface& workflow = Workflow();
  GString name;
  GBuffer digest;
  std::uint32_t zones = 0;
  if (profile) {
    const GAArray filters(doc_);
    // PDF lists filters in the order of decoding, so with both present the data is deflated first
    // and then turned into ASCII text. The text step is left out for profiles that pass the test.
    if (!GpetTestDocumentItemSetting(*profile)) filters.Append(GAName(doc_, "ASCII85Decode"_name));
    filters.Append(GAName(doc_, "FlateDecode"_name));
    workflow.SetPrivateDataFilters(doc_, filters);
    workflow.SetCertificateData(doc_, instance, "PDFProfile"_name, GvwExtractProfile(profile->GetDictionary()),
                                GvwDataStorage::kReference);
    name = profile->GetName();
    profile->ComputeDigest(digest);
    // The profile is compiled only to learn which parts of the document its checks look at; the
    // visitors are not run. Without a profile, name and digest stay empty and zones stays 0.
    GOVTable visitors;
    GvVariableContext variables(true);
    GpetCompileProfile(visitors, *profile, variables);
    zones = GvpGetCheckedZones(visitors);
  } else {
    workflow.RemoveCertificateData(doc_, instance, "PDFProfile"_name);
  }
  workflow.SetCertificateDataDescription(doc_, instance, name, digest);
  workflow.SetCertificateStatement(doc_, instance, profile ? kConforms.Format(name) : kConformsToNone.ToString());
  // A new profile makes the former result meaningless, and so does storing the same one again. The
  // result of a run must be set after this.
  workflow.SetCertificateResult(doc_, instance, GvwCertificateResult::kNotPreflighted);
  workflow.SetCertificateZones(doc_, instance, zones);
  profiles_.erase(instance.ToStdString());
  if (isSame) return;  // a document that is checked again
  GvwEditLogRecord record(kProfileChanged.GetNumber());
  record.SetCategories(GOVCertify::kVeltracePDF);
  std::int32_t number = 0;
  workflow.AddEditLogRecord(doc_, record, number, GvwCertifyWorkflowInterface::kCurrentApplication);
}

std::shared_ptr<GmProfile> GvpPreflightData::GetProfile() {
  GBuffer instance;
  return FindCertificate(instance) ? GetCertificateProfile(instance) : nullptr;
}

// Every save gives the certificates new identifiers, and each profile keeps a file open.
void GvpPreflightData::ForgetFormerProfiles() {
  GTable<GBuffer> present;
  Workflow().GetCertificateIDs(doc_, present);
  std::erase_if(profiles_, [&](const auto& entry) {
    return std::none_of(present.begin(), present.end(), [&](const GBuffer& id) { return id.View() == entry.first; });
  });
}

// Looks in the cache first, and on a miss writes the stored bytes to a temporary file and opens
// the profile from there. A certificate of another type, or one without profile data, is cached as
// null, so it is not asked again until its entry is dropped. A profile that fails to open is not
// cached.
std::shared_ptr<GmProfile> GvpPreflightData::GetCertificateProfile(const GBuffer& instance) {
  auto known = profiles_.find(instance.ToStdString());
  if (known == profiles_.end()) {
    ForgetFormerProfiles();
    std::shared_ptr<GmAcquiredProfile> profile;
    if (IsPreflightCertificate(instance)) {
      GBuffer bytes;
      GvwDataStorage storage{};
      Workflow().GetCertificateData(doc_, instance, "PDFProfile"_name, bytes, storage);
      if (!bytes.IsEmpty()) {
        const GfmTemporaryFile file("tmpCertificateProfile_XXXXXXX.tmp");
        file.Write(bytes);
        profile = std::make_shared<GmAcquiredProfile>(file.GetPath());
        // Otherwise the profile would give the path of the temporary file as the place it came
        // from.
        profile->SetSourcePath(GPathName());
        if (!profile->IsValid()) return nullptr;  // there may be room for it next time
      }
    }
    known = profiles_.emplace(instance.ToStdString(), profile).first;
  }
  const std::shared_ptr<GmAcquiredProfile>& profile = known->second;
  // The returned pointer points at the inner profile but shares ownership of the acquired one
  // around it. It therefore outlives the erasure of the cache entry.
  return profile ? std::shared_ptr<GmProfile>(profile, profile->GetProfile()) : nullptr;
}

void GvpPreflightData::RemoveData(const GBuffer& instance, const char* name) {
  if (!Workflow().HasCertificateData(doc_, instance, GInternedName(name))) return;
  Workflow().RemoveCertificateData(doc_, instance, GInternedName(name));
}

// True means that the certificate was found, even when an empty path had nothing to remove.
bool GvpPreflightData::SetDatabase(const char* name, const GPathName& file) {
  GBuffer instance;
  if (!FindCertificate(instance)) return false;
  if (file.IsEmpty()) {
    RemoveData(instance, name);
  } else {
    Workflow().SetCertificateData(doc_, instance, GInternedName(name), GfmReadFile(file), GvwDataStorage::kReference);
  }
  return true;
}

// The old form is removed only once the new one has been dealt with, so findings in both forms
// don't remain side by side. An empty path clears both.
bool GvpPreflightData::SetReportDatabase(const GPathName& file) {
  GBuffer instance;
  if (!FindCertificate(instance) || !SetDatabase(kReportDatabase2, file)) return false;
  RemoveData(instance, kReportDatabase1);
  return true;
}

bool GvpPreflightData::SetSignOffDatabase(const GPathName& file) {
  // Done before the certificate is looked for, so the sign-offs in memory are dropped even if the
  // call then returns false.
  signOffs_.Forget();
  return SetDatabase(kSignOffDatabase, file);
}

void GvpPreflightData::SetFindingsCurrent(bool areCurrent) {
  GBuffer instance;
  if (!FindCertificate(instance)) return;
  const std::optional<std::int32_t> edits = areCurrent ? CountEdits(doc_) : std::nullopt;
  // Covers both a caller who says that the findings are out of date and a document without a
  // count. Past this line the tool is known to exist, because the count came from it.
  if (!edits) return RemoveData(instance, kEditCount);
  GetTool(doc_)->GetSessionManager().GetActiveSession()->GetEditLogger().BeginRecord();
  Workflow().SetCertificateData(doc_, instance, GInternedName(kEditCount), GBuffer(std::to_string(*edits)),
                                GvwDataStorage::kText);
}

// What is stored may be of a version that did not count, or that did not hear of the count when it edited.
bool GvpPreflightData::AreFindingsCurrent() const {
  GBuffer instance, stored;
  if (!HasFindings(instance)) return false;
  GvwDataStorage storage{};
  Workflow().GetCertificateData(doc_, instance, GInternedName(kEditCount), stored, storage);
  if (stored.IsEmpty()) return false;
  const std::optional<std::int32_t> edits = CountEdits(doc_);
  // The count is compared as text, as it was stored: "12" holds while the document counts 12 edits
  // and fails at 13. Without a count the answer is false.
  return edits && stored.View() == std::to_string(*edits);
}

void GvpPreflightData::SetColorSettings(const GBuffer& digest) {
  GBuffer instance;
  if (!FindCertificate(instance)) return;
  if (digest.IsEmpty()) return RemoveData(instance, kColorSettings);
  Workflow().SetCertificateData(doc_, instance, GInternedName(kColorSettings), digest, GvwDataStorage::kText);
}

// An empty buffer stands alike for no certificate and for nothing stored.
GBuffer GvpPreflightData::GetColorSettings() const {
  GBuffer instance, digest;
  GvwDataStorage storage{};
  if (FindCertificate(instance)) {
    Workflow().GetCertificateData(doc_, instance, GInternedName(kColorSettings), digest, storage);
  }
  return digest;
}

bool GvpPreflightData::IsFileAsSaved() const {
  GvwtVeltraceDocumentTool* tool = GetTool(doc_);
  if (!tool) return false;
  const auto& sessions = tool->GetSessionManager().GetSessions();
  // Looks at the session before the last: with three sessions that is index 1. With fewer than two
  // there is none, and the answer is false.
  const GvwSession* last = sessions.GetCount() > 1 ? sessions[sessions.GetCount() - 2].get() : nullptr;
  return last && last->As<GvwHistorySession>() && last->IsValid();
}

bool GvpPreflightData::WasEditedOutsideSince() const {
  GBuffer instance;
  GvwtVeltraceDocumentTool* tool = GetTool(doc_);
  if (!tool || !FindCertificate(instance)) return false;
  const GvwSession* writer = tool->GetCertificateTool(instance).GetCertificate().GetSession();
  const auto& sessions = tool->GetSessionManager().GetSessions();
  // Walks from the newest session back to the one that wrote the certificate. With five sessions
  // and the writer at index 1 it tests 4, 3, 2 and 1. Validity is tested before the match, so the
  // writer's own session counts too. Without a writer the loop doesn't run.
  for (std::int32_t i = writer ? sessions.GetCount() : 0; i-- > 0;) {
    if (!sessions[i]->IsValid()) return true;
    if (sessions[i].get() == writer) break;
  }
  return false;
}

// Findings count only if the session is intact, nothing has voided the certificate and a result
// was set. The argument may be filled even when the answer is false, so callers use it only after
// true.
bool GvpPreflightData::HasFindings(GBuffer& instance) const {
  if (!FindCertificate(instance)) return false;
  GvwSessionState session{};
  bool isInvalidated = false;
  GvwCertificateResult result{};
  Workflow().GetCertificateStatus(doc_, instance, session, isInvalidated, result);
  return session == GvwSessionState::kIntact && !isInvalidated && result != GvwCertificateResult::kNotPreflighted;
}

std::int32_t GvpPreflightData::GetReportDatabaseVersion() const {
  GBuffer instance;
  if (!HasFindings(instance)) return 0;
  const auto has = [&](const char* name) { return Workflow().HasCertificateData(doc_, instance, GInternedName(name)); };
  return has(kReportDatabase2) ? 2 : has(kReportDatabase1) ? 1 : 0;
}

namespace {

void ExtractData(const GADoc& doc, const GBuffer& instance, const char* name, const GPathName& file) {
  GBuffer bytes;
  GvwDataStorage storage{};
  Workflow().GetCertificateData(doc, instance, GInternedName(name), bytes, storage);
  GFileOutStream out(file, true);
  out.Write(bytes);
  out.Close();
}

}  // namespace

// Returns the version so that the caller knows which form the file holds. With 0 the file is not
// touched.
std::int32_t GvpPreflightData::ExtractReportDatabase(const GPathName& file) const {
  const std::int32_t version = GetReportDatabaseVersion();
  GBuffer instance;
  if (version == 0 || !FindCertificate(instance)) return 0;
  ExtractData(doc_, instance, version == 2 ? kReportDatabase2 : kReportDatabase1, file);
  return version;
}

bool GvpPreflightData::ExtractSignOffDatabase(const GPathName& file) const {
  GBuffer instance;
  if (!FindCertificate(instance)) return false;
  if (!Workflow().HasCertificateData(doc_, instance, GInternedName(kSignOffDatabase))) return false;
  ExtractData(doc_, instance, kSignOffDatabase, file);
  return true;
}

// Expects one of the three outcomes of a run; whatever is neither kErrors nor kWarnings is stored
// as a success.
bool GvpPreflightData::SetPreflightResult(GvpPreflightState result, const GString& summary) {
  GBuffer instance;
  if (!FindCertificate(instance)) return false;
  const GvwCertificateResult stored = result == GvpPreflightState::kErrors     ? GvwCertificateResult::kErrors
                                      : result == GvpPreflightState::kWarnings ? GvwCertificateResult::kWarnings
                                                                               : GvwCertificateResult::kSuccess;
  Workflow().SetCertificateStateDescription(doc_, instance, summary);
  Workflow().SetCertificateResult(doc_, instance, stored);  // last: other changes may void it
  return true;
}

// The order of the tests is the order of precedence: trouble with the session hides a voided
// certificate, which in turn hides the stored result. Without a preflight certificate the
// document's current one is asked for its session, so edits from outside are still reported.
GvpPreflightState GvpPreflightData::GetPreflightState() {
  if (!Workflow().IsVeltraceDocument(doc_)) return GvpPreflightState::kNoHistory;
  GBuffer instance;
  if (!FindCertificate(instance) && !Workflow().GetCurrentCertificateID(doc_, instance)) {
    return GvpPreflightState::kNotPreflightable;
  }
  GvwSessionState session{};
  bool isInvalidated = false;
  GvwCertificateResult result{};
  Workflow().GetCertificateStatus(doc_, instance, session, isInvalidated, result);
  if (session == GvwSessionState::kEditedOutside) return GvpPreflightState::kEditedOutside;
  if (session == GvwSessionState::kCorrupt) return GvpPreflightState::kCorrupt;
  if (session != GvwSessionState::kIntact) return GvpPreflightState::kNotPreflightable;
  if (isInvalidated) return GvpPreflightState::kNotPreflighted;
  switch (result) {
    case GvwCertificateResult::kNotPreflighted:
      break;
    case GvwCertificateResult::kErrors:
      return GvpPreflightState::kErrors;
    case GvwCertificateResult::kWarnings:
      return GvpPreflightState::kWarnings;
    case GvwCertificateResult::kSuccess:
    case GvwCertificateResult::kInfo:
      return GvpPreflightState::kSuccess;
  }
  // Reached only when no run has been recorded. The profile then decides whether a run is possible
  // at all.
  return GetCertificateProfile(instance) ? GvpPreflightState::kNotPreflighted : GvpPreflightState::kNotPreflightable;
}

namespace {

bool Reports(GrWarningLevel mode) { return mode == GrWarningLevel::kEnforce || mode == GrWarningLevel::kCaution; }

}  // namespace

// Follows the selections: a check rests on what the selectors in front of it look at, too.
std::uint32_t GvpGetCheckedZones(const GOVTable& visitors) {
  std::vector<std::uint32_t> stack{0};
  std::uint32_t zones = 0;
  for (const auto& visitor : visitors.GetVisitors()) {
    if (visitor->GetVisitorFamily() == GOVFamily::kSelect) {
      const auto& select = static_cast<const GOVSelect&>(*visitor);
      const auto count = [&](std::int32_t wanted) {
        // A negative number means all entries but the bottom 0. Larger numbers are capped at the
        // stack's size, so the index below can't run under its start.
        return wanted < 0 ? stack.size() - 1 : std::min<std::size_t>(wanted, stack.size());
      };
      std::uint32_t own = select.GetCertifyFlags();
      for (std::size_t i = 0; i < count(select.GetSelectionInputs()); ++i) own |= stack[stack.size() - 1 - i];
      // The inputs were merged before this, since they may be among the entries removed. The push
      // that follows keeps the stack from being empty when a check reads its top.
      stack.resize(stack.size() - count(select.GetSelectionRemovals()));
      stack.push_back(own);
    } else if (visitor->GetVisitorFamily() == GOVFamily::kCheck && Reports(visitor->GetMode())) {
      zones |= stack.back() | visitor->GetCertifyFlags();
    }
  }
  return zones;
}

namespace {

// The stop half takes the table down before the certificate type is unregistered, so the
// per-document objects that subscribed under that type are gone by then.
constexpr GModuleStart::Step kPreflightDataSteps[] = {
    {[] {
       Workflow().RegisterCertificateType(std::make_unique<PreflightCertificateType>(),
                                          GvwCertifyWorkflowInterface::kCurrentApplication);
       table = std::make_unique<DataTable>();
       GvpRegisterProfileCompareFiles();
     },
     [] {
       table = nullptr;
       Workflow().UnregisterCertificateType(Workflow().IndexOfCertificateType(GBuffer(kType)));
     }},
};
constinit GModuleStart preflightDataModule(kPreflightDataSteps);

}  // namespace

void GvpStartModule() { preflightDataModule.Start(); }
void GvpStopModule() { preflightDataModule.Stop(); }
