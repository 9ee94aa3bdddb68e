/*
 * Provides the fonts that reports fall back on for scripts their own fonts lack. Each row of a
 * fixed table yields at most one font, taken from the alternate font file if it has one and
 * otherwise from the installed fonts. A single holder, made by StartAlternateFonts, keeps the
 * resulting list, fills it at first use and drops it when the default document closes. Iterators
 * hold just a position in that shared list and embed a font in their own document when it is asked
 * for.
 */
#include "ReportGenerationLayer/layout/GrAlternateFontSupport.h"

#include <algorithm>
#include <optional>

#include "BasicFrameworkCoreLayer/core/GSignal.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/preferences/GPrefRegistry.h"
#include "BasicFrameworkCoreLayer/text/GMessageTable.h"
#include "PDFObjectLayer/core/GOCloneStrategies.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/fonts/GOFontKinds.h"
#include "PDFObjectLayer/fonts/GOType0FontResource.h"
#include "VisitorFrameworkLayer/base/GSettingsRepository.h"

namespace {

// Without a tag the file has none, without a language no report is written in it, and without a CMap the font keeps its
// own codes.
struct AlternateFontRow {
  const char *tag, *language;
  const char *preference, *usualName;  // of the installed font
  const char* cmap;

  GString GetInstalledName() const {
    // Read at each call, so a changed preference shows here at once, while a font already in the
    // list keeps its name.
    const GString& name = GPrefRegistry::GetValue("LumarinReport", preference);
    return name.IsEmpty() ? GString(usualName) : name;
  }
};
constexpr AlternateFontRow kAlternateFontRows[] = {
    {"SimplifiedChineseFont", "zhCN", "ChineseFontName", "UKaiCN", "UniGB-UCS2-H"},
    {"JapaneseFont", "jaJA", "JapaneseFontName", "IPAMincho", "UniJIS-UCS2-H"},
    {nullptr, nullptr, "OtherFontName", "DejaVuSans", nullptr},
    {nullptr, nullptr, "KoreanFontName", "NotoSansCJKkr-Regular", nullptr},
    {nullptr, nullptr, "ThaiFontName", "NotoSansThai-Regular", nullptr},
    {nullptr, nullptr, "HindiFontName", "NotoSansDevanagari-Regular", nullptr},
    {nullptr, nullptr, "KhmerFontName", "NotoSansKhmer-Regular", nullptr},
    {nullptr, nullptr, "BengaliFontName", "NotoSansBengali-Regular", nullptr},
    {nullptr, nullptr, "TeluguFontName", "NotoSansTelugu-Regular", nullptr},
    {nullptr, nullptr, "TamilFontName", "NotoSansTamil-Regular", nullptr},
    {nullptr, nullptr, "GujaratiFontName", "NotoSansGujarati-Regular", nullptr},
    {nullptr, nullptr, "KannadaFontName", "NotoSansKannada-Regular", nullptr},
    {nullptr, nullptr, "MalayalamFontName", "NotoSansMalayalam-Regular", nullptr},
    {nullptr, nullptr, "OdiaFontName", "NotoSansOriya-Regular", nullptr},
    {nullptr, nullptr, "PunjabiFontName", "NotoSansGurmukhi-Regular", nullptr},
    {nullptr, nullptr, "SinhalaFontName", "NotoSansSinhala-Regular", nullptr},
    {nullptr, nullptr, "BurmeseFontName", "NotoSansMyanmar-Regular", nullptr},
    {nullptr, nullptr, "AmharicFontName", "NotoSansEthiopic-Regular", nullptr},
};

// A font has one of two sources: `ofFile` when it is set, else `installed`. The row pointer leads
// into the constant table, so it stays valid, and it serves both as identity and as sort key.
struct AlternateFont {
  const AlternateFontRow* row;
  GString name;
  GSharedObject<GOFontResource> ofFile;  // in the default document; empty for an installed font
  GFFont installed;
};

// Lives outside the holder, so it can be set before the module starts and outlasts a stop.
constinit std::optional<GPathName> alternateFontFile;

// Owns the list of fonts. It listens for closing documents because the fonts of the file live in
// the default document and must not be used after that is gone.
class GrPDFReportAltFontHolder final : GReceiver<GADoc> {
 public:
  GrPDFReportAltFontHolder() { Subscribe(kGAWillClose); }

  const std::vector<AlternateFont>& GetFonts() {
    if (!std::exchange(isLoaded_, true)) Load();
    return fonts_;
  }

