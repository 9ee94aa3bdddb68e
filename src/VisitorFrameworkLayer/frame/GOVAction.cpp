/*
 * Gives a visitor its identity from a card, moves its settings and supplies the records for its
 * findings. All settings go through Fields, which runs with a GOVFields in a mode for finding
 * versions, for writing or reading a store, or for copying to or from the parameters; both ways of
 * loading end in Ready, which brings the ID, the parameters and the version in line. For findings,
 * Message or FailureMessage looks up or makes a record, and File wraps it in a GOVFinding.
 */
#include "VisitorFrameworkLayer/frame/GOVAction.h"

#include <algorithm>
#include <map>
#include <string_view>
#include <utility>

#include "ReportDatabaseLayer/records/GrRecordConfiguration.h"
#include "ReportDatabaseLayer/storage/GrReportDatabase.h"
#include "VisitorFrameworkLayer/base/GOVisitorExHandler.h"
#include "pdf-core/settings/GSettingsStore.h"

namespace {

// Empty for what is off, 0 or empty, so that sign-offs outlive settings that come later, and for objects.
GString TellSetting(const GValue& value) {
  if (const auto* const text = value.Get<GString>()) return *text;
  if (const auto* const on = value.Get<bool>()) return *on ? GString("on") : GString();
  if (const auto* const whole = value.Get<std::int32_t>()) return *whole ? GString::GStringFromLong(*whole) : GString();
  if (const auto* const number = value.Get<double>())
    return *number != 0 ? GString::GStringFromDouble(*number, 3) : GString();
  GString list;
  // The separator follows each name, the last one too: A and B give "A; B; ". An empty list and a
  // value of any other type both end as an empty text.
  if (const auto* const names = value.Get<GTable<GBuffer>>()) {
    for (const GBuffer& name : *names) list += GString::FromBytesDetectEncoding(name) + GString("; ");
  }
  return list;
}

}  // namespace

// A card version below 1 counts as 1 until Ready works the version out from the fields. The
// default kinds serve only a card that names none.
GOVAction::GOVAction(const GOVIdentity& card, const GOObjectTypeSet& defaultKinds)
    : card_(card), version_(std::max(card.version, 1)) {
  SetVisitorID(card.id);
  SetCertifyFlags(card.certify);
  SetGroupBarrier(card.barrier);
  SetNeededFacts(card.needs);
  SetChangedFacts(card.changes);
  SetKinds(card.kinds.value_or(defaultKinds));
}

// The handler is not copied, because it is made for one particular visitor; the copy gets its own
// at the first GetHandler.
GOVAction::GOVAction(const GOVAction& other)
    : GOVisitorBase(other), card_(other.card_), version_(other.version_), strategy_(other.strategy_) {}

GOVAction::~GOVAction() = default;

GString GOVAction::GetName() const { return card_.name ? card_.name.ToString() : GOVisitorBase::GetName(); }
GString GOVAction::GetDescription() const { return card_.description ? card_.description.ToString() : GetName(); }

void GOVAction::SetKinds(const GOObjectTypeSet& kinds) {
  // The old kinds have to go first, since AddObjectTypes alone would only widen the set.
  strategy_.RemoveObjectTypes(GOVKinds::kEverything);
  strategy_.AddObjectTypes(kinds);
}

GOVisitorExHandler& GOVAction::GetHandler() {
  if (!handler_) handler_ = std::make_unique<GOVisitorExHandler>(*this);
  return *handler_;
}

GExceptionHandler& GOVAction::GetExceptionHandler() { return GetHandler(); }
void GOVAction::SetReportExceptions(bool report) { GetHandler().SetReportFlag(report); }
void GOVAction::ReportFailuresAs(std::shared_ptr<GOVisitorBase> principal) {
  GetHandler().SetVisitor(std::move(principal));
}

// Settings.

void GOVAction::Ready() {
  // Comes first, so that the parameters and the version below are taken from the fields as this
  // call leaves them.
  FieldsChanged();
  SetVisitorID(VariantID());
  StoreParameters();
  version_ = FindVersions().newest_;
  ForgetDescriptions();
}

// Goes through the fields with no store attached. Ready takes the newest version from the result,
// WriteSettings the needed one.
GOVFields GOVAction::FindVersions() {
  GOVFields fields(*this, GOVFields::kFindVersions);
  fields.Since(card_.version, true);
  Fields(fields);
  return fields;
}

void GOVAction::StoreParameters() {
  GOVFields fields(*this, GOVFields::kToParameters);
  Fields(fields);
}

// Ready then stores the fields as parameters again, so both sides agree afterwards.
void GOVAction::LoadParameters() {
  GOVFields fields(*this, GOVFields::kFromParameters);
  Fields(fields);
  Ready();
}

