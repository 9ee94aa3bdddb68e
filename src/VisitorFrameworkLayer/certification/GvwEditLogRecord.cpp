/*
 * Fills a record with the texts of a message, picks the text for a language, and turns
 * descriptions and regions into PDF dictionaries and back. The write and read functions mirror
 * each other key by key, so a change to one needs the same change in its partner.
 */
#include "VisitorFrameworkLayer/certification/GvwEditLogRecord.h"

#include "BasicFrameworkCoreLayer/core/GRangeSet.h"
#include "BasicFrameworkCoreLayer/text/GLanguageFiles.h"
#include "BasicFrameworkCoreLayer/text/GMessageTable.h"
#include "BasicFrameworkCoreLayer/text/GPlatformEncoding.h"
#include "pdf-core/objects/GADoc.h"

GvwEditLogRecord::GvwEditLogRecord(std::uint32_t message) {
  // Languages that lack the message get no entry, so the list may stay empty.
  for (const GString& language : GetAvailableLanguages()) {
    GString text;
    if (LookupMessageForLanguageInto(language, message, text)) descriptions_.Append({language, text});
  }
}

void GvwEditLogRecord::GetDescriptionText(const GString& language, GString& text) const {
  static const GString& american = *new GString("enUS");
  static const GString& british = *new GString("enGB");
  // Cleared first, so that a record without descriptions gives an empty text and not what the
  // caller had in it.
  text.Clear();
  if (descriptions_.IsEmpty()) return;
  const GvwEditLogDescription* best = nullptr;
  // An exact match wins wherever it stands, so the search goes on after an English text is found.
  // With deDE, enGB and enUS in the list, frFR gets the enGB text, the first of the two English
  // ones; with deDE alone it gets that.
  for (const GvwEditLogDescription& description : descriptions_) {
    if (description.language == language) {
      text = description.text;
      return;
    }
    if (!best && (description.language == american || description.language == british)) best = &description;
  }
  text = best ? best->text : descriptions_[0].text;
}

void GvwEditLogRecord::CollectPages(GRangeSet& pages) const {
  pages.Clear();
  for (const GvwEditLogRegion& region : entries_) pages.AddValue(region.GetPage());
}

GADict WriteEditLogDescription(const GvwEditLogDescription& description, const GADoc& doc) {
  const GADict dict(doc);
  dict.Put("Desc"_name, GAString(doc, description.text));
  // ReadEditLogDescription decodes the name with the same system encoding.
  dict.Put("Language"_name, GAName(doc, description.language.ToBuffer(GPlatformEncoding::GetSystemEncoding())));
  return dict;
}

GvwEditLogDescription ReadEditLogDescription(const GADict& dict) {
  return {GString(dict.GetName("Language"_name).GetName().GetText(), GPlatformEncoding::GetSystemEncoding()),
          dict.GetString("Desc"_name).GetText()};
}

GADict WriteEditLogRegion(const GvwEditLogRegion& region, const GADoc& doc) {
  const GADict dict(doc);
  dict.Put("Page"_name, GANumber(doc, region.GetPage()));
  // A region for the whole page gets no "Rects" at all, and reading takes the missing key as an
  // empty list.
  if (region.GetRects().IsEmpty()) return dict;
  const GAArray rects(doc);
  for (const GRect& rect : region.GetRects()) {
    const GAArray values(doc);
    // The order counts: ReadEditLogRegion takes the four numbers back by their index, 0 to 3.
    for (const double value : {rect.x0, rect.y0, rect.x1, rect.y1}) values.Append(GANumber(doc, value));
    rects.Append(values);
  }
  dict.Put("Rects"_name, rects);
  return dict;
}

GvwEditLogRegion ReadEditLogRegion(const GADict& dict) {
  GvwEditLogRegion region(dict.GetNumber("Page"_name).GetInteger());
  if (!dict.Contains("Rects"_name)) return region;
  const GAArray rects = dict.GetArray("Rects"_name);
  for (std::int32_t i = 0, count = rects.GetCount(); i < count; ++i) {
    const GAArray values = rects.GetArrayAt(i);
    const auto at = [&values](std::int32_t index) { return values.GetNumberAt(index).GetDouble(); };
    region.GetRects().Append({at(0), at(1), at(2), at(3)});
  }
  return region;
}