  void LookForMissingFonts() {
    // Nothing to repeat yet: the first GetFonts will look for every font anyway.
    if (!isLoaded_) return;
    for (const AlternateFontRow& row : kAlternateFontRows) {
      // Rows that already have a font are left alone. The others are tried among the installed
      // fonts only; the file is not opened again.
      if (std::ranges::find(fonts_, &row, &AlternateFont::row) == fonts_.end()) AddInstalledFont(row);
    }
    // New fonts were appended at the end, and the current language may have changed since the last
    // sort.
    SortFonts();
  }

 private:
  void Receive(std::intptr_t, const GADoc& doc) override {
    const GODocument* home = GOGetDefaultDocument();
    // Other documents may close without effect. For the default one the whole list goes, installed
    // fonts included, and the next GetFonts builds it anew.
    if (!isLoaded_ || !home || home->GetGADocRefConst() != doc) return;
    isLoaded_ = false;
    fonts_.clear();
  }

  // That of the current language comes first: Japanese and Chinese write the same characters in different ways.
  void SortFonts() {
    GString language;
    GetCurrentLanguage(language);
    std::ranges::sort(fonts_, {}, [&](const AlternateFont& font) {
      // False sorts before true, and equal flags fall back on table order. For "jaJA" the Japanese
      // font comes first, then the Chinese one, then the rest as listed. Testing for a null
      // language first keeps it from being made into a string.
      return std::pair(!font.row->language || language != GString(font.row->language), font.row);
    });
  }

  void Load() {
    std::optional<GODocument> file;
    // Declared after the file it reads from, so it is destroyed before it.
    std::optional<GSettingsRepository> store;
    if (alternateFontFile && GFileSystem::FileExistsNoThrow(*alternateFontFile)) {
      store.emplace(file.emplace(*alternateFontFile));
    }
    for (const AlternateFontRow& row : kAlternateFontRows) {
      // Without a file, a tag or a usable entry the row falls back on the installed font. If that
      // is missing too, the row has no font until LookForMissingFonts tries again.
      if (!store || !row.tag || !AddFontOfFile(*store, row)) AddInstalledFont(row);
    }
    SortFonts();
  }

  bool AddFontOfFile(const GSettingsRepository& store, const AlternateFontRow& row) {
    try {
      const GSettingsRepository::Objects objects = store.GetEntry(GBuffer(row.tag));
      const auto* text = objects.IsEmpty() ? nullptr : dynamic_cast<const GOText*>(objects[0].get());
      // The entry is only a carrier: what counts is the font that its first object, a text, is set
      // in.
      if (!text || !text->GetFont()) return false;
      fonts_.push_back({&row, text->GetFont()->GetFontName(true), text->GetFont(), GFFont()});
      return true;
    } catch (const GAbortException&) {
      throw;
    } catch (const GException&) {
      return false;
    }
  }

  void AddInstalledFont(const AlternateFontRow& row) {
    AlternateFont font{&row, row.GetInstalledName(), nullptr, GFFont()};
    const auto isInstalledAs = [&](GOFontResourceKind kind) {
      return GOObjectFactory::GetInstance()->FindFontByName(font.name, kind, font.installed, kGOUseForViewing);
    };
    // The second kind is tried only when the first isn't found. The successful search has filled
    // `font.installed`; when both fail, the font is dropped.
    if (isInstalledAs(GOFontResourceKind::kCIDFontType2) || isInstalledAs(GOFontResourceKind::kCIDFontType0)) {
      fonts_.push_back(std::move(font));
    }
  }

  bool isLoaded_ = false;
  std::vector<AlternateFont> fonts_;
};

// Stays when a host ends without stopping the library: the object model is gone by then.
std::optional<GrPDFReportAltFontHolder>& AltFontHolder() {
  // Never deleted, so no destructor runs for it at exit. Start and stop fill and empty the
  // optional inside.
  static auto& holder = *new std::optional<GrPDFReportAltFontHolder>;
  return holder;
}

const std::vector<AlternateFont>& GetAlternateFonts() {
  // Fonts can be had only between StartAlternateFonts and StopAlternateFonts.
  if (!AltFontHolder()) throw GException();
  return AltFontHolder()->GetFonts();
}

GSharedObject<GOFontResource> EmbedAlternateFont(const AlternateFont& font, const GADoc& doc) {
  // A font of the file is already a resource, so it is cloned into the document; an installed one
  // needs a new composite resource, made below.
  if (font.ofFile) return GOCloneStrategyMergeRes(doc).CloneResourceOf(font.ofFile);
  const GOFontRequest request{.allowedKinds = {GOFontResourceKind::kCIDFontType0, GOFontResourceKind::kCIDFontType2}};
  GSharedObject<GOFontResource> resource =
      GOObjectFactory::GetInstance()->CreateFontResourceForFont(font.installed, doc, request);
  auto* composite = dynamic_cast<GOType0FontResource*>(resource.Get());
  if (composite && font.row->cmap) composite->ChangeCMap(GString(font.row->cmap));
  return resource;
}

}  // namespace

