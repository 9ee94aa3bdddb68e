#include "PDFObjectLayer/metadata/TXMPMeta.h"

#include <exempi/xmp.h>
#include <unicode/ucnv.h>

#include <algorithm>
#include <charconv>
#include <iostream>
#include <sstream>
#include <utility>
#include <vector>

#include "PDFObjectLayer/metadata/TXMPUtils.h"

namespace {

int useCount = 0;
bool isStarted = false;

// Not before it is needed: loading and starting it takes longer than reading a small file.
void StartToolkit() {
  if (isStarted) return;
  if (!xmp_init()) throw GOSimpleException(GOCode::kXMPStart);
  isStarted = true;
  TXMPMeta::RegisterNamespace("http://www.npes.org/pdfvt/ns/id/", "pdfvtid");  // the toolkit knows the other standards
}

// One call of the toolkit, which prints its failures and tells their words in no other way.
class Call {
 public:
  Call() {
    StartToolkit();
    previous_ = std::cerr.rdbuf(&printed_);
  }
  Call(const Call&) = delete;
  Call& operator=(const Call&) = delete;
  ~Call() { std::cerr.rdbuf(previous_); }

  // For the answer of a function that says false both for what is not there and for a failure.
  bool Found(bool answer) const {
    if (!answer && xmp_get_error() != 0) Done(false);
    return answer;
  }
  void Done(bool answer) const {
    if (answer) return;
    const std::string message = printed_.str();
    throw XMP_Error(-xmp_get_error(), message.substr(0, message.find('\n')));
  }

 private:
  std::stringbuf printed_;
  std::streambuf* previous_;
};

class Text {
 public:
  Text() : handle_(xmp_string_new()) {}
  Text(const Text&) = delete;
  Text& operator=(const Text&) = delete;
  ~Text() { xmp_string_free(handle_); }
  operator XmpStringPtr() const { return handle_; }
  std::string_view View() const { return {xmp_string_cstr(handle_), xmp_string_len(handle_)}; }

