#include "BasicFrameworkCoreLayer/text/GLanguageFiles.h"

#include <optional>

#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystemIterator.h"
#include "BasicFrameworkCoreLayer/platform/GPathName.h"
#include "BasicFrameworkCoreLayer/text/GLanguageFileCache.h"
#include "BasicFrameworkCoreLayer/text/GMessageTable.h"

namespace {

struct State {
  GPathName folder;
  GString prefix;
  std::int32_t minNumber = 0, maxNumber = 0, digitCount = 0;
  std::optional<GTable<GString>> available;
};

State& GetState() {
  static State& state = *new State;
  return state;
}

GBuffer ToUpper(GString text) {
  text.ToUpper();
  return text.ToBuffer(GEncoding::GetDefault());
}

// The codes that the files named for a language declare; reads those that were not read before.
GTable<GString> ReadStringFiles(const GString& language) {
  const State& state = GetState();
  GTable<GString> codes;
  if (state.folder.IsEmpty()) return codes;
  for (GFileSystemIterator i(state.folder, GFileSystemIterator::kIterateFiles, 0); i.GetCurrent(); i.Next()) {
    const GPathName& path = *i.GetCurrent();
    if (MatchStringFileName(path, state.prefix, state.minNumber, state.maxNumber, state.digitCount, language)) {
      codes.Append(GLanguageFileCache::GetInstance().FindOrAdd(path).languageCode);
    }
  }
  return codes;
}

}  // namespace

void SetStringFilesLocation(const GPathName& folder, const GString& prefix, std::int32_t minNumber,
                            std::int32_t maxNumber, std::int32_t digitCount) {
  State& state = GetState();
  state.folder = folder;
  state.prefix = prefix;
  state.minNumber = minNumber;
  state.maxNumber = maxNumber;
  state.digitCount = digitCount;
  state.available.reset();
  SetLanguageLoader(LoadStringFilesForLanguage);
}

void TerminateStringFiles() {
  SetLanguageLoader(nullptr);
  GetState() = State();
  GLanguageFileCache::SetInstance(nullptr);
}

bool MatchStringFileName(const GPathName& path, const GString& prefix, std::int32_t minNumber, std::int32_t maxNumber,
                         std::int32_t digitCount, const GString& language) {
  GString name = path.GetLeafNameWithoutExtension();
  if (!(ToUpper(path.GetExtension()) == "LNG") || !name.IsValidInEncoding(GEncoding::GetDefault())) return false;
  const GBuffer upper = ToUpper(name), start = prefix.ToBuffer(GEncoding::GetDefault()), code = ToUpper(language);
  if (upper.GetLength() < start.GetLength() + digitCount + code.GetLength()) return false;
  if (!upper.View().starts_with(start.View()) || upper.View().find(code.View()) == std::string_view::npos) return false;
  const std::int32_t number = upper.SubBuffer(start.GetLength(), digitCount).ToLong();
  return number >= minNumber && number <= maxNumber;
}

std::int32_t LoadStringFilesForLanguage(const GString& language) { return ReadStringFiles(language).GetCount(); }

void ScanLanguageFiles(GTable<GString>& codes) { codes = ReadStringFiles(GString()); }

const GTable<GString>& GetAvailableLanguages() {
  State& state = GetState();
  if (!state.available) {
    GTable<GString> languages = GetRegisteredLanguages();
    GTable<GString> codes;
    ScanLanguageFiles(codes);
    for (const GString& code : codes) {
      if (!code.IsEmpty()) languages.AddUnique(code);
    }
    state.available = std::move(languages);
  }
  return *state.available;
}

GString GetLanguageTag(const GString& language) {
  if (language == GString("zhCN")) return GString("zh-Hans");
  if (language == GString("zhTW")) return GString("zh-Hant");
  if (language.GetCharCount() < 2) return language;
  GString tag = language;
  tag.InsertChar(2, '-');
  return tag;
}
