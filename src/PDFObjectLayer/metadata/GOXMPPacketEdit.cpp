/*
 * Changes the text of an XMP packet directly, without building a tree and writing it out again, so
 * that what an edit doesn't touch stays as it was. TagReader walks the tags and keeps depth and
 * namespaces in scope; the functions tell descriptions, properties, lists and items apart by their
 * depth below rdf:RDF. What they find becomes Edits, which are offsets into the unchanged packet
 * with new text, and Apply builds the new packet from them in one go. Views and offsets taken from
 * a packet are void once Apply has replaced it.
 */
#include "PDFObjectLayer/metadata/GOXMPPacketEdit.h"

#include <algorithm>
#include <map>
#include <vector>

namespace {

constexpr std::string_view kRDF = "http://www.w3.org/1999/02/22-rdf-syntax-ns#";
constexpr std::string_view kSpace = " \t\r\n";

// Walks the start and end tags of XML. All views lie in the text.
class TagReader {
 public:
  // The value lies between the quotes; the whole runs from the name through the closing quote, so
  // that an edit can drop the attribute or swap only its value.
  struct Attribute {
    std::string_view name, value, whole;
  };
  // The end is one behind the closing bracket. A self-closing tag both opens and closes, so code
  // that waits for either flag handles it without a second tag.
  struct Tag {
    std::size_t begin = 0, end = 0;
    std::size_t depth = 0;  // of the element; 1 for the root
    bool opens = false, closes = false;
    std::string_view name;
    std::vector<Attribute> attributes;
  };
  explicit TagReader(std::string_view text) : text_(text) {}

  // Needs the same Tag that the call before filled in: its closes flag tells that an element
  // ended. That scope is dropped only now, so its prefixes still resolve while the caller looks at
  // the closing tag. False at the end of the text and for a tag that breaks off.
  bool Next(Tag& tag) {
    if (tag.closes && !open_.empty()) {
      for (const std::string_view prefix : open_.back()) uris_[prefix].pop_back();
      open_.pop_back();
    }
    if (!FindTag()) return false;
    tag = {};
    tag.begin = at_++;
    tag.opens = !text_.substr(at_).starts_with('/');
    if (tag.opens) open_.emplace_back();
    at_ += tag.opens ? 0 : 1;
    // The element of an end tag is still on the stack here, so both its tags get the same depth: 2
    // and 2 for a child of the root.
    tag.depth = open_.size();
    tag.name = ReadUntil(" \t\r\n/>");
    while ((at_ = text_.find_first_not_of(kSpace, at_)) != text_.npos && text_[at_] != '/' && text_[at_] != '>') {
      const std::size_t begin = at_;
      const std::string_view name = ReadUntil(" \t\r\n=");
      ReadUntil("\"'");
      if (at_ == text_.size() || !tag.opens) return false;
      // The stop character is taken before the position moves on, so the quote that opens the
      // value also ends it and the other kind may occur inside.
      const std::string_view value = ReadUntil(text_.substr(at_++, 1));
      if (at_++ == text_.size()) return false;
      tag.attributes.push_back({name, value, text_.substr(begin, at_ - begin)});
      if (name == "xmlns" || name.starts_with("xmlns:")) {
        // The part up to the colon has six characters, so xmlns:dc gives dc; plain xmlns has five
        // and gives the empty prefix of the default namespace. The scope notes the prefix so that
        // its value can be popped with the element.
        uris_[open_.back().emplace_back(name.substr(std::min<std::size_t>(6, name.size())))].push_back(value);
      }
    }
    if (at_ == text_.npos) return false;
    tag.closes = !tag.opens || text_[at_] == '/';
    if ((at_ = text_.find('>', at_)) == text_.npos) return false;
    tag.end = ++at_;
    return true;
  }

  // What a name means at the last tag.
  bool Is(std::string_view name, std::string_view uri, std::string_view localName) const {
    return GetLocalName(name) == localName && GetNamespace(name) == uri;
  }
  static std::string_view GetLocalName(std::string_view name) { return name.substr(name.find(':') + 1); }
  // A name without colon is looked up under the empty prefix. A prefix that went out of scope
  // keeps an empty list in the map, which counts as undeclared.
  std::string_view GetNamespace(std::string_view name) const {
    const std::size_t colon = name.find(':');
    const auto found = uris_.find(name.substr(0, colon == name.npos ? 0 : colon));
    return found == uris_.end() || found->second.empty() ? std::string_view() : found->second.back();
  }
  // All prefixes that hold at the last tag, with what they stand for.
  std::map<std::string_view, std::string_view> GetNamespaces() const {
    std::map<std::string_view, std::string_view> namespaces;
    for (const auto& [prefix, uris] : uris_) {
      if (!uris.empty() && !prefix.empty()) namespaces.emplace(prefix, uris.back());
    }
    return namespaces;
  }
  // One that the last tag declares; empty when there is none.
  std::string_view FindPrefix(std::string_view uri) const {
    // Needs an open element, which is certain after a start tag. Prefixes inherited from outer
    // elements are not considered.
    for (const std::string_view prefix : open_.back()) {
      if (!prefix.empty() && uris_.at(prefix).back() == uri) return prefix;
    }
    return {};
  }

