/*
 * Builds PDF files from short descriptions and turns parsed objects and page contents back into
 * text that tests can compare. Add sorts the sections of a description into the members of
 * TestPdf; GetBytes then fills in defaults, numbers the objects and writes body, cross-reference
 * table and trailer by hand. In the other direction DescribeObject walks an object graph, and
 * DescribeContents has the library rewrite each page before it reads the streams. The helpers work
 * on plain strings, so entries reach the file as the test wrote them.
 */
#include "tests/VisitorFrameworkLayer/shared/TestPdf.h"

#include <algorithm>
#include <cstdio>
#include <sstream>

#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/core/GOVCollector.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "VisitorFrameworkLayer/base/GOVKinds.h"
#include "pdf-core/objects/GAObjectUtilities.h"
#include "tests/SourceFolder.h"
#include "tests/TestFolder.h"

namespace {

// Pages, annotations and the remaining objects count up from fixed numbers, so a description can
// refer to them: the first annotation is "201 0 R". Numbers 1 to 4 are taken in GetBytes. An "obj"
// section with a number that is handed out there is overwritten.
constexpr int kFirstPage = 101, kFirstAnnotation = 201, kFirstOther = 301;

std::string Trimmed(const std::string& text) {
  // Text of blanks alone has no first character to keep; npos must not reach substr, which would
  // throw.
  const std::size_t first = text.find_first_not_of(" \t\r\n");
  return first == std::string::npos ? "" : text.substr(first, text.find_last_not_of(" \t\r\n") - first + 1);
}

std::string TakeWord(std::string& text) {
  // Only a blank ends a word, not a line feed. Without a blank the whole text is the word and the
  // rest becomes empty.
  const std::string word = text.substr(0, text.find(' '));
  text = Trimmed(text.substr(word.size()));
  return word;
}

// \n, \r and \xFF; other backslashes are those of PDF.
std::string Unescaped(const std::string& text) {
  std::string bytes;
  for (std::size_t i = 0; i < text.size(); ++i) {
    // For a backslash at the very end text[i + 1] is the string's terminating null, so the
    // backslash is copied as it stands.
    const char next = text[i] == '\\' ? text[i + 1] : 0;
    if (next == 'n' || next == 'r') {
      bytes += text[++i] == 'n' ? '\n' : '\r';
    } else if (next == 'x') {
      bytes += static_cast<char>(std::stoi(text.substr(i + 2, 2), nullptr, 16));
      // Together with the step of the loop this passes the four characters of an escape such as
      // \xFF.
      i += 3;
    } else {
      bytes += text[i];
    }
  }
  return bytes;
}

// The entries, and those of the defaults whose keys they lack.
std::string WithDefaults(std::string entries, const std::map<std::string, std::string>& defaults) {
  std::string keys;  // of the outermost dictionary, and names among its values
  int depth = 0;
  for (const char c : entries) {
    // "<<" counts two levels and ">>" takes them back, so only names at depth 0 are collected.
    // From "/A<</Rect 1>>" the key /A is kept and /Rect is not, so a default /Rect would still be
    // added.
    depth += (c == '<' || c == '[') - (c == '>' || c == ']');
    // The blank before a slash separates names written without a gap: "/Type/Page" becomes "/Type
    // /Page".
    if (depth == 0 && c == '/') keys += ' ';
    keys += depth == 0 && (c == '/' || std::isalnum(static_cast<unsigned char>(c))) ? c : ' ';
  }
  for (const auto& [key, value] : defaults) {
    // The blank after the key keeps /N from being found in /Name; the one after keys lets the last
    // name match too.
    if ((keys + ' ').find(key + ' ') == std::string::npos) entries += ' ' + key + ' ' + value;
  }
  return entries;
}

// From "<<entries>> data", or from the data alone.
std::string MakeStream(const std::string& text, std::map<std::string, std::string> defaults = {}) {
  std::size_t end = 0;
  // Stops behind the bracket that closes the outermost dictionary. For "<<>> q" the depth runs 1,
  // 2, 1, 0 and end is 4; the data then starts at 5, past one blank. Text that does not start with
  // "<<" leaves end at 0 and is all data.
  for (int depth = 0; text.starts_with("<<") && end < text.size() && (end == 0 || depth > 0); ++end) {
    depth += (text[end] == '<') - (text[end] == '>');
  }
  const std::string data = text.substr(end > 0 ? std::min(end + 1, text.size()) : 0);
  // Counted from the data, but still a default: a description that gives its own /Length keeps it,
  // even a wrong one.
  defaults["/Length"] = std::to_string(data.size());
  return "<<" + WithDefaults(end > 0 ? text.substr(2, end - 4) : "", defaults) + ">>\nstream\n" + data + "\nendstream";
}

std::string Ref(int number) { return std::to_string(number) + " 0 R"; }

std::string Squeezed(const std::string& text) {
  std::istringstream words(text);
  std::string squeezed;
  for (std::string word; words >> word;) squeezed += (squeezed.empty() ? "" : " ") + word;
  return squeezed;
}

std::string Decoded(const GAObject& stream) {
  GBuffer data;
  GAStream::FromObject(stream).GetDecodedData(data);
  return data.ToStdString();
}

// The vector open holds the containers on the way from the root to this object.
std::string DescribeWithin(const GAObject& object, std::vector<GAObject>& open) {
  if (object.IsNull()) return "null";
  if (object.Is(kGABool)) return GABool::FromObject(object).GetValue() ? "true" : "false";
  if (object.Is(kGANumber)) return GString::GStringFromDouble(GANumber::FromObject(object).GetDouble(), 4).ToUTF8();
  if (object.Is(kGAName)) return '/' + std::string(GAName::FromObject(object).GetName().View());
  if (object.Is(kGAString)) return '(' + GAString::FromObject(object).GetText().ToUTF8() + ')';
  // An object inside itself is cut off here, which ends the recursion on a cycle. As it is popped
  // on leaving, an object that is referred to twice side by side is written out both times.
  if (std::find(open.begin(), open.end(), object) != open.end()) return "...";
  open.push_back(object);
  std::string text;
  GAObject member;
  if (object.Is(kGAArray)) {
    for (GAArrayIterator i(GAArray::FromObject(object)); i.Next(member);) text += ' ' + DescribeWithin(member, open);
    text = '[' + Trimmed(text) + ']';
  } else {
    // The map sorts the entries by key, so the order in the file does not affect the text.
    std::map<std::string, std::string> entries;
    GInternedName key;
    for (GADictIterator i(GAGetDictOf(object)); i.Next(key, member);) {
      // Parent and P are left out only where they are dictionaries; a P that is a number, say, is
      // still written.
      const bool leadsUp = member.Is(kGADict) && (key == "Parent"_name || key == "P"_name);
      if (!leadsUp && !(object.Is(kGAStream) && key == "Length"_name)) {
        entries[std::string(key.View())] = DescribeWithin(member, open);
      }
    }
    for (const auto& entry : entries) text += " /" + entry.first + ' ' + entry.second;
    text = "<<" + Trimmed(text) + ">>";
    if (object.Is(kGAStream)) text += " stream " + Squeezed(Decoded(object)) + " endstream";
  }
  open.pop_back();
  return text;
}

// Replaces each name by the resource it stands for, so the result does not depend on how resources
// are named. With a form that paints "0 0 9 9 re f", "/Fm0 Do" becomes "{ 0 0 9 9 re f } Do".
// Names without a resource stay as they are.
std::string DescribeContent(const std::string& content, const GAObject& resources) {
  std::istringstream words(content);
  std::string text;
  // The word is appended in the step of the loop, which also runs after continue; the body only
  // has to change it.
  for (std::string word; words >> word; text += word + ' ') {
    if (word[0] != '/' || !resources.Is(kGADict)) continue;
    GAObject category, resource;
    // The categories are searched in turn and the first hit ends the search, whatever operator
    // uses the name.
    for (GADictIterator i(GADict::FromObject(resources)); resource.IsNull() && i.NextValue(category);) {
      if (category.Is(kGADict)) resource = GADict::FromObject(category).Get(GInternedName(word.c_str() + 1));
    }
    if (resource.Is(kGAStream) && GAIsName(GAGetDictOf(resource).Get("Subtype"_name), "Form"_name)) {
      const GADict form = GAGetDictOf(resource);
      // Names in a form are looked up in the form's own resources, not in those of the page.
      word = "{ " + DescribeContent(Decoded(resource), form.Get("Resources"_name)) + '}';
    } else if (!resource.IsNull()) {
      word = DescribeObject(resource);
    }
  }
  return text;
}

// Marks page and form contents as modified, so that UpdateContent writes them anew even though
// nothing was edited.
class RewriteEverything final : public GOVCollector {
 public:
  RewriteEverything() : GOVCollector(GOVKinds::kPageAndFormContents) {}
  void BeginContent(GOContent& content) override { content.SetModified(); }
};

}  // namespace

