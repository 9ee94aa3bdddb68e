/*
 * Turns a hit into an entry of the current report database. Log takes it through the steps:
 * GetRecord finds the kind, FindLoggedObject the object, then come a box and an identifier, and
 * GetSliceRecord gives the place to add them. Pointers to the logger's own kind hold only for the
 * store whose epoch it remembers, so they are made anew when another database becomes current.
 * MakeConstants has to be called before the first hit; until then GetRecord gives null unless a
 * ScopeRecord names a kind.
 */
#include "ReportDatabaseLayer/GrDefaultLogging.h"

#include "BasicFrameworkCoreLayer/text/GUUID.h"
#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/state/GOClippingObject.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectLayer/elements/GOSubPath.h"
#include "ReportDatabaseLayer/storage/GrReportDatabase.h"
#include "ReportDatabaseLayer/values/GrValueGeometry.h"
#include "pdf-core/objects/GAChangeCount.h"
#include "pdf-core/objects/GAExceptions.h"

namespace {

GrRecordStore* GetCurrentStore() {
  GrReportDatabase* database = GrReportDatabase::Current();
  return database ? &database->GetRecordStore() : nullptr;
}

// Loggers and scopes can still hold a record of an earlier database, so a pointer that is not null
// proves nothing until the current store knows it.
bool IsOfCurrentDatabase(const GrRecordConfiguration* record) {
  const GrRecordStore* store = GetCurrentStore();
  return record && store && store->ContainsConfiguration(record);
}

void SetShownConstant(GrRecordContext& context, GrRecordConstants& constants, const GInternedName& key,
                      std::unique_ptr<GrValue> value) {
  if (context.HasParameter(key)) constants.SetValue(key, std::move(value));
}

// False when there is none that could be shown. An object is often reported for the very damage that hides its box.
bool GetFiniteBounds(GOObject& object, GRect& box) {
  try {
    if (GrDefaultLogging::GetObjectBounds(object, box) && !box.IsUnbounded()) return true;
  } catch (const GAException&) {
  }
  // GetObjectBounds may have filled the box with something unbounded, so it is cleared for callers
  // that ignore the result, as MakeRemovedObjectID does.
  box = GRect();
  return false;
}

// Many loggers find the same element, in one walk over the page or in several, and measuring a text takes longer than
// all the rest.
bool GetElementBounds(GOElement& element, GRect& box) {
  // One table for all loggers, with one slot for each remainder: elements 5 and 517 both use slot
  // 5, and the later one pushes the other out.
  static struct {
    std::uint32_t number = 0;
    bool isFinite = false;
    std::uint64_t changes = 0;  // of PDF objects until then: another font makes another box
    GRect box;
    GMatrix matrix;
  } measured[512];
  if (!element.GetParent() || element.GetParent()->IsModified()) return GetFiniteBounds(element, box);
  const std::uint32_t number = element.GetCreationNumber();
  const GMatrix& matrix = GOContextStack::GetMatrixToSpace(kGOUserSpace);
  auto& known = measured[number % std::size(measured)];
  // The same element under another matrix has another box in user space, so the matrix must match
  // as well as the number and the count of changes.
  if (known.number != number || known.changes != GAChangeCount::Get() || !(known.matrix == matrix)) {
    known.isFinite = GetFiniteBounds(element, box);
    // Read after measuring, so that a change made by the measuring itself does not spoil the
    // entry. A failure is kept too, as zeros with isFinite false, and a damaged element is not
    // tried again at each hit.
    known.changes = GAChangeCount::Get();
    known.number = number;
    known.box = box;
    known.matrix = matrix;
  }
  box = known.box;
  return known.isFinite;
}

}  // namespace

// epoch_ stays 0 here, so GetRecord gives the copy no kind of its own until MakeConstants is
// called on it.
GrDefaultLogging::GrDefaultLogging(const GrDefaultLogging& other)
    : mode_(other.mode_), failureMode_(other.failureMode_), level_(other.level_), isRemoving_(other.isRemoving_) {}

GrDefaultLogging& GrDefaultLogging::operator=(const GrDefaultLogging& other) {
  mode_ = other.mode_, failureMode_ = other.failureMode_, level_ = other.level_, isRemoving_ = other.isRemoving_;
  epoch_ = 0, ownRecord_ = nullptr;
  return *this;
}