 private:
  bool FindTag() {
    while ((at_ = text_.find('<', at_)) != text_.npos) {
      const std::string_view rest = text_.substr(at_);
      if (!rest.starts_with("<!") && !rest.starts_with("<?")) return true;
      // Comments and CDATA sections may contain what looks like tags, so each is skipped to its
      // own terminator; other declarations and processing instructions end at the first closing
      // bracket.
      at_ = text_.find(rest.starts_with("<!--") ? "-->" : rest.starts_with("<![") ? "]]>" : ">", at_);
    }
    return false;
  }
  std::string_view ReadUntil(std::string_view stops) {
    const std::size_t begin = at_;
    at_ = std::min(text_.find_first_of(stops, at_), text_.size());
    return text_.substr(begin, at_ - begin);
  }

  std::string_view text_;
  std::size_t at_ = 0;
  std::vector<std::vector<std::string_view>> open_;                 // the prefixes that each open element declares
  std::map<std::string_view, std::vector<std::string_view>> uris_;  // the last one holds
};

// Replaces the bytes from begin up to but not including end; equal offsets insert. A default one
// changes nothing.
struct Edit {
  std::size_t begin = 0, end = 0;
  std::string text;
};

std::string Join(std::initializer_list<std::string_view> parts) {
  std::string text;
  for (const std::string_view part : parts) text += part;
  return text;
}

// Prefers the place where the property already is, as attribute or element, and adds it only when
// all of rdf:RDF lacks it. The value goes in as it is, so it must already be escaped for XML.
// Without rdf:RDF the result is an empty edit.
Edit FindEdit(std::string_view packet, std::string_view schema, std::string_view prefix, std::string_view name,
              std::string_view value) {
  const auto element = [&](std::string_view own) {
    return Join({"<", own, ":", name, ">", value, "</", own, ":", name, ">"});
  };
  Edit addition;
  std::string_view about;
  std::size_t top = 0;  // the depth of rdf:RDF
  TagReader reader(packet);
  for (TagReader::Tag tag; reader.Next(tag);) {
    if (top == 0) {
      if (!tag.closes && reader.Is(tag.name, kRDF, "RDF")) top = tag.depth;
    } else if (tag.depth == top) {
      // The end tag of rdf:RDF: the property was not found. If no description declares the schema
      // either, a new one goes in front of this tag, with the prefix that rdf:RDF uses and the
      // last about attribute seen, so that it describes the same resource.
      if (!addition.text.empty()) break;
      const std::string description = Join({tag.name.substr(0, tag.name.find(':') + 1), "Description"});
      return {tag.begin, tag.begin,
              Join({"<", description, " ", about, " xmlns:", prefix, "=\"", schema, "\">", element(prefix), "</",
                    description, ">\n"})};
    } else if (tag.depth == top + 1 && tag.opens) {
      for (const TagReader::Attribute& attribute : tag.attributes) {
        if (attribute.name == "about" || reader.Is(attribute.name, kRDF, "about")) about = attribute.whole;
        if (!reader.Is(attribute.name, schema, name)) continue;
        const auto begin = static_cast<std::size_t>(attribute.value.data() - packet.data());
        return {begin, begin + attribute.value.size(), std::string(value)};
      }
      const std::string_view own = reader.FindPrefix(schema);
      // Only a candidate, since a later description may still hold the property; the first one
      // that declares the schema is kept. A self-closing description has no content, so it gets an
      // attribute before its last two characters, any other an element right behind its start tag.
      if (own.empty() || !addition.text.empty()) continue;
      addition = tag.closes ? Edit{tag.end - 2, tag.end - 2, Join({" ", own, ":", name, "=\"", value, "\""})}
                            : Edit{tag.end, tag.end, element(own)};
    } else if (tag.depth == top + 2 && reader.Is(tag.name, schema, name)) {
      // An empty property element is opened up: its final slash and bracket give way to the value
      // and an end tag.
      if (tag.closes) return {tag.end - 2, tag.end, Join({">", value, "</", tag.name, ">"})};
      const std::size_t begin = tag.end;
      // Tags inside the property lie deeper, so the next one at this depth is its end tag, and
      // everything before it goes, lists included. If the text breaks off first, nothing is
      // changed.
      while (reader.Next(tag)) {
        if (tag.depth == top + 2) return {begin, tag.begin, std::string(value)};
      }
      return {};
    }
  }
  return addition;
}

// A tag of rdf:RDF, or just behind its start tag.
bool FindRDF(TagReader& reader, TagReader::Tag& tag) {
  while (reader.Next(tag)) {
    if (!tag.closes && reader.Is(tag.name, kRDF, "RDF")) return true;
  }
  return false;
}

struct Items {
  struct Place {
    std::size_t begin = 0, end = 0;
  };
  std::vector<Place> places;
  std::map<std::string_view, std::string_view> namespaces;
  std::size_t end = std::string_view::npos;  // where more can go
};

// The list lies one level below the property and the items two: with rdf:RDF at depth 2, the
// property is at 4, the list at 5 and its items at 6. The search stops with the first list. The
// end stays npos when the property has no list or a self-closing one.
Items FindItems(std::string_view packet, std::string_view schema, std::string_view name) {
  Items items;
  TagReader reader(packet);
  TagReader::Tag tag;
  if (!FindRDF(reader, tag)) return items;
  const std::size_t property = tag.depth + 2;
  bool isInside = false;
  while (reader.Next(tag) && tag.depth > property - 2) {
    if (tag.depth == property && tag.opens) isInside = reader.Is(tag.name, schema, name);
    if (!isInside || tag.depth <= property || tag.depth > property + 2) continue;
    if (tag.depth == property + 1) {
      // Taken at the start tag of the list, so these are the declarations that the items inherit,
      // not their own.
      if (tag.opens) items.namespaces = reader.GetNamespaces();
      if (!tag.closes) continue;
      if (!tag.opens) items.end = tag.begin;
      break;
    }
    if (tag.opens) items.places.push_back({tag.begin, 0});
    if (tag.closes) items.places.back().end = tag.end;
  }
  return items;
}

// Old packets tell their length in their header.
void UpdateLength(std::string& packet, std::size_t former) {
  const std::size_t at = std::string_view(packet).substr(0, packet.find("?>")).find(" bytes=");
  if (at == packet.npos || !packet.starts_with("<?xpacket ")) return;
  // Eight characters are the blank, the word with its equals sign, and the opening quote, so this
  // is the first digit.
  const std::size_t begin = std::min(at + 8, packet.size());
  std::string told = packet.substr(begin, packet.find_first_of("\"'", begin) - begin);
  // A number that was not the size before the edit is left alone.
  if (told != std::to_string(former)) return;
  // Writing the number can change the size again, hence the loop. If a packet of 998 bytes grows
  // to 1000, writing 1000 makes it 1001; the next round writes 1001, which then agrees.
  for (std::string length; (length = std::to_string(packet.size())) != told; told = length) {
    packet.replace(begin, told.size(), length);
  }
}

// They are in order.
void Apply(const std::vector<Edit>& edits, std::string& packet) {
  if (edits.empty()) return;
  std::string edited;
  std::size_t copied = 0;
  // Edits must ascend and not overlap, as the offsets refer to the old text and the unsigned
  // difference would wrap otherwise.
  for (const Edit& edit : edits) {
    edited.append(packet, copied, edit.begin - copied).append(edit.text);
    copied = edit.end;
  }
  edited.append(packet, copied);
  const std::size_t former = packet.size();
  packet = std::move(edited);
  UpdateLength(packet, former);
}

}  // namespace

