/*
 * Reads and writes the data of a constant: a value with its type, and the settings and ready-made
 * items for an editor. ReadTypedValue gathers the text and the type name from child elements, and
 * GvParseTypedValue decides which value they make. WriteData leaves out what equals the defaults
 * that ReadData starts from, so the two must agree on them. Version 1 holds a value alone; editor
 * data raise it to 2.
 */
#include "VariablesCoreLayer/operators/GvOperatorConstant.h"

#include <libxml/xmlwriter.h>

#include "VariablesCoreLayer/values/GvVariableTypes.h"

namespace {

constexpr std::int32_t kValueVersion = 1, kEditorVersion = 2;

GvValue ReadTypedValue(const xmlNode* element) {
  // Both are gathered before parsing, so the order of the two elements doesn't matter.
  GString text, type;
  for (const xmlNode* node = element->children; node; node = node->next) {
    if (GxfGetElementName(node) == "Value") text = GxfGetElementRawText(node);
    if (GxfGetElementName(node) == "ValueType") type = GxfGetElementText(node);
  }
  return GvParseTypedValue(text, type.ToUTF8());
}

}  // namespace

std::string_view GvValueTypeName(const GvValue& value) {
  return value.IsNull() ? "" : value.IsNumber() ? "Number" : value.IsText() ? "String" : "Boolean";
}

GvValue GvParseTypedValue(const GString& text, std::string_view type) {
  const GvValue plain(text);
  const std::u16string word = GvToLower(GvTrim(plain.ToText()));
  if (type.empty() && text.IsEmpty()) return GvValue();
  // Without a type " True " becomes a truth value and "5" a number; with the type "String" both
  // stay texts. Under "Boolean" any text is converted.
  if (type == "Boolean" || (type.empty() && (word == u"true" || word == u"false"))) return GvValue(plain.ToBool());
  // What is called a number but is none, such as "2,5", stays a text: it is refused where a number is needed.
  if ((type.empty() || type == "Number") && GvParseNumber(word)) return GvVariableTypes::ToNumber(plain);
  // A type name that is not known ends here as well, with the text unchanged.
  return plain;
}

void GvOperatorConstant::WriteUnlessEmpty(xmlTextWriter* writer, const char* name, std::string_view text) const {
  if (!text.empty())
    CheckWriteResult(xmlTextWriterWriteElement(writer, BAD_CAST name, BAD_CAST std::string(text).c_str()));
}

void GvOperatorConstant::WriteValue(xmlTextWriter* writer, const GvValue& value) const {
  WriteUnlessEmpty(writer, "Value", value.ToString().ToUTF8());
  // Written even if the text is empty: a type without a Value tells an empty text from no value at
  // all.
  WriteUnlessEmpty(writer, "ValueType", GvValueTypeName(value));
}

std::int32_t GvOperatorConstant::WriteData(xmlTextWriter* writer) const {
  WriteValue(writer, value_);
  if (!HasEditorData()) return kValueVersion;
  // Each setting is written only where it differs from its default, on for the keyboard and off
  // for predefined items.
  if (!allowKeyboardInput_) WriteUnlessEmpty(writer, "AllowKeyboardInput", "false");
  if (allowPredefined_) WriteUnlessEmpty(writer, "AllowPredefined", "true");
  WritePredefined(writer);
  return kEditorVersion;
}

void GvOperatorConstant::WritePredefined(xmlTextWriter* writer) const {
  if (predefined_.empty()) return;
  CheckWriteResult(xmlTextWriterStartElement(writer, BAD_CAST "Predefined"));
  for (const GvPredefinedItem& item : predefined_) {
    CheckWriteResult(xmlTextWriterStartElement(writer, BAD_CAST "Item"));
    WriteValue(writer, item.value);
    WriteUnlessEmpty(writer, "Label", item.label.ToUTF8());
    CheckWriteResult(xmlTextWriterEndElement(writer));
  }
  CheckWriteResult(xmlTextWriterEndElement(writer));
}

// Resets all fields first, also for a null element, so a second reading keeps nothing of the
// first. The held copy normally stays, and data that were merely read are written back as they
// came.
bool GvOperatorConstant::ReadData(const xmlNode* element, std::int32_t version) {
  value_ = element ? ReadTypedValue(element) : GvValue();
  allowKeyboardInput_ = true;
  allowPredefined_ = false;
  predefined_.clear();
  for (const xmlNode* node = element ? element->children : nullptr; node; node = node->next) {
    const std::string_view name = GxfGetElementName(node);
    // Any text but "true" turns the keyboard off, while a missing element leaves it on.
    if (name == "AllowKeyboardInput") allowKeyboardInput_ = GxfGetElementText(node) == GString("true");
    if (name == "AllowPredefined") allowPredefined_ = GxfGetElementText(node) == GString("true");
    if (name == "Predefined") ReadPredefined(node);
    // In old sets the data stand in the operator's own element, which can't be written back as data.
    if (name == "OperatorType") AdoptData();
  }
  // Data of a later version are read as far as their elements are known, and then reported as not
  // supported.
  return version <= kEditorVersion;
}

void GvOperatorConstant::ReadPredefined(const xmlNode* element) {
  // A second list replaces the first instead of adding to it.
  predefined_.clear();
  for (const xmlNode* item = element->children; item; item = item->next) {
    // Passes over the white space between the items too.
    if (GxfGetElementName(item) != "Item") continue;
    predefined_.push_back({ReadTypedValue(item), GString()});
    for (const xmlNode* node = item->children; node; node = node->next) {
      if (GxfGetElementName(node) == "Label") predefined_.back().label = GxfGetElementRawText(node);
    }
  }
}