 private:
  XmpStringPtr handle_;
};

// The toolkit fails at U+FFFE and U+FFFF, which XML forbids. Titles begin with one where a program has marked the order
// of their bytes twice.
std::string ToStorable(std::string value) {
  for (std::size_t at = 0; (at = value.find("\xEF\xBF", at)) != value.npos && at + 2 < value.size(); at += 3) {
    if (value[at + 2] == '\xBE' || value[at + 2] == '\xBF') value[at + 2] = '\xBD';
  }
  return value;
}

// Arrays and structures must not have a value, not even an empty one.
const char* ItemValue(const std::string& value, std::uint32_t options) {
  return value.empty() && (options & TXMPMeta::kCompositeMask) ? nullptr : value.c_str();
}

// Null for a packet of single bytes.
const char* FindWideEncoding(std::string_view packet) {
  using namespace std::string_view_literals;
  constexpr std::pair<std::string_view, const char*> kMarks[] = {
      {"\0\0"sv, "UTF-32BE"}, {"\xFF\xFE\0\0"sv, "UTF-32LE"}, {"<\0\0\0"sv, "UTF-32LE"}, {"\xFE\xFF"sv, "UTF-16BE"},
      {"\0<"sv, "UTF-16BE"},  {"\xFF\xFE"sv, "UTF-16LE"},     {"<\0"sv, "UTF-16LE"}};
  for (const auto& [mark, encoding] : kMarks) {
    if (packet.starts_with(mark)) return encoding;
  }
  return nullptr;
}

// XMP may come in UTF-16 and UTF-32; the toolkit does not read the latter.
std::string ToUTF8(std::string_view packet, const char* encoding) {
  std::string text(std::min<std::size_t>(packet.size() / 2 * 3 + 4, INT32_MAX), '\0');
  UErrorCode status = U_ZERO_ERROR;
  const std::int32_t length = ucnv_convert("UTF-8", encoding, text.data(), static_cast<std::int32_t>(text.size()),
                                           packet.data(), static_cast<std::int32_t>(packet.size()), &status);
  if (U_FAILURE(status)) throw XMP_Error(XMP_Error::kBadXML, u_errorName(status));
  text.resize(static_cast<std::size_t>(length));
  if (text.starts_with("\xEF\xBB\xBF")) text.erase(0, 3);
  if (text.starts_with("<?xml ")) text.erase(0, text.find('>') + 1);  // it names the former encoding
  return text;
}

// The toolkit needs stack for every level of elements, also for those that entities bring in.
bool IsTooDeep(std::string_view packet) {
  constexpr std::int32_t kDeepest = 256;
  std::int32_t depth = 0;
  for (std::size_t at = 0; (at = packet.find('<', at)) != packet.npos;) {
    const std::string_view rest = packet.substr(at++);
    if (rest.starts_with("<!ENTITY")) return true;
    if (rest.starts_with("<!--")) {
      at = packet.find("-->", at + 3);
    } else if (rest.starts_with("<![CDATA[")) {
      at = packet.find("]]>", at);
    } else if (rest.starts_with("<?")) {
      at = packet.find("?>", at + 1);
    } else if (rest.starts_with("</")) {
      --depth;
    } else {
      // The tag ends at a bracket outside of quotes; that of a document type, where its own declarations begin.
      while ((at = packet.find_first_of("\"'>[", at)) != packet.npos && (packet[at] == '"' || packet[at] == '\'')) {
        if ((at = packet.find(packet[at], at + 1)) == packet.npos) return false;
        ++at;
      }
      if (at != packet.npos && packet[at - 1] != '/' && !rest.starts_with("<!") && ++depth > kDeepest) return true;
    }
  }
  return false;
}

// The toolkit takes a reference of one or two hexadecimal digits for a control character, and reads a blank.
std::string WriteShortReferencesInDecimal(std::string_view packet) {
  constexpr std::string_view kBegin = "&#x";
  constexpr std::size_t kMostDigits = 2;
  std::string text;
  std::size_t copied = 0;
  for (std::size_t at = 0; (at = packet.find(kBegin, at)) != packet.npos;) {
    const std::string_view digits = packet.substr(at + kBegin.size(), kMostDigits);
    std::uint32_t character = 0;
    const char* const end = std::from_chars(digits.data(), digits.data() + digits.size(), character, 16).ptr;
    const std::size_t next = end - packet.data();
    if (character >= ' ' && next < packet.size() && *end == ';') {
      text.append(packet.substr(copied, at - copied)).append("&#").append(std::to_string(character));
      copied = next;
    }
    at = next;
  }
  return text.append(packet.substr(copied));
}

// The toolkit takes an alternative of two languages, of which one is the default, for one text, and overwrites the
// other when it reads and when it writes. A third item keeps both.
constexpr std::string_view kGuardItem = "<rdf:li xml:lang=\"x-guard\"/>";

std::size_t CountOf(std::string_view text, std::string_view what) {
  std::size_t count = 0;
  for (std::size_t at = text.find(what); at != text.npos; at = text.find(what, at + what.size())) ++count;
  return count;
}

std::string AddGuards(std::string_view packet) {
  constexpr std::string_view kOpen = "<rdf:Alt", kClose = "</rdf:Alt";
  std::string guarded;
  std::size_t copied = 0;
  for (std::size_t from = 0, to; (to = packet.find(kClose, from)) != packet.npos; from = to + kClose.size()) {
    std::string_view items = packet.substr(from, to - from);
    items.remove_prefix(std::min(items.rfind(kOpen), items.size()));
    if (CountOf(items, "<rdf:li") == 2 && CountOf(items, "xml:lang") == 2) {
      guarded.append(packet.substr(copied, to - copied)).append(kGuardItem);
      copied = to;
    }
  }
  return guarded.append(packet.substr(copied));
}

void CutGuards(std::string& packet) {
  for (std::size_t at = packet.find(kGuardItem); at != packet.npos; at = packet.find(kGuardItem, at)) {
    const std::size_t line = packet.find_last_not_of(" \t", at - 1);
    packet.erase(line, at + kGuardItem.size() - line);
    at = line;
  }
}

struct Place {
  std::string schema, path;
};

// Items that guard, or alternatives that need one.
std::vector<Place> FindPlaces(const TXMPMeta& meta, bool guards) {
  std::vector<Place> places;
  Place array;
  std::string first;
  std::int32_t items = 0;
  bool needsGuard = false;
  const auto finishArray = [&] {
    if (!guards && items == 2 && needsGuard) places.push_back(array);
    array.path.clear();
    items = 0;
  };
  GOXMPNodeInfo node;
  for (TXMPIterator i(meta, "", TXMPIterator::kAllNodes); i.Next(node);) {
    const std::string& path = node.path;
    if (guards) {
      constexpr std::string_view kLanguage = "/?xml:lang";
      if (node.value == "x-guard" && path.ends_with(kLanguage)) {
        places.push_back({node.schema, path.substr(0, path.size() - kLanguage.size())});
      }
      continue;
    }
    if (!array.path.empty() && path.starts_with(array.path + "[")) {
      if (path.find(']', array.path.size()) != path.size() - 1) continue;  // a part of an item
      if (++items == 1) first = node.value;
      needsGuard = items == 2 && node.value != first;
      continue;
    }
    finishArray();
    if (node.options & TXMPMeta::kIsAltText) array = {node.schema, path};
  }
  finishArray();
  return places;
}

void RemoveGuards(TXMPMeta& meta) {
  for (const Place& item : FindPlaces(meta, true)) meta.DeleteProperty(item.schema, item.path);
}

// The toolkit reads tiff:ImageDescription and its like as other names of a default text of Dublin Core, and puts the
// whole alternative in the place of that one text, which no reader understands.
void MendAlternatives(TXMPMeta& meta) {
  const std::string schema = "http://purl.org/dc/elements/1.1/";
  for (const std::string name : {"title", "description", "rights"}) {
    std::uint32_t options = 0;
    meta.GetProperty(schema, name, nullptr, &options);
    if (!(options & TXMPMeta::kIsArray) || meta.CountArrayItems(schema, name) != 1) continue;
    meta.GetArrayItem(schema, name, 1, nullptr, &options);
    if (!(options & TXMPMeta::kIsAltText)) {
      // A text alone that named no language, as PDFCreator writes it, is the default one to other readers.
      const std::string language = name + "[1]/?xml:lang";
      std::string repaired;
      if (meta.GetProperty(schema, language, &repaired) && repaired == "x-repair")
        meta.SetProperty(schema, language, "x-default");
      continue;
    }
    meta.DeleteProperty(schema, name + "[1]/?xml:lang");
    TXMPUtils::DuplicateSubtree(meta, meta, schema, name + "[1]", schema, name);
  }
}

}  // namespace

