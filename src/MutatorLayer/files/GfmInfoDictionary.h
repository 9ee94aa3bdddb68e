#pragma once

#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "BasicFrameworkCoreLayer/core/GDict.h"
#include "BasicFrameworkCoreLayer/platform/GPathName.h"
#include "BasicFrameworkCoreLayer/text/GDictText.h"

// A record of texts, as link files, sorting files and lists of files hold them.
class GfmInfoDictionary : public GDict<GString, GString> {
 public:
  static constexpr const char* kInfoType = "InfoType";
  static constexpr const char* kPathName = "PathName";
  static constexpr const char* kModificationDate = "ModificationDate";
  static constexpr const char* kVersion = "Version";

  const GString* Lookup(const char* key) const { return Find(GString(key)); }
  // Empty when it is absent.
  GString Get(const char* key) const;
  bool Holds(const char* key, const char* value) const { return Get(key) == GString(value); }
  void Set(const char* key, const GString& value) { Put(GString(key), value); }
  void Set(const char* key, const char* value) { Set(key, GString(value)); }
  // These two leave their result alone when the key is absent.
  bool ReadDate(GDateTime& date) const;
  bool ReadPath(GPathName& path, const char* key = kPathName) const;
  void SetDate(const GDateTime& date);

  void Clear() { RemoveAll(); }
  void WriteText(GText2BinStream& writer) const { GWriteDictText(*this, writer); }
  bool ReadText(GBin2TextStream& reader) { return GReadDictText(*this, reader); }
  // A file of this one record. Its old content stays whole until the new one is complete.
  void WriteFile(const GPathName& path, const GEncoding* encoding) const;
  bool ReadFile(const GPathName& path, const GEncoding* encoding);
};

// Stands for a date that is not known.
GDateTime GfmUnknownDate();
// False, and the date untouched, when the file does not tell.
bool GfmReadDiskDate(const GPathName& path, GDateTime& date);
// Whether the file is gone, or has another date.
bool GfmDiffersFromDiskDate(const GPathName& path, const GDateTime& date);
