/*
 * Holds the state of an open document: file, cross-reference, object factory and, for damaged
 * files, a repair scanner. Open loads them in that order and counts its callers; the last Close
 * tells listeners and unloads. If the table can't be read or leads to too few pages, loading falls
 * back on what the scanner finds in the file. The factory works on the table and the scanner on
 * the file, so they are always let go before what they rely on. Accessors go through
 * GetNativeFactory, which catches up on a reload that failed after a save.
 */
#include "pdf-core/native/GADocNativeImp.h"

#include <limits>
#include <unordered_set>
#include <utility>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GSignal.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/platform/GTryReading.h"
#include "pdf-core/file/GAXRefParser.h"
#include "pdf-core/graph/GAEquivalence.h"
#include "pdf-core/graph/GAVisitor.h"
#include "pdf-core/native/GADocRepairScanner.h"
#include "pdf-core/native/GANativeObjectFactory.h"
#include "pdf-core/native/GANativeObjectParser.h"
#include "pdf-core/native/GANativePDFFile.h"
#include "pdf-core/native/GANativeXRefUpdate.h"
#include "pdf-core/objects/GAExceptions.h"

namespace {

// Some writers begin their table with number 1 but with the row of object 0: each row is that of the object before.
bool IsCountedFromOne(const GAXRefOriginal& table, GANativePDFFile& file) {
  constexpr GAObjRef kSecond{2, 0};
  // In such a table the free row of object 0 stands at number 1, and the row of object 1 at number
  // 2. So number 1 must not be in use, and number 2 must have an offset in the file to look at.
  if (!table.GetReferenceInUse(1).IsDirect() || !table.IsObjectInUse(kSecond) || table.IsObjectCompressed(kSecond)) {
    return false;
  }
  GAParsedObject parsed;
  GANativeObjectParser::Parse(*file.OpenStreamAt(table.GetObjectOffset(kSecond)), parsed);
  // The object found at the offset given for number 2 calls itself 1: the rows are shifted.
  return parsed.ref.GetNumber() == 1;
}

}  // namespace

GADocNativeImp::GADocNativeImp(const GPathName& path, const GBuffer& password, bool openForUpdate,
                               GSharedFile temporaryFile)
    : path_(path),
      password_(password.View()),
      openForUpdate_(openForUpdate),
      temporaryFile_(std::move(temporaryFile)) {}

// The factory was given this document and its table by reference, so it goes while both are still
// whole.
GADocNativeImp::~GADocNativeImp() { factory_.reset(); }

// Loading.

void GADocNativeImp::Load() {
  isRebuilt_ = false;
  lacksPages_ = isOpened_ = false;
  // A new document's file has no name any more and can only be reached through its open handle.
  file_ = temporaryFile_ ? std::make_unique<GANativePDFFile>(temporaryFile_) : std::make_unique<GANativePDFFile>(path_);
  LoadFactory(ReadTable());
  try {
    // Called for its exceptions: a trailer or encryption that can't be used has to show here,
    // while another table can still be tried.
    factory_->GetTrailer();
  } catch (const GAExLowLevel& failure) {
    // The table may only have lost the way to the encryption dictionary.
    if (isRebuilt_ || failure.GetCode() != GACode::kEncryptionTrailer) throw;
    isRebuilt_ = true;
    LoadFactory(GetRepairScanner(true)->BuildXRef());
    factory_->GetTrailer();
  }
  // A new document has no catalog yet, and that is no damage; the checks below would take it for
  // one.
  if (temporaryFile_) return;
  // Repairs may put a catalog into the trailer. That must not make the document look changed by
  // its user.
  const bool modified = modified_;
  if (isRebuilt_) {
    CompleteRepair(false);
  } else if (!HasPages() || CountLostPages() > 0) {
    LookForPages();
  }
  lacksPages_ = !HasPages();
  isOpened_ = true;
  modified_ = modified;
}

