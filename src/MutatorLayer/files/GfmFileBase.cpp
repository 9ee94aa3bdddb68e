/*
 * Implements the entries of the tree of managed files: folders, single files, and links to an item
 * elsewhere. Entries write themselves to a record of keys and texts and read themselves back; the
 * base handles the extra data under a prefix, and the derived types add path, type and texts. The
 * base must write first, because it clears the record. Each kind also remembers something of the
 * state on disk, which IsOutdated compares with the present one. Collections further create,
 * import and remove items in their folder.
 */
#include "MutatorLayer/files/GfmFileBase.h"

#include <limits>

#include "BasicFrameworkCoreLayer/codecs/GMD5.h"
#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystemIterator.h"
#include "BasicFrameworkCoreLayer/platform/GFileTypeRegistry.h"
#include "BasicFrameworkCoreLayer/streams/GBufferText.h"
#include "BasicFrameworkCoreLayer/streams/GFileStream.h"
#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"
#include "MutatorLayer/files/GfmFactoryRegistry.h"

namespace {

constexpr const char* kOtherDataPrefix = "OD_";
constexpr const char* kFileTypeKey = "FileType";
constexpr const char* kBrokenKey = "Broken";
constexpr const char* kOriginalKey = "Original";
constexpr const char* kChecksumKey = "OriginalCheckSum";
constexpr std::int32_t kLinkVersion = 1;

GString TextOfType(const GFileTypeRecord* type) { return type ? type->GetExtension() : GString(); }

// An empty text means no type, matching what TextOfType writes for null.
const GFileTypeRecord* TypeOfText(const GString& text) {
  return text.IsEmpty() ? nullptr : GFileTypeRegistry::GetFileTypeByExtension(text);
}

bool MayRead(const GPathName& path) {
  bool read = false;
  // If the access cannot be found out, `read` stays false and the path counts as unreadable.
  GTry([&] { GFileSystem::GetAccess(path, kAccessCurrentUser, &read, nullptr, nullptr); });
  return read;
}

bool IsFolderBroken(const GPathName& folder) { return !GFileSystem::FolderExistsNoThrow(folder) || !MayRead(folder); }

bool IsItemThere(const GPathName& path) {
  return GFileSystem::FileExistsNoThrow(path) || GFileSystem::FolderExistsNoThrow(path);
}

GString StepCopyNumber(const GString& name) {
  const std::int32_t count = name.GetCharCount();
  // At least one character must stand before the brackets and one between them, so "(2)" and "a
  // ()" are not taken for numbered copies.
  const std::int32_t open = count > 3 && name.GetChar(count - 1) == ')' ? name.FindLastChar('(', count - 3) : -1;
  if (open >= 0) {
    const GString digits = name.Mid(open + 1, count - open - 2);
    const std::int32_t number = digits.ToLong();
    // "Report (2)" gives "Report (3)". A number in another spelling, as in "Report (02)", is part
    // of the name and leads to "Report (02) (2)". The highest number is left out because adding
    // one would overflow.
    if (GString::GStringFromLong(number) == digits && number < std::numeric_limits<std::int32_t>::max())
      return name.Mid(0, open + 1) + GString::GStringFromLong(number + 1) + GString(")");
  }
  return name + GString(" (2)");
}

// Whatever the name is, the path lies in the folder.
GPathName ChildOfFolder(const GPathName& folder, const GString& name) {
  const std::string leaf = GfmMakeLeafName(name).ToUTF8();
  // An empty name, "." and ".." would lead to the folder itself or its parent, so they become "_".
  return GPathName::GPathNameJoined(folder, leaf.empty() || leaf == "." || leaf == ".." ? "_" : leaf);
}

}  // namespace

GString GfmMakeLeafName(GString name) {
  constexpr std::int32_t kOfAllSystems = 1 | 2 | 4 | 8;
  GPathName::ReplaceIllegalNameChars(name, kOfAllSystems, '_');
  return name;
}

void GfmFileBase::WriteRecord(GfmInfoDictionary& record) const {
  record.Clear();
  // The prefix keeps foreign keys apart from the entry's own: an extra "Name" is stored as
  // "OD_Name".
  for (const auto& entry : otherData_) record.Put(GString(kOtherDataPrefix) + entry.key, entry.value);
}