// Empty pieces are kept, and an empty text gives one empty piece. The separator must not be empty,
// or the search would never advance.
std::vector<std::string> SplitTrimmed(const std::string& text, const std::string& separator) {
  std::vector<std::string> pieces;
  for (std::size_t at = 0, end = 0; end != std::string::npos; at = end + separator.size()) {
    end = text.find(separator, at);
    pieces.push_back(Trimmed(text.substr(at, end - at)));
  }
  return pieces;
}

// The first page must exist before Add runs, as sections are stored in it without a "next".
TestPdf::TestPdf(const std::string& description) : pages_(1) { Add(description); }

// Page contents are cleared and forms and patterns replaced from the first on. Annotations, page
// entries, resources and the plain sections are added to those already there.
TestPdf TestPdf::WithContents(const std::string& description) const {
  TestPdf other = *this;
  for (Page& page : other.pages_) page.content.clear();
  other.Add(description);
  return other;
}

void TestPdf::Add(const std::string& description) {
  // These start at zero in each call, which is why a second description begins again at the first
  // page and at /Fm0.
  std::size_t page = 0, form = 0, pattern = 0;
  const auto put = [](std::vector<std::string>& list, std::size_t index, const std::string& text) {
    list.resize(std::max(list.size(), index + 1));
    list[index] = text;
  };
  const std::map<std::string, std::string*> plain = {{"root", &root_}, {"info", &info_}, {"trailer", &trailer_},
                                                     {"head", &head_}, {"tail", &tail_}, {"file", &file_}};
  for (const std::string& section : SplitTrimmed(description, " & ")) {
    std::string rest = section;
    const std::string word = TakeWord(rest);
    const auto takeNumber = [&] { return std::stoi(TakeWord(rest)); };
    if (const auto known = plain.find(word); known != plain.end()) {
      *known->second += Unescaped(rest);
    } else if (word == "version") {
      version_ = rest;
    } else if (word == "next") {
      // The larger size is kept, so a copy made by WithContents does not lose pages that its
      // description does not reach.
      pages_.resize(std::max(pages_.size(), ++page + 1));
    } else if (word == "page") {
      pages_[page].entries += ' ' + Unescaped(rest);
    } else if (word == "annot") {
      pages_[page].annotations.push_back(Unescaped(rest));
    } else if (word == "form") {
      put(forms_, form++, Unescaped(rest));
    } else if (word == "pattern") {
      put(patterns_, pattern++, Unescaped(rest));
    } else if (word == "res") {
      const std::string category = TakeWord(rest);
      resources_[category] += ' ' + Unescaped(rest);
    } else if (word == "obj" || word == "stream") {
      // Has to come before rest is used below, as it takes the number off its front. stoi throws
      // if there is none.
      const int number = takeNumber();
      objects_[number] = word == "obj" ? Unescaped(rest) : MakeStream(Unescaped(rest));
    } else {
      // A section with no known first word is content, so the whole section is added and not just
      // rest. Several on one page are joined by line feeds.
      pages_[page].content += (pages_[page].content.empty() ? "" : "\n") + Unescaped(section);
    }
  }
}