// Makes just the holder; no font is looked for until one is needed.
void StartAlternateFonts() { AltFontHolder().emplace(); }
void StopAlternateFonts() { AltFontHolder().reset(); }
void GrSetAlternateFontFilePath(const GPathName& path) { alternateFontFile = path; }
void GrLookForMissingAlternateFonts() {
  // Unlike GetAlternateFonts, this does nothing when the module isn't started.
  if (AltFontHolder()) AltFontHolder()->LookForMissingFonts();
}

GString GrReportFontNameForLanguage(const GString& language) {
  for (const AlternateFontRow& row : kAlternateFontRows) {
    // Gives a name without checking that the font is installed. "jaJA" yields the preference
    // "JapaneseFontName" or, if that is empty, "IPAMincho"; a language without a row ends at
    // Helvetica.
    if (row.language && language == GString(row.language)) return row.GetInstalledName();
  }
  return GString("Helvetica");
}

bool GetAlternateFontName(const GString& language, GString& name) {
  name.Clear();
  for (const AlternateFont& font : GetAlternateFonts()) {
    // Only rows with a tag get a font from the file, and those all have a language, so no null
    // pointer is made into a string here.
    if (font.ofFile && language == GString(font.row->language)) name = font.name;
  }
  return !name.IsEmpty();
}

bool IsAlternateFontName(const GString& name) {
  // Accepted in addition to the names in the table. The test is on names alone, so a true result
  // doesn't mean that such a font was found.
  for (const char* known : {"Kai Regular", "SimHei", "MS-PGothic", "HiraMinPro-W3"}) {
    if (name == GString(known)) return true;
  }
  return std::any_of(std::begin(kAlternateFontRows), std::end(kAlternateFontRows),
                     [&](const AlternateFontRow& row) { return name == row.GetInstalledName(); });
}

// GrAlternateFontIterator

bool GrAlternateFontIterator::IsBeforeEnd() { return position_ < std::ssize(GetAlternateFonts()); }

bool GrAlternateFontIterator::Next() {
  // Starting from -1, two fonts give positions 0 and 1 with true, then 2 with false, where it
  // stays. With no fonts the first call moves to 0 and returns false.
  if (IsBeforeEnd()) ++position_;
  return IsBeforeEnd();
}

std::size_t GrAlternateFontIterator::GetIndex() {
  // Before the first Next the position is -1, which IsBeforeEnd accepts, so it needs a test of its
  // own.
  if (position_ < 0 || !IsBeforeEnd()) throw GException();
  return static_cast<std::size_t>(position_);
}

GSharedObject<GOFontResource> GrAlternateFontIterator::GetCopy(std::size_t index) {
  const AlternateFont& font = GetAlternateFonts()[index];
  // Keyed by name and not by index, since sorting the list anew can move a font. If embedding
  // throws, the entry stays empty and the next request tries again.
  GSharedObject<GOFontResource>& copy = (*copies_)[font.name];
  if (!copy) copy = EmbedAlternateFont(font, doc_);
  return copy;
}

GSharedObject<GOFontResource> GrAlternateFontIterator::GetFontResource() { return GetCopy(GetIndex()); }

bool GrAlternateFontIterator::GetFontHandle(GFFont& handle) {
  const AlternateFont& font = GetAlternateFonts()[GetIndex()];
  // Hands out the font without embedding anything in the document.
  if (font.ofFile) return font.ofFile->GetFont(handle);
  handle = font.installed;
  return true;
}

GSharedObject<GOFontResource> GrAlternateFontIterator::FindAlternateFont(const GString& name) {
  if (!IsAlternateFontName(name)) return nullptr;
  const std::vector<AlternateFont>& fonts = GetAlternateFonts();
  for (std::size_t i = 0; i < fonts.size(); ++i) {
    // Uses its own index in place of the iterator's position, so a search doesn't disturb a walk
    // through the fonts.
    if (fonts[i].name == name) return GetCopy(i);
  }
  return nullptr;
}
