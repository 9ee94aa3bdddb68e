#include "MutatorLayer/files/GfmInfoDictionary.h"

#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/platform/GSafeReplace.h"
#include "BasicFrameworkCoreLayer/streams/GBin2TextStream.h"
#include "BasicFrameworkCoreLayer/streams/GBufferedStream.h"
#include "BasicFrameworkCoreLayer/streams/GFileStream.h"
#include "BasicFrameworkCoreLayer/streams/GText2BinStream.h"
#include "MutatorLayer/profiles/GfmFile.h"

GString GfmInfoDictionary::Get(const char* key) const {
  const GString* value = Lookup(key);
  return value ? *value : GString();
}

bool GfmInfoDictionary::ReadDate(GDateTime& date) const {
  const GString* text = Lookup(kModificationDate);
  if (text) date.FromPDFString(GBuffer(text->ToUTF8()));
  return text != nullptr;
}

bool GfmInfoDictionary::ReadPath(GPathName& path, const char* key) const {
  const GString* text = Lookup(key);
  if (text) path.SetPath(*text);
  return text != nullptr;
}

void GfmInfoDictionary::SetDate(const GDateTime& date) {
  GBuffer text;
  date.ToPDFString(text);
  Set(kModificationDate, text.CStr());
}

void GfmInfoDictionary::WriteFile(const GPathName& path, const GEncoding* encoding) const {
  GSafeReplace save(path);
  GText2BinStream writer(save.GetStream(), encoding);
  WriteText(writer);
  writer.Flush();
  save.Commit();
}

bool GfmInfoDictionary::ReadFile(const GPathName& path, const GEncoding* encoding) {
  GFileInStream file(path);
  constexpr std::int32_t kChunk = 1024;
  GBufferedInStreamDecorator buffered(file, kChunk);
  GBin2TextStream reader(buffered, encoding);
  return ReadText(reader);
}

GDateTime GfmUnknownDate() {
  GDateTime date;
  date.SetNoon(1, 1, 1901, true);
  return date;
}

bool GfmReadDiskDate(const GPathName& path, GDateTime& date) {
  return GTry([&] { GFileSystem::GetModificationDate(path, date); });
}

bool GfmDiffersFromDiskDate(const GPathName& path, const GDateTime& date) {
  GDateTime onDisk;
  return !GfmReadDiskDate(path, onDisk) || onDisk != date;
}