bool GfmFileBase::ReadRecord(const GfmInfoDictionary& record) {
  otherData_.Clear();
  const GString prefix(kOtherDataPrefix);
  for (const auto& entry : record) {
    // Only a prefix at the very start counts, and it is cut off again: "OD_Name" is kept as
    // "Name".
    if (entry.key.Find(prefix) == 0) otherData_.Put(entry.key.Mid(prefix.GetCharCount()), entry.value);
  }
  return true;
}

void GfmFileBase::TakeProperties(const GfmFileBase& other) {
  type_ = other.type_;
  texts_ = other.texts_;
  // Must follow the copy of the texts, which would overwrite it. The path is not taken over.
  texts_.name = other.GetName();
  otherData_ = other.otherData_;
}

void GfmFileBase::WriteTexts(GfmInfoDictionary& record) const {
  // The name is written even when empty, the other texts only when there is something in them.
  record.Set("Name", texts_.name);
  if (!texts_.author.IsEmpty()) record.Set("Author", texts_.author);
  if (!texts_.company.IsEmpty()) record.Set("Company", texts_.company);
  if (!texts_.description.IsEmpty()) record.Set("Description", texts_.description);
}

void GfmFileBase::ReadTexts(const GfmInfoDictionary& record) {
  texts_ = {record.Get("Name"), record.Get("Author"), record.Get("Company"), record.Get("Description")};
}

GfmFileCollection::GfmFileCollection(const GPathName& folder, const GFileTypeRecord* type)
    : GfmFileBase(folder, type), isBroken_(IsFolderBroken(folder)) {}

// Only a change between broken and intact counts; new or changed items in the folder do not.
bool GfmFileCollection::IsOutdated() const { return isBroken_ != IsFolderBroken(path_); }

void GfmFileCollection::WriteRecord(GfmInfoDictionary& record) const {
  GfmFileBase::WriteRecord(record);
  record.Set(record.kPathName, path_.GetText());
  record.Set(record.kInfoType, "Collection");
  record.Set(kFileTypeKey, TextOfType(type_));
  if (isBroken_) record.Set(kBrokenKey, "true");
}

bool GfmFileCollection::ReadRecord(const GfmInfoDictionary& record) {
  GfmFileBase::ReadRecord(record);
  if (const GString* type = record.Lookup(kFileTypeKey)) {
    // These two names are accepted besides the extensions that WriteRecord stores.
    type_ = *type == GString("ActionList")   ? GFileTypeRegistry::FindByID(kGmActionListFileType)
            : *type == GString("PDFProfile") ? GFileTypeRegistry::FindByID(kGmProfileFileType)
                                             : TypeOfText(*type);
  }
  isBroken_ = record.Holds(kBrokenKey, "true");
  // The path is the one thing a collection's record must have.
  return record.ReadPath(path_);
}

GTable<GPathName> GfmFileCollection::ListEntries() const {
  using Iterator = GFileSystemIterator;
  // Hidden items and aliases are listed too, so callers see all that these four flags cover.
  constexpr std::int32_t kAll =
      Iterator::kIterateFiles | Iterator::kIterateFolders | Iterator::kIterateAliases | Iterator::kIterateInvisible;
  GTable<GPathName> entries;
  // A missing or unreadable folder gives an empty table without starting the iterator.
  if (IsFolderBroken(path_)) return entries;
  for (Iterator i(path_, kAll, 0); i.GetCurrent(); i.Next()) entries.Append(*i.GetCurrent());
  return entries;
}

