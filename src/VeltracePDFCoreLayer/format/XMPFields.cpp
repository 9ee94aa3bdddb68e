/*
 * Reads and writes the fields of one XMP structure, with the type of the value choosing the form:
 * simple text, an alternative by language, a list, or a list of tagged structures. Each call joins
 * the structure's path and the field's name, and nested values use the path of their item in the
 * same way. The reader checks the form it finds and throws an Exception with the path if it is
 * wrong. The writer appends to lists without clearing them, so writing a list twice to one
 * structure would double its items.
 */
#include "VeltracePDFCoreLayer/format/XMPFields.h"

#include <cstdlib>
#include <iterator>

#include "BasicFrameworkCoreLayer/text/GXMLText.h"
#include "PDFObjectLayer/metadata/GOXMPMetadata.h"
#include "PDFObjectLayer/metadata/TXMPUtils.h"
#include "VeltracePDFCoreLayer/format/Exception.h"
#include "VeltracePDFCoreLayer/format/Store.h"

namespace {

using VT2::Exception;

// In the order of CertificateState, whose values serve as indexes both ways; a new state needs its
// text in the same place.
constexpr const char* kStateTexts[] = {"Errors", "Warnings", "Info", "Success", "Unknown"};

std::string GetItemPath(const std::string& list, std::int32_t index) {
  return TXMPUtils::ComposeArrayItemPath(list, index);
}

// The forms of a number or date that the toolkit can't read as such.
template <class T>
bool GetTyped(bool (TXMPMeta::*get)(const std::string&, const std::string&, T&) const, const TXMPMeta& xmp,
              const std::string& path, T& value) {
  try {
    return (xmp.*get)(VT2::kCertificationSchema, path, value);
  } catch (const XMP_Error& error) {
    // Errors of other kinds pass on as they are; while a record is read, Store::Read turns them
    // into kToolkit.
    if (error.GetID() != XMP_Error::kBadXPath) throw;
    throw Exception(Exception::kWrongPropertyType, path);
  }
}

}  // namespace

VT2::CertificateState VT2::StateFromText(const std::string& text) {
  for (std::size_t i = 0; i < std::size(kStateTexts); ++i) {
    // The case counts: "Info" is the third text and so gives the value 2, while "info" matches
    // nothing and throws.
    if (text == kStateTexts[i]) return static_cast<CertificateState>(i);
  }
  throw Exception(Exception::kUnknownState);
}

std::string VT2::StateToText(CertificateState state) { return kStateTexts[static_cast<std::size_t>(state)]; }

std::int32_t VT2::CountArrayItems(const TXMPMeta& xmp, const std::string& path, bool isOrdered) {
  std::uint32_t options = 0;
  if (!xmp.GetProperty(kCertificationSchema, path, nullptr, &options)) return 0;
  // An ordered array carries the flag of a plain array too, so asking for an unordered one accepts
  // both.
  if (!(options & (isOrdered ? TXMPMeta::kIsOrdered : TXMPMeta::kIsArray))) {
    throw Exception(Exception::kWrongPropertyType, path);
  }
  return xmp.CountArrayItems(kCertificationSchema, path);
}

void VT2::MoveArrayItem(TXMPMeta& xmp, const std::string& list, std::int32_t from, std::int32_t to) {
  // The new item goes in before the source and pushes it back by one. Moving 4 to 2 makes a new
  // item 2, copies into it from 5, where the old one now lies, and deletes 5. With a later target
  // the source would not shift and this number would be wrong.
  const std::string source = GetItemPath(list, from + 1);
  xmp.SetArrayItem(kCertificationSchema, list, to, {}, TXMPMeta::kInsertBefore | TXMPMeta::kIsStruct);
  TXMPUtils::DuplicateSubtree(xmp, xmp, kCertificationSchema, source, kCertificationSchema, GetItemPath(list, to));
  xmp.DeleteProperty(kCertificationSchema, source);
}

std::string VT2::FieldReader::GetPath(const char* name) const {
  return TXMPUtils::ComposeStructFieldPath(path_, kCertificationSchema, name);
}

bool VT2::FieldReader::operator()(const char* name, std::string& text, Need need) const {
  const std::string path = GetPath(name);
  std::uint32_t options = 0;
  // Emptied first, so that an absent field leaves no earlier value behind.
  text.clear();
  const bool isThere = xmp_.GetProperty(kCertificationSchema, path, &text, &options);
  if (options & TXMPMeta::kCompositeMask) throw Exception(Exception::kWrongPropertyType, path);
  // Required text must not be empty, so one that is there but empty counts as absent. An optional
  // one that is empty still answers true.
  if (text.empty() && need == Need::kRequired) throw Exception(Exception::kAbsentProperty, path);
  return isThere;
}