// ownRecord_ was looked up for the old mode, so it is dropped and the next GetRecord looks up
// another; setting the same mode keeps it.
void GrDefaultLogging::SetMode(GrWarningLevel mode) {
  if (std::exchange(mode_, mode) != mode) ownRecord_ = nullptr;
}

void GrDefaultLogging::SetLevel(GrAllowSignOff level) {
  if (std::exchange(level_, level) != level) ownRecord_ = nullptr;
}

void GrDefaultLogging::EnableLogging(bool on) {
  if (!on) {
    SetMode(GrWarningLevel::kIgnore);
  } else if (mode_ == GrWarningLevel::kIgnore) {
    SetMode(GrWarningLevel::kCaution);
  }
  SetLevel(GrAllowSignOff::kNo);
}

// Kinds of findings.

bool GrDefaultLogging::HasMessagesInCurrentDatabase() const {
  const GrRecordStore* store = GetCurrentStore();
  return store && store->GetEpoch() == epoch_;
}

void GrDefaultLogging::MakeConstants() {
  GrRecordStore* store = GetCurrentStore();
  if (!store || store->GetEpoch() == epoch_) return;
  // Leaves epoch_ alone, so that a later call can still make the messages once one of the modes is
  // set.
  if (mode_ == GrWarningLevel::kIgnore && failureMode_ == GrWarningLevel::kIgnore) return;
  constants_ = &store->NewConstants();
  context_ = &store->NewContext();
  ownRecord_ = nullptr;
  // Must come before CreateMessages: SetContextMessage and SetConstant do nothing while epoch_
  // differs from the store's.
  epoch_ = store->GetEpoch();
  constants_->SetOrigin(GetCategory(), GetActionID());
  CreateMessages();
}

GrRecordContext* GrDefaultLogging::GetContext() const { return HasMessagesInCurrentDatabase() ? context_ : nullptr; }
GrRecordConstants* GrDefaultLogging::GetConstants() const {
  return HasMessagesInCurrentDatabase() ? constants_ : nullptr;
}

void GrDefaultLogging::SetContextMessage(std::int32_t message) {
  if (GrRecordContext* context = GetContext()) context->SetMessageNumber(message);
}

void GrDefaultLogging::SetConstant(const GInternedName& key, std::unique_ptr<GrValue> value) {
  if (HasMessagesInCurrentDatabase()) SetShownConstant(*context_, *constants_, key, std::move(value));
}

GrRecordConfiguration* GrDefaultLogging::CreateRecord(GrWarningLevel level, GrCategory category) {
  GrRecordStore* store = GetCurrentStore();
  if (!store) return nullptr;
  GrRecordConfiguration& record = GrCreateRecord(*store, level, level_);
  record.GetConstants().SetOrigin(category, GetActionID());
  return &record;
}

void GrDefaultLogging::SetRecordMessage(GrRecordConfiguration* record, std::int32_t message) {
  if (record) record->GetContext().SetMessageNumber(message);
}

void GrDefaultLogging::SetRecordText(GrRecordConfiguration* record, const GBuffer& language, const GString& text) {
  if (record) record->GetContext().SetText(language, text);
}

void GrDefaultLogging::SetRecordConstant(GrRecordConfiguration* record, const GInternedName& key,
                                         std::unique_ptr<GrValue> value) {
  if (record) SetShownConstant(record->GetContext(), record->GetConstants(), key, std::move(value));
}

// The current hit.

GrRecordConfiguration* GrDefaultLogging::GetRecord() {
  // A scope with null or with a record of another database swallows the hit; it does not fall back
  // to the logger's own kind. That is why scope_ is an optional around a pointer.
  if (scope_) return IsOfCurrentDatabase(*scope_) ? *scope_ : nullptr;
  if (!HasMessagesInCurrentDatabase()) {
    if (epoch_ == 0) return nullptr;
    MakeConstants();  // it had messages, in another database
    if (!HasMessagesInCurrentDatabase()) return nullptr;
  }
  if (!ownRecord_) ownRecord_ = &GetCurrentStore()->GetConfiguration(*context_, *constants_, mode_, level_);
  return ownRecord_;
}

bool GrDefaultLogging::IsRecordingTo(const GrRecordConfiguration* record) const {
  return mode_ != GrWarningLevel::kIgnore && IsOfCurrentDatabase(record);
}

bool GrDefaultLogging::RecordContains(const GInternedName& key) {
  const GrRecordConfiguration* record = mode_ == GrWarningLevel::kIgnore ? nullptr : GetRecord();
  return record && record->GetContext().HasParameter(key);
}

