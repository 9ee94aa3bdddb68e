/*
 * Keeps two tables, from type names to shared checks and from the properties of the predefined
 * schemas to type names, and judges a document's XMP metadata by them. The constructor fills both
 * in a fixed order, built-in types, then value types, then the schemas that name them, because a
 * type name that can't be resolved at that moment is dropped without notice. A check goes from the
 * property to its type names and on to their checks. The search for invalid properties also
 * compares the lists in the stored packet with what the toolkit made of them.
 */
#include "PDFObjectToolsLayer/metadata/GotXMPTypeRegistry.h"

#include "PDFObjectLayer/metadata/GOXMPPacketEdit.h"
#include "PDFObjectLayer/metadata/GOXMPPropertyIterator.h"

namespace {

// The toolkit mends the form of lists in this schema alone, where programs often write plain text.
std::map<std::string, std::string> GetStoredForms(const GOXMPMetadata& xmp) {
  GBuffer packet;
  // Without a metadata stream or a readable packet the map is empty, and then no forms are
  // compared.
  if (!GOXMPMetadata::IsMetadataStream(xmp.GetSource()) ||
      !GOXMPMetadata::ReadPacket(GAStream::FromObject(xmp.GetSource()), packet))
    return {};
  return GOGetPacketForms(TXMPMeta::ToSingleBytes(packet.View()), GOXMPSchema::kDublinCore);
}

// The alternate flag is tested first because XMP sets the ordered flag on alternate arrays too, so
// the other order would call them "Seq". The answer is empty for what is no array.
std::string_view GetFormAsRead(std::uint32_t options) {
  if (!(options & TXMPMeta::kIsArray)) return {};
  return options & TXMPMeta::kIsAlternate ? "Alt" : options & TXMPMeta::kIsOrdered ? "Seq" : "Bag";
}

}  // namespace

GotXMPTypeRegistry::GotXMPTypeRegistry() {
  RegisterBuiltinTypes();
  RegisterStandardSchemas();
}

void GotXMPTypeRegistry::RegisterBuiltinTypes() {
  using Simple = GotXMPTypeCheck_Simple;
  // The names below share the check of plain text, so a "Rational" or "GPSCoordinate" is held to
  // no pattern of its own.
  const GotXMPTypeCheckHandle text = std::make_shared<Simple>(Simple::kText);
  for (const char* name : {"Text", "AgentName", "Choice", "GUID", "Locale", "MIMEType", "ProperName", "URI", "URL",
                           "XPath", "RenditionClass", "Rational", "GPSCoordinate"}) {
    types_[name] = text;
  }
  types_["Boolean"] = std::make_shared<Simple>(Simple::kBoolean);
  types_["Date"] = std::make_shared<Simple>(Simple::kDate);
  types_["Integer"] = std::make_shared<Simple>(Simple::kInteger);
  types_["Real"] = std::make_shared<Simple>(Simple::kReal);
  types_["Lang Alt"] = std::make_shared<GotXMPTypeCheck_Array>(GotXMPTypeCheck_Array::kLangAlt, text);
  types_["ResourceRef"] = std::make_shared<GotXMPTypeCheck_Struct>(
      GOPDFANamespaceOf("stRef"),
      std::vector<GotXMPTypeCheck_Struct::Field>{
          {"documentID", text}, {"filePath", text}, {"instanceID", text}, {"renditionClass", text}});
}

void GotXMPTypeRegistry::RegisterStandardSchemas() {
  RegisterValueTypes(GOPDFAPredefinedValueTypes());
  RegisterSchemas(GOPDFAPredefinedSchemas());
  // Takes the value types of the first of the newer schemas alone, and needs that set not to be
  // empty.
  RegisterValueTypes(GOPDFANewerSchemas().begin()->second.valueTypes);
  RegisterSchemas(GOPDFANewerSchemas());
  // The editions of XMP that the two parts of PDF/A rest on differ here.
  DefineProperty(GOPDFANamespaceOf("photoshop"), "SupplementalCategories", "bag Text");
}

