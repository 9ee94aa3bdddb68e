/*
 * Decides whether a metadata property is covered by a schema, and whether schema descriptions are
 * complete. GOPDFAIsPropertyDescribed splits a leaf's path, finds the property in the first schema
 * set that has it, and lets GOPDFACheckPathInSchema follow the rest of the path through structure
 * types down to a simple one. GOPDFACheckSchemaSet counts the descriptions that
 * GOPDFAIsSchemaDescValid refuses. Both ways rest on the same reading of type names, and nothing
 * is kept between calls.
 */
#include <algorithm>
#include <iterator>

#include "PDFObjectLayer/metadata/GOPDFASchemas.h"
#include "PDFObjectLayer/metadata/TXMPMeta.h"

namespace {

// Names must stand here in small letters, since types are lowered before the search. "closedchoice
// of text" needs its own entry because TypeOfChoice takes off "closed " only with its blank.
constexpr std::string_view kSimpleTypes[] = {
    "boolean",  "choice",     "date",           "integer",  "lang alt",      "locale",
    "mimetype", "propername", "real",           "text",     "uri",           "url",
    "xpath",    "agentname",  "renditionclass", "rational", "gpscoordinate", "closedchoice of text"};

// Publishers and the makers of accessible documents write "Bag Text" for "bag Text".
std::string InSmallLetters(std::string_view type) {
  std::string small(type);
  for (char& c : small) {
    if (c >= 'A' && c <= 'Z') c += 'a' - 'A';
  }
  return small;
}

// "bag Text" gives "Text": the form has three letters and exactly one blank follows, so the item
// type starts at 4.
std::string_view ItemTypeOf(std::string_view type) { return GOPDFAIsArrayTypeName(type) ? type.substr(4) : type; }

// "Closed Choice of Integer", as LaTeX writes it, is an integer: a choice has the type of its values.
std::string_view TypeOfChoice(std::string_view type) {
  // Expects small letters. "closed choice of integer" becomes "choice of integer", then " of
  // integer", then "integer"; a bare "choice" stays, and other names come back unchanged.
  constexpr std::string_view kChoice = "choice", kOf = " of ";
  std::string_view rest = type;
  for (const std::string_view word : {"closed ", "open "}) {
    if (rest.starts_with(word)) rest.remove_prefix(word.size());
  }
  if (!rest.starts_with(kChoice)) return type;
  if (rest == kChoice) return rest;
  rest.remove_prefix(kChoice.size());
  return rest.starts_with(kOf) ? rest.substr(kOf.size()) : type;
}

bool IsSimpleType(std::string_view type) {
  const auto isKnown = [](std::string_view name) {
    return std::find(std::begin(kSimpleTypes), std::end(kSimpleTypes), TypeOfChoice(name)) != std::end(kSimpleTypes);
  };
  const std::string small = InSmallLetters(type);
  return isKnown(small) || isKnown(ItemTypeOf(small));
}

// The URI is empty when the prefix is not registered.
bool GetNamespace(std::string_view prefix, std::string& uri) {
  return !prefix.empty() && TXMPMeta::GetNamespaceURI(std::string(prefix), uri);
}

}  // namespace

bool GOPDFAIsKnownType(std::string_view type, const GOPDFASchemaDesc& schema) {
  return IsSimpleType(type) || GOPDFAFindValueType(schema, type) || GOPDFAFindValueType(schema, ItemTypeOf(type));
}

// "xmpMM:History[2]/stEvt:action" gives "xmpMM", "History" and "stEvt:action". Without a colon the
// outputs stay untouched.
bool GOPDFASplitPropertyPath(std::string_view path, std::string_view& prefix, std::string_view& name,
                             std::string_view& rest) {
  const std::size_t colon = path.find(':');
  if (colon == path.npos) return false;
  prefix = path.substr(0, colon);
  path.remove_prefix(colon + 1);
  name = path.substr(0, path.find_first_of("[/"));
  path.remove_prefix(name.size());
  while (path.starts_with('[')) {
    // An unclosed bracket swallows what is left, so the loop ends.
    const std::size_t close = path.find(']');
    path.remove_prefix(close == path.npos ? path.size() : close + 1);
  }
  rest = path.starts_with('/') ? path.substr(1) : std::string_view();
  return !name.empty();
}

