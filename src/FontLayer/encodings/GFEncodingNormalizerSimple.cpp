/*
 * Writes text with one-byte codes: it finds the glyph names that a text needs in the font, then a
 * record whose simple encoding has them all or has room for them. Normalize leaves its result
 * pending, with the target record, the replaced names and the earlier ToUnicode CMap kept aside.
 * Commit makes it final by marking the codes as used, while Rollback puts the record back as it
 * was. A pending result that gets neither is undone by the next Normalize, so Commit has to come
 * before the next text.
 */
#include <algorithm>
#include <bitset>

#include "BasicFrameworkCoreLayer/text/GSimpleEncoding.h"
#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"
#include "FontLayer/GFException.h"
#include "FontLayer/encodings/GFEncodingUnicode.h"
#include "FontLayer/encodings/GFNormalizerStrategies.h"
#include "FontLayer/encodings/GFSimpleSetup.h"
#include "FontLayer/encodings/GFToUnicodeWriter.h"
#include "FontLayer/fonts/GFFontNames.h"

// A pending text has its names in the encoding already, but its codes join usedCodes in Commit.
// Until then a rollback can free them again.
struct GFEncodingNormalizerPDF_Simple::PrivateEncodingRecord {
  GSharedObject<GFEncodingSimple> encoding = GMakeShared<GFEncodingSimple>();
  std::bitset<256> usedCodes;  // by texts that were accepted, and reserved ones
  bool isCommitted = false;
  bool needsToUnicode = false;
};

namespace {

// -1 when the encoding has no code that shows the glyph under this name.
int FindCode(const GFEncodingSimple& encoding, const GBuffer& name) {
  // The name has to survive the way to the code and back: a code that answers with another name,
  // or is not one byte long, counts as none.
  GCharCode code;
  GBuffer found;
  encoding.MapGlyphNameToCode(name, code);
  if (code.GetLength() != 1 || !encoding.MapCodeToGlyphName(code, found) || found != name) return -1;
  return static_cast<int>(code.ToNumber());
}

bool EncodesGlyphName(const GFEncodingSimple& encoding, const GBuffer& name) { return FindCode(encoding, name) >= 0; }

bool EncodesAll(const GFEncodingSimple& encoding, const std::vector<GBuffer>& names) {
  return std::all_of(names.begin(), names.end(), [&](const GBuffer& name) { return EncodesGlyphName(encoding, name); });
}

// Names that tell no character, at least to viewers of old: "afii" and a number, and those of the font's own making.
bool NeedsToUnicode(const GBuffer& name) {
  // For example, "afii10017" is caught here, while a bare "afii" or "afii10017x" goes on to the
  // lookup of a character.
  const std::string_view text = name.View();
  if (text.size() > 4 && text.starts_with("afii") && text.find_first_not_of("0123456789", 4) == text.npos) return true;
  GCharCode character;
  GUnicodeEncoding::GetInstance()->GetCodeForGlyphName(name, character);
  return character.IsEmpty();
}

// Texts of one-byte encodings tell their glyph names by byte, all others by character.
const GEncoding& SplitText(const GBuffer& text, const GEncoding& encoding, GTable<GCharCode>& codes) {
  // Callers have to ask the returned encoding for names, since codes of the second kind are
  // characters and no longer bytes of the source.
  if (dynamic_cast<const GSimpleEncoding*>(&encoding)) {
    for (const std::uint8_t byte : text) codes.Append(GCharCode(byte));
    return encoding;
  }
  GBuffer units;
  encoding.ToUnicode(text, units);
  GMakeShared<GFEncodingUnicode>(0)->SplitCodes(units, codes);
  return *GUnicodeEncoding::GetInstance();
}

// The name that the font has for the character.
bool FindNameInFont(const GFFont& font, const GCharCode& character, GBuffer& name) {
  std::int32_t gid;
  return !character.IsEmpty() && font.GetGlyphIndexForUnicode(character, 2, gid) &&
         font.GetGlyphNameForGID(gid, 2, name);
}

// Replaces the name by the one that the font has for the same character.
bool FindOtherName(const GFFont& font, GBuffer& name) {
  GCharCode character;
  GUnicodeEncoding::GetInstance()->GetCodeForGlyphName(name, character);
  return FindNameInFont(font, character, name);
}

// Empty when the code has no known meaning.
GCharCode GetCharacterOf(const GCharCode& code, const GEncoding& encoding) {
  GBuffer bytes(code.View()), units;
  if (&encoding == GUnicodeEncoding::GetInstance()) return code;
  GCharCode character;
  if (encoding.ToUnicode(bytes, units) == GEncoding::kComplete) character.AssignUTF16Buffer(units);
  return character;
}

}  // namespace