void GOSetPacketValue(std::string& packet, std::string_view schema, std::string_view prefix, std::string_view name,
                      std::string_view value) {
  Apply({FindEdit(packet, schema, prefix, name, value)}, packet);
}

// Asks the test about the properties of each description, whether written as attributes or as
// elements. A description that loses all of its properties goes as a whole; one that was empty
// before stays.
void GORemovePacketProperties(std::string& packet, const GOPacketPropertyTest& isMeant) {
  std::vector<Edit> edits;
  TagReader reader(packet);
  TagReader::Tag tag;
  if (!FindRDF(reader, tag)) return;
  const std::size_t top = tag.depth;
  // Moves back over the white space in front, so that no gap or blank line remains.
  const auto behindText = [&](std::size_t at) { return packet.find_last_not_of(kSpace, at - 1) + 1; };
  std::size_t begin = 0, earlier = 0, property = 0;
  bool isEmpty = false, isRemoved = false;
  while (reader.Next(tag) && tag.depth > top) {
    if (tag.depth == top + 1) {
      if (tag.opens) {
        begin = tag.begin;
        earlier = edits.size();
        isEmpty = reader.Is(tag.name, kRDF, "Description");
      }
      for (const TagReader::Attribute& attribute : tag.attributes) {
        // Namespace declarations, xml: attributes and about are no properties: they are neither
        // tested nor do they keep a description alive.
        if (attribute.name.starts_with("xml") || TagReader::GetLocalName(attribute.name) == "about") continue;
        const auto at = static_cast<std::size_t>(attribute.whole.data() - packet.data());
        if (isMeant(reader.GetNamespace(attribute.name), TagReader::GetLocalName(attribute.name))) {
          edits.push_back({behindText(at), at + attribute.whole.size(), {}});
        } else {
          isEmpty = false;
        }
      }
      // One edit for the whole element replaces those for its parts, which would overlap it. A
      // line feed right behind goes too.
      if (tag.closes && isEmpty && edits.size() > earlier) {
        edits.resize(earlier);
        edits.push_back({begin, tag.end + (packet.compare(tag.end, 1, "\n") == 0), {}});
      }
    } else if (tag.depth == top + 2) {
      if (tag.opens) {
        property = tag.begin;
        isRemoved = isMeant(reader.GetNamespace(tag.name), TagReader::GetLocalName(tag.name));
        isEmpty = isEmpty && isRemoved;
      }
      if (tag.closes && isRemoved) edits.push_back({behindText(property), tag.end, {}});
    }
  }
  Apply(edits, packet);
}

