/*
 * Keeps one text per language and picks the best for a wanted one. Codes and tags are brought to
 * the same form when set and when asked for; GetBestText then scores each entry and takes the
 * highest. The XML methods read one element into an entry and write an element for each.
 */
#include "BasicFrameworkCoreLayer/presets/GfmLocalizedText.h"

#include <libxml/xmlwriter.h>

#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/platform/GlxWriter.h"
#include "BasicFrameworkCoreLayer/text/GLanguageFiles.h"
#include "BasicFrameworkCoreLayer/text/GMessageTable.h"

namespace {

// "enUS" becomes a tag; "en-US" with its hyphen, "en" and the empty text stay as they are.
GString ToTag(const GString& language) {
  return language.GetCharCount() == 4 && language.FindChar('-') < 0 ? GetLanguageTag(language) : language;
}

struct TagParts {
  explicit TagParts(const GString& tag) {
    GTable<GString> pieces;
    tag.Split(GString("-"), pieces, true);
    if (pieces.GetCount() > 0) language = pieces[0];
    if (pieces.GetCount() > 1) region = pieces[1];
    // Case is evened out, so "EN-us" matches "en-US"; pieces after the second are ignored.
    language.ToLower();
    region.ToUpper();
  }
  GString language, region;
};

// For "en-GB": "en-GB" 8, "en" 7, "en-US" 6, no language 5. For "de": "en-US" 4, "en" 3, "en-GB"
// 2, "fr" 1.
int ScoreTag(const TagParts& entry, const TagParts& wanted) {
  const auto byRegion = [&](const GString& region) {
    return entry.region == region ? 2 : entry.region.IsEmpty() ? 1 : 0;
  };
  if (entry.language == wanted.language) return 6 + byRegion(wanted.region);
  if (entry.language.IsEmpty()) return 5;
  return entry.language == GString("en") ? 2 + byRegion(GString("US")) : 1;
}

GString CurrentLanguageCode() {
  GString language;
  GetCurrentLanguage(language);
  return language;
}

}  // namespace

void GfmLocalizedText::SetText(const GString& language, const GString& text) {
  const GString tag = ToTag(language);
  for (Entry& entry : entries_) {
    if (entry.tag == tag) {
      entry.text = text;
      return;
    }
  }
  entries_.push_back({tag, text});
}

void GfmLocalizedText::SetCurrentLanguageText(const GString& text) {
  entries_ = {{ToTag(CurrentLanguageCode()), text}};
}

const GString& GfmLocalizedText::GetBestText(const GString& language) const {
  const TagParts wanted(ToTag(language));
  const GString* best = &GString::EmptyString();
  int bestScore = 0;
  for (const Entry& entry : entries_) {
    // Every entry scores at least 1 and so beats the empty text; among equals the first one set
    // stays.
    if (const int score = ScoreTag(TagParts(entry.tag), wanted); score > bestScore)
      best = &entry.text, bestScore = score;
  }
  return *best;
}

const GString& GfmLocalizedText::GetCurrentLanguageText() const { return GetBestText(CurrentLanguageCode()); }

void GfmLocalizedText::ReadElement(const xmlNode* element) {
  // xmlGetProp ignores namespaces, so "lang" finds "xml:lang" too; its result belongs to the
  // caller.
  const std::unique_ptr<xmlChar, xmlFreeFunc> tag(xmlGetProp(element, BAD_CAST "lang"), xmlFree);
  SetText(GlxStringFromXml(tag.get()), GlxNodeText(element, false));
}

void GfmLocalizedText::WriteElements(xmlTextWriter* writer, const char* name) const {
  for (const Entry& entry : entries_) {
    xmlTextWriterStartElement(writer, BAD_CAST name);
    if (!entry.tag.IsEmpty())
      xmlTextWriterWriteAttribute(writer, BAD_CAST "xml:lang", BAD_CAST entry.tag.ToUTF8().c_str());
    xmlTextWriterWriteString(writer, BAD_CAST entry.text.ToUTF8().c_str());
    xmlTextWriterEndElement(writer);
  }
}