GFEncodingNormalizerPDF_Simple::GFEncodingNormalizerPDF_Simple(const GFFont& font)
    : GFEncodingNormalizerPDF_Base(font) {}

GFEncodingNormalizerPDF_Simple::~GFEncodingNormalizerPDF_Simple() = default;

// Fills in one name per code, in the order of the text, and stops at the first code that fails;
// names is then incomplete. The closest link between source and font is tried first: the same font
// by glyph ID, a copy by glyph name, then the name as such, and last the character.
std::int32_t GFEncodingNormalizerPDF_Simple::CollectGlyphNames(const GBuffer& text, const GEncoding& sourceEncoding,
                                                               std::vector<GBuffer>& names) {
  const GFFont& font = GetFont();
  const GFEncoding* source = dynamic_cast<const GFEncoding*>(&sourceEncoding);
  const auto* const simple = dynamic_cast<const GFEncodingSimple*>(&sourceEncoding);
  GTable<GCharCode> codes;
  const GEncoding* namer = &sourceEncoding;
  if (!source) {
    namer = &SplitText(text, sourceEncoding, codes);
  } else if (!source->SplitCodes(text, codes)) {
    return GFEncodingNormalizerPDF::kTextUnreadable;
  }
  names.clear();
  for (const GCharCode& code : codes) {
    GBuffer& name = names.emplace_back();
    if (source && source->HasFont() && source->GetFont().IsSame(font)) {
      std::int32_t gid;
      if (!source->GetGlyphID(code, gid)) gid = 0;
      if (!font.GetGlyphNameForGID(gid, 2, name)) return GFEncodingNormalizerPDF::kTextUnreadable;
      continue;
    }
    if (simple && simple->GetGlyphNameInCopy(code, font, name)) {
      GBuffer units;
      // A source text is kept if it does not start with a control character. The first text of a
      // name stays; a later, different one is dropped and does not set hasNewTexts_.
      if (simple->HasToUnicodeCMap() && simple->ToUnicode(GBuffer(code.View()), units) == GEncoding::kComplete &&
          !units.IsEmpty() && units.GetUnit(0) >= ' ')
        hasNewTexts_ |= texts_.try_emplace(std::string(name.View()), units).second;
      continue;
    }
    const bool hasName =
        namer->GetGlyphName(code, name) && !name.IsEmpty() &&
        (!simple || ((simple->NamesDingbats() || !GFIsDingbatName(name.View())) && simple->NamesText(code, name)));
    if (!hasName) {  // few characters have a name that everybody knows
      const GCharCode character = GetCharacterOf(code, *namer);
      if (character.IsEmpty()) return GFEncodingNormalizerPDF::kTextUnreadable;
      if (!FindNameInFont(font, character, name)) return GFEncodingNormalizerPDF::kNotInFont;
      continue;
    }
    // The font may have the same character under another name, which then takes the place of this
    // one.
    if (!font.HasGlyphName(name) && !FindOtherName(font, name)) return GFEncodingNormalizerPDF::kNotInFont;
  }
  return GFEncodingNormalizerPDF::kNoReason;
}