// Maps the local name of each property of the schema to Bag, Seq or Alt, or to an empty text when
// it is no such list. Alt remains only if all its items have a language.
std::map<std::string, std::string> GOGetPacketForms(std::string_view packet, std::string_view schema) {
  std::map<std::string, std::string> forms;
  TagReader reader(packet);
  TagReader::Tag tag;
  if (!FindRDF(reader, tag)) return forms;
  const std::size_t top = tag.depth;
  std::string* form = nullptr;
  while (reader.Next(tag) && tag.depth > top) {
    if (!tag.opens) continue;
    const auto add = [&](std::string_view name) {
      // A map doesn't move its entries when others are added, so the pointer stays valid for the
      // deeper tags of the property.
      return reader.GetNamespace(name) == schema ? &forms[std::string(TagReader::GetLocalName(name))] : nullptr;
    };
    if (tag.depth == top + 1) {
      for (const TagReader::Attribute& attribute : tag.attributes) add(attribute.name);
    } else if (tag.depth == top + 2) {
      form = add(tag.name);
    } else if (tag.depth == top + 3 && form) {
      for (const char* list : {"Bag", "Seq", "Alt"}) {
        if (reader.Is(tag.name, kRDF, list)) *form = list;
      }
    } else if (tag.depth == top + 4 && form && *form == "Alt" &&
               std::ranges::none_of(tag.attributes, [](const auto& at) { return at.name == "xml:lang"; })) {
      // One item without xml:lang is enough; the form is no longer Alt then, so further items are
      // not looked at.
      form->clear();
    }
  }
  return forms;
}

// Moves the property element into a description of its own at the end of rdf:RDF. Nothing happens
// when it is absent or already the only property element.
void GOSeparatePacketProperty(std::string& packet, std::string_view schema, std::string_view name) {
  TagReader reader(packet);
  TagReader::Tag tag;
  if (!FindRDF(reader, tag)) return;
  const std::size_t top = tag.depth;
  std::string_view element;
  std::string start = "\n      <rdf:Description";
  bool hasOthers = false;
  while (reader.Next(tag) && tag.depth > top) {
    if (tag.depth == top + 1 && tag.opens) {
      for (const TagReader::Attribute& attribute : tag.attributes) {
        if (reader.Is(attribute.name, kRDF, "about")) start += Join({" ", attribute.whole});
      }
    }
    if (tag.depth != top + 2) continue;
    if (!reader.Is(tag.name, schema, name)) {
      hasOthers = true;
    } else if (tag.closes) {
      // For a separate end tag, the view kept at the start tag tells where the element begins; a
      // self-closing one begins at this tag.
      const std::size_t begin = tag.opens ? tag.begin : static_cast<std::size_t>(element.data() - packet.data());
      element = std::string_view(packet).substr(begin, tag.end - begin);
      // Must happen before the next tag is read, while the scope of the element still holds. The
      // new description doesn't inherit what the old one declared, so the prefixes that the moved
      // tags use are declared again.
      for (const auto& [prefix, uri] : reader.GetNamespaces()) {
        if (uri == kRDF || element.find(Join({"<", prefix, ":"})) == element.npos) continue;
        start += Join({"\n            xmlns:", prefix, "=\"", uri, "\""});
      }
    } else {
      // Only the start of this view matters until the end tag gives it its length.
      element = std::string_view(packet).substr(tag.begin);
    }
  }
  if (element.empty() || !hasOthers) return;
  const auto begin = static_cast<std::size_t>(element.data() - packet.data());
  const auto behindText = [&](std::size_t at) { return packet.find_last_not_of(kSpace, at - 1) + 1; };
  const std::size_t end = behindText(tag.begin);
  // The removal comes first because the element lies before the end of rdf:RDF. Join copies the
  // element into the second edit before the packet is replaced.
  Apply({{behindText(begin), begin + element.size(), {}},
         {end, end, Join({start, ">\n         ", element, "\n      </rdf:Description>"})}},
        packet);
}

