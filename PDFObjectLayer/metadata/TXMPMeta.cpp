/*
 * Wraps exempi's C interface: Quiet silences it, Text owns its strings, and its error codes become
 * a Status for lookups or a GOSimpleException for writes. Parse and Serialize also work around the
 * way the toolkit treats alternatives of two languages, by giving these a third item for the time
 * of the call and removing it from tree and text. TXMPIterator copies each node into its own
 * strings, and FindPlaces and CopySubtree are built on it. Initialize has to run before the rest.
 */
#include "PDFObjectLayer/metadata/TXMPMeta.h"

#include <exempi/xmp.h>

#include <iostream>
#include <streambuf>
#include <vector>

#include "PDFObjectLayer/core/GOException.h"

namespace {

// The toolkit prints every failure, also that of looking up what is not there.
class Quiet {
 public:
  // The buffer of std::cerr belongs to the whole process, so nested objects have to end in reverse
  // order, as scopes do.
  Quiet() : previous_(std::cerr.rdbuf(&Nowhere())) {}
  Quiet(const Quiet&) = delete;
  Quiet& operator=(const Quiet&) = delete;
  ~Quiet() {
    std::cerr.rdbuf(previous_);
    std::cerr.clear();
  }

 private:
  // Both functions report success, since a failure would set error bits on std::cerr.
  class Sink final : public std::streambuf {
    int_type overflow(int_type byte) override { return traits_type::not_eof(byte); }
    std::streamsize xsputn(const char*, std::streamsize count) override { return count; }
  };
  static std::streambuf& Nowhere() {
    static Sink sink;
    return sink;
  }

  std::streambuf* previous_;
};

// Owns a string that the toolkit fills in; the conversion lets it be passed as an output argument.
class Text {
 public:
  Text() : handle_(xmp_string_new()) {}
  Text(const Text&) = delete;
  Text& operator=(const Text&) = delete;
  ~Text() { xmp_string_free(handle_); }
  operator XmpStringPtr() const { return handle_; }
  // Points into the handle, so it has to be copied before the Text goes out of scope.
  std::string_view View() const { return {xmp_string_cstr(handle_), xmp_string_len(handle_)}; }

 private:
  XmpStringPtr handle_;
};

constexpr int kBadSchema = -101, kBadXPath = -102, kBadValue = -5;

// Has to follow the failed call directly, as the next one can replace the error. Anything but a
// bad path counts as absent: -101 for an unknown schema gives kAbsent here, but an exception in
// Check.
TXMPMeta::Status StatusOf(bool found) {
  if (found) return TXMPMeta::kFound;
  return xmp_get_error() == kBadXPath ? TXMPMeta::kBadPath : TXMPMeta::kAbsent;
}

void Check(bool done) {
  if (done) return;
  switch (xmp_get_error()) {
    case kBadSchema:
      throw GOSimpleException(GOCode::kXMPUnknownSchema);
    case kBadValue:
      throw GOSimpleException(GOCode::kXMPBadValue);
    default:
      throw GOSimpleException(GOCode::kXMPFailure);
  }
}

// The toolkit takes an alternative of two languages, of which one is the default, for one text, and overwrites the
// other when it reads and when it writes. A third item keeps both.
constexpr std::string_view kGuardItem = "<rdf:li xml:lang=\"x-guard\"/>";

// Counts without overlaps. The text searched for must not be empty, or the search would not
// advance.
std::size_t CountOf(std::string_view text, std::string_view what) {
  std::size_t count = 0;
  for (std::size_t at = text.find(what); at != text.npos; at = text.find(what, at + what.size())) ++count;
  return count;
}

// Works on the text, because the tree has lost the other language by the time it exists. The part
// up to copied is already in the result, and the rest follows at the end. A packet without such
// alternatives comes back at the same size, which Parse relies on.
std::string AddGuards(std::string_view packet) {
  constexpr std::string_view kOpen = "<rdf:Alt>", kClose = "</rdf:Alt>";
  std::string guarded;
  std::size_t copied = 0;
  for (std::size_t from = packet.find(kOpen); from != packet.npos; from = packet.find(kOpen, from)) {
    const std::size_t to = packet.find(kClose, from);
    if (to == packet.npos) break;
    const std::string_view items = packet.substr(from, to - from);
    // Closing tags begin with "</" and are not counted. Items for "x-default" and "en" give 2, 2
    // and 1, so the guard goes in before the closing tag.
    if (CountOf(items, "<rdf:li") == 2 && CountOf(items, "xml:lang") == 2 && CountOf(items, "x-default") > 0) {
      guarded.append(packet.substr(copied, to - copied)).append(kGuardItem);
      copied = to;
    }
    from = to;
  }
  return guarded.append(packet.substr(copied));
}

// Finds the guards only if kGuardItem matches, character for character, what the toolkit writes
// for an empty item with that language.
void CutGuards(std::string& packet) {
  for (std::size_t at = packet.find(kGuardItem); at != packet.npos; at = packet.find(kGuardItem, at)) {
    // Steps back over the indentation to the line break before it, and the erasing starts there,
    // so no blank line is left.
    const std::size_t line = packet.find_last_not_of(" \t", at - 1);
    packet.erase(line, at + kGuardItem.size() - line);
    at = line;
  }
}

// Where a node is. Places are collected first and used after the walk, since nothing may be
// removed during it.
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
  // Runs when the walk leaves an array and once more at the end, for an array that comes last.
  const auto finishArray = [&] {
    if (!guards && items == 2 && needsGuard) places.push_back(array);
    array.path.clear();
  };
  for (TXMPIterator i(meta, "", TXMPIterator::kAllNodes); i.Next();) {
    const std::string& path = i.GetPath();
    if (guards) {
      constexpr std::string_view kLanguage = "/?xml:lang";
      if (i.GetValue() == "x-guard" && path.ends_with(kLanguage)) {
        // "dc:title[3]/?xml:lang" loses its last 10 characters and becomes "dc:title[3]", the item
        // itself.
        places.push_back({i.GetSchema(), path.substr(0, path.size() - kLanguage.size())});
      }
      continue;
    }
    if (!array.path.empty() && path.starts_with(array.path + "[")) {
      // The search starts behind the array's own path, which may contain brackets too. In
      // "dc:title[1]/?xml:lang" the bracket is not the last character, so the node is not counted.
      if (path.find(']', array.path.size()) != path.size() - 1) continue;  // a part of an item
      if (++items == 1) first = i.GetValue();
      // Two equal texts need no guard, as overwriting one with the other changes nothing.
      needsGuard = items == 2 && i.GetValue() != first;
      continue;
    }
    finishArray();
    if (i.GetOptions() & TXMPMeta::kIsAltText) array = {i.GetSchema(), path}, items = 0, needsGuard = false;
  }
  finishArray();
  return places;
}

