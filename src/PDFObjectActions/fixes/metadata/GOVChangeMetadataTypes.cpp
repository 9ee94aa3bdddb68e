/*
 * Goes through the XMP properties that the type registry finds invalid and gives them the form
 * their type asks for, or deletes them. GetItems and Convert read the old value, which must happen
 * before the property is deleted. The packet is written and brought into step with the Info
 * dictionary once, after the last property.
 */
#include "PDFObjectActions/fixes/metadata/GOVChangeMetadataTypes.h"

#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/metadata/GOXMPMetadata.h"
#include "PDFObjectToolsLayer/metadata/GotXMPTypeRegistry.h"

namespace {

// Tries an ordered list first and then an unordered one; a property in another form gives an empty
// table.
GTable<GString> GetItems(const GOXMPMetadata& xmp, const std::string& schema, const std::string& name) {
  GTable<GString> items;
  if (xmp.GetSeqItems(schema, name, items) == GOXMPMetadata::kFound ||
      xmp.GetBagItems(schema, name, items) == GOXMPMetadata::kFound)
    return items;
  return {};
}

// What the value becomes in that type; empty where it can't.
GString Convert(const GOXMPMetadata& xmp, const std::string& schema, const std::string& name, const std::string& type) {
  GString text;
  if (type == "Boolean" && xmp.GetText(schema, name, text) == GOXMPMetadata::kFound) {
    // Only the spelling is mended: "true" becomes "True", while "yes" gives an empty text and so
    // leads to removal.
    return text == GString("true") ? GString("True") : text == GString("false") ? GString("False") : GString();
  }
  if (type != "Text") return {};
  // The items "a" and "b" become "a, b".
  for (const GString& item : GetItems(xmp, schema, name)) text = text.IsEmpty() ? item : text + GString(", ") + item;
  return text;
}

}  // namespace

GOVChangeMetadataTypes::GOVChangeMetadataTypes()
    : GOVClass({.name = kName, .certify = GOVCertify::kXMP, .kinds = GOVKinds::kDocument}) {}

GOVChange::Result GOVChangeMetadataTypes::ChangeDocument(GODocument& document) {
  GOXMPMetadata* const xmp = document.GetXMPMetadata(false);
  if (!xmp || !xmp->IsWellFormed()) return kUnchanged;
  Result result = kUnchanged;
  for (const auto& [name, type, isMendedByWriting] : GotXMPTypeRegistry().FindInvalidProperties(*xmp)) {
    const std::size_t colon = name.find(':');
    GBuffer schema;
    // Without a prefix that stands for a known namespace the property can't be addressed, and is
    // left alone.
    if (colon == std::string::npos || !GOXMPMetadata::GetNamespaceURI(name.substr(0, colon), schema)) continue;
    const std::string uri = schema.ToStdString(), property = name.substr(colon + 1);
    const GString text = Convert(*xmp, uri, property, type);
    // Authors in a list of another form, for one.
    const bool isNames = type == "seq ProperName";
    const GTable<GString> names = isNames ? GetItems(*xmp, uri, property) : GTable<GString>();
    // The old form has to go before a new one is set, except where writing the packet is enough.
    // If deleting fails, nothing is set or reported.
    if (!isMendedByWriting && !xmp->DeleteProperty(uri, property)) continue;
    if (!text.IsEmpty()) xmp->SetText(uri, property, text);
    if (!names.IsEmpty()) xmp->SetSeqItems(uri, property, names);
    // Counts as removed only when no value took the place of the old one.
    SeparateFinding(text.IsEmpty() && names.IsEmpty() && !isMendedByWriting ? kRemoved : kConverted)
        .Value("MetadataProperty", GBuffer::FromStdString(name))
        .Value("RequiredType", GBuffer::FromStdString(type));
    result = kChanged;
  }
  if (result == kUnchanged) return kUnchanged;
  document.WriteXMPMetadata();
  document.SynchronizeMetadata(true);
  return kChanged;
}
