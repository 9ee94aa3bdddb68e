#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GString.h"

class GADict;
class GADoc;
class GInternedName;
class GRangeSet;

// As much of a document's path as the database that is being written may tell.
GString GrGetWrittenPath(const GString& colonPath);

// What reports, old and new, tell of the file they describe.
struct GrFileFacts {
  // The numbers are stored.
  enum Trapped : std::int32_t { kTrappedUnknown = 1, kTrapped = 2, kNotTrapped = 3 };
  enum Thumbnails : std::int32_t { kNoThumbnails = 0, kSomeThumbnails = 1, kAllThumbnails = 2 };
  enum TrapInfo : std::int32_t { kSomeTrapInfo = 1, kAllTrapInfo = 2, kNoTrapInfo = 3 };
  static constexpr std::int32_t kUnknownEncryption = 4;

  // The facts of a document; those of its pages from the given ones, or all when none is given. What can't be read
  // keeps its default.
  static GrFileFacts Collect(const GADoc& doc, const GRangeSet& pages);

  // The six texts and the trapped state, under the keys of an Info dictionary.
  void ReadInfoEntries(const GADict& dict);
  void WriteInfoEntries(const GADict& dict) const;
  // "Major", "Minor", "UniqueID" and "DIPath", as both forms of reports store them.
  void ReadIdentity(const GADict& dict);
  void WriteIdentity(const GADict& dict) const;
  // Empty, and the default, for an entry that is missing or of another type.
  static GString ReadTextEntry(const GADict& dict, const GInternedName& key);
  static std::int32_t ReadInteger(const GADict& dict, const GInternedName& key, std::int32_t orElse);
  // An empty text is left out.
  static void WriteTextEntry(const GADict& dict, const GInternedName& key, const GString& text);

  bool operator==(const GrFileFacts&) const = default;

  GBuffer firstID, secondID;
  GString path;                            // in colon form
  GString creationDate, modificationDate;  // as the document has them
  GString producer, creator, author, title, subject, keywords;
  Trapped trapped = kTrappedUnknown;
  std::int32_t pageCount = 0;
  std::int32_t majorVersion = -1, minorVersion = -1;
  bool wasRepaired = false;
  bool isLinearized = false;
  Thumbnails thumbnails = kNoThumbnails;
  bool leftToRight = true;
  bool hasJobTicket = false;
  std::int32_t encryption = kUnknownEncryption;  // see GADoc::GetEncryptionKind
  std::int32_t permissions = 0;                  // see GADoc::GetPermissions
  TrapInfo trapInfo = kNoTrapInfo;
};