std::string TestPdf::GetBytes() const {
  // With a "file" section the bytes are those of that file, and the other sections are not used. A
  // path without a leading slash counts from the source folder.
  if (!file_.empty()) return ReadTestFile(GPathName(file_[0] == '/' ? file_ : GetSourcePath(file_)));
  constexpr int kRoot = 1, kTree = 2, kResources = 3, kInfo = 4;
  // Working on copies keeps the method const, and repeated calls give the same bytes.
  std::map<int, std::string> objects = objects_;
  std::map<std::string, std::string> resources = resources_;
  int nextOther = kFirstOther, nextAnnotation = kFirstAnnotation;
  const auto add = [&](const std::string& object) {
    objects[nextOther] = object;
    return Ref(nextOther++);
  };

  std::string kids;
  for (int i = 0; i < static_cast<int>(pages_.size()); ++i) {
    std::map<std::string, std::string> defaults = {
        {"/Type", "/Page"}, {"/Parent", Ref(kTree)}, {"/MediaBox", "[0 0 200 200]"}, {"/Resources", Ref(kResources)}};
    // The empty dictionary in front keeps content that itself starts with "<<" from being read as
    // the stream's entries.
    if (!pages_[i].content.empty()) defaults["/Contents"] = add(MakeStream("<<>> " + pages_[i].content));
    std::string annotations;
    for (const std::string& entries : pages_[i].annotations) {
      objects[nextAnnotation] = "<<" + WithDefaults(entries, {{"/Type", "/Annot"}, {"/Rect", "[10 10 50 50]"}}) + ">>";
      annotations += Ref(nextAnnotation++) + ' ';
    }
    if (!annotations.empty()) defaults["/Annots"] = '[' + annotations + ']';
    objects[kFirstPage + i] = "<<" + WithDefaults(pages_[i].entries, defaults) + ">>";
    kids += Ref(kFirstPage + i) + ' ';
  }
  for (std::size_t i = 0; i < forms_.size(); ++i) {
    // Forms are named /Fm0, /Fm1 and so on in the order of the description. They refer to the
    // shared resources by number, so that object can be written later.
    resources["XObject"] += " /Fm" + std::to_string(i) + ' ' +
                            add(MakeStream(forms_[i], {{"/Type", "/XObject"},
                                                       {"/Subtype", "/Form"},
                                                       {"/BBox", "[0 0 200 200]"},
                                                       {"/Resources", Ref(kResources)}}));
  }
  for (std::size_t i = 0; i < patterns_.size(); ++i) {
    resources["Pattern"] += " /T" + std::to_string(i) + ' ' +
                            add(MakeStream(patterns_[i], {{"/PatternType", "1"},
                                                          {"/PaintType", "1"},
                                                          {"/TilingType", "1"},
                                                          {"/BBox", "[0 0 10 10]"},
                                                          {"/XStep", "10"},
                                                          {"/YStep", "10"},
                                                          {"/Resources", Ref(kResources)}}));
  }

  // What is at hand is in the file only when something names it.
  const std::string shading =
      "<</ShadingType 2/ColorSpace/DeviceRGB/Coords[0 0 200 0]"
      "/Function<</FunctionType 2/Domain[0 1]/C0[1 0 0]/C1[0 0 1]/N 1>>>>";
  const std::string atHand[][3] = {
      {"Font", "/F1 ", "<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/WinAnsiEncoding>>"},
      {"XObject", "/Im0 ",
       MakeStream("<</Type/XObject/Subtype/Image/Width 2/Height 2/BitsPerComponent 8"
                  "/ColorSpace/DeviceRGB/Filter/ASCIIHexDecode>> FF0000 00FF00 0000FF 808080>")},
      {"Shading", "/Sh0 ", shading},
      {"Pattern", "/P0 ", "<</PatternType 2/Shading" + shading + ">>"}};
  for (const auto& row : atHand) {
    const auto names = [&](const auto& entry) { return entry.second.find(row[1]) != std::string::npos; };
    // Runs after pages, forms and patterns are in objects, because their streams are searched for
    // the name. A resource that the description defines under the same name wins. The blank in
    // "/F1 " keeps /F10 from counting as a use.
    if (std::any_of(objects.begin(), objects.end(), names) && std::none_of(resources.begin(), resources.end(), names)) {
      resources[row[0]] += ' ' + row[1] + add(row[2]);
    }
  }
  // Built only now, when no category can gain another entry.
  objects[kResources] = "<<";
  for (const auto& category : resources) objects[kResources] += '/' + category.first + "<<" + category.second + ">>";
  objects[kResources] += ">>";
  objects[kRoot] = "<<" + WithDefaults(root_, {{"/Type", "/Catalog"}, {"/Pages", Ref(kTree)}}) + ">>";
  objects[kTree] = "<</Type/Pages/Count " + std::to_string(pages_.size()) + "/Kids[" + kids + "]>>";
  if (!info_.empty()) objects[kInfo] = "<<" + info_ + ">>";

  std::string bytes = "%PDF-" + version_ + "\n%\xE2\xE3\xCF\xD3\n", table = "xref\n0 1\n0000000000 65535 f \n";
  for (const auto& object : objects) {
    char entry[48];
    // Each object gets a subsection of its own, so gaps between the numbers need no free entries.
    // The offset is the size of bytes before the object is appended, so this must come first.
    std::snprintf(entry, sizeof(entry), "%d 1\n%010zu 00000 n \n", object.first, bytes.size());
    table += entry;
    bytes += std::to_string(object.first) + " 0 obj\n" + object.second + "\nendobj\n";
  }
  std::map<std::string, std::string> trailer = {{"/Root", Ref(kRoot)},
                                                {"/Size", std::to_string(objects.rbegin()->first + 1)}};
  if (!info_.empty()) trailer["/Info"] = Ref(kInfo);
  // Offsets count from "%PDF", so text from a "head" section moves the file without changing them.
  // The table directly follows bytes, whose size is therefore the startxref value. A "tail" takes
  // the place of the last line feed and must bring its own if it needs one.
  return head_ + bytes + table + "trailer\n<<" + WithDefaults(trailer_, trailer) + ">>\nstartxref\n" +
         std::to_string(bytes.size()) + "\n%%EOF" + (tail_.empty() ? "\n" : tail_);
}

std::string DescribeObject(const GAObject& object) {
  std::vector<GAObject> open;
  return DescribeWithin(object, open);
}

std::string DescribeContents(GODocument& document) {
  const auto guard = GOContextGuard::GOContextGuardDocument(document);
  std::string text;
  for (std::int32_t i = 0; i < document.GetPageCount(); ++i) {
    const GSharedObject<GOPage> page = document.GetPage(i);
    const auto pageGuard = GOContextGuard::GOContextGuardPage(page.Get());
    RewriteEverything rewrite;
    page->Accept(rewrite);
    // The order matters: Accept marks the contents, this call writes them, and only then are
    // streams and resources read, so that the names in both belong together.
    page->UpdateContent(false);
    GTable<GAStream> streams;
    page->CollectContentStreams(streams);
    // Written even after a page without content, so pages keep their position in the text.
    if (i > 0) text += "& next & ";
    for (const GAStream& stream : streams)
      text += DescribeContent(Decoded(stream), page->GetGAObject().Get("Resources"_name));
  }
  return Trimmed(text);
}
