/*
 * Renames spot colours in colour spaces and in the halftones that address them by name, so that
 * both still agree afterwards. For each element the base class replaces the spaces first, then the
 * element's halftone is exchanged for a renamed one. New names come from the table of rules, or
 * from a change of Latin-1 to UTF-8 that leaves the rules aside. Renamed halftones are kept for
 * the length of a run, so that elements which shared one share its successor too.
 */
#include "PDFObjectActions/fixes/spots/GOVChangeRenameSpot.h"

#include "PDFObjectActions/checks/document/GOVCheckNameEncoding.h"
#include "PDFObjectActions/support/spots/GOVSpotNames.h"
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectToolsLayer/content/GOTextMatch.h"

namespace {

// Names in other encodings would be garbled. Most have signs that no name in Latin-1 needs, or words without plain
// letters; there accented ones stand alone or among these.
bool MayBeLatin1(const GBuffer& name) {
  // The count goes up by one for an accented letter and down by one for a plain one, and starts
  // again after a sign. "Grün" ends at -2 and passes. A word of five bytes from 0xC0 on, as
  // Cyrillic has in a single-byte encoding, ends at 5 and fails.
  constexpr unsigned char kFirstAccented = 0xC0, kTimes = 0xD7, kDivided = 0xF7, kCopyright = 0xA9, kRegistered = 0xAE;
  std::int32_t surplus = 0;  // of accented letters in a word
  for (const char byte : name.View()) {
    const auto code = static_cast<unsigned char>(byte);
    if (code >= kFirstAccented && code != kTimes && code != kDivided) {
      ++surplus;
    } else if ((code >= 'A' && code <= 'Z') || (code >= 'a' && code <= 'z')) {
      --surplus;
    } else {
      // Bytes from 0x80 to 0xBF other than these two signs rule out Latin-1 at once, and so do the
      // signs for times and divided by.
      const bool isSign = code < 0x80 || code == kCopyright || code == kRegistered;
      if (!isSign || surplus > 1) return false;
      surplus = 0;
    }
  }
  // The last word has no sign after it that would have checked its count.
  return surplus <= 1;
}

}  // namespace

GOVChangeRenameSpot::GOVChangeRenameSpot(const Rules& rules, bool arePatterns)
    : GOVClass({.id = 3161,
                .name = kName,
                .finding = kFinding,
                .readout = kReadout,
                .certify = GOVCertify::kColor,
                .kinds = GOVKinds::kAllContents}),
      rules_(rules),
      arePatterns_(arePatterns) {
  Ready();
}

void GOVChangeRenameSpot::Fields(GOVFields& f) {
  constexpr std::int32_t kFirstRuleTag = 100;
  f("NameMapping", rules_);
  f("RegularExpression", 2, arePatterns_, 2, false);
  if (!f.IsReading() && !f.IsWriting()) return;
  std::int32_t count = rules_.GetCount(), tag = kFirstRuleTag;
  f(1, count);
  if (f.IsWriting()) {
    // Each rule takes two tags in a row: the first 100 and 101, the second 102 and 103. Reading
    // has to go through them in the same order.
    for (auto& rule : rules_) {
      GBuffer source = rule.key;
      f(tag++, source);
      f(tag++, rule.value);
    }
    return;
  }
  rules_ = Rules();
  // The count alone is not relied on: reading ends at the first rule whose tag is absent. Of two
  // rules with the same old name the later one wins.
  for (std::int32_t i = 0; i < count && f.Has(tag); ++i) {
    GBuffer source, name;
    f(tag++, source);
    f(tag++, name);
    rules_[source] = name;
  }
}

// An empty pair is a row that nobody filled in.
bool GOVChangeRenameSpot::CheckSettings(GString& message) const {
  for (const auto& rule : rules_) {
    if (rule.key.IsEmpty() || !rule.value.IsEmpty()) continue;
    message = kGOVNoNewSpotName.ToString();
    return false;
  }
  return true;
}