XMP_Error::XMP_Error(std::int32_t id, std::string message)
    : GOSimpleException(id == kBadSchema  ? GOCode::kXMPUnknownSchema
                        : id == kBadValue ? GOCode::kXMPBadValue
                                          : GOCode::kXMPFailure),
      id_(id),
      message_(std::move(message)) {}

void TXMPMeta::Initialize() { ++useCount; }

void TXMPMeta::Terminate() {
  if (useCount == 0 || --useCount > 0 || !isStarted) return;
  const Call call;
  xmp_terminate();
  isStarted = false;
}

bool TXMPMeta::RegisterNamespace(const std::string& uri, const std::string& prefix, std::string* registered) {
  const Text text;
  const bool isGranted = Call().Found(xmp_register_namespace(uri.c_str(), prefix.c_str(), text));
  if (registered) *registered = text.View();
  return isGranted;
}

bool TXMPMeta::GetNamespacePrefix(const std::string& uri, std::string& prefix) {
  const Text text;
  const bool found = Call().Found(xmp_namespace_prefix(uri.c_str(), text));
  prefix = text.View();
  return found;
}

bool TXMPMeta::GetNamespaceURI(const std::string& prefix, std::string& uri) {
  const Text text;
  const bool found = Call().Found(xmp_prefix_namespace_uri(prefix.c_str(), text));
  uri = text.View();
  return found;
}

std::string TXMPMeta::ToSingleBytes(std::string_view packet) {
  const char* encoding = FindWideEncoding(packet);
  return encoding ? ToUTF8(packet, encoding) : std::string(packet);
}

TXMPMeta::TXMPMeta() {
  StartToolkit();
  handle_ = xmp_new_empty();
}

TXMPMeta::~TXMPMeta() { xmp_free(handle_); }