void RemoveGuards(TXMPMeta& meta) {
  for (const Place& item : FindPlaces(meta, true)) meta.DeleteProperty(item.schema, item.path);
}

}  // namespace

void TXMPMeta::Initialize() {
  const Quiet quiet;
  if (!xmp_init()) throw GOSimpleException(GOCode::kXMPStart);
}

void TXMPMeta::Terminate() {
  const Quiet quiet;
  xmp_terminate();
}

bool TXMPMeta::RegisterNamespace(const std::string& uri, const std::string& prefix) {
  const Quiet quiet;
  const Text registered;
  if (xmp_register_namespace(uri.c_str(), prefix.c_str(), registered)) return true;
  // Without an error, the failure only means that the URI keeps another prefix.
  if (xmp_get_error() != 0) Check(false);
  return false;
}

bool TXMPMeta::GetNamespacePrefix(const std::string& uri, std::string& prefix) {
  const Quiet quiet;
  const Text text;
  if (!xmp_namespace_prefix(uri.c_str(), text)) return false;
  prefix = text.View();
  return true;
}

bool TXMPMeta::GetNamespaceURI(const std::string& prefix, std::string& uri) {
  const Quiet quiet;
  const Text text;
  if (!xmp_prefix_namespace_uri(prefix.c_str(), text)) return false;
  uri = text.View();
  return true;
}

TXMPMeta::TXMPMeta() : handle_(xmp_new_empty()) {}

// The header holds the handle as void*, which keeps exempi's types out of it; they are cast back
// for the calls.
TXMPMeta::~TXMPMeta() { xmp_free(static_cast<XmpPtr>(handle_)); }

std::unique_ptr<TXMPMeta> TXMPMeta::Parse(std::string_view packet) {
  const std::string guarded = AddGuards(packet);
  XmpPtr handle;
  {
    const Quiet quiet;
    handle = xmp_new(guarded.data(), guarded.size());
  }
  if (!handle) return nullptr;
  std::unique_ptr<TXMPMeta> meta(new TXMPMeta(handle));
  // A difference in size means that guards were added, and these must not show up as items.
  if (guarded.size() != packet.size()) RemoveGuards(*meta);
  return meta;
}

// Changes the tree for a while: each alternative in need gets a guard, which is gone again before
// the function returns or reports a failed write.
void TXMPMeta::Serialize(std::string& packet) {
  const std::vector<Place> places = FindPlaces(*this, false);
  for (const Place& array : places) {
    AppendArrayItem(array.schema, array.path, kIsAltText, "");
    // FindPlaces returns arrays of exactly two items, so the one just appended is number 3.
    SetProperty(array.schema, array.path + "[3]/?xml:lang", "x-guard");
  }
  const Text text;
  bool done;
  {
    const Quiet quiet;
    constexpr std::uint32_t kPadding = 75;
    done = xmp_serialize_and_format(static_cast<XmpPtr>(handle_), text, 0, kPadding, "", "", 0);
  }
  // Comes before the throw, so that a failed write does not leave guards among the properties.
  if (!places.empty()) RemoveGuards(*this);
  if (!done) throw GOSimpleException(GOCode::kXMPSerialize);
  packet = text.View();
  if (!places.empty()) CutGuards(packet);
}