bool VT2::FieldReader::operator()(const char* name, LangAlt& texts, Need need) const {
  const std::string path = GetPath(name);
  const bool isThere = ReadLangAlt(path, texts);
  // Unlike text, a required alternative only has to be there; this doesn't look at what its items
  // hold.
  if (!isThere && need == Need::kRequired) throw Exception(Exception::kAbsentProperty, path);
  return isThere;
}

bool VT2::FieldReader::ReadLangAlt(const std::string& path, LangAlt& texts) const {
  texts.clear();
  std::uint32_t options = 0;
  if (!xmp_.GetProperty(kCertificationSchema, path, nullptr, &options)) return false;
  if (!(options & TXMPMeta::kIsAltText)) throw Exception(Exception::kWrongPropertyType, path);
  const std::int32_t count = xmp_.CountArrayItems(kCertificationSchema, path);
  for (std::int32_t i = 1; i <= count; ++i) {
    const std::string item = GetItemPath(path, i);
    std::string text, language;
    xmp_.GetProperty(kCertificationSchema, item, &text, &options);
    // An item must be simple text with a language of its own, and a single one that isn't fails
    // the whole field.
    if (options & TXMPMeta::kCompositeMask ||
        !xmp_.GetQualifier(kCertificationSchema, item, GOXMPSchema::kXML, "lang", language)) {
      throw Exception(Exception::kWrongPropertyType, item);
    }
    texts.emplace_back(language, text);
  }
  return true;
}

bool VT2::FieldReader::operator()(const char* name, std::int32_t& number, Need need) const {
  const std::string path = GetPath(name);
  number = 0;
  const bool isThere = GetTyped(&TXMPMeta::GetProperty_Int, xmp_, path, number);
  if (!isThere && need == Need::kRequired) throw Exception(Exception::kAbsentProperty, path);
  return isThere;
}

bool VT2::FieldReader::operator()(const char* name, std::int64_t& position) const {
  std::string text;
  (*this)(name, text, Need::kRequired);
  // Text without leading digits gives 0, and whatever follows the digits is ignored: "12x" reads
  // as 12. Only a negative result is refused.
  position = std::strtoll(text.c_str(), nullptr, 10);
  if (position < 0) throw Exception(Exception::kWrongPropertyType, GetPath(name));
  return true;
}

bool VT2::FieldReader::operator()(const char* name, CertificateState& state) const {
  std::string text;
  (*this)(name, text, Need::kRequired);
  state = StateFromText(text);
  return true;
}

bool VT2::FieldReader::operator()(const char* name, Time& time) const {
  XMP_DateTime date;
  const bool isThere = GetTyped(&TXMPMeta::GetProperty_Date, xmp_, GetPath(name), date);
  // An absent time is no error; the caller gets none, and false as the answer.
  time = isThere ? TimeFromXMPDate(date) : Time();
  return isThere;
}

void VT2::FieldReader::operator()(const char* name, Zones& zones) const {
  const std::string path = GetPath(name);
  zones.clear();
  const std::int32_t count = CountArrayItems(xmp_, path, false);
  for (std::int32_t i = 1; i <= count; ++i) {
    std::string zone;
    xmp_.GetArrayItem(kCertificationSchema, path, i, &zone);
    zones.insert(zone);
  }
}

void VT2::FieldReader::operator()(const char* name, std::vector<LangAlt>& list) const {
  const std::string path = GetPath(name);
  list.resize(CountArrayItems(xmp_, path, true));
  for (std::size_t i = 0; i < list.size(); ++i) {
    ReadLangAlt(GetItemPath(path, static_cast<std::int32_t>(i) + 1), list[i]);
  }
}

void VT2::FieldReader::operator()(const char* name, Data& data) const {
  const std::string path = GetPath(name);
  data.clear();
  const std::int32_t count = CountArrayItems(xmp_, path, false);
  for (std::int32_t i = 1; i <= count; ++i) {
    const std::string item = GetItemPath(path, i);
    std::uint32_t options = 0;
    xmp_.GetProperty(kCertificationSchema, item, nullptr, &options);
    if (!(options & TXMPMeta::kIsStruct)) throw Exception(Exception::kWrongPropertyType, item);
    // A second reader works one level down, on the path of this item, with the same owner for
    // references.
    const FieldReader fields(xmp_, item, owner_);
    std::string tag;
    fields("tag", tag, Need::kRequired);
    data.emplace(tag, fields.ReadValue());
  }
}

