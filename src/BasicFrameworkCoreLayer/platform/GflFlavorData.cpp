#include "BasicFrameworkCoreLayer/platform/GflFlavorData.h"

#include <cstdio>
#include <ctime>
#include <utility>

#include "BasicFrameworkCoreLayer/platform/GFileIdentity.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/text/GMessageTable.h"
#include "BasicFrameworkCoreLayer/text/GStringFileDump.h"

namespace {

std::unique_ptr<GflFlavorData> currentFlavor;

GString Number(std::int32_t value) { return GString::GStringFromLong(value); }

}  // namespace

GflFlavorData* GflFlavorData::Get() { return currentFlavor.get(); }

void GflFlavorData::Set(std::unique_ptr<GflFlavorData> data) { currentFlavor = std::move(data); }

GflFlavorData::GflFlavorData(Values values) : values_(std::move(values)) { PublishTexts(); }

GflFlavorData::~GflFlavorData() {
  try {
    DumpStringFiles(values_.applicationName);
  } catch (...) {  // a help for translators, not worth more
  }
}

void GflFlavorData::SetProductCode(const GString& code) {
  values_.productCode = code;
  PublishTexts();
}

void GflFlavorData::PublishTexts() const {
  GMessageTable& texts = GetOrCreateMessageTable(GString("Neutral"));
  const auto publish = [&](std::uint32_t number, const GString& text) {
    texts.AddIfAbsent(number, text, GEncoding::GetDefault());
  };
  publish(2000000, values_.applicationName);
  publish(2000001, values_.internalName);
  publish(2000002, values_.bundleIdentifier);
  publish(2000003, values_.productCode);
  publish(2000004, Number(values_.majorVersion));
  publish(2000005, Number(values_.minorVersion / 100));
  publish(2000006, GetVersionText());
  publish(2000010, values_.extraText);
  SetStringFileDumpPrefix(values_.productCode);
}

GString GflFlavorData::GetVersionText() const {
  GString text(values_.majorVersion <= 9 ? "0" : "");
  text += Number(values_.majorVersion);
  if (const std::int32_t update = values_.minorVersion / 100; update > 0) text += GString(" update ") + Number(update);
  const char* kind = values_.releaseKind == kReleaseCandidate ? " RC "
                     : values_.releaseKind == kBeta           ? " Beta "
                     : values_.releaseKind == kAlpha          ? " Alpha "
                                                              : nullptr;
  return kind ? text + GString(kind) + Number(values_.releaseNumber) : text;
}

GString GflFlavorData::GetVersionTextWithBuild() const {
  return GetVersionText() + GString(" Build ") + Number(values_.buildNumber);
}

// From the file, so that the same sources give the same bytes on every day.
GString GflFlavorData::GetBuildDate() {
  const std::time_t seconds = GFileIdentity::OfPath(GFileSystem::GetSpecialFolder(kLibraryLocation)).seconds;
  std::tm time = {};
  gmtime_r(&seconds, &time);
  constexpr const char* kMonths = "JanFebMarAprMayJunJulAugSepOctNovDec";
  char text[80];
  std::snprintf(text, sizeof text, "%.3s %2d %d %02d:%02d:%02d", &kMonths[3 * time.tm_mon], time.tm_mday,
                time.tm_year + 1900, time.tm_hour, time.tm_min, time.tm_sec);
  return GString::FromUTF8(text);
}

GDateTime GflFlavorData::GetLibraryFileDate() {
  const GPathName file = GFileSystem::GetSpecialFolder(kLibraryLocation);
  GDateTime modified, created;
  GFileSystem::GetModificationDate(file, modified);
  GFileSystem::GetCreationDate(file, created);
  return modified.Compare(created) < 0 ? created : modified;
}