// Only plans: the record stays as it is, and false may leave some pairs in assignments. With codes
// 0 and 32 used and one name found at 65, two missing names get codes 1 and 2.
bool GFEncodingNormalizerPDF_Simple::AssignCodes(const PrivateEncodingRecord& record, const std::vector<GBuffer>& names,
                                                 std::vector<CodeName>& assignments) {
  std::bitset<256> taken = record.usedCodes;
  std::vector<const GBuffer*> missing;  // each once, in the order of the text
  for (const GBuffer& name : names) {
    const int code = FindCode(*record.encoding, name);
    if (code >= 0) {
      // A code that this text uses must not be given to one of its missing names, even if no
      // accepted text has used it yet.
      taken.set(static_cast<std::size_t>(code));
    } else if (name.IsEmpty()) {
      return false;
    } else if (std::none_of(missing.begin(), missing.end(), [&](const GBuffer* other) { return *other == name; })) {
      if (missing.size() == taken.size()) return false;
      missing.push_back(&name);
    }
  }
  std::size_t code = 0;
  for (const GBuffer* name : missing) {
    while (code < taken.size() && taken[code]) ++code;
    if (code == taken.size()) return false;
    assignments.emplace_back(static_cast<std::uint8_t>(code++), *name);
  }
  return true;
}

// True if the source gave this name a text other than the one the name itself tells, such as "a"
// for a glyph named "A". Without a ToUnicode CMap the name's own character would be read.
bool GFEncodingNormalizerPDF_Simple::HasOtherText(const GBuffer& name) const {
  const auto text = texts_.find(name.View());
  GCharCode character;
  GUnicodeEncoding::GetInstance()->GetCodeForGlyphName(name, character);
  GBuffer units;
  character.ToUTF16Buffer(units);
  return text != texts_.end() && text->second != units;
}

void GFEncodingNormalizerPDF_Simple::CheckNamesWithoutMeaning(PrivateEncodingRecord& record) {
  if (record.needsToUnicode) return;
  for (const GBuffer& name : names_) {
    if (!NeedsToUnicode(name) && !HasOtherText(name)) continue;
    const int code = FindCode(*record.encoding, name);
    if (code < 0 || record.usedCodes[static_cast<std::size_t>(code)]) continue;
    record.needsToUnicode = isToUnicodeAdded_ = true;
    return;
  }
}

void GFEncodingNormalizerPDF_Simple::SetTarget(PrivateEncodingRecord& record) {
  target_ = &record;
  // This copy has to be taken before the callers clear the CMap, or Rollback would have nothing to
  // put back.
  previousToUnicode_ = GFCMapUnicode();
  record.encoding->QueryToUnicodeCMap(previousToUnicode_);
}

bool GFEncodingNormalizerPDF_Simple::Extend(PrivateEncodingRecord& record) {
  std::vector<CodeName> assignments;
  if (!AssignCodes(record, names_, assignments)) return false;
  SetTarget(record);  // from here on there is something to take back
  for (const auto& [code, name] : assignments) {
    const GBuffer* previous = record.encoding->GetDifferences().Find(code);
    // An empty name marks a code that had no difference, which Rollback then removes instead of
    // setting.
    previousNames_.emplace_back(code, previous ? *previous : GBuffer());
    record.encoding->SetDifference(code, name);
  }
  // The old CMap knows nothing of the names just added; Normalize makes a new one if the record
  // needs it.
  record.encoding->ClearToUnicodeCMap();
  CheckNamesWithoutMeaning(record);
  return true;
}

// A new record starts with codes 0 and 32 reserved, so AssignCodes gives them to no missing name.
// PDF applies word spacing to the one-byte code 32, whatever glyph it shows.
GFEncodingNormalizerPDF_Simple::PrivateEncodingRecord& GFEncodingNormalizerPDF_Simple::AddRecord() {
  auto record = std::make_unique<PrivateEncodingRecord>();
  GFBuildSimpleEncodingForFont(GetFont(), false, GString(), *record->encoding);
  record->needsToUnicode = record->encoding->HasToUnicodeCMap();
  record->usedCodes.set(0);
  record->usedCodes.set(32);
  return *records_.emplace_back(std::move(record));
}

