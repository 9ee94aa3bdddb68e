#pragma once

#include <cstdint>
#include <map>
#include <memory>

#include "pdf-core/objects/GADoc.h"
#include "PDFObjectToolsLayer/text/GtxFontIterator.h"

class GPathName;
class GString;

// The alternate fonts show in reports what the layout's fonts lack: Chinese and Japanese, and then all other scripts.
// They come from the alternate font file, a repository of settings with a text under "SimplifiedChineseFont" and one
// under "JapaneseFont". For what that lacks there are the installed fonts that the preferences "ChineseFontName",
// "JapaneseFontName", "OtherFontName", "KoreanFontName" and their like (in no file) of the section "LumarinReport"
// name. They are looked for when they are first needed, and those that are missing again for each report.

// Steps of the report module.
void StartAlternateFonts();
void StopAlternateFonts();
// Counts from the next time that they are looked for.
void GrSetAlternateFontFilePath(const GPathName& path);

// At the beginning of a report: the host may have added fonts.
void GrLookForMissingAlternateFonts();

// What reports in a language ("jaJA") are written in, unless their layout says otherwise.
GString GrReportFontNameForLanguage(const GString& language);
// Of the font that the file has for the language; false, and an empty name, when it has none.
bool GetAlternateFontName(const GString& language, GString& name);
// Only such names are looked for among the alternate fonts.
bool IsAlternateFontName(const GString& name);

// The alternate fonts. Each is embedded in the document when it is first handed out, once for an iterator and all its
// clones.
class GrAlternateFontIterator final : public GtxFontIterator {
 public:
  explicit GrAlternateFontIterator(const GADoc& doc) : doc_(doc) {}
  // Empty when no alternate font has that name. The position stays.
  GSharedObject<GOFontResource> FindAlternateFont(const GString& name);

  std::unique_ptr<GtxFontIterator> Clone() const override { return std::make_unique<GrAlternateFontIterator>(*this); }
  void Reset() override { position_ = -1; }
  bool Next() override;
  bool IsBeforeEnd() override;
  GSharedObject<GOFontResource> GetFontResource() override;
  bool GetFontHandle(GFFont& font) override;

 private:
  using Copies = std::map<GString, GSharedObject<GOFontResource>>;  // by name
  std::size_t GetIndex();
  GSharedObject<GOFontResource> GetCopy(std::size_t index);

  GADoc doc_;
  std::shared_ptr<Copies> copies_ = std::make_shared<Copies>();
  std::int32_t position_ = -1;
};