GPathName GfmFileCollection::CreateNewFile(const GString& name) const {
  const GfmFileBaseFactoryClient* client = GfmFactoryRegistry::GetInstance().FindClient(type_);
  const std::unique_ptr<GfmAcquiredFile> file = client ? client->CreateNewAcquiredFile(type_) : nullptr;
  // Past this point type_ is not null, since FindClient has no client for a null type.
  if (!file) return GPathName();
  // The file on disk is named after its type, while the given name goes into the file's
  // properties. The name serves for the disk only if the type has no display name.
  GString leaf = type_->GetDisplayName();
  if (leaf.IsEmpty()) leaf = name;
  if (!type_->GetExtension().IsEmpty()) leaf += GString(".") + type_->GetExtension();
  file->GetFileProperties()->SetName(name);
  // The extension is already part of the leaf, so a copy number is put before it: "Profile.abc"
  // becomes "Profile (2).abc" if the first is taken.
  file->SetSourcePath(MakeUniquePath(ChildOfFolder(path_, leaf)));
  return file->SaveToSource() ? file->GetSourcePath() : GPathName();
}

GPathName GfmFileCollection::CreateSubfolder(const GString& name) const {
  const GPathName folder = MakeUniquePath(ChildOfFolder(path_, name));
  GFileSystem::CreateFolder(folder);
  return folder;
}

GPathName GfmFileCollection::ImportFile(const GPathName& source) const {
  GPathName target = GPathName::GPathNameJoined(path_, source.GetNativeLeaf());
  const bool isReserved = IsItemThere(target);
  // The first argument is a copy, because the target is also where the result goes.
  if (isReserved) GFileSystem::CreateUniqueFilePath(GPathName(target), target);
  try {
    // A reserved path already holds a placeholder that the copy has to overwrite. A free name is
    // copied to without overwriting, so an item that has turned up there since the check is not
    // replaced.
    GFileSystem::CopyItem(source, target, isReserved, true);
  } catch (const GException&) {
    // Only the placeholder is cleared away. Without a reservation, whatever lies at the target may
    // belong to someone else.
    if (isReserved) GFileSystem::DeleteFileNoThrow(target);
    throw;
  }
  return target;
}

// Items go to the trash instead of being deleted. A path where nothing lies is passed over.
void GfmFileCollection::RemoveItem(const GPathName& path) const {
  if (GFileSystem::FileExists(path)) {
    GFileSystem::MoveFileToTrash(path);
  } else if (GFileSystem::FolderExists(path)) {
    GFileSystem::MoveFolderToTrash(path);
  }
}

void GfmFileCollection::CopyItem(const GPathName& from, const GPathName& to, bool overwrite) const {
  GFileSystem::CopyItem(from, to, overwrite, true);
}

GPathName GfmFileCollection::MakeUniquePath(GPathName path) {
  // Kept from round to round so that the number counts up: "a", "a (2)", "a (3)". Nothing is
  // created here, so the path is free only as of the check.
  GString base = path.GetLeafNameWithoutExtension();
  while (IsItemThere(path)) path.SetLeafNameKeepExtension(base = StepCopyNumber(base));
  return path;
}

bool GfmFileSingle::IsOutdated() const {
  // Only SetFromFile takes an identity. An entry read from a record has just its date to compare.
  return identity_ ? *identity_ != GFileIdentity::OfPath(path_) : GfmDiffersFromDiskDate(path_, date_);
}

void GfmFileSingle::WriteRecord(GfmInfoDictionary& record) const {
  GfmFileBase::WriteRecord(record);
  record.Set(record.kPathName, path_.GetText());
  record.Set(record.kInfoType, "File");
  record.Set(kFileTypeKey, TextOfType(type_));
  record.SetDate(date_);
  // Written here even when empty, which WriteTexts would leave out.
  record.Set("Description", texts_.description);
  WriteTexts(record);
}

bool GfmFileSingle::ReadRecord(const GfmInfoDictionary& record) {
  GfmFileBase::ReadRecord(record);
  record.ReadDate(date_);
  if (const GString* type = record.Lookup(kFileTypeKey)) type_ = TypeOfText(*type);
  // The date may be missing from the record, the path may not.
  if (!record.ReadPath(path_)) return false;
  ReadTexts(record);
  return true;
}