std::optional<GBuffer> GOVChangeRenameSpot::MakeNewName(const GBuffer& name) {
  if (toUTF8_) {
    // A name stays if it is UTF-8 already, since a second conversion would garble it, or if the
    // new name could be confused with another ink's.
    const bool stays = GOVCheckNameEncoding::IsUTF8(name) || !MayBeLatin1(name) || GetInksBefore().HasNamesake(name);
    return stays ? std::nullopt : std::optional(GBuffer(GOVSpotNameText(name).ToUTF8()));
  }
  GBuffer result;
  // The first rule that matches decides, so the order of the table matters where patterns overlap.
  // The rule without an old name is skipped here, wherever it stands, and has its turn after the
  // loop.
  for (const auto& rule : rules_) {
    if (rule.key.IsEmpty()) continue;
    if (!arePatterns_ && GOTextMatch::BytesMatch(rule.key, name)) return rule.value;
    if (arePatterns_ && GOVPatternMeans(rule.key, name) &&
        GOTextMatch::BytesRegexFormat(name, rule.key, rule.value, result)) {
      return result;
    }
  }
  // The rule for all others leaves the process plates, "All" and "None".
  const GBuffer* const fallback = GOColorantKind(name) == kGOSpotColorant ? rules_.Find(GBuffer()) : nullptr;
  return fallback ? std::optional(*fallback) : std::nullopt;
}

// Null where no colorant has another name.
GSharedObject<GOHalftone> GOVChangeRenameSpot::RenameHalftone(const GOHalftone& halftone) {
  const GADict old = halftone.GetDict();
  const GAObject type = old.Get("HalftoneType"_name);
  // In a halftone of this type the keys are the names of colorants; the others have none to
  // rename.
  if (!type.Is(kGANumber) || GANumber::FromObject(type).GetInteger() != GOHalftone::kPerColorant) return {};
  const auto isReserved = [](const GInternedName& key) {
    return key == "Type"_name || key == "HalftoneType"_name || key == "HalftoneName"_name || key == "Default"_name;
  };
  const GADoc& doc = GOContextStack::GetCurrentDocument()->GetGADocRef();
  const GAKeepModifiedScope unmodified(doc);  // until an element takes it
  // Entries go into a new dictionary, not back into the old one, so two colorants can swap names
  // without one overwriting the other.
  const GADict renamed(doc, kGAIndirect);
  bool changed = false;
  GADictIterator entries(old);
  GInternedName key;
  for (GAObject value; entries.Next(key, value);) {
    value.CopyIntoDoc(doc);
    const std::optional<GBuffer> found = isReserved(key) ? std::nullopt : FindNewName(key.GetText());
    // A new name such as "Default" would replace an entry that has a meaning of its own, so that
    // colorant keeps its old key.
    if (found && !isReserved(GInternedName(*found))) {
      key = GInternedName(*found);
      changed = true;
    }
    renamed.Put(key, value);
  }
  return changed ? GOObjectFactory::GetInstance()->GetHalftone(renamed) : nullptr;
}

void GOVChangeRenameSpot::EndRun() {
  GOVRenameColorants::EndRun();
  halftones_.Reset();
}

GOVEdit::Result GOVChangeRenameSpot::ChangeElement(GOElement& element) {
  bool changed = ReplaceSpaces(element);
  const GSharedObject<GOHalftone> old = element.IsKind(GOObjectKind::kForm) ? nullptr : element.GetHalftoneResource();
  if (old) {
    auto known = halftones_->find(old);
    // Null is remembered as well, so a halftone without names to change is gone through once in a
    // run.
    if (known == halftones_->end()) known = halftones_->emplace(old, RenameHalftone(*old)).first;
    if (known->second) element.SetHalftoneResource(known->second);
    changed |= static_cast<bool>(known->second);
  }
  return Changed(changed);
}

const GOVRegistration<GOVChangeRenameSpot> kRegisterChangeRenameSpot;
