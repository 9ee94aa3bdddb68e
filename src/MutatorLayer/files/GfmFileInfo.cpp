/*
 * Turns what is known of files beside the tree into dictionary records and back. A sorting file
 * also keeps its mode and order on disk: its setters change them in memory and mark them modified,
 * Save writes them, and Reload takes them in again. The date kept with an object is compared with
 * the disk to see whether its file has changed.
 */
#include "MutatorLayer/files/GfmFileInfo.h"

#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/streams/GBin2TextStream.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "BasicFrameworkCoreLayer/streams/GText2BinStream.h"
#include "BasicFrameworkCoreLayer/text/GUTF8Encoding.h"
#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"
#include "MutatorLayer/files/GfmFileTree.h"
#include "MutatorLayer/profiles/GfmFile.h"

namespace {

constexpr const char* kSortModeKey = "sortmode";
// Indexed by GfmSortingInfo::Mode, so the texts must keep the order of that enum.
constexpr const char* kSortModeTexts[] = {"manual", "alphabetic"};
constexpr const char* kOrderListKey = "orderlist";
constexpr const char* kBeginTable = "#BEGINTABLE";

}  // namespace

void GfmFileInfo::WriteRecord(GfmInfoDictionary& record) const {
  // An override must call this first and add its own entries afterwards, because whatever the
  // record held is dropped here.
  record.Clear();
  record.Set(record.kPathName, path_.GetText());
  record.SetDate(date_);
  record.Set(record.kInfoType, GetInfoTypeText(GetInfoType()));
}

bool GfmFileInfo::ReadRecord(const GfmInfoDictionary& record) {
  if (!record.ReadDate(date_)) return false;
  path_.Clear();
  return record.ReadPath(path_);
}

GfmUnknownFile::GfmUnknownFile(const GPathName& path) : GfmFileInfo(path) {
  if (!GfmReadDiskDate(path, date_)) date_ = GDateTime::Now();
}

void GfmSortingInfo::SetOrderFromNode(const GfmFileTreeNode& node) {
  order_.RemoveAll();
  for (const auto& child : node.GetChildren()) order_.Append(child->GetFile()->GetPath().GetLeafName());
}

void GfmSortingInfo::WriteRecord(GfmInfoDictionary& record) const {
  GBuffer table;
  GMemoryOutStream bytes(table);
  GText2BinStream writer(bytes, GUTF8Encoding::GetInstance());
  writer.WriteCText(kBeginTable);
  writer.WriteLineEnd();
  for (const GString& name : order_) {
    writer.WriteQuotedString(name);
    writer.WriteLineEnd();
  }
  writer.WriteCText("#ENDTABLE");
  writer.WriteLineEnd();
  // The table is read right below, so bytes still held by the writer must reach it first.
  writer.Flush();
  record.Set(kSortModeKey, kSortModeTexts[mode_]);
  record.Set(kOrderListKey, GString::FromUTF8(table.View()));
}

bool GfmSortingInfo::ReadRecord(const GfmInfoDictionary& record) {
  const bool isManual = record.Holds(kSortModeKey, kSortModeTexts[kManual]);
  // An unknown mode is refused before anything changes, so the old mode and order survive.
  if (!isManual && !record.Holds(kSortModeKey, kSortModeTexts[kAlphabetic])) return false;
  mode_ = isManual ? kManual : kAlphabetic;
  order_.RemoveAll();
  GMemoryInStream bytes(GBuffer(record.Get(kOrderListKey).ToUTF8()));
  GBin2TextStream reader(bytes, GUTF8Encoding::GetInstance());
  GString text;
  // Without a table the mode still counts and the order is empty.
  if (!reader.ReadLine(text) || text != GString(kBeginTable)) return true;
  // The end mark is not compared: reading stops at the first thing that is no quoted string.
  for (; reader.ReadQuotedString(text); reader.SkipSpaces(true)) order_.Append(text);
  return true;
}

// A file that is not there yet counts as modified, so that the first Save creates it.
GfmSortingInfoFile::GfmSortingInfoFile(const GPathName& path)
    : GfmFileInfo(path), isModified_(!GFileSystem::FileExistsNoThrow(path)) {}

void GfmSortingInfoFile::WriteRecord(GfmInfoDictionary& record) const {
  GfmFileInfo::WriteRecord(record);
  info_.WriteRecord(record);
}

bool GfmSortingInfoFile::ReadRecord(const GfmInfoDictionary& record) {
  return GfmFileInfo::ReadRecord(record) && info_.ReadRecord(record);
}

bool GfmSortingInfoFile::Reload() {
  if (!GFileSystem::FileExistsNoThrow(path_)) return false;
  date_ = GDateTime::Now();
  GfmInfoDictionary record;
  bool isRead = false;
  GTry([&] { isRead = record.ReadFile(path_, GUnicodeEncoding::GetInstance()); });
  if (!isRead || !info_.ReadRecord(record)) return false;
  isModified_ = false;
  return GfmReadDiskDate(path_, date_);
}

void GfmSortingInfoFile::SetMode(GfmSortingInfo::Mode mode) {
  isModified_ |= mode != info_.GetMode();
  info_.SetMode(mode);
}

void GfmSortingInfoFile::RecordOrder(const GfmFileTreeNode& node) {
  info_.SetOrderFromNode(node);
  isModified_ = true;
}

bool GfmSortingInfoFile::Save() {
  if (!isModified_) return true;
  GfmInfoDictionary record;
  info_.WriteRecord(record);
  // The date is taken after the write, or our own writing could look like a change from outside.
  // If either fails, the flag stays set and the next Save tries again.
  isModified_ =
      !GTry([&] { record.WriteFile(path_, GUnicodeEncoding::GetInstance()); }) || !GfmReadDiskDate(path_, date_);
  return !isModified_;
}
