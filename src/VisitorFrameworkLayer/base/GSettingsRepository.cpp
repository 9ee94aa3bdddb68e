/*
 * Keeps named entries, each a group of content objects, on one page of a PDF document, so that
 * settings can refer to them by name. Store puts clones on that page under an outermost mark that
 * carries the name; the getters find objects by this mark and return clones without it. No
 * separate index exists: which names are taken is read from the marks each time. The naming
 * methods build on that, and NameEntry ties a name to a tag of a settings store.
 */
#include "VisitorFrameworkLayer/base/GSettingsRepository.h"

#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/platform/GPathName.h"
#include "PDFObjectLayer/content/GOMarkedContent.h"
#include "PDFObjectLayer/core/GOCloneStrategies.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "VisitorFrameworkLayer/kinds/GOVSelectOperator.h"
#include "pdf-core/objects/GAContainers.h"
#include "pdf-core/objects/GADefaultDoc.h"
#include "pdf-core/objects/GAObjectUtilities.h"
#include "pdf-core/security/GADocSaveParams.h"
#include "pdf-core/settings/GSettingsStore.h"

namespace {

constexpr std::int32_t kRepositoryPage = 1, kRepositoryPageCount = 2;
constexpr std::int32_t kStampLength = 16;  // "__" and 14 digits

// The property list of the mark that makes an object part of an entry; empty for any other object.
GADict GetRepositoryMark(const GOContentObject& object) {
  const GOMarkedContentSequence& marks = object.GetMarkedContent();
  if (marks.IsEmpty() || marks[0]->GetTag() != "NVRL:Repository"_name) return {};
  const GAObject properties = marks[0]->GetProperties();
  return properties.Is(kGADict) ? GADict::FromObject(properties) : GADict();
}

bool BelongsToEntry(const GOContentObject& object, const GBuffer& name) {
  const GADict mark = GetRepositoryMark(object);
  GBuffer id;
  // The mark must hold the ID and nothing else. ListEntryNames is less strict, so names in marks
  // with further keys count as taken too.
  return mark.IsValid() && mark.GetCount() == 1 && GADictGetBytes(mark, "ID"_name, id) && id == name;
}

void DropOutermostMark(GOContentObject& object) {
  GOMarkedContentSequence marks = object.GetMarkedContent();
  if (marks.IsEmpty()) return;
  marks.RemoveAt(0);
  object.SetMarkedContentSequence(marks);
}

}  // namespace

// Taking the pointer from owned_ here requires that the class declares owned_ before document_.
GSettingsRepository::GSettingsRepository() : owned_(GODocument::GODocumentNew()), document_(owned_.get()) {
  AddPages(kPageBox);
}

// The document stays the caller's and must outlive the repository; owned_ remains empty.
GSettingsRepository::GSettingsRepository(GODocument& document, const GRect& pageBox) : document_(&document) {
  AddPages(pageBox);
}

GSettingsRepository::GSettingsRepository(const GPathName& path) {
  const GProgressScope progress(0);
  const bool exists = GFileSystem::FileExists(path);
  if (exists) owned_ = GODocument::GODocumentFromPath(path);
  // The test for existence comes first because owned_ is still null without a file. A file with
  // another page count is not used: a new document takes its place in memory, and the file itself
  // is not written here.
  if (!exists || owned_->GetPageCount() != kRepositoryPageCount) owned_ = GODocument::GODocumentNew();
  document_ = owned_.get();
  AddPages(kPageBox);
  if (!exists) document_->Save(GADocSaveParams(GADocSaveParams::kMerge, path));
}

GSettingsRepository::~GSettingsRepository() = default;

void GSettingsRepository::AddPages(const GRect& box) {
  // A negative page count is taken as 0. A document that has two pages or more gets none.
  for (std::int32_t count = std::max(document_->GetPageCount(), 0); count < kRepositoryPageCount; ++count)
    document_->InsertBlankPage(0, box);
}

GTable<const GOContentObject*> GSettingsRepository::Borrow(const Objects& objects) {
  GTable<const GOContentObject*> borrowed;
  for (const auto& object : objects) {
    // Store dereferences each pointer that it is given, so null ones are left out.
    if (object) borrowed.Append(object.get());
  }
  return borrowed;
}

// Replaces the whole entry of that name; with no objects it just removes it.
void GSettingsRepository::Store(const GBuffer& name, const GTable<const GOContentObject*>& objects,
                                const GBuffer* tag) {
  const GProgressScope progress(0);
  const auto context = GOContextGuard::GOContextGuardDocument(*document_);
  const GADoc& doc = document_->GetGADocRefConst();
  const GADict properties(doc);
  properties.Put("ID"_name, GAString(doc, name));
  GOMarkedContentSequence outer{GMakeShared<GOMarkedContentProperty>("NVRL:Repository"_name, properties)};
  // The optional tag becomes the second mark, between the entry's mark and those that the object
  // had. GetTaggedEntry counts on this order.
  if (tag) outer.Append(GMakeShared<GOMarkedContentProperty>(GInternedName(*tag)));

  GOCloneStrategyMergeRes strategy(doc);
  GOContent::Objects clones;
  // All clones are made before the old entry is deleted, so the objects passed in may themselves
  // be part of it.
  for (const GOContentObject* object : objects) {
    GOContentObject& clone = *clones.emplace_back(object->Clone(strategy));
    GOMarkedContentSequence marks = outer;
    marks.AppendTable(clone.GetMarkedContent());
    clone.SetMarkedContentSequence(marks);
    clone.SetFlags(kGOVLastAdded);
  }

  const GSharedObject<GOPage> page = document_->GetPage(kRepositoryPage);
  GOContent& content = *page->GetContent();
  // Backwards, because a deletion shifts the objects behind it.
  for (std::int32_t i = content.GetObjectCount() - 1; i >= 0; --i) {
    if (BelongsToEntry(content.GetObjectAt(i), name)) content.DeleteObjectAtIndex(i);
  }
  for (auto& clone : clones) content.AppendObject(std::move(clone));
  page->UpdateContent(true);
}

