/*
 * Gathers facts about a PDF from its header, catalog, info dictionary and pages, and converts part
 * of them to and from dictionary entries. Collect runs its steps separately, so that damage in one
 * place costs only the facts of that step. The Read and Write methods come in pairs that must
 * agree on keys and on what a missing entry means.
 */
#include "ReportDatabaseLayer/values/GrFileFacts.h"

#include "BasicFrameworkCoreLayer/core/GRangeSet.h"
#include "PDFObjectLayer/document/GOPageTree.h"
#include "pdf-core/objects/GADoc.h"
#include "pdf-core/objects/GAExceptions.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

// Reading and writing both go through this table, so a new text needs only one line here and its
// field.
constexpr struct {
  const char* key;
  GString GrFileFacts::*text;
} kInfoTexts[] = {{"Producer", &GrFileFacts::producer}, {"Creator", &GrFileFacts::creator},
                  {"Author", &GrFileFacts::author},     {"Title", &GrFileFacts::title},
                  {"Subject", &GrFileFacts::subject},   {"Keywords", &GrFileFacts::keywords}};

// One damaged entry must not hide the facts behind it.
template <class Step>
void CollectIfSound(Step&& step) {
  // Only GAException is held back. What a step has stored before it throws stays in the facts.
  try {
    step();
  } catch (const GAException&) {
  }
}

GAObject GetEntryOfDict(const GAObject& dict, const GInternedName& key) {
  // An entry of the wrong type counts as missing and does not end the step.
  return dict.Is(kGADict) ? GADict::FromObject(dict).Get(key) : GANull();
}

void CollectPageFacts(const GADoc& doc, const GRangeSet& pages, GrFileFacts& facts) {
  const std::shared_ptr<GOPageTree> tree = GOPageTree::For(doc);
  // Stays as the mark of an unknown count when GetCount throws, because CollectIfSound then skips
  // the rest.
  facts.pageCount = -1;
  facts.pageCount = tree->GetCount();
  // An empty range set means the whole document.
  const bool allPages = pages.GetCount() == 0;
  bool isFirst = true;
  for (std::int32_t index = 0; index < facts.pageCount; ++index) {
    if (!allPages && !pages.Contains(index)) continue;
    const GADict page = tree->GetPage(index);
    if (!page.IsValid()) break;  // the tree has fewer pages than it says
    const auto thumbnail = page.Contains("Thumb"_name) ? GrFileFacts::kAllThumbnails : GrFileFacts::kNoThumbnails;
    const auto trapInfo = GetEntryOfDict(page.Get("HDAG_Tools"_name), "TrapInfo"_name).Is(kGADict)
                              ? GrFileFacts::kAllTrapInfo
                              : GrFileFacts::kNoTrapInfo;
    // The first page sets the value and a different one turns it into "some". With, with, without
    // gives kAll, kAll, kSome. It stays there, since a single page yields only kAll or kNo.
    facts.thumbnails = isFirst || facts.thumbnails == thumbnail ? thumbnail : GrFileFacts::kSomeThumbnails;
    facts.trapInfo = isFirst || facts.trapInfo == trapInfo ? trapInfo : GrFileFacts::kSomeTrapInfo;
    isFirst = false;
    // Neither value can change any more, so the remaining pages need not be loaded.
    if (facts.thumbnails == GrFileFacts::kSomeThumbnails && facts.trapInfo == GrFileFacts::kSomeTrapInfo) break;
  }
}

}  // namespace