// For a table that reads well but doesn't lead to all pages: what lies in the file counts when it leads to more. Else
// the table stays, since the file may have no others. Where it leads to some, it is right about all that it knows.
void GADocNativeImp::LookForPages() {
  // Both questions are answered from the present table and factory, so they come before these are
  // moved away.
  const bool keepsTable = HasPages();
  // Without any pages the maximum stands for the loss, so that every table that leads to pages is
  // better. With 3 lost pages, the new table must lose 2 or fewer.
  const std::int32_t lost = keepsTable ? CountLostPages() : std::numeric_limits<std::int32_t>::max();
  // Set aside untouched, in case the attempt fails. That is also why the table is read afresh
  // below and not completed in place.
  std::unique_ptr<GAXRef> xref = std::move(xref_);
  std::unique_ptr<GANativeObjectFactory> factory = std::move(factory_);
  GTryReading([&] {
    GADocRepairScanner& scanner = *GetRepairScanner(true);
    LoadFactory(keepsTable ? ReadTable() : scanner.BuildXRef());
    factory_->GetTrailer();
    CompleteRepair(keepsTable);
    // The verdict comes last, after everything that can throw.
    isRebuilt_ = HasPages() && CountLostPages() < lost;
  });
  if (isRebuilt_) return;
  // Back to the old pair. The new factory goes before the table it refers to, and the scanner goes
  // with the attempt it served.
  factory_.reset();
  xref_ = std::move(xref);
  factory_ = std::move(factory);
  repairScanner_.reset();
}

// Also sets isRebuilt_, which tells Load how to go on. Needs file_ to be set. A table that can't
// be read and one with shifted rows are treated alike: the scanner builds another from the file.
std::unique_ptr<GAXRefOriginal> GADocNativeImp::ReadTable() {
  std::unique_ptr<GAXRefOriginal> table;
  const bool isRead = GTryReading([&] {
    table = std::make_unique<GAXRefOriginal>(*file_, -1);
    GAXRefParser(*table).Parse();
    isRebuilt_ = IsCountedFromOne(*table, *file_);
  });
  if (isRead && !isRebuilt_) return table;
  isRebuilt_ = true;
  return GetRepairScanner(true)->BuildXRef();
}

void GADocNativeImp::LoadFactory(std::unique_ptr<GAXRefOriginal> table) {
  // Must go before xref_ is replaced, since it holds a reference to the old table.
  factory_.reset();
  // For updating, the table is wrapped in a layer that takes the changes; the table as read stays
  // below it.
  if (openForUpdate_) {
    xref_ = std::make_unique<GANativeXRefUpdate>(std::move(table));
  } else {
    xref_ = std::move(table);
  }
  factory_ = std::make_unique<GANativeObjectFactory>(*this, *xref_);
}

// Whether the catalog and the root of the page tree can be read.
bool GADocNativeImp::HasPages() {
  const GAObject root = factory_->GetTrailer().Get("Root"_name);
  return root.Is(kGADict) && GADocRepairScanner::IsPageTree(GADict::FromObject(root).Get("Pages"_name));
}

// How many pages and nodes the page tree names without a row in the table. One that was deleted is meant to be away.
std::int32_t GADocNativeImp::CountLostPages() {
  std::int32_t lost = 0;
  // False for lost and deleted objects alike, since neither can be followed, but only the lost
  // ones are counted.
  const auto isKnown = [&](const GAObjRef& ref) {
    if (!xref_->GetReferenceInUse(ref.GetNumber()).IsDirect()) return true;
    if (!xref_->GetTableAsRead().WasDeleted(ref)) ++lost;
    return false;
  };
  // If reading fails on the way, the pages counted until then stand.
  GTryReading([&] {
    std::vector<GADict> nodes{factory_->GetRoot().GetDict("Pages"_name)};
    // Keeps a damaged tree that refers back to itself from being walked for ever.
    std::unordered_set<GAObjRef> seen;
    while (!nodes.empty()) {
      const GADict node = nodes.back();
      nodes.pop_back();
      const GAObject kids = node.Get("Kids"_name), count = node.Get("Count"_name);
      if (!kids.Is(kGAArray)) {
        // A page has no Kids at all. An entry that isn't an array means that the list itself is
        // gone, which counts as one loss, however many pages it named.
        if (node.Contains("Kids"_name)) ++lost;
        continue;
      }
      std::vector<GAObjRef> refs;
      // Takes the references without fetching what they refer to, so that rows can be checked
      // cheaply.
      kids.GetImp()->AsNative()->CollectReferences(refs);
      // Where there are as many pages as kids, these are all pages, or all nodes of a single page: the first one tells.
      bool hasNodes = !count.Is(kGANumber) || GANumber::FromObject(count).GetInt64() != std::ssize(refs);
      bool isToldApart = hasNodes;
      for (const GAObjRef& ref : refs) {
        // The row is checked before anything else, so that kids which aren't fetched are counted
        // too. With Count 3 and 3 kids, the first is fetched; if it is a page, the other 2 only
        // have their rows looked up. With Count 10 and 2 kids, both are fetched.
        if (!isKnown(ref) || (isToldApart && !hasNodes) || !seen.insert(ref).second) continue;
        const GAObject kid = factory_->GetObject(ref);
        // Such a kid doesn't settle whether its siblings are pages, so the next one is fetched as
        // well.
        if (!kid.Is(kGADict)) continue;
        nodes.push_back(GADict::FromObject(kid));
        hasNodes = hasNodes || nodes.back().Contains("Kids"_name);
        isToldApart = true;
      }
    }
  });
  return lost;
}