// The toolkit's own copy is a second handle of the same content.
std::unique_ptr<TXMPMeta> TXMPMeta::Clone() const {
  auto copy = std::make_unique<TXMPMeta>();
  GOXMPNodeInfo node;
  for (TXMPIterator i(*this, "", TXMPIterator::kAllNodes); i.Next(node);) {
    if (node.options & kIsSchema) continue;
    TXMPUtils::DuplicateSubtree(*this, *copy, node.schema, node.path, node.schema, node.path);
    i.SkipSubtree();
  }
  return copy;
}

void TXMPMeta::ParseFromBuffer(std::string_view packet) {
  const std::string narrow = ToSingleBytes(packet);
  packet = narrow;
  // The toolkit makes UTF-8 of single bytes before it reads them. An encoding that they name would be applied again.
  if (constexpr std::string_view kMark = "\xEF\xBB\xBF"; packet.starts_with(kMark)) packet.remove_prefix(kMark.size());
  if (packet.starts_with("<?xml ")) packet.remove_prefix(std::min(packet.find('>'), packet.size() - 1) + 1);
  if (IsTooDeep(packet)) throw XMP_Error(XMP_Error::kBadXML, "XML is nested too deeply");
  const std::string readable = WriteShortReferencesInDecimal(packet);
  packet = readable;
  const std::string guarded = AddGuards(packet);
  XmpPtr parsed = nullptr;
  Call().Done((parsed = xmp_new(guarded.data(), guarded.size())) != nullptr);
  xmp_free(std::exchange(handle_, parsed));
  if (guarded.size() != packet.size()) RemoveGuards(*this);
  MendAlternatives(*this);
}

void TXMPMeta::SerializeToBuffer(std::string& packet) {
  const std::vector<Place> places = FindPlaces(*this, false);
  const Text text;
  try {
    for (const Place& array : places) {
      AppendArrayItem(array.schema, array.path, kIsAltText, "");
      SetProperty(array.schema, array.path + "[3]/?xml:lang", "x-guard");
    }
    constexpr std::uint32_t kPadding = 75;
    Call().Done(xmp_serialize_and_format(handle_, text, 0, kPadding, "", "", 0));
  } catch (const XMP_Error&) {
    RemoveGuards(*this);
    throw;
  }
  packet = text.View();
  if (places.empty()) return;
  RemoveGuards(*this);
  CutGuards(packet);
}

// Reading.

bool TXMPMeta::GetProperty(const std::string& schema, const std::string& path, std::string* value,
                           std::uint32_t* options) const {
  const Text text;
  std::uint32_t bits = 0;
  const bool found = Call().Found(xmp_get_property(handle_, schema.c_str(), path.c_str(), text, &bits));
  if (value) *value = text.View();
  if (options) *options = found ? bits : 0;
  return found;
}

bool TXMPMeta::GetProperty_Bool(const std::string& schema, const std::string& path, bool& value) const {
  bool read = false;
  if (!Call().Found(xmp_get_property_bool(handle_, schema.c_str(), path.c_str(), &read, nullptr))) return false;
  value = read;
  return true;
}

bool TXMPMeta::GetProperty_Int(const std::string& schema, const std::string& path, std::int32_t& value) const {
  return Call().Found(xmp_get_property_int32(handle_, schema.c_str(), path.c_str(), &value, nullptr));
}

bool TXMPMeta::GetProperty_Int64(const std::string& schema, const std::string& path, std::int64_t& value) const {
  return Call().Found(xmp_get_property_int64(handle_, schema.c_str(), path.c_str(), &value, nullptr));
}

// The toolkit's own dates do not tell UTC from no zone at all.
bool TXMPMeta::GetProperty_Date(const std::string& schema, const std::string& path, XMP_DateTime& value) const {
  std::string text;
  std::uint32_t options = 0;
  if (!GetProperty(schema, path, &text, &options)) return false;
  if (options & kCompositeMask) throw XMP_Error(XMP_Error::kBadXPath, "Property must be simple");
  value = TXMPUtils::ConvertToDate(text);
  return true;
}

bool TXMPMeta::GetArrayItem(const std::string& schema, const std::string& path, std::int32_t index, std::string* value,
                            std::uint32_t* options) const {
  return GetProperty(schema, TXMPUtils::ComposeArrayItemPath(path, index), value, options);
}

