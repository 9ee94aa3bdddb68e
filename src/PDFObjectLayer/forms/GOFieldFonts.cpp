/*
 * Reads and rewrites the font names in a field's default appearance string, and gives a form a
 * font list of its own. GOGetFieldFonts runs the same visitor over a field and its ancestors with
 * a callback that changes no name, so nothing is written there.
 */
#include "PDFObjectLayer/forms/GOFieldFonts.h"

#include <algorithm>

#include "PDFObjectLayer/core/GODictCopy.h"
#include "pdf-core/objects/GAFind.h"
#include "pdf-core/objects/GAObjectUtilities.h"

void GOVisitFieldFonts(const GADict& field, const std::function<void(std::string& name)>& visit) {
  const auto entry = GAFind<GAString>(field, "DA"_name);
  if (!entry) return;
  const std::string given = entry->GetBytes().ToStdString();
  std::string text = given;
  for (std::size_t at = 0; (at = text.find('/', at)) != std::string::npos;) {
    // `++at` steps past the slash, so a changed name is replaced without it and the next search
    // finds a later one. In "/F1 12 Tf" the name lies from 1 up to 3.
    const std::size_t end = std::min(text.find_first_of(" \t\r\n\f/[]()<>", ++at), text.size());
    GBuffer read, written;
    GAUnescapeName(GBuffer(text.substr(at, end - at)), read);
    std::string name = read.ToStdString();
    visit(name);
    if (name == read.ToStdString()) continue;
    GAEscapeName(GBuffer(name), written);
    text.replace(at, end - at, written.ToStdString());
  }
  if (text != given) field.Put("DA"_name, GAString(field.GetDoc(), GBuffer(text)));
}

std::set<std::string> GOGetFieldFonts(const GADict& field) {
  constexpr std::int32_t kMaxDepth = 50;
  std::set<std::string> names;
  std::optional<GADict> at = field;
  // The limit ends a loop of parents.
  for (std::int32_t depth = 0; at && depth < kMaxDepth; ++depth) {
    GOVisitFieldFonts(*at, [&](const std::string& name) { names.insert(name); });
    at = GAFind<GADict>(*at, "Parent"_name);
  }
  return names;
}

std::optional<GADict> GOGetOwnFonts(const GADict& form) {
  const auto getOwn = [](const GADict& holder, const GInternedName& key) {
    const auto dict = GAFind<GADict>(holder, key);
    if (dict && dict->IsIndirect()) holder.Put(key, GOCopyDict(*dict, kGADirect));
    return GAFind<GADict>(holder, key);
  };
  // Outer first: the font list has to be replaced in the form's own resources, not in shared ones.
  const auto resources = getOwn(form, "DR"_name);
  return resources ? getOwn(*resources, "Font"_name) : std::nullopt;
}