// With the security set up, object streams can be read: their objects join the table, and a catalog is looked for where
// the trailer names none.
void GADocNativeImp::CompleteRepair(bool keepsTable) {
  // Needs the scanner and a factory whose trailer has been read. A table that is kept gets just
  // the objects it lacks; one that the scanner built gets those inside object streams.
  if (keepsTable) {
    repairScanner_->AddLostObjects(xref_->GetTableAsRead());
  } else {
    repairScanner_->AddCompressedObjects(xref_->GetTableAsRead());
  }
  // The update layer was made before these rows were added below it.
  if (GANativeXRefUpdate* update = dynamic_cast<GANativeXRefUpdate*>(xref_.get())) update->TakeBaseAgain();
  // Numbers looked up in vain before may have a row now, and HasPages must see them.
  factory_->ForgetMissing();
  if (HasPages()) return;
  if (const GAObjRef catalog = repairScanner_->GetCatalogRef(); !catalog.IsDirect()) {
    const GAObject found = factory_->GetObject(catalog);
    if (found.Is(kGADict)) factory_->GetTrailer().Put("Root"_name, found);
  }
  // Without its catalog, or the pages that this names, it is the beginning of a file: saved, it would be no document.
  const GAObject root = factory_->GetTrailer().Get("Root"_name);
  if (!root.Is(kGADict)) throw GASimpleException(GACode::kNoTrailer);
  const GADict catalog = GADict::FromObject(root);
  // The entry is there but leads to nothing, so the page tree is missing. A catalog without the
  // entry is let through.
  if (catalog.Contains("Pages"_name) && catalog.Get("Pages"_name).IsNull()) throw GASimpleException(GACode::kNoTrailer);
}

void GADocNativeImp::EnsureLoaded() {
  // The factory is made last and let go first, so its presence is the sign that the document is
  // loaded.
  if (factory_) return;
  try {
    Load();
  } catch (...) {
    // A failed load may already have made the factory. If it stayed, the next call would take the
    // document for loaded.
    Unload();
    throw;
  }
}

// Once the file is saved; again until it succeeds.
void GADocNativeImp::Reload() {
  try {
    EnsureLoaded();
  } catch (...) {
    // Set after the failure, because Unload has just cleared it. GetNativeFactory then tries again
    // at the next access.
    isReloadDue_ = true;
    throw;
  }
}

// isOpened_ outlives Unload, so the factory has to be asked for separately.
bool GADocNativeImp::WasRepaired() const { return isRebuilt_ || (isOpened_ && factory_ && factory_->HasLeftOut()); }

GADocRepairScanner* GADocNativeImp::GetRepairScanner(bool create) {
  if (!repairScanner_ && create && file_) repairScanner_ = std::make_unique<GADocRepairScanner>(*this, *file_);
  return repairScanner_.get();
}

bool GADocNativeImp::IsCutOff() {
  if (isRebuilt_) return repairScanner_ && repairScanner_->EndsInObject();
  return file_ && file_->EndsInUpdate();
}

std::int64_t GADocNativeImp::GetLastXRefOffset() {
  return file_ && !isRebuilt_ ? file_->ReadStartXRef(file_->GetLength()) : 0;
}

GANativeObjectFactory& GADocNativeImp::GetNativeFactory() {
  // The mark is cleared before the attempt, so that a call from within the loading throws instead
  // of starting another load. If the attempt fails, Reload sets it again.
  if (!factory_ && std::exchange(isReloadDue_, false)) Reload();
  if (!factory_) throw GAExLowLevelNative(GACode::kNoDocument);
  return *factory_;
}
GAObjectFactory& GADocNativeImp::GetObjectFactory() { return GetNativeFactory(); }
// Null while unloaded; unlike GetObjectFactory, it neither reloads nor throws.
GAObjectFactory* GADocNativeImp::FindObjectFactory() { return factory_.get(); }
GAPDFFile* GADocNativeImp::GetPDFFile() { return file_.get(); }

// Opening and closing.