// A field whose type is not known yet is left out, and so accepts whatever it holds; types must
// come after those that they use. As emplace keeps what is there, an earlier type of the same name
// wins.
void GotXMPTypeRegistry::RegisterValueTypes(const GOPDFAValueTypes& types) {
  for (const auto& [position, type] : types) {
    std::vector<GotXMPTypeCheck_Struct::Field> fields;
    for (const auto& [index, field] : type.fields) {
      if (GotXMPTypeCheckHandle check = ResolveType(*field.valueType))
        fields.push_back({*field.name, std::move(check)});
    }
    types_.emplace(*type.type, std::make_shared<GotXMPTypeCheck_Struct>(*type.namespaceURI, std::move(fields)));
  }
}

void GotXMPTypeRegistry::RegisterSchemas(const GOPDFASchemaSet& schemas) {
  for (const auto& [position, schema] : schemas) {
    if (schema.prefix == "pdfaExtension") continue;  // descriptions have a check of their own
    for (const auto& [index, property] : schema.properties)
      DefineProperty(*schema.namespaceURI, *property.name, *property.valueType);
  }
}

// Resolving here also stores the check, so that types_.at() in CheckProperty finds each name that
// properties_ holds.
void GotXMPTypeRegistry::DefineProperty(const std::string& schema, const std::string& name, const std::string& type) {
  if (ResolveType(type)) properties_.insert({{schema, name}, type});
}

// Takes off one word at a time: "seq bag Text" leaves "bag Text", then "Text", which is in the
// table. On the way back both arrays are stored under their full names, so the next request finds
// them at once.
GotXMPTypeCheckHandle GotXMPTypeRegistry::ResolveType(const std::string& name) {
  if (const auto known = types_.find(name); known != types_.end()) return known->second;
  using Array = GotXMPTypeCheck_Array;
  constexpr std::pair<std::string_view, Array::Kind> kForms[] = {
      {"bag ", Array::kBag}, {"seq ", Array::kSeq}, {"alt ", Array::kAlt}};
  for (const auto& [word, kind] : kForms) {
    if (!name.starts_with(word)) continue;
    if (const GotXMPTypeCheckHandle item = ResolveType(name.substr(word.size())))
      return types_[name] = std::make_shared<Array>(kind, item);
  }
  return nullptr;
}

std::string GotXMPTypeRegistry::GetPropertyTypeName(const std::string& schema, const std::string& name) const {
  // Equal keys keep the order in which they were inserted, so this is the type that was defined
  // first.
  const auto [first, end] = properties_.equal_range({schema, name});
  return first == end ? std::string() : first->second;
}

GotXMPTypeCheck::Result GotXMPTypeRegistry::CheckProperty(const GOXMPMetadata& xmp, const std::string& schema,
                                                          const std::string& name) const {
  GotXMPTypeCheck::Result result = GotXMPTypeCheck::kUnknownProperty;
  for (auto [type, end] = properties_.equal_range({schema, name}); type != end; ++type) {
    // One type that fits is enough, so the result is kWrongType only when all the types of the
    // property refuse it. An absent property ends the loop at the first type.
    result = types_.at(type->second)->Check(*xmp.GetMeta(), schema, name);
    if (result != GotXMPTypeCheck::kWrongType) break;
  }
  return result;
}

std::vector<GotXMPTypeRegistry::InvalidProperty> GotXMPTypeRegistry::FindInvalidProperties(
    const GOXMPMetadata& xmp) const {
  std::vector<InvalidProperty> invalid;
  const std::map<std::string, std::string> forms = GetStoredForms(xmp);
  for (GOXMPPropertyIterator i(xmp, GOXMPPropertyIterator::kTopLevel); i.Next();) {
    const GOXMPNodeInfo& property = i.GetCurrent();
    const bool isWrong = CheckProperty(xmp, property.schema, property.path) == GotXMPTypeCheck::kWrongType;
    const auto form = property.schema == GOXMPSchema::kDublinCore ? forms.find(property.path) : forms.end();
    // A property that passes the check is still reported when its stored form differs from the
    // form as read. With "Bag" in the packet and "Seq" in the options, it gets isMendedByWriting.
    if (!isWrong && (form == forms.end() || form->second == GetFormAsRead(property.options))) continue;
    std::string prefix;
    TXMPMeta::GetNamespacePrefix(property.schema, prefix);
    invalid.push_back({prefix + property.path, GetPropertyTypeName(property.schema, property.path), !isWrong});
  }
  return invalid;
}