VT2::DataValue VT2::FieldReader::ReadValue() const {
  std::string text, base64, key;
  const bool hasText = (*this)("text", text), hasBase64 = (*this)("base64", base64), hasKey = (*this)("ref", key);
  // Presence counts, not content: an empty text is a value, while none of the three, or two at
  // once such as text and ref, throws.
  if (hasText + hasBase64 + hasKey != 1) throw Exception(Exception::kWrongPropertyType, path_);
  if (hasText) return DataValue(text, DataEncoding::kText);
  if (hasBase64) return DataValue(TXMPUtils::DecodeFromBase64(base64), DataEncoding::kBase64);
  return DataValue::MakeReference(key, owner_);
}

std::string VT2::FieldWriter::GetPath(const char* name) const {
  return TXMPUtils::ComposeStructFieldPath(path_, kCertificationSchema, name);
}

void VT2::FieldWriter::operator()(const char* name, const std::string& text, Need need) const {
  // An optional empty text leaves no field, which reads back as empty.
  if (!text.empty() || need == Need::kRequired) xmp_.SetProperty(kCertificationSchema, GetPath(name), GToXMLText(text));
}

void VT2::FieldWriter::operator()(const char* name, const LangAlt& texts, Need need) const {
  if (!IsLangAltEmpty(texts) || need == Need::kRequired) WriteLangAlt(GetPath(name), texts);
}

void VT2::FieldWriter::WriteLangAlt(const std::string& path, const LangAlt& texts) const {
  for (const auto& [language, text] : texts) {
    xmp_.AppendArrayItem(kCertificationSchema, path, TXMPMeta::kIsAltText, GToXMLText(text));
    // The path means the last item, so the language must be set before another text is appended.
    xmp_.SetQualifier(kCertificationSchema, GetItemPath(path, TXMPMeta::kLastItem), GOXMPSchema::kXML, "lang",
                      language);
  }
}

void VT2::FieldWriter::operator()(const char* name, std::int32_t number) const {
  xmp_.SetProperty_Int(kCertificationSchema, GetPath(name), number);
}

void VT2::FieldWriter::operator()(const char* name, std::int64_t position) const {
  xmp_.SetProperty_Int64(kCertificationSchema, GetPath(name), position);
}

void VT2::FieldWriter::operator()(const char* name, CertificateState state) const {
  (*this)(name, StateToText(state), Need::kRequired);
}

void VT2::FieldWriter::operator()(const char* name, const Time& time) const {
  if (time) xmp_.SetProperty_Date(kCertificationSchema, GetPath(name), XMPDateFromTime(*time));
}

void VT2::FieldWriter::operator()(const char* name, const Zones& zones) const {
  const std::string path = GetPath(name);
  // The first item makes the array, so an empty set leaves no field, and reading gives an empty
  // set back.
  for (const std::string& zone : zones) xmp_.AppendArrayItem(kCertificationSchema, path, TXMPMeta::kIsArray, zone);
}

void VT2::FieldWriter::operator()(const char* name, const std::vector<LangAlt>& list) const {
  const std::string path = GetPath(name);
  for (const LangAlt& texts : list) {
    // The alternative is made empty first, so that even one without texts keeps its place in the
    // list.
    xmp_.AppendArrayItem(kCertificationSchema, path, TXMPMeta::kIsOrdered, {}, TXMPMeta::kIsAltText);
    WriteLangAlt(GetItemPath(path, TXMPMeta::kLastItem), texts);
  }
}

void VT2::FieldWriter::operator()(const char* name, const Data& data) const {
  const std::string path = GetPath(name);
  for (const auto& [tag, value] : data) {
    xmp_.AppendArrayItem(kCertificationSchema, path, TXMPMeta::kIsArray, {}, TXMPMeta::kIsStruct);
    const FieldWriter fields(xmp_, GetItemPath(path, TXMPMeta::kLastItem));
    fields("tag", tag, Need::kRequired);
    // The field is written even if its content is empty, because ReadValue throws when it finds
    // none of the three.
    switch (value.GetEncoding()) {
      case DataEncoding::kText:
        fields("text", value.GetContent(), Need::kRequired);
        break;
      case DataEncoding::kBase64:
        fields("base64", TXMPUtils::EncodeToBase64(value.GetContent()), Need::kRequired);
        break;
      case DataEncoding::kReference:
        fields("ref", value.GetContent(), Need::kRequired);
        break;
    }
  }
}