void GADocNativeImp::Open() {
  // Loads at the first call; later ones add to the count. The count rises last, so an Open that
  // throws needs no Close.
  EnsureLoaded();
  factory_->GetTrailer();
  ++openCount_;
}

void GADocNativeImp::Close() {
  // After two calls of Open, the first Close just counts down and the second unloads. A Close too
  // many does nothing.
  if (openCount_ == 0 || --openCount_ > 0) return;
  // Keeps the document alive if a listener drops the last other handle.
  const GADoc self(this);
  // The first two signals come while objects can still be read, though IsLoaded already says no;
  // the third comes when they are gone.
  GSignal<GADoc>::For(kGAWillClose).Emit(self);
  GSignal<GADoc>::For(kGAStateGoes).Emit(self);
  Unload();
  GSignal<GADoc>::For(kGADidClose).Emit(self);
}

void GADocNativeImp::Unload() {
  // The order matters: the factory before the table, and the scanner before the file that it
  // reads.
  if (factory_) factory_->ReleaseAll();
  factory_.reset();
  repairScanner_.reset();
  xref_.reset();
  file_.reset();
  isReloadDue_ = false;
}

// The trailer's content.

GADict GADocNativeImp::GetTrailer() { return GetNativeFactory().GetTrailer(); }
GADict GADocNativeImp::GetRoot() { return GetNativeFactory().GetRoot(); }
GADict GADocNativeImp::GetInfo() { return GADict::FromObject(GetNativeFactory().GetInfo()); }
bool GADocNativeImp::HasInfo() { return GetNativeFactory().GetInfo().Is(kGADict); }

GADict GADocNativeImp::GetOrCreateInfo() {
  if (HasInfo()) return GetInfo();
  // Made as an indirect object, since PDF wants the trailer to refer to Info by reference.
  const GADict info(GetDoc(), kGAIndirect);
  GetTrailer().Put("Info"_name, info);
  return info;
}

GAObject GADocNativeImp::GetObject(std::uint32_t number) {
  GANativeObjectFactory& factory = GetNativeFactory();
  // Bits above the object number are masked off, and the generation comes from the table. A number
  // that isn't in use gives a null object, not an exception.
  const GAObjRef ref = factory.GetXRef().GetReferenceInUse(number & GAObjRef::kNumberMask);
  return ref.IsDirect() ? GAObject(GANull()) : factory.GetObject(ref);
}

void GADocNativeImp::BeginKeepModified() {
  // Pairs may be nested: the outermost Begin saves the mark and its End restores it, whatever was
  // set in between.
  if (++keepModifiedDepth_ == 1) savedModified_ = modified_;
}
void GADocNativeImp::EndKeepModified() {
  if (--keepModifiedDepth_ == 0) modified_ = savedModified_;
}

void GADocNativeImp::GetFileID(GBuffer& first, GBuffer& second) {
  first.Clear();
  second.Clear();
  const GAObject id = GetNativeFactory().GetID();
  if (!id.Is(kGAArray)) return;
  const GAArray array = GAArray::FromObject(id);
  GBuffer* const parts[] = {&first, &second};
  for (std::int32_t i = 0; i < 2; ++i) {
    const GAObject part = array.GetAt(i);
    // A part that isn't a string stays empty, so a damaged ID doesn't make the call fail.
    if (part.Is(kGAString)) *parts[i] = GBuffer(GAString::FromObject(part).GetBytes().View());
  }
}

void GADocNativeImp::SetFileID(const GBuffer& first, const GBuffer& second) {
  const GADoc self(this);
  // In the trailer itself, where nothing is encrypted.
  const GAArray array(self);
  for (const GBuffer* part : {&first, &second}) {
    const GAString text(self, *part);
    // The ID is binary data; hex digits keep it plain in the file.
    text.SetHex(true);
    array.Append(text);
  }
  GetTrailer().Put("ID"_name, array);
}

const GFileTypeRecord* GADocNativeImp::GetFileType() { return GFileSystem::GetFileType(path_); }
bool GADocNativeImp::SetFileType(const GFileTypeRecord* type) {
  // A new document's path no longer names a file, so there is nothing to mark.
  if (!temporaryFile_) GFileSystem::SetFileType(path_, type, false);
  return true;
}

bool GADocNativeImp::IsLinearized() {
  const GADict dict = GetNativeFactory().GetLinearizationDict();
  if (!dict.IsValid() || !file_) return false;
  const GAObject length = dict.Get("L"_name);
  // L is the file's length when it was linearized. If it says 50000 and an update has since made
  // the file 50900 bytes long, the file no longer counts as linearized.
  return length.Is(kGANumber) && GANumber::FromObject(length).GetInt64() == file_->GetLength();
}

