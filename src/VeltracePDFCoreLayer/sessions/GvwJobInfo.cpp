/*
 * Converts job information between a dictionary and a GvwOperatorInfo. Both directions walk the
 * same table, so a key and its member are paired in one place.
 */
#include "VeltracePDFCoreLayer/sessions/GvwJobInfo.h"

#include "VeltracePDFCoreLayer/sessions/GvwUserInfo.h"

namespace {

struct JobField {
  const char* key;
  GString GvwOperatorInfo::*text;
};

// The key "Company" belongs to the member department. A row added here makes GvwReadJobInfo reject
// dictionaries that were stored without its key.
constexpr JobField kJobFields[] = {
    {"Name", &GvwOperatorInfo::userName},         {"Company", &GvwOperatorInfo::department},
    {"Street", &GvwOperatorInfo::street},         {"City", &GvwOperatorInfo::city},
    {"State", &GvwOperatorInfo::state},           {"Country", &GvwOperatorInfo::country},
    {"Phone", &GvwOperatorInfo::phone},           {"Fax", &GvwOperatorInfo::fax},
    {"Email", &GvwOperatorInfo::email},           {"Message", &GvwOperatorInfo::message},
    {"PostalCode", &GvwOperatorInfo::postalCode},
};

}  // namespace

std::unique_ptr<GvwOperatorInfo> GvwReadJobInfo(const GAObject& object) {
  if (!object.Is(kGADict)) return nullptr;
  const GADict dict = GADict::FromObject(object);
  auto info = std::make_unique<GvwOperatorInfo>();
  for (const JobField& field : kJobFields) {
    const GAObject text = dict.Get(GInternedName(field.key));
    // One missing or wrongly typed text discards everything: ten good texts of eleven still give
    // null.
    if (!text.Is(kGAString)) return nullptr;
    (*info).*field.text = GAString::FromObject(text).GetText();
  }
  return info;
}

GADict GvwWriteJobInfo(const GvwOperatorInfo& info, const GADoc& doc) {
  const GADict dict(doc, kGAIndirect);
  // Empty texts are written as well, since the reader insists on every key.
  for (const JobField& field : kJobFields) dict.Put(GInternedName(field.key), GAString(doc, info.*field.text));
  return dict;
}