GrRecord* GrDefaultLogging::GetSliceRecord() {
  GrRecordConfiguration* record = GetRecord();
  if (!record) return nullptr;
  // There is a current database here, since GetRecord gives null without one.
  return &GrReportDatabase::Current()
              ->GetRecordsAt(GOContextStack::GetCurrentDocument(), GOContextStack::GetCurrentPage())
              .GetOrCreateRecord(*record);
}

// False when the hit does not count.
bool GrDefaultLogging::FindLoggedObject(GOObject*& object) const {
  const bool isEnclosed = GOContextStack::GetSpecialContentDepth() > 0;
  // In special content the host element stands for whatever is inside it. The object can be null
  // although the hit counts, so callers must check it.
  object = isEnclosed ? GOContextStack::GetHostElement() : GOContextStack::GetCurrentElement();
  // Soft masks are changed whoever uses them, and patterns and glyphs in them only for who is selected there.
  return !isEnclosed || !object || object->IsSelected() || !NeedsSelection() || GOContextStack::GetSoftMaskDepth() > 0;
}

// Calls `add(record, identifier, box or null)`.
template <class Add>
void GrDefaultLogging::Log(Add&& add) {
  GOObject* object;
  if (!GetRecord() || !FindLoggedObject(object)) return;
  GRect box;
  bool hasBox = false;
  if (object && object->IsKind(GOObjectKind::kElement)) {
    hasBox = GetElementBounds(static_cast<GOElement&>(*object), box);
  } else if (object && object->IsKind(GOObjectKind::kSubPath)) {
    hasBox = GetFiniteBounds(*object, box);
  } else if (const GOAnnotation* annotation = GOContextStack::GetCurrentAnnotation()) {
    box = annotation->GetRect();
    hasBox = true;
  }
  // Comes after the checks above, since making an identifier can advance elementSerial_, and a hit
  // that does not count must not do so.
  std::unique_ptr<GrObjectID> id = MakeObjectID();
  add(*GetSliceRecord(), std::move(id), hasBox ? &box : nullptr);
}

void GrDefaultLogging::LogInstance() {
  // GetRecord does not look at the mode, so a record from a scope would otherwise be filed even
  // under kIgnore.
  if (mode_ == GrWarningLevel::kIgnore) return;
  Log([](GrRecord& record, std::unique_ptr<GrObjectID> id, const GRect* box) {
    record.AddInstance(std::move(id), box);
  });
}

void GrDefaultLogging::LogValue(const GInternedName& key, std::unique_ptr<GrValue> value) {
  // Log calls this at most once, so the value may be moved out of the capture; when the hit does
  // not count, it is destroyed with the argument.
  Log([&](GrRecord& record, std::unique_ptr<GrObjectID> id, const GRect* box) {
    if (box) return record.AddValueWithBounds(key, std::move(value), std::move(id), *box);
    record.AddValue(key, std::move(value), std::move(id));
  });
}

void GrDefaultLogging::LogObjectInfo() {
  GOObject* object;
  if (!HasRecord() || !FindLoggedObject(object)) return;
  GRect box;
  if (object) {
    // Unlike in Log, an object that has no box does not give way to the annotation: zeros are
    // logged for it.
    GetObjectBounds(*object, box);
  } else if (const GOAnnotation* annotation = GOContextStack::GetCurrentAnnotation()) {
    box = annotation->GetRect();
  } else if (const GOPage* page = GOContextStack::GetCurrentPage()) {
    box = page->GetBox(GOPage::kMediaBox);
  }
  LogValue("ObjectInfo"_name, std::make_unique<GrValueObjectInfo>(box));
}

void GrDefaultLogging::LogInstanceInRecord(GrRecordConfiguration* record) {
  const ScopeRecord scope(*this, record);
  LogInstance();
}

void GrDefaultLogging::LogObjectInfoInRecord(GrRecordConfiguration* record) {
  const ScopeRecord scope(*this, record);
  LogObjectInfo();
}

// Identifiers.

void GrDefaultLogging::AssignUniqueNumber() {
  // The number holds for all hits until the next call or ClearUniqueNumber, so LogInstance and the
  // LogValue calls after it share one instance. AssignRemovedNumber writes to the same
  // uniqueNumber_ and replaces it.
  isUnique_ = true;
  uniqueNumber_ = GUniqueNumber().Get();
}