// A record that has all names is preferred to one that has to be extended, even if it comes later.
// An empty text is content with the first record.
GFEncodingNormalizerPDF_Simple::PrivateEncodingRecord* GFEncodingNormalizerPDF_Simple::FindTarget() {
  const auto reuse = [&](PrivateEncodingRecord& record) {
    if (!EncodesAll(*record.encoding, names_)) return false;
    SetTarget(record);
    if (hasNewTexts_) record.encoding->ClearToUnicodeCMap();  // the next one tells them
    CheckNamesWithoutMeaning(record);
    return true;
  };
  for (const auto& record : records_) {
    if (reuse(*record)) return record.get();
  }
  for (const auto& record : records_) {
    if (Extend(*record)) return record.get();
  }
  // An empty one that takes nothing says that another would not either.
  if (!records_.empty() && !records_.back()->isCommitted) return nullptr;
  // The new record stays in the list even if it cannot take the text; being uncommitted, it is
  // tried for the next one before another is made.
  PrivateEncodingRecord& record = AddRecord();
  return reuse(record) || Extend(record) ? &record : nullptr;
}

bool GFEncodingNormalizerPDF_Simple::Normalize(const GBuffer& text, const GEncoding& sourceEncoding, bool,
                                               Result& result) {
  Rollback();
  // This reason also stands for a writing mode other than 0, a lack of free codes, a failed
  // conversion and a GException.
  result.reason = GFEncodingNormalizerPDF::kNotInFont;
  try {
    if (GFEncodingNormalizerPDF::GetTextWritingMode(sourceEncoding) == 0) {
      const std::int32_t reason = CollectGlyphNames(text, sourceEncoding, names_);
      if (reason != GFEncodingNormalizerPDF::kNoReason) {
        result.reason = reason;
      } else if (PrivateEncodingRecord* record = FindTarget()) {
        if (record->needsToUnicode) GFCreateToUnicodeCMap(*record->encoding, &texts_);
        result.encoding = record->encoding;
        if (record->encoding->ConvertFrom(text, sourceEncoding, result.codes) == GEncoding::kComplete) {
          codes_ = result.codes;
          result.isChanged = isToUnicodeAdded_ || hasNewTexts_ || !previousNames_.empty();
          return true;
        }
      }
    }
  } catch (const GException&) {
  }
  Rollback();
  return false;
}

void GFEncodingNormalizerPDF_Simple::Commit() {
  if (target_ && !names_.empty()) {
    GCharCode code;
    for (const GBuffer& name : names_) {
      target_->encoding->GetCodeForGlyphName(name, code);
      if (code.GetLength() == 1) target_->usedCodes.set(code.ToNumber());
    }
    // The text may have found its characters under other names.
    for (const std::uint8_t used : codes_) target_->usedCodes.set(used);
    target_->isCommitted = true;
  }
  target_ = nullptr;
  previousNames_.clear();
  names_.clear();
  isToUnicodeAdded_ = hasNewTexts_ = false;
}

// Leaves the records alone after a Commit or on a second call, since target_ is null then. The
// codes in previousNames_ are all different, so the order of undoing does not matter.
void GFEncodingNormalizerPDF_Simple::Rollback() {
  if (target_) {
    for (const auto& [code, previous] : previousNames_) {
      if (previous.IsEmpty()) {
        target_->encoding->RemoveDifference(code);
      } else {
        target_->encoding->SetDifference(code, previous);
      }
    }
    // One that was made meanwhile tells the characters of names that are gone again.
    target_->encoding->SetToUnicodeCMap(previousToUnicode_);
    // A need that came from an earlier text stays.
    if (isToUnicodeAdded_) target_->needsToUnicode = false;
  }
  target_ = nullptr;
  previousNames_.clear();
  names_.clear();
  isToUnicodeAdded_ = hasNewTexts_ = false;
}