TXMPMeta::Status TXMPMeta::GetProperty(const std::string& schema, const std::string& path, std::string* value,
                                       std::uint32_t* options) const {
  const Quiet quiet;
  const Text text;
  std::uint32_t bits = 0;
  const Status status =
      StatusOf(xmp_get_property(static_cast<XmpPtr>(handle_), schema.c_str(), path.c_str(), text, &bits));
  // Emptied when nothing is found, whereas GetArrayItem leaves its value alone. Both outputs may
  // be null.
  if (value) *value = status == kFound ? text.View() : std::string_view();
  if (options) *options = bits;
  return status;
}

TXMPMeta::Status TXMPMeta::GetArrayItem(const std::string& schema, const std::string& path, std::int32_t index,
                                        std::string& value) const {
  const Quiet quiet;
  const Text text;
  const Status status =
      StatusOf(xmp_get_array_item(static_cast<XmpPtr>(handle_), schema.c_str(), path.c_str(), index, text, nullptr));
  if (status == kFound) value = text.View();
  return status;
}

bool TXMPMeta::DoesPropertyExist(const std::string& schema, const std::string& path) const {
  const Quiet quiet;
  return xmp_has_property(static_cast<XmpPtr>(handle_), schema.c_str(), path.c_str());
}

void TXMPMeta::SetProperty(const std::string& schema, const std::string& path, const std::string& value,
                           std::uint32_t form) {
  const Quiet quiet;
  // Lets a value take the place of one with another form, such as a text that of an array.
  constexpr std::uint32_t kDeleteExisting = 0x20000000;
  Check(xmp_set_property(static_cast<XmpPtr>(handle_), schema.c_str(), path.c_str(), value.c_str(),
                         form | kDeleteExisting));
}

// Index counts from 1. With kInsertBefore in options the item is added in front of that index
// instead of replacing it.
void TXMPMeta::SetArrayItem(const std::string& schema, const std::string& path, std::int32_t index,
                            const std::string& value, std::uint32_t options) {
  const Quiet quiet;
  Check(xmp_set_array_item(static_cast<XmpPtr>(handle_), schema.c_str(), path.c_str(), index, value.c_str(), options));
}

void TXMPMeta::AppendArrayItem(const std::string& schema, const std::string& path, std::uint32_t form,
                               const std::string& value) {
  const Quiet quiet;
  // The form is that of the array; the 0 is for the item, which is a simple value.
  Check(xmp_append_array_item(static_cast<XmpPtr>(handle_), schema.c_str(), path.c_str(), form, value.c_str(), 0));
}

bool TXMPMeta::DeleteProperty(const std::string& schema, const std::string& path) {
  const Quiet quiet;
  return xmp_delete_property(static_cast<XmpPtr>(handle_), schema.c_str(), path.c_str());
}

// Walks from the property down, so an array or struct is set before its parts.
void TXMPMeta::CopySubtree(const TXMPMeta& source, const std::string& schema, const std::string& from,
                           const std::string& to) {
  constexpr std::uint32_t kForm = 0x1F00;
  for (TXMPIterator node(source, schema, TXMPIterator::kAllNodes, from); node.Next();) {
    // Only the length of from is cut off, so it has to be spelled as the iterator gives it, with
    // its prefix. Copying "dc:title" to "dc:subject" turns "dc:title[1]" into "dc:subject[1]". The
    // mask keeps the bits for structs and arrays and drops others, such as kIsSchema.
    SetProperty(schema, to + node.GetPath().substr(from.size()), node.GetValue(), node.GetOptions() & kForm);
  }
}

TXMPIterator::TXMPIterator(const TXMPMeta& meta, const std::string& schema, std::uint32_t options,
                           const std::string& path) {
  const Quiet quiet;
  handle_ = xmp_iterator_new(static_cast<XmpPtr>(meta.handle_), schema.c_str(), path.c_str(),
                             static_cast<XmpIterOptions>(options));
  Check(handle_ != nullptr);
}

TXMPIterator::~TXMPIterator() { xmp_iterator_free(static_cast<XmpIteratorPtr>(handle_)); }

// Overwrites the strings behind GetPath() and the other getters, so what is needed beyond the next
// call has to be copied. At the end they still hold the last node.
bool TXMPIterator::Next() {
  const Quiet quiet;
  const Text schema, path, value;
  if (!xmp_iterator_next(static_cast<XmpIteratorPtr>(handle_), schema, path, value, &options_)) return false;
  schema_ = schema.View(), path_ = path.View(), value_ = value.View();
  return true;
}