GrFileFacts GrFileFacts::Collect(const GADoc& doc, const GRangeSet& pages) {
  GrFileFacts facts;
  CollectIfSound([&] { doc.GetPDFVersion(facts.majorVersion, facts.minorVersion); });
  CollectIfSound([&] { doc.GetFileID(facts.firstID, facts.secondID); });
  // The full path is kept in memory. It is shortened, if at all, when WriteIdentity runs.
  facts.path = doc.GetPathName().GetColonPath();
  CollectIfSound([&] { facts.permissions = static_cast<std::int32_t>(doc.GetPermissions()); });
  CollectIfSound([&] { facts.encryption = doc.GetEncryptionKind(); });
  CollectIfSound([&] {
    const GADict root = doc.GetRoot();
    facts.hasJobTicket = root.Contains("JT"_name) || root.Contains("JobTicket"_name);
    // True also when the entry is missing: only the name R2L makes it false.
    facts.leftToRight = !GAIsName(GetEntryOfDict(root.Get("ViewerPreferences"_name), "Direction"_name), "R2L"_name);
  });
  CollectIfSound([&] {
    // Leaves only this step; the ones below still run.
    if (!doc.HasInfo()) return;
    const GADict info = doc.GetInfo();
    facts.ReadInfoEntries(info);
    facts.creationDate = ReadTextEntry(info, "CreationDate"_name);
    // Without a modification date the creation date stands in, which may itself be empty.
    if (!GADictGetText(info, "ModDate"_name, facts.modificationDate)) facts.modificationDate = facts.creationDate;
  });
  facts.wasRepaired = doc.WasRepaired();
  CollectIfSound([&] { facts.isLinearized = doc.IsLinearized(); });
  CollectIfSound([&] { CollectPageFacts(doc, pages, facts); });
  return facts;
}

void GrFileFacts::ReadInfoEntries(const GADict& dict) {
  for (const auto& entry : kInfoTexts) this->*entry.text = ReadTextEntry(dict, GInternedName(entry.key));
  const GAObject state = dict.Get("Trapped"_name);
  // Only the names True and False count. A missing entry or one of another type gives
  // kTrappedUnknown, which WriteInfoEntries writes as Unknown and which is read back the same way.
  trapped = GAIsName(state, "True"_name) ? kTrapped : GAIsName(state, "False"_name) ? kNotTrapped : kTrappedUnknown;
}

void GrFileFacts::WriteInfoEntries(const GADict& dict) const {
  for (const auto& entry : kInfoTexts) WriteTextEntry(dict, GInternedName(entry.key), this->*entry.text);
  const GInternedName state(trapped == kTrapped ? "True" : trapped == kNotTrapped ? "False" : "Unknown");
  dict.Put("Trapped"_name, GAName(dict.GetDoc(), state));
}

void GrFileFacts::ReadIdentity(const GADict& dict) {
  majorVersion = ReadInteger(dict, "Major"_name, -1);
  minorVersion = ReadInteger(dict, "Minor"_name, -1);
  const GAObject ids = dict.Get("UniqueID"_name);
  const auto getID = [&](std::int32_t index) {
    const GAObject id = ids.Is(kGAArray) ? GAArray::FromObject(ids).GetAt(index) : GANull();
    // An identifier that is missing or is no string becomes an empty buffer.
    return id.Is(kGAString) ? GBuffer(GAString::FromObject(id).GetBytes().View()) : GBuffer();
  };
  firstID = getID(0);
  secondID = getID(1);
  path = ReadTextEntry(dict, "DIPath"_name);
}

void GrFileFacts::WriteIdentity(const GADict& dict) const {
  const GADoc doc = dict.GetDoc();
  dict.Put("Major"_name, GANumber(doc, majorVersion));
  dict.Put("Minor"_name, GANumber(doc, minorVersion));
  const GAArray ids(doc);
  // Both parts are written even when empty, because ReadIdentity tells them apart by their
  // position, 0 and 1.
  ids.Append(GAString(doc, firstID));
  ids.Append(GAString(doc, secondID));
  dict.Put("UniqueID"_name, ids);
  // Depends on the current database: while one writes with kNamesOnly, "Disk:Jobs:a.pdf" is stored
  // as "a.pdf".
  dict.Put("DIPath"_name, GAString(doc, GrGetWrittenPath(path)));
}

GString GrFileFacts::ReadTextEntry(const GADict& dict, const GInternedName& key) {
  GString text;
  GADictGetText(dict, key, text);
  return text;
}

std::int32_t GrFileFacts::ReadInteger(const GADict& dict, const GInternedName& key, std::int32_t orElse) {
  const GAObject value = dict.Get(key);
  if (!value.Is(kGANumber)) return orElse;
  const GANumber number = GANumber::FromObject(value);
  // A number such as 1.5 is treated like a missing one and gives orElse.
  return number.IsInteger() ? number.GetInteger() : orElse;
}

void GrFileFacts::WriteTextEntry(const GADict& dict, const GInternedName& key, const GString& text) {
  // An empty text gets no entry, and ReadTextEntry turns the missing entry back into an empty
  // text.
  if (!text.IsEmpty()) dict.Put(key, GAString(dict.GetDoc(), text));
}