// Puts the description before the end tag of rdf:RDF, with the about value that the packet uses.
// False, with the packet unchanged, when there is no rdf:RDF or the description doesn't begin as
// kStart does.
bool GOAddPacketDescription(std::string& packet, std::string_view description) {
  TagReader reader(packet);
  TagReader::Tag tag;
  if (!FindRDF(reader, tag)) return false;
  const std::size_t top = tag.depth;
  std::string_view about = "\"\"";
  while (reader.Next(tag) && tag.depth > top) {
    if (tag.depth != top + 1) continue;
    for (const TagReader::Attribute& attribute : tag.attributes) {
      if (!attribute.value.empty() && TagReader::GetLocalName(attribute.name) == "about") {
        // Keeps the quotes, as the default does, so the value can be written without choosing any.
        // The last one that isn't empty wins.
        about = attribute.whole.substr(attribute.whole.find_first_of("\"'"));
      }
    }
  }
  constexpr std::string_view kStart = "<rdf:Description rdf:about=\"\"";
  // Another depth means that reading broke off inside rdf:RDF, so there is no end tag to insert
  // before.
  if (tag.depth != top || !description.starts_with(kStart)) return false;
  // The prefix rdf is declared on the description itself, since the packet may use another one for
  // that namespace.
  Apply({{tag.begin, tag.begin,
          Join({"<rdf:Description rdf:about=", about, " xmlns:rdf=\"", kRDF, "\"", description.substr(kStart.size()),
                "\n"})}},
        packet);
  return true;
}

// Gives the items as text that can stand outside the packet, one after the other with a line feed
// behind each. Empty when the list is absent or has none.
std::string GOGetPacketItems(const std::string& packet, std::string_view schema, std::string_view name) {
  const Items items = FindItems(packet, schema, name);
  std::string texts;
  for (const auto& [begin, end] : items.places) {
    const std::string item = packet.substr(begin, end - begin);
    const std::size_t nameEnd = item.find_first_of(" \t\r\n/>", 1);
    texts.append(item, 0, nameEnd);
    for (const auto& [prefix, uri] : items.namespaces) {
      // The declaration goes right behind the element name. This is a plain text search, so a
      // prefix f is also found in rdf: and declared without need, which does no harm.
      if (item.find(Join({prefix, ":"})) != item.npos) texts += Join({" xmlns:", prefix, "=\"", uri, "\""});
    }
    texts.append(item, nameEnd).append("\n");
  }
  return texts;
}

// The items go in behind the existing ones, just before the end tag of the list. False when there
// is no list with an end tag; an absent or self-closing list is not created here.
bool GOAddPacketItems(std::string& packet, std::string_view schema, std::string_view name, std::string_view items) {
  const std::size_t end = FindItems(packet, schema, name).end;
  if (end == packet.npos) return false;
  Apply({{end, end, std::string(items)}}, packet);
  return true;
}

void GORemovePacketItems(std::string& packet, std::string_view schema, std::string_view name,
                         const std::vector<std::int32_t>& indices) {
  const Items items = FindItems(packet, schema, name);
  std::vector<Edit> edits;
  // Indices count from 1 and must ascend without duplicates, as Apply requires. A single one
  // beyond the last item leaves the whole packet unchanged, because nothing is applied before all
  // are checked.
  for (const std::int32_t index : indices) {
    if (index > static_cast<std::int32_t>(items.places.size())) return;
    const auto& [begin, end] = items.places[index - 1];
    edits.push_back({begin, end, {}});
  }
  Apply(edits, packet);
}