void GrDefaultLogging::AssignRemovedNumber() {
  hasRemovedNumber_ = true;
  uniqueNumber_ = GUniqueNumber().Get();
}

std::unique_ptr<GrObjectID> GrDefaultLogging::MakeObjectID() {
  std::unique_ptr<GrObjectID> id = isRemoving_ ? MakeRemovedObjectID() : MakeCurrentObjectID();
  if (isUnique_) return std::make_unique<GrUniqueObjectID>(std::move(id), uniqueNumber_);
  return id;
}

std::unique_ptr<GrObjectID> GrDefaultLogging::MakeCurrentObjectID() {
  // The annotation comes first, so elements inside it are filed under it and differ only by their
  // serial number.
  if (const GOAnnotation* annotation = GOContextStack::GetCurrentAnnotation()) {
    return NumberOccurrence(std::make_unique<GrAnnotationID>(*annotation));
  }
  if (GOContextStack::GetSpecialContentDepth() > 0) {
    const GOObject* host = GOContextStack::GetHostElement();
    if (host) return NumberOccurrence(std::make_unique<GrContentObjectID>(*host));
    return GrAnyObjectID::CreateNext();
  }
  if (const GOObject* element = GOContextStack::GetCurrentElement())
    return std::make_unique<GrContentObjectID>(*element);
  if (const GOPage* page = GOContextStack::GetCurrentPage()) return std::make_unique<GrPageID>(*page);
  return std::make_unique<GrDocumentID>();
}

// Each element inside an annotation or a pattern is an instance of its own.
std::unique_ptr<GrObjectID> GrDefaultLogging::NumberOccurrence(std::unique_ptr<GrObjectID> id) {
  const GOObject* element = GOContextStack::GetCurrentElement();
  const std::uint32_t current = element ? element->GetCreationNumber() : 0;
  // The serial moves on when the current element differs from that of the last call: hits on
  // elements 7, 7, 9, 7 in a new logger get 1, 1, 2, 3. A return to 7 thus counts as a new
  // occurrence.
  if (std::exchange(lastElement_, current) != current) ++elementSerial_;
  return std::make_unique<GrUniqueObjectID>(std::move(id), elementSerial_);
}

std::unique_ptr<GrObjectID> GrDefaultLogging::MakeRemovedObjectID() const {
  GOObject* element = GOContextStack::GetCurrentElement();
  const GOAnnotation* annotation = GOContextStack::GetCurrentAnnotation();
  if (!element && annotation) return std::make_unique<GrAnnotationID>(*annotation);
  GRect box;
  // The result is ignored: zeros stand for an element that can't be measured.
  if (element) GetFiniteBounds(*element, box);
  if (hasRemovedNumber_) return std::make_unique<GrRemovedContentObjectID>(box, uniqueNumber_);
  return std::make_unique<GrRemovedContentObjectID>(box);
}

bool GrDefaultLogging::GetObjectBounds(GOObject& object, GRect& box) {
  if (object.IsKind(GOObjectKind::kElement)) {
    box = static_cast<GOElement&>(object).GetRoughBox(kGOUserSpace);
  } else if (object.IsKind(GOObjectKind::kClippingObject)) {
    box = static_cast<GOClippingObject&>(object).GetBounds(kGOUserSpace);
  } else if (object.IsKind(GOObjectKind::kSubPath)) {
    box = static_cast<GOSubPath&>(object).GetBoundingBox(kGOUserSpace);
  } else {
    box = GRect();
    return false;
  }
  return true;
}

// With mode kIgnore and failure mode kCaution, LogInstance files nothing, but inside the guard a
// failure record gets its hit. For other records logger_ stays null, which tells the destructor to
// leave the mode alone.
GrLoggingModeGuard::GrLoggingModeGuard(GrDefaultLogging& logger, const GrRecordConfiguration* record) {
  if (!IsOfCurrentDatabase(record)) return;
  if (record->GetCategory() != GrCategory::kFailure && record->GetCategory() != GrCategory::kAnticipatedFailure) return;
  logger_ = &logger;
  savedMode_ = logger.GetMode();
  logger.SetMode(logger.GetFailureMode());
}

GrLoggingModeGuard::~GrLoggingModeGuard() {
  // Overwrites any mode set in the meantime; the logger has to outlive the guard.
  if (logger_) logger_->SetMode(savedMode_);
}