std::int32_t TXMPMeta::CountArrayItems(const std::string& schema, const std::string& path) const {
  // The toolkit does not tell: doubles until an item is missing, then halves.
  std::int32_t present = 0, missing = 1;
  while (GetArrayItem(schema, path, missing)) present = std::exchange(missing, 2 * missing);
  while (missing - present > 1) {
    const std::int32_t middle = present + (missing - present) / 2;
    (GetArrayItem(schema, path, middle) ? present : missing) = middle;
  }
  return present;
}

bool TXMPMeta::GetQualifier(const std::string& schema, const std::string& path, const std::string& qualifierSchema,
                            const std::string& qualifier, std::string& value) const {
  return GetProperty(schema, TXMPUtils::ComposeQualifierPath(path, qualifierSchema, qualifier), &value);
}

bool TXMPMeta::DoesPropertyExist(const std::string& schema, const std::string& path) const {
  return Call().Found(xmp_has_property(handle_, schema.c_str(), path.c_str()));
}

// Writing.

void TXMPMeta::SetProperty(const std::string& schema, const std::string& path, const std::string& value,
                           std::uint32_t options) {
  Call().Done(xmp_set_property(handle_, schema.c_str(), path.c_str(), ToStorable(value).c_str(), options));
}

void TXMPMeta::SetProperty_Bool(const std::string& schema, const std::string& path, bool value) {
  SetProperty(schema, path, value ? "True" : "False");
}

void TXMPMeta::SetProperty_Int(const std::string& schema, const std::string& path, std::int32_t value) {
  SetProperty(schema, path, std::to_string(value));
}

void TXMPMeta::SetProperty_Int64(const std::string& schema, const std::string& path, std::int64_t value) {
  SetProperty(schema, path, std::to_string(value));
}

void TXMPMeta::SetProperty_Date(const std::string& schema, const std::string& path, const XMP_DateTime& value,
                                std::uint32_t options) {
  SetProperty(schema, path, TXMPUtils::ConvertFromDate(value), options);
}

void TXMPMeta::SetArrayItem(const std::string& schema, const std::string& path, std::int32_t index,
                            const std::string& value, std::uint32_t options) {
  const std::string stored = ToStorable(value);
  Call().Done(xmp_set_array_item(handle_, schema.c_str(), path.c_str(), index, ItemValue(stored, options), options));
}

void TXMPMeta::AppendArrayItem(const std::string& schema, const std::string& path, std::uint32_t arrayOptions,
                               const std::string& value, std::uint32_t itemOptions) {
  const std::string stored = ToStorable(value);
  Call().Done(xmp_append_array_item(handle_, schema.c_str(), path.c_str(), arrayOptions, ItemValue(stored, itemOptions),
                                    itemOptions));
}

void TXMPMeta::SetQualifier(const std::string& schema, const std::string& path, const std::string& qualifierSchema,
                            const std::string& qualifier, const std::string& value) {
  if (!DoesPropertyExist(schema, path)) throw XMP_Error(XMP_Error::kBadXPath, "Specified property does not exist");
  SetProperty(schema, TXMPUtils::ComposeQualifierPath(path, qualifierSchema, qualifier), value);
}

void TXMPMeta::DeleteProperty(const std::string& schema, const std::string& path) {
  Call().Done(xmp_delete_property(handle_, schema.c_str(), path.c_str()));
}

TXMPIterator::TXMPIterator(const TXMPMeta& meta, const std::string& schema, std::uint32_t options,
                           const std::string& path) {
  const Call call;
  handle_ = xmp_iterator_new(meta.handle_, schema.c_str(), path.c_str(), static_cast<XmpIterOptions>(options));
  call.Done(handle_ != nullptr);
}

TXMPIterator::~TXMPIterator() { xmp_iterator_free(handle_); }

bool TXMPIterator::Next(GOXMPNodeInfo& node) {
  const Call call;
  const Text schema, path, value;
  if (!xmp_iterator_next(handle_, schema, path, value, &node.options)) return false;
  node.schema = schema.View(), node.path = path.View(), node.value = value.View();
  // Below a structure the toolkit tells the namespace of some field, which does not go with the path.
  if (!node.path.empty()) TXMPMeta::GetNamespaceURI(node.path.substr(0, node.path.find(':')), node.schema);
  return true;
}

void TXMPIterator::SkipSubtree() { Call().Done(xmp_iterator_skip(handle_, XMP_ITER_SKIPSUBTREE)); }