bool GOPDFACheckPathInSchema(std::string_view rest, std::string_view type, const GOPDFASchemaDesc& schema,
                             bool isEmpty) {
  while (!IsSimpleType(type)) {
    // An array without items or a structure without fields ends the path early, with no field left
    // to check.
    if (isEmpty && rest.empty()) return true;
    std::string_view prefix, name;
    std::string uri;
    // The path is passed by value, so rest can be both input and output. Each round uses up one
    // name, which ends the loop even for a type that contains itself.
    if (!GOPDFASplitPropertyPath(rest, prefix, name, rest) || !GetNamespace(prefix, uri)) return false;
    const GOPDFAValueTypeDesc* structure = GOPDFAFindValueType(schema, ItemTypeOf(type));
    if (!structure || structure->namespaceURI.value_or("") != uri) return false;
    const GOPDFAPropertyDesc* field = GOPDFAFindDescByName(structure->fields, name);
    if (!field) return false;
    // The view must point into the schema's own string; value_or would return a temporary that is
    // gone by the next round.
    type = field->valueType ? std::string_view(*field->valueType) : std::string_view();
  }
  // Below a simple type only a qualifier may follow, such as "?xml:lang".
  return rest.empty() || rest.starts_with('?');
}

bool GOPDFAIsArrayTypeName(std::string_view type) {
  // The length is given because the first blank is a null character, which would otherwise end the
  // string at once.
  constexpr std::string_view kBlanks("\0\t\n\f ", 5);
  const std::string form = InSmallLetters(type.substr(0, 3));
  // The size test comes first, as it guards the reads at 3 and 4. A second blank is refused.
  return type.size() >= 5 && (form == "alt" || form == "bag" || form == "seq") &&
         kBlanks.find(type[3]) != kBlanks.npos && kBlanks.find(type[4]) == kBlanks.npos;
}

bool GOPDFAIsSchemaDescValid(const GOPDFASchemaDesc& schema, GOPDFAStandard standard) {
  const bool isStrict = standard == GOPDFAStandard::kPDFA2;
  if (!schema.prefix || (isStrict && !schema.schema)) return false;
  const auto isValid = [&](const GOPDFAPropertyDesc& property) {
    return property.name && property.description && property.valueType &&
           GOPDFAIsKnownType(*property.valueType, schema);
  };
  for (const auto& [index, type] : schema.valueTypes) {
    if (!type.type || !type.prefix || !type.description || (isStrict && !type.namespaceURI)) return false;
    for (const auto& [position, field] : type.fields) {
      if (!isValid(field)) return false;
    }
  }
  // Unlike fields, properties need a category too. A schema without properties passes.
  return std::all_of(schema.properties.begin(), schema.properties.end(),
                     [&](const auto& entry) { return isValid(entry.second) && entry.second.category; });
}

void GOPDFACheckSchemaSet(const GOPDFASchemaSet& schemas, std::int32_t& errors, GOPDFAStandard standard) {
  for (const auto& [index, schema] : schemas) {
    // A schema counts once, however many faults it has, and the count adds to what the caller
    // passed in.
    if (!GOPDFAIsSchemaDescValid(schema, standard)) ++errors;
  }
}

bool GOPDFAIsPropertyDescribed(const GOPDFASchemaSet& schemas, const GOXMPNodeInfo& leaf, GOPDFAStandard standard) {
  std::string_view prefix, name, rest;
  if (!GOPDFASplitPropertyPath(leaf.path, prefix, name, rest)) return false;
  std::string uri;
  GetNamespace(prefix, uri);
  // A leaf that is still an array or structure has nothing inside it.
  const bool isEmpty = leaf.options & TXMPMeta::kCompositeMask;
  const bool identifies = name == "part" || name == "amd" || name == "conformance" ||
                          (name == "corr" && standard == GOPDFAStandard::kPDFA2);
  if (identifies && rest.empty() && uri == GOPDFANamespaceOf("pdfaid")) return true;
  // The order matters: the first set that knows the property decides, so a packet's own
  // description can't widen a predefined one.
  for (const GOPDFASchemaSet* set : {&GOPDFAPredefinedSchemas(), &GOPDFANewerSchemas(), &schemas}) {
    if (set == &GOPDFANewerSchemas() && standard != GOPDFAStandard::kPDFA2) continue;
    const GOPDFASchemaDesc* schema = nullptr;
    if (const GOPDFAPropertyDesc* property = GOPDFAFindProperty(*set, uri, name, schema)) {
      return GOPDFACheckPathInSchema(rest, property->valueType.value_or(""), *schema, isEmpty);
    }
  }
  return false;
}