void GfmFileSingle::SetFromFile(const GPathName& path, const GfmFile& file) {
  const GfmFileProperties& properties = *file.GetFileProperties();
  GBuffer description = properties.GetDescription().ToUnicodeBuffer();
  // Works on 16-bit units, which is why the description takes the way through a Unicode buffer and
  // back.
  NormalizeLineEnds16(description);
  path_ = path;
  type_ = properties.GetFileType();
  texts_ = {properties.GetName(), properties.GetAuthor(), properties.GetCompany(),
            GString(description, GUnicodeEncoding::GetInstance())};
  properties.FillOtherData(otherData_);
  GfmReadDiskDate(path_, date_);
  // The identity is taken along with the date, as the state that IsOutdated measures against
  // later.
  identity_ = GFileIdentity::OfPath(path_);
}

GfmFileLink::GfmFileLink(const GPathName& path, bool isOutsideRoots)
    : GfmFileBase(path, nullptr), date_(GDateTime::Now()), isOutsideRoots_(isOutsideRoots) {}

GfmFileLink::GfmFileLink(const GPathName& path, const GfmFileBase& target) : GfmFileLink(path, false) {
  TakeProperties(target);
  isTargetMissing_ = false;
  target_ = target.GetPath();
  // Empty if the target is a folder, since only files are read for a checksum.
  checksum_ = ComputeChecksum(target_);
}

// Only a newer date on disk counts, not an older one. Links outside the roots are exempt.
bool GfmFileLink::IsOutdated() const { return !isOutsideRoots_ && date_.Compare(ReadModificationDate()) < 0; }

void GfmFileLink::WriteLinkRecord(GfmInfoDictionary& record, bool full) const {
  GfmFileBase::WriteRecord(record);
  record.Set(record.kInfoType, "Link");
  record.Set(kOriginalKey, target_.GetText());
  record.Set(kChecksumKey, checksum_.CStr());
  if (type_) record.Set(kFileTypeKey, TextOfType(type_));
  WriteTexts(record);
  // The short form is what goes into the link file itself; its path, date and broken state can be
  // found again from the disk.
  if (!full) return;
  record.Set(record.kPathName, path_.GetText());
  record.SetDate(date_);
  if (IsBroken()) record.Set(kBrokenKey, "true");
}

bool GfmFileLink::ReadLinkRecord(const GfmInfoDictionary& record, bool full) {
  GfmFileBase::ReadRecord(record);
  // A record without a version is accepted, one with any version but 1 is refused.
  if (const GString* version = record.Lookup(record.kVersion); version && version->ToLong() != kLinkVersion)
    return false;
  if (full) {
    if (!record.ReadDate(date_) || !record.ReadPath(path_)) return false;
    // The presence of the key is enough here, whatever its value.
    isTargetMissing_ = record.Lookup(kBrokenKey) != nullptr;
  }
  const GString *type = record.Lookup(kFileTypeKey), *checksum = record.Lookup(kChecksumKey);
  // Type, checksum and target are required. After false the link may be partly filled, so the
  // caller should drop it, as ReadLinkFile does.
  if (!type || !checksum || !record.ReadPath(target_, kOriginalKey)) return false;
  type_ = TypeOfText(*type);
  checksum_ = GBuffer(checksum->ToUTF8());
  ReadTexts(record);
  return true;
}

bool GfmFileLink::MatchesFile(const GfmFileBase& file) const {
  // The name is compared first, which spares reading the whole file when it differs.
  return file.GetName() == GetName() && ComputeChecksum(file.GetPath()) == checksum_;
}

void GfmFileLink::RefreshFileState() {
  date_ = ReadModificationDate();
  isTargetMissing_ = !IsTargetReadable(target_);
}

GDateTime GfmFileLink::ReadModificationDate() const {
  GDateTime date = GfmUnknownDate();
  GfmReadDiskDate(path_, date);
  return date;
}

GBuffer GfmFileLink::ComputeChecksum(const GPathName& path) {
  GBuffer checksum;
  const bool isRead = GFileSystem::FileExistsNoThrow(path) && GTry([&] {
                        GFileInStream in(path);
                        GMD5StreamHexDigest(in, checksum);
                      });
  // A read that fails midway may leave something in the checksum, so an empty one is returned
  // instead.
  return isRead ? checksum : GBuffer();
}

// The target may be a file or a folder, and must be readable as well as present.
bool GfmFileLink::IsTargetReadable(const GPathName& path) { return IsItemThere(path) && MayRead(path); }