GSettingsRepository::Objects GSettingsRepository::GetEntryInto(const GBuffer& name, const GADoc& target) const {
  const auto context = GOContextGuard::GOContextGuardDocument(*document_);
  const GSharedObject<GOPage> page = document_->GetPage(kRepositoryPage);
  const GOContent& content = *page->GetContent();
  GOCloneStrategyMergeRes strategy(target);
  Objects objects;
  for (std::int32_t i = 0; i < content.GetObjectCount(); ++i) {
    const GOContentObject& object = content.GetObjectAt(i);
    // The clones are made for the target document and lose the mark with the name, so storing them
    // again does not pile up marks. An unknown name gives an empty table.
    if (BelongsToEntry(object, name)) DropOutermostMark(*objects.Append(object.Clone(strategy)));
  }
  return objects;
}

GSettingsRepository::Objects GSettingsRepository::GetEntry(const GBuffer& name) const {
  return GetEntryInto(name, GAGetDefaultDoc());
}

GSettingsRepository::Objects GSettingsRepository::GetTaggedEntry(const GBuffer& name) const {
  Objects objects = GetEntry(name);
  // Only for entries stored with a tag: in others this would take away the object's own outermost
  // mark, if it has one.
  for (const auto& object : objects) DropOutermostMark(*object);
  return objects;
}

GTable<GBuffer> GSettingsRepository::ListEntryNames() const {
  const GProgressScope progress(0);
  const auto context = GOContextGuard::GOContextGuardDocument(*document_);
  const GSharedObject<GOPage> page = document_->GetPage(kRepositoryPage);
  const GOContent& content = *page->GetContent();
  GTable<GBuffer> names;
  for (std::int32_t i = 0; i < content.GetObjectCount(); ++i) {
    const GADict mark = GetRepositoryMark(content.GetObjectAt(i));
    // Each object of an entry carries the name, so an entry of three objects would otherwise be
    // listed three times.
    if (GBuffer name; mark.IsValid() && GADictGetBytes(mark, "ID"_name, name)) names.AddUnique(name);
  }
  return names;
}

// Takes the lowest free number: with "a_1" and "a_3" taken, "a" gives "a_2". A name counts as
// taken only once Store has put an object under it.
GBuffer GSettingsRepository::AppendFreeCounter(const GBuffer& stem) const {
  const GTable<GBuffer> taken = ListEntryNames();
  for (std::int32_t counter = 1;; ++counter) {
    GBuffer name(stem.ToStdString() + '_' + std::to_string(counter));
    if (!taken.Contains(name)) return name;
  }
}

GBuffer GSettingsRepository::MakeUniqueName(const GBuffer& base) const {
  GDateTime utc;
  const GDateTime now = GDateTime::Now();
  utc.Set(now.GetDay(), now.GetMonth(), now.GetYear(), now.GetHour(), now.GetMinute(), now.GetSecond(), true);
  GBuffer date;
  utc.ToPDFString(date);
  // A PDF date starts with "D:"; skipping these 2 characters and taking 16 - 2 = 14 leaves year to
  // second. The result is base, "__", 14 digits, "_" and a counter.
  return AppendFreeCounter(GBuffer(base.ToStdString() + "__" + date.ToStdString().substr(2, kStampLength - 2)));
}

GBuffer GSettingsRepository::RenewUniqueName(const GBuffer& name) const {
  const std::string_view text = name.View();
  const std::size_t counter = text.rfind('_');
  // For "Logo", a stamp and "_1", the last underscore is at 4 + 16 = 20, and "__" is found at 20 -
  // 16 = 4. The stem up to 20 is kept and only the counter changes. The digits are not checked,
  // and a name without this shape gets a stamp of its own.
  const bool hasStamp = counter != text.npos && counter > kStampLength && text.size() > kStampLength + 2 &&
                        text.substr(counter - kStampLength, 2) == "__";
  return hasStamp ? AppendFreeCounter(GBuffer(text.substr(0, counter))) : MakeUniqueName(name);
}

GBuffer GSettingsRepository::NameEntry(GSettingsStore& store, std::int32_t tag, const GBuffer& base) const {
  GBuffer name;
  // A name already in the store wins, even if no entry has it yet, so repeated calls give the same
  // one.
  if (store.GetBytes(tag, name)) return name;
  name = MakeUniqueName(base);
  store.SetBytes(tag, name, true);
  return name;
}

GSettingsRepository::Objects GSettingsRepository::GetEntry(const GSettingsStore& store, std::int32_t tag) const {
  GBuffer name;
  // A store without the tag gives the same empty result as a name without an entry.
  return store.GetBytes(tag, name) ? GetEntry(name) : Objects();
}
