/*
 * Sorts a PDF document into one kind by looking at its private data in the catalog, its file type
 * and its creator and producer texts. The single tests work on their own and look only for the
 * shape of a few entries. Classify runs them in a fixed order and the first match wins, so a
 * document that carries several marks gets the kind tested first. The helpers return an empty
 * handle where a dictionary on the way is absent, which lets lookups be chained without a check at
 * each step.
 */
#include "pdf-core/objects/GADocType.h"

#include <string_view>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/platform/GFileTypeRegistry.h"
#include "pdf-core/objects/GAStream.h"

namespace {

constexpr std::int32_t kGlobalChangeFileType = 32;
constexpr std::int32_t kColorLibraryFileType = 41;

// The member as a dictionary; an empty handle when it is none.
GADict GetDict(const GADict& dict, const GInternedName& key) {
  // Passing an empty handle through is what lets calls be nested: without private data the outer
  // lookup just yields another empty dictionary.
  if (!dict.IsValid()) return GADict();
  const GAObject value = dict.Get(key);
  return value.Is(kGADict) ? GADict::FromObject(value) : GADict();
}

GADict GetPrivateData(const GADoc& doc) { return GetDict(doc.GetRoot(), "NVRL:Norvane"_name); }

bool HasArray(const GADict& dict, const GInternedName& key) { return dict.IsValid() && dict.Get(key).Is(kGAArray); }

GAArray GetActionLists(const GADoc& doc) {
  // A GException while reading counts as having no lists, so the action list tests answer false
  // for a damaged database instead of failing.
  try {
    const GADict database = GetDict(GetPrivateData(doc), "Lumarin"_name);
    if (HasArray(database, "ActionListDatabase"_name)) return database.GetArray("ActionListDatabase"_name);
  } catch (const GException&) {
  }
  return GAArray();
}

bool HasFileType(const GADoc& doc, std::int32_t id) {
  const GPathName& path = doc.GetPathName();
  // A document without a path has no file to ask about, so it is of no file type here.
  return !path.IsEmpty() && GFileSystem::GetFileType(path) == GFileTypeRegistry::FindByID(id);
}

// Whether creator and producer are both of a maker whose files these are.
bool IsForeignProduct(const GADoc& doc) {
  // Both texts start empty and stay so when an entry is missing, is not a string or cannot be
  // read. An empty text contains none of the names sought, so such a document is not taken for
  // foreign.
  GBuffer creator, producer;
  try {
    if (!doc.HasInfo()) return false;
    const GADict info = doc.GetInfo();
    const auto read = [&](const GInternedName& key, GBuffer& out) {
      const GAObject value = info.Get(key);
      if (value.Is(kGAString)) GAString::FromObject(value).GetText().ConvertTo(out, GEncoding::GetDefault());
    };
    read("Creator"_name, creator);
    read("Producer"_name, producer);
  } catch (const GException&) {
  }
  const auto both = [&](std::string_view text) {
    return creator.View().find(text) != std::string_view::npos && producer.View().find(text) != std::string_view::npos;
  };
  const auto neither = [&](std::string_view text) {
    return creator.View().find(text) == std::string_view::npos && producer.View().find(text) == std::string_view::npos;
  };
  // The name must stand in both texts; one alone is not enough. For the second name, "_to_" in
  // either text is an exception that makes the answer false.
  return both("Tessaro") || (both("Brimwell") && neither("_to_"));
}

}  // namespace

bool GADocType::IsActionListDatabase(const GADoc& doc) { return GetActionLists(doc).IsValid(); }

bool GADocType::IsMultiActionListDatabase(const GADoc& doc) {
  const GAArray lists = GetActionLists(doc);
  // One list gives false, two give true; an empty handle is caught before its count is asked for.
  return lists.IsValid() && lists.GetCount() > 1;
}

bool GADocType::IsGlobalChangeFile(const GADoc& doc) {
  return IsActionListDatabase(doc) && HasFileType(doc, kGlobalChangeFileType);
}

bool GADocType::IsProfileDatabase(const GADoc& doc) {
  const GADict data = GetPrivateData(doc);
  const GADict database = GetDict(data, "Lumarin"_name);
  // The array test comes first for a reason: it can succeed only if the private data exist, so
  // Contains is not reached with an empty handle.
  return (HasArray(database, "JobProfileDatabase2"_name) || HasArray(database, "JobProfileDatabase"_name)) &&
         !data.Contains("ReportDatabase"_name);
}

bool GADocType::IsProfileDocument(const GADoc& doc) {
  const GADict data = GetPrivateData(doc);
  if (!data.IsValid() || data.Contains("ReportDatabase"_name)) return false;
  // A single profile under one of these keys is enough; only when there is none does the search go
  // on to a database of profiles.
  for (const GInternedName& key : {"JobProfile"_name, "JobProfile2"_name, "JobProfile3"_name}) {
    if (data.Get(key).Is(kGADict)) return true;
  }
  return IsProfileDatabase(doc);
}

bool GADocType::IsPDFPackage(const GADoc& doc) {
  const GADict data = GetPrivateData(doc);
  return data.IsValid() && data.Contains("PDFPackage"_name);
}

bool GADocType::HasOutputIntentTemplate(const GADoc& doc) {
  return GetDict(GetPrivateData(doc), "OutputIntentTemplate"_name).IsValid();
}

GADocType::Kind GADocType::Classify(const GADoc& doc) {
  // This goes before all else, so that a foreign document stays unknown even if it has private
  // data that would match below.
  if (IsForeignProduct(doc)) return kUnknown;
  const GADict data = GetPrivateData(doc);
  if (data.IsValid()) {
    if (data.Contains("EditLog"_name)) return kEditLog;
    if (data.Contains("PDFPackage"_name)) return kPDFPackage;
    if (data.Get("AnnotatedReport"_name).Is(kGADict)) return kAnnotatedReport;
    // The report entry tells its format by its type: a dictionary is the first kind, a stream
    // whose Version is 2 the second. A stream with another version, say 3, falls through to the
    // tests below, where it cannot become a profile because the entry exists.
    const GAObject report = data.Get("ReportDatabase"_name);
    if (report.Is(kGADict)) return kReport1;
    if (report.Is(kGAStream)) {
      const GAObject version = GAStream::FromObject(report).GetDict().Get("Version"_name);
      if (version.Is(kGANumber) && GANumber::FromObject(version).GetInteger() == 2) return kReport2;
    }
  }
  // Needs no private data, so it has to stand before the return for documents that have none.
  if (HasFileType(doc, kColorLibraryFileType)) return kColorLibrary;
  if (!data.IsValid()) return kPDF;
  // A global change file is also an action list database; the file type alone separates the two.
  if (IsActionListDatabase(doc)) return IsGlobalChangeFile(doc) ? kGlobalChange : kActionList;
  if (IsProfileDocument(doc)) return kProfile;
  return HasOutputIntentTemplate(doc) ? kOutputIntentTemplate : kPDF;
}