void GOVAction::WriteSettings(GSettingsStore& store, GSettingsRepository* repository) const {
  auto& self = const_cast<GOVAction&>(*this);  // Fields serves both ways; these passes change nothing
  GOVFields fields(self, GOVFields::kWrite);
  fields.target_ = &store;
  fields.repository_ = repository;
  // This takes a pass of its own, because the version must be settled before the first field is
  // written.
  fields.version_ = WriteVersion(self.FindVersions().needed_);
  self.Fields(fields);
  // An existing versions tag is left alone only when the version written is the one
  // GetSettingsVersion gives.
  if (fields.version_ != GetSettingsVersion() || !store.Contains(kVersionsTag))
    store.SetLongArray(kVersionsTag, {fields.version_});
}

void GOVAction::ReadSettings(const GSettingsStore& store, GSettingsRepository* repository) {
  GOVFields fields(*this, GOVFields::kRead);
  fields.source_ = &store;
  fields.repository_ = repository;
  // A stored version below 1 is read as 1.
  fields.version_ = std::max(GetStoredSettingsVersion(store), 1);
  Fields(fields);
  Ready();
}

// Findings.

GString GOVAction::GetSought() const {
  // Sorted by key, and settings with an empty text are left out: b = true, a = 3 and c = 0 give
  // "a=3, b=on". Of two parameters with one key the first stays.
  std::map<std::string_view, GString> settings;  // in an order that stays when others come
  for (const auto& parameter : GetParameters()) {
    GString value = TellSetting(parameter.value);
    if (!value.IsEmpty()) settings.emplace(parameter.key.CStr(), std::move(value));
  }
  GString sought;
  for (const auto& [key, value] : settings) {
    if (!sought.IsEmpty()) sought += GString(", ");
    // The view spans a whole C string, so its data is still terminated here.
    sought += GString(key.data()) + GString("=") + value;
  }
  return sought;
}

// Also where the message shows only what was there.
void GOVAction::KeepSought(GrRecordConstants& constants) const {
  if (GetVisitorFamily() == GOVFamily::kCheck) constants.SetSought(GetSought());
}

void GOVAction::MakeConstants() {
  GOVisitorBase::MakeConstants();
  // The base class has to make the constants first; there may be none even then.
  if (GrRecordConstants* const constants = GetConstants()) KeepSought(*constants);
  if (card_.finding) Message();  // now, so that the report has the order of the list
}

GOVMessage GOVAction::Message() {
  const GrRecordContext* context = card_.finding ? GetContext() : nullptr;
  // A number that the context has already is kept, so calling this again changes nothing.
  if (context && context->GetMessageNumber() == GrRecordContext::kNoMessage) SetContextMessage(card_.finding);
  // At the ignore level the message holds no record.
  return GOVMessage(GetMode() == GrWarningLevel::kIgnore ? nullptr : GetRecord());
}

GOVMessage GOVAction::Message(const GText& text, std::int32_t variant) {
  return FindMessage({text, variant, GetCategory(), GetMode(), nullptr});
}

GOVMessage GOVAction::FailureMessage(const GText& text, std::int32_t variant) {
  return FindMessage({text, variant, GrCategory::kAnticipatedFailure, GetFailureMode(), nullptr});
}

GOVMessage GOVAction::FindMessage(KnownMessage wanted) {
  GrReportDatabase* database = GrReportDatabase::Current();
  // Without a current database there is nothing to record in, and the caller gets a message with a
  // null record, which is not remembered.
  if (!database || wanted.level == GrWarningLevel::kIgnore) return GOVMessage(nullptr);
  // Remembered records count only for the epoch they were made in. If the list is from epoch 3 and
  // the store is now at 4, it is emptied and marked 4, so the search below finds nothing and a new
  // record is made.
  if (const std::uint64_t epoch = database->GetRecordStore().GetEpoch(); epoch != messages_->epoch)
    *messages_ = {epoch, {}};
  for (const KnownMessage& known : messages_->known) {
    // All four must agree: one text with variants 1 and 2, or as a finding and as an anticipated
    // failure, gets separate records.
    if (known.number == wanted.number && known.variant == wanted.variant && known.category == wanted.category &&
        known.level == wanted.level) {
      return GOVMessage(known.record);
    }
  }
  wanted.record = CreateRecord(wanted.level, wanted.category);
  KeepSought(wanted.record->GetConstants());
  // In a shared walk the report contexts that stand around this visitor are closed again by now.
  if (const GrRecordContext* own = GetContext())
    wanted.record->GetContext().SetReportContexts(own->GetReportContexts());
  SetRecordMessage(wanted.record, wanted.number);
  // From here on, calls with the same four values get this record until the epoch changes.
  messages_->known.push_back(wanted);
  return GOVMessage(wanted.record);
}

GOVFinding GOVAction::File(const GOVMessage& message, bool separate) {
  // Runs even when the message has no record, so a finding at the ignore level still counts here.
  OnFinding();
  return GOVFinding(*this, message.GetRecord(), separate);
}