std::uint64_t GADocNativeImp::GetByteOffset(std::uint32_t number, std::uint16_t generation) {
  return GetNativeFactory().GetObjectOffset({number, generation});
}
void GADocNativeImp::GetRevisionOffsets(std::vector<std::uint64_t>& ends) {
  GetNativeFactory().GetRevisionOffsets(ends);
}
std::uint64_t GADocNativeImp::GetByteOffsetInRevision(std::uint32_t number, std::uint16_t generation,
                                                      std::int32_t revision) {
  return GetNativeFactory().GetRevisionByteOffset({number, generation}, revision);
}

bool GADocNativeImp::IsEquivalent(const GAObject& other, GAEquivalenceStrategy& strategy) {
  return strategy.CompareDoc(GADoc(this), other);
}

void GADocNativeImp::PushChildren(GATraversalStack& stack) {
  // The stack gives back last what was put on it first, so Info is visited before the catalog.
  stack.Append({kGAEnter, 0, {}, GetRoot(), GAObjRef::None()});
  if (HasInfo()) stack.Append({kGAEnter, 0, {}, GetInfo(), GAObjRef::None()});
}

// The version: the later one of the header's and the catalog's.

bool GADocNativeImp::GetHeaderVersion(std::int32_t& major, std::int32_t& minor) {
  std::int32_t position, length;
  if (file_) return ReadHeaderVersion(*file_->OpenStreamAt(0), position, length, major, minor);
  // While the document is unloaded, its header is read through a stream of its own.
  GFileInStream in = temporaryFile_ ? GFileInStream(temporaryFile_) : GFileInStream(path_);
  return ReadHeaderVersion(in, position, length, major, minor);
}

void GADocNativeImp::DetermineVersion() {
  if (majorVersion_ != 0) return;
  std::int32_t major = 0, minor = 0;
  // An unreadable header counts as 0.0, so that the catalog alone can still decide.
  if (!GetHeaderVersion(major, minor)) major = minor = 0;
  const GAObject entry = GetRoot().Get("Version"_name);
  std::int32_t otherMajor = 0, otherMinor = 0, length;
  if (entry.Is(kGAName)) {
    if (!ParseVersion(GAName::FromObject(entry).GetName().GetText().CStr(), otherMajor, otherMinor, length)) {
      otherMajor = otherMinor = 0;
    }
  } else if (entry.Is(kGANumber)) {
    const double value = GANumber::FromObject(entry).GetDouble();
    // The bounds keep the casts in range.
    if (value > 0 && value < 100) {
      otherMajor = static_cast<std::int32_t>(value);
      // The small addend makes up for binary fractions: 1.4 - 1 lies just below 0.4, and ten times
      // that would be cut to 3. With it, 4.001 gives 4.
      otherMinor = static_cast<std::int32_t>((value - otherMajor + 0.0001) * 10);
    }
  }
  // Header 1.4 with catalog 1.7 gives 1.7; header 1.7 with catalog 1.5 stays 1.7.
  if (otherMajor > major || (otherMajor == major && otherMinor > minor)) major = otherMajor, minor = otherMinor;
  // Thrown before anything is stored, so the next call looks again.
  if (major == 0) throw GASimpleException(GACode::kNoVersion);
  majorVersion_ = major;
  minorVersion_ = minor;
}

void GADocNativeImp::GetPDFVersion(std::int32_t& major, std::int32_t& minor) {
  DetermineVersion();
  major = majorVersion_;
  minor = minorVersion_;
}

void GADocNativeImp::SetPDFVersion(std::int32_t major, std::int32_t minor) {
  // The present version must be known first, so that setting the same one again doesn't mark the
  // document as modified.
  DetermineVersion();
  if (major == majorVersion_ && minor == minorVersion_) return;
  modified_ = isVersionChanged_ = true;
  majorVersion_ = major;
  minorVersion_ = minor;
  // The catalog's Version entry came with PDF 1.4. For an older version it is taken out; left
  // there, it would outrank a lower header.
  if (major < 1 || (major == 1 && minor < 4)) {
    GetRoot().Remove("Version"_name);
    return;
  }
  GBuffer text = GBuffer::FromLong(major);
  text.AppendByte('.');
  text.AppendBuffer(GBuffer::FromLong(minor));
  GetRoot().Put("Version"_name, GAName(GetDoc(), text));
}
