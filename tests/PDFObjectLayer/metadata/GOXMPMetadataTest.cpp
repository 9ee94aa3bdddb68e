/*
 * Checks how XMP metadata are read, changed and written, and what the visitors find or mend when
 * such metadata hang in a PDF. Packet wraps a few properties into a whole packet, OpenWith puts
 * one packet at the catalog and one at a page, and Visit walks the tree from the root and hands
 * back the visitor with its counts. Tests of a single packet mostly serialize it and search or
 * parse the result, so they judge what is written and not just the state in memory. Expected
 * counts cover both packets of a document, which is why many tests give the page a packet without
 * faults.
 */
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "PDFObjectLayer/metadata/GAVMetadataVisitors.h"
#include "PDFObjectLayer/metadata/GOXMPPropertyIterator.h"
#include "tests/BrokenFile.h"
#include "tests/PDFObjectLayer/ObjectModelTest.h"

namespace {

constexpr char kDC[] = "http://purl.org/dc/elements/1.1/";
constexpr char kXMP[] = "http://ns.adobe.com/xap/1.0/";

// The prefixes are declared here so that the properties can use them without declarations of their
// own. Others, such as pdf and tiff, have to be declared by the property itself.
// NamespacesOfDescriptions counts on eight declarations with dc as the first.
std::string Packet(const std::string& properties) {
  return "<?xpacket begin=\"\" id=\"W5M0MpCehiHzreSzNTczkc9d\"?><x:xmpmeta xmlns:x=\"adobe:ns:meta/\"><rdf:RDF "
         "xmlns:rdf=\"http://www.w3.org/1999/02/22-rdf-syntax-ns#\"><rdf:Description rdf:about=\"\" "
         "xmlns:dc=\"http://purl.org/dc/elements/1.1/\" xmlns:xmpMM=\"http://ns.adobe.com/xap/1.0/mm/\" "
         "xmlns:stEvt=\"http://ns.adobe.com/xap/1.0/sType/ResourceEvent#\" xmlns:my=\"http://example.org/my/\" "
         "xmlns:pdfaExtension=\"http://www.aiim.org/pdfa/ns/extension/\" "
         "xmlns:pdfaSchema=\"http://www.aiim.org/pdfa/ns/schema#\" "
         "xmlns:pdfaProperty=\"http://www.aiim.org/pdfa/ns/property#\" "
         "xmlns:pdfaid=\"http://www.aiim.org/pdfa/ns/id/\">" +
         properties + "</rdf:Description></rdf:RDF></x:xmpmeta><?xpacket end=\"w\"?>";
}

std::string Replaced(std::string text, const std::string& from, const std::string& to) {
  // The search goes on behind the inserted text, so a replacement may contain what it replaces, as
  // when "</pdfaSchema:prefix>" is extended by a further element. An empty from would be found
  // again and again without end.
  for (std::size_t at = 0; (at = text.find(from, at)) != text.npos; at += to.size()) text.replace(at, from.size(), to);
  return text;
}

class GOXMPMetadataTest : public ObjectModelTest {
 protected:
  // A catalog and a page with these metadata.
  std::unique_ptr<GODocument> OpenWith(const std::string& catalogs, const std::string& pages,
                                       const std::string& entries = "") {
    // Length counts the packet alone, not the line break before endstream. The extra entries go
    // into both streams, so a filter given here is counted twice, once for the catalog and once
    // for the page.
    const auto stream = [&](const std::string& packet) {
      return "<< /Type /Metadata /Subtype /XML /Length " + std::to_string(packet.size()) + entries + " >> stream\n" +
             packet + "\nendstream endobj ";
    };
    // Object 4 is the metadata of the catalog and object 5 that of the page.
    return Open(
        "1 0 obj << /Type /Catalog /Pages 2 0 R /Metadata 4 0 R >> endobj 2 0 obj << /Type /Pages /Count 1 "
        "/Kids [3 0 R] >> endobj 3 0 obj << /Type /Page /Parent 2 0 R /Metadata 5 0 R >> endobj 4 0 obj " +
        stream(catalogs) + "5 0 obj " + stream(pages));
  }
  // The visitor is taken by value and returned, so the caller's object keeps its initial count and
  // even a const one can be used for several walks.
  template <class Visitor>
  static Visitor Visit(GODocument& document, Visitor visitor) {
    GAVTraverseDeep(visitor, document.GetGADocRef().GetRoot());
    return visitor;
  }
};

// A new visitor for each call lets every count begin at zero. The walk changes the document, so a
// second call tells whether the first one left anything to do.
std::int32_t CountChanges(GODocument& document) {
  GAVChangePDFAXMPSchemas visitor;
  GAVTraverseDeep(visitor, document.GetGADocRef().GetRoot());
  return visitor.GetCount();
}

GString Text(const char* text) { return GString::FromUTF8(text); }

// A property that exists in another form than the one asked for gives kBadPath, and only a missing
// one gives kAbsent.
TEST_F(GOXMPMetadataTest, FormsAreToldApart) {
  GOXMPMetadata xmp;
  GTable<GString> items;
  GString text = Text("old");
  EXPECT_EQ(xmp.GetText(kXMP, "Nickname", text), GOXMPMetadata::kAbsent);
  // The old content must be gone, or a caller who ignores the result would take it for the value.
  EXPECT_TRUE(text.IsEmpty());
  // The angle brackets need escaping and the umlaut takes two bytes in UTF-8, so this value shows
  // whether writing and parsing again keep a text whole.
  xmp.SetText(kXMP, "Nickname", Text("<ä>"));
  xmp.SetSeqItems(kDC, "creator", {Text("a"), Text("b")});
  xmp.SetBagItems(kDC, "subject", {Text("c, d")});
  EXPECT_EQ(xmp.GetBagItems(kDC, "creator", items), GOXMPMetadata::kBadPath);
  EXPECT_EQ(xmp.GetSeqItems(kDC, "subject", items), GOXMPMetadata::kBadPath);
  EXPECT_EQ(xmp.GetBagItems(kXMP, "Nickname", items), GOXMPMetadata::kBadPath);
  GBuffer packet;
  xmp.Serialize(packet);
  GOXMPMetadata again(packet);
  EXPECT_EQ(again.GetText(kXMP, "Nickname", text), GOXMPMetadata::kFound);
  EXPECT_EQ(text, Text("<ä>"));
  EXPECT_EQ(again.GetSeqItems(kDC, "creator", items), GOXMPMetadata::kFound);
  EXPECT_EQ(items.GetCount(), 2);
  // An empty list removes the property instead of leaving an empty array behind.
  again.SetSeqItems(kDC, "creator", {});
  EXPECT_FALSE(again.DoesPropertyExist(kDC, "creator"));
  EXPECT_THROW(again.SetText("http://example.org/unknown/", "a", text), GOSimpleException);
}

// The time is never moved to another zone: 03:04:05 at -02'30' keeps its hour and its offset both
// ways. Only the spelling of a zero offset changes, as +00'00' comes back as Z, which is why the
// third column is needed.
TEST_F(GOXMPMetadataTest, DatesKeepTheirZone) {
  const struct {
    const char *pdf, *xmp, *again;
  } kCases[] = {{"D:20240102030405Z", "2024-01-02T03:04:05Z", "D:20240102030405Z"},
                {"D:20240102000000+00'00'", "2024-01-02T00:00:00Z", "D:20240102000000Z"},
                {"D:20240102030405-02'30'", "2024-01-02T03:04:05-02:30", "D:20240102030405-02'30'"}};
  for (const auto& [pdf, expected, again] : kCases) {
    GOXMPMetadata xmp;
    GString text;
    xmp.SetDate(kXMP, "CreateDate", Text(pdf));
    xmp.GetText(kXMP, "CreateDate", text);
    EXPECT_EQ(text.ToUTF8(), expected);
    EXPECT_EQ(xmp.GetDate(kXMP, "CreateDate", text), GOXMPMetadata::kFound);
    EXPECT_EQ(text.ToUTF8(), again);
  }
  GOXMPMetadata xmp;
  // Setting a date that can't be parsed throws, but text already in the metadata that is no date
  // counts as an absent date when read. Month 13 and hour 99 show that the ranges are checked too,
  // not just the pattern.
  EXPECT_THROW(xmp.SetDate(kXMP, "CreateDate", Text("yesterday")), GOSimpleException);
  for (const char* bad : {"", "soon", "2024-13-01", "2024-01-01T99:00:00Z"}) {
    GString text;
    xmp.SetText(kXMP, "CreateDate", Text(bad));
    EXPECT_EQ(xmp.GetDate(kXMP, "CreateDate", text), GOXMPMetadata::kAbsent) << bad;
  }
}

// Setting the default text must leave the other languages alone, whether there is one or several,
// and also when the packet is written and read again between the changes.
TEST_F(GOXMPMetadataTest, DefaultLanguageChangesAlone) {
  for (const char* languages : {"de", "de fr"}) {
    std::string items = "<rdf:li xml:lang=\"x-default\">Hello</rdf:li>";
    // Each language takes two letters and perhaps a blank. In "de fr" the first step is 3, because
    // at[2] is the blank, and the second is 2, which lands on the terminator.
    for (const char* at = languages; *at; at += at[2] ? 3 : 2) {
      items += "<rdf:li xml:lang=\"" + std::string(at, 2) + "\">" + std::string(at, 2) + "</rdf:li>";
    }
    // The empty rdf:Alt ahead of the title and the blank inside the start tag are valid XML, and
    // neither may lead the change to the wrong place.
    GOXMPMetadata xmp(GBuffer(Packet("<dc:rights><rdf:Alt/></dc:rights><dc:title><rdf:Alt >" + items +
                                     "</rdf:Alt></dc:title><my:own>1</my:own>")));
    GBuffer packet;
    // The default becomes Other, then Two, then Other again. Each round starts from the packet
    // that the last one wrote, so anything left over from a change would show up in the end.
    for (int i = 0; i < 3; ++i) {
      xmp.SetLangAltDefault(kDC, "title", Text(i == 1 ? "Two" : "Other"));
      xmp.Serialize(packet);
      xmp.SetPacket(packet);
    }
    const std::string text = packet.ToStdString();
    EXPECT_NE(text.find("x-default\">Other<"), text.npos) << text;
    EXPECT_NE(text.find("\"de\">de<"), text.npos) << text;
    // This name must not get into the written packet.
    EXPECT_EQ(text.find("x-guard"), text.npos) << text;
  }
}

// A language whose text equals the old default follows the new one: "de" goes from Alt to Neu,
// while "fr" keeps Vieux. The result is the same if the packet has no x-default and "de" merely
// comes first; an x-default item is then added.
TEST_F(GOXMPMetadataTest, LanguagesThatRepeatTheDefaultChangeWithIt) {
  const std::string german = "<rdf:li xml:lang=\"de\">Alt</rdf:li>", french = "<rdf:li xml:lang=\"fr\">Vieux</rdf:li>";
  for (const std::string& first : {std::string(), std::string("<rdf:li xml:lang=\"x-default\">Alt</rdf:li>")}) {
    GOXMPMetadata xmp(GBuffer(Packet("<dc:title><rdf:Alt>" + first + german + french + "</rdf:Alt></dc:title>")));
    xmp.SetLangAltDefault(kDC, "title", Text("Neu"));
    GBuffer packet;
    xmp.Serialize(packet);
    for (const char* item : {"x-default\">Neu<", "\"de\">Neu<", "\"fr\">Vieux<"}) {
      EXPECT_NE(packet.View().find(item), std::string_view::npos) << item << packet.View();
    }
  }
}

// Here the new text is already that of "de", and "en" keeps Report although it repeats the old
// default. This is the exception to the test above, where such a language changes along.
TEST_F(GOXMPMetadataTest, TitleOfAnotherLanguageLeavesTheRest) {
  const std::string both = "<rdf:li xml:lang=\"en\">Report</rdf:li><rdf:li xml:lang=\"de\">Bericht</rdf:li>";
  for (const std::string& first : {std::string(), std::string("<rdf:li xml:lang=\"x-default\">Report</rdf:li>")}) {
    GOXMPMetadata xmp(GBuffer(Packet("<dc:title><rdf:Alt>" + first + both + "</rdf:Alt></dc:title>")));
    xmp.SetLangAltDefault(kDC, "title", Text("Bericht"));
    GBuffer packet;
    xmp.Serialize(packet);
    for (const char* item : {"x-default\">Bericht<", "\"en\">Report<", "\"de\">Bericht<"}) {
      EXPECT_NE(packet.View().find(item), std::string_view::npos) << item << packet.View();
    }
  }
}

// The same packet is converted to each encoding and has to come out as UTF-8 with its umlaut and
// sharp s intact. Nothing may be printed to stderr on the way.
TEST_F(GOXMPMetadataTest, PacketsInOtherEncodingsAreRead) {
  const std::string packet = Packet(
      "<dc:title><rdf:Alt><rdf:li xml:lang=\"x-default\">Size</rdf:li><rdf:li xml:lang=\"de\">Größe</rdf:li></rdf:Alt>"
      "</dc:title>");
  testing::internal::CaptureStderr();
  for (const std::string encoding :
       {"ISO-8859-1", "UTF-16", "UTF-16BE", "UTF-16LE", "UTF-32", "UTF-32BE", "UTF-32LE"}) {
    // The declaration already names the target encoding while the file is still UTF-8. It becomes
    // true only when iconv has converted the whole text, declaration included.
    WriteTestFile(folder_ / "packet", "<?xml version=\"1.0\" encoding=\"" + encoding + "\"?>" + packet);
    GBuffer out;
    GOXMPMetadata(GBuffer(Run("iconv -f UTF-8 -t " + encoding + " " + (folder_ / "packet").GetNative())))
        .Serialize(out);
    EXPECT_NE(out.View().find("\"de\">Größe<"), std::string_view::npos) << encoding;
  }
  EXPECT_EQ(testing::internal::GetCapturedStderr(), "");
}

// The toolkit reads these as other names of the default text of dc:description.
TEST_F(GOXMPMetadataTest, AlternativesUnderOtherNamesKeepTheirLanguages) {
  const std::string items =
      "<rdf:Alt><rdf:li xml:lang=\"x-default\">A subject</rdf:li><rdf:li xml:lang=\"de\">Thema</rdf:li></rdf:Alt>";
  const auto written = [](const std::string& properties) {
    GBuffer packet;
    GOXMPMetadata(GBuffer(Packet(properties))).Serialize(packet);
    return packet.ToStdString();
  };
  const std::string expected = written("<dc:description>" + items + "</dc:description>");
  // Without this line the comparisons below would also hold if the German text were lost in every
  // case.
  EXPECT_NE(expected.find("Thema"), std::string::npos);
  EXPECT_EQ(written("<pdf:Subject xmlns:pdf=\"http://ns.adobe.com/pdf/1.3/\">" + items + "</pdf:Subject>"), expected);
  EXPECT_EQ(written("<tiff:ImageDescription xmlns:tiff=\"http://ns.adobe.com/tiff/1.0/\">" + items +
                    "</tiff:ImageDescription>"),
            expected);
  // An item without a language in a Seq has to be read like the x-default item of an Alt. The
  // pattern "li>A" matches just the start tag, since no A follows the end tag.
  const std::string item = "<rdf:li>A subject</rdf:li>";
  EXPECT_EQ(written("<dc:description><rdf:Seq>" + item + "</rdf:Seq></dc:description>"),
            written("<dc:description><rdf:Alt>" + Replaced(item, "li>A", "li xml:lang=\"x-default\">A") +
                    "</rdf:Alt></dc:description>"));
}

// The iterator stands before the first property, so Next has to succeed before GetCurrent is used,
// and on empty metadata the first Next already fails.
TEST_F(GOXMPMetadataTest, IteratesOverTopLevelPropertiesOnce) {
  GOXMPMetadata xmp;
  EXPECT_FALSE(GOXMPPropertyIterator(xmp).Next());
  xmp.SetSeqItems(kDC, "creator", {Text("a"), Text("b"), Text("c")});
  xmp.SetText(kXMP, "Nickname", Text("n"));
  const auto walk = [&](GOXMPPropertyIterator::Scope scope) {
    std::string all;
    for (GOXMPPropertyIterator i(xmp, scope); i.Next();) all += i.GetCurrent().path + "=" + i.GetCurrent().value + " ";
    return all;
  };
  // At the top level an array is one entry with an empty value, named without its prefix. Among
  // the leaves each item has its own entry, with prefixed paths and indices that start at 1.
  EXPECT_EQ(walk(GOXMPPropertyIterator::kTopLevel), "creator= Nickname=n ");
  EXPECT_EQ(walk(GOXMPPropertyIterator::kLeaves), "dc:creator[1]=a dc:creator[2]=b dc:creator[3]=c xmp:Nickname=n ");
}

// The steps build on each other: two packets are broken, one is repaired, one is left, and that
// one is removed. With false the visitor only repairs and leaves the rest in place; with true it
// removes what is still broken.
TEST_F(GOXMPMetadataTest, BrokenMetadataAreRepairedOrRemoved) {
  // A lone byte FC is not valid UTF-8 but is ü in Latin-1, so this packet can be repaired without
  // loss, unlike the page's "<no XML".
  const std::string latin = Packet("<dc:source>\xFC</dc:source>");
  auto document = OpenWith(latin, "<no XML");
  EXPECT_EQ(Visit(*document, GAVCheckMetadataWellFormed()).GetCount(), 2);
  const auto repaired = Visit(*document, GAVRemoveNonWellFormedMetadata(false));
  EXPECT_EQ(repaired.GetRepairedCount(), 1);
  EXPECT_EQ(repaired.GetRemovedCount(), 0);
  EXPECT_EQ(Visit(*document, GAVCheckMetadataWellFormed()).GetCount(), 1);
  EXPECT_EQ(Visit(*document, GAVRemoveNonWellFormedMetadata(true)).GetRemovedCount(), 1);
  EXPECT_EQ(Visit(*document, GAVCheckMetadataWellFormed()).GetCount(), 0);
  GBuffer packet;
  ASSERT_TRUE(GOXMPMetadata::ReadMetadataStream(document->GetGADocRef(), packet));
  // The catalog's packet survived both visitors, and its byte FC has become a ü in UTF-8.
  EXPECT_NE(packet.View().find("ü"), std::string_view::npos);
}

// Checks would miss what the metadata say, and a history count as changed by others.
TEST_F(GOXMPMetadataTest, WhatCantBeReadForAMomentIsNotDamaged) {
  const auto document = OpenWith(Packet("<dc:source>a</dc:source>") + std::string(100000, ' '), Packet(""));
  const GADoc& doc = document->GetGADocRef();
  GOXMPMetadata xmp;
  // The stream is looked up while the file can still be read, so the failure below concerns its
  // data.
  EXPECT_TRUE(doc.GetRoot().Get("Metadata"_name).Is(kGAStream));
  {
    // The braces end the life of broken before the second load. A failed read has to throw instead
    // of returning false, so that it can't be mistaken for a document without metadata, and the
    // same xmp must be able to load afterwards.
    const BrokenFile broken(doc.GetPathName());
    ASSERT_TRUE(broken.WasOpen());
    EXPECT_THROW(xmp.LoadFromDocument(doc), GException);
  }
  EXPECT_TRUE(xmp.LoadFromDocument(doc));
  EXPECT_TRUE(xmp.DoesPropertyExist(kDC, "source"));
}

// A hundred levels are read, but two hundred thousand have to be turned down as not well-formed
// rather than exhaust the parser.
TEST_F(GOXMPMetadataTest, EndlessNestingIsNoMetadata) {
  for (const auto& [levels, isRead] : {std::pair(100, true), std::pair(200000, false)}) {
    std::string open, close;
    for (int i = 0; i < levels; ++i) {
      // The end tag inside the comment and the "/>" inside the attribute value are mere text.
      // Taken for markup, they would make the nesting look flatter than it is.
      open += "<my:a rdf:parseType='Resource'><!-- </my:a> --><my:b my:c=\"/>\"/>";
      close += "</my:a>";
    }
    EXPECT_EQ(GOXMPMetadata(GBuffer(Packet(open + close))).IsWellFormed(), isRead);
  }
}

// XML 1.0 forbids U+0001 and U+FFFE, the latter written here as EF BF BE, and "]]>" may not stand
// unescaped in text. Whatever a caller sets, the packet has to remain well-formed.
TEST_F(GOXMPMetadataTest, NoTextSpoilsThePacket) {
  GOXMPMetadata xmp;
  xmp.SetText(kXMP, "Nickname", Text("a\x01]]>"));
  xmp.SetText(kXMP, "Label", Text("\xEF\xBF\xBE"));
  GBuffer packet;
  xmp.Serialize(packet);
  EXPECT_TRUE(GOXMPMetadata::IsWellFormedPacket(packet));
}

TEST_F(GOXMPMetadataTest, HeadersAndFiltersAreCounted) {
  // The text "bytes=" in a property must not count, since only the attributes of the packet header
  // matter.
  const std::string good = Packet("<dc:source>bytes=</dc:source>");
  std::string old = good;
  // The first "?>" closes the header that begins the packet, so both attributes land there. A
  // header with two of them still counts once.
  old.insert(old.find("?>"), " bytes=\"9\" encoding=\"UTF-8\"");
  EXPECT_EQ(Visit(*OpenWith(good, old), GAVCheckDeprecatedXMPAttr()).GetCount(), 1);
  EXPECT_EQ(Visit(*OpenWith(good, old), GAVCheckMetadataFilter()).GetCount(), 0);
  // Even an empty filter array counts, and it is in both streams.
  EXPECT_EQ(Visit(*OpenWith(good, old, " /Filter []"), GAVCheckMetadataFilter()).GetCount(), 2);
}

// Each entry holds the URI first and the prefix second, in the order of the declarations. A packet
// that isn't well-formed gives false.
TEST_F(GOXMPMetadataTest, NamespacesOfDescriptions) {
  GOXMPMetadata::Namespaces namespaces;
  EXPECT_TRUE(GOXMPMetadata::CollectDescriptionNamespaces(GBuffer(Packet("")), namespaces));
  ASSERT_EQ(namespaces.GetCount(), 8);
  EXPECT_EQ(namespaces[0].first.View(), kDC);
  EXPECT_EQ(namespaces[0].second.View(), "dc");
  EXPECT_FALSE(GOXMPMetadata::CollectDescriptionNamespaces(GBuffer(Packet("<a>")), namespaces));
}

// Describes the namespace of "my" with a single property, "own". The arguments go into the XML
// unescaped, and the result needs the pdfa prefixes that Packet declares.
std::string Described(const std::string& valueType, const std::string& category = "external") {
  return "<pdfaExtension:schemas><rdf:Bag><rdf:li "
         "rdf:parseType=\"Resource\"><pdfaSchema:schema>Mine</pdfaSchema:schema>"
         "<pdfaSchema:namespaceURI>http://example.org/my/</pdfaSchema:namespaceURI><pdfaSchema:prefix>my"
         "</pdfaSchema:prefix><pdfaSchema:property><rdf:Seq><rdf:li rdf:parseType=\"Resource\"><pdfaProperty:name>own"
         "</pdfaProperty:name><pdfaProperty:valueType>" +
         valueType + "</pdfaProperty:valueType><pdfaProperty:category>" + category +
         "</pdfaProperty:category><pdfaProperty:description>d</pdfaProperty:description></rdf:li></rdf:Seq>"
         "</pdfaSchema:property></rdf:li></rdf:Bag></pdfaExtension:schemas>";
}

// A property of a standard schema needs no description, while "my:own" is a fault until a schema
// in the same packet describes it.
TEST_F(GOXMPMetadataTest, PropertiesHaveToBeDescribedForPDFA) {
  const std::string own = "<my:own>1</my:own>";
  const struct {
    std::string properties;
    std::int32_t faults;
  } kCases[] = {
      {"<dc:source>s</dc:source><dc:title><rdf:Alt><rdf:li xml:lang=\"x-default\">t</rdf:li></rdf:Alt></dc:title>", 0},
      {own, 1},
      {own + Described("Text"), 0},
      {own + Replaced(Described("Text"), "</pdfaSchema:prefix>",
                      "</pdfaSchema:prefix><pdfaSchema:valueType><rdf:Seq/></pdfaSchema:valueType>"),
       0},
      {own + Described("bag Text"), 0},
      {own + Described("Bag Text"), 0},
      {own + Described("text"), 0},
      {own + Described("Unknown"), 2},  // the description and the property
      {own + Described("Text", "External"), 1},
      {"<xmpMM:History><rdf:Seq><rdf:li rdf:parseType=\"Resource\"><stEvt:action>a</stEvt:action></rdf:li></rdf:Seq>"
       "</xmpMM:History>",
       0},
      {"<xmpMM:History><rdf:Seq><rdf:li rdf:parseType=\"Resource\"><stEvt:other>a</stEvt:other></rdf:li></rdf:Seq>"
       "</xmpMM:History>",
       1},
  };
  for (const auto& [properties, faults] : kCases) {
    // The page's packet has no properties, so the count is that of the catalog alone.
    auto document = OpenWith(Packet(properties), Packet(""));
    EXPECT_EQ(Visit(*document, GAVCheckPDFAXMPSchemas(GOPDFAStandard::kPDFA1)).GetCount(), faults) << properties;
  }
  // These sizes have to be changed along with the predefined tables.
  EXPECT_EQ(GOPDFAPredefinedSchemas().size(), 11u);
  EXPECT_EQ(GOPDFAPredefinedValueTypes().size(), 14u);
  // An array type is its kind in either case, exactly one blank or tab, and then the item type.
  // Two blanks, a vertical tab or a missing item type are refused.
  for (const char* type : {"seq Text", "alt Thumbnail", "bag\tText", "Seq Text"})
    EXPECT_TRUE(GOPDFAIsArrayTypeName(type)) << type;
  for (const char* type : {"seq  Text", "seq\vText", "seq "}) {
    EXPECT_FALSE(GOPDFAIsArrayTypeName(type)) << type;
  }
}

// Each packet is judged by itself, whatever came before it.
TEST_F(GOXMPMetadataTest, PDFAPrefixesAreThoseOfThePacket) {
  const std::string good = Packet("<my:own>1</my:own>" + Described("Text"));
  const std::string schema = Replaced(good, "pdfaSchema", "schema");
  const std::string inner = "<dc:source xmlns:id=\"http://www.aiim.org/pdfa/ns/id/\">s</dc:source>";
  // Other prefixes for the schema and the property namespace make one fault together, while pdfaID
  // adds a second one although nothing in the packet uses it. The last case shows that a
  // declaration on an inner element counts too. The good packet in second place must not inherit a
  // fault from the one before it.
  const std::pair<std::string, std::int32_t> kCases[] = {{schema, 1},
                                                         {good, 0},
                                                         {Replaced(schema, "pdfaProperty", "property"), 1},
                                                         {Replaced(schema, "pdfaid", "pdfaID"), 2},
                                                         {Packet(inner), 1}};
  for (const auto& [packet, faults] : kCases) {
    auto document = OpenWith(packet, good);
    EXPECT_EQ(Visit(*document, GAVCheckPDFAXMPSchemas(GOPDFAStandard::kPDFA1)).GetCount(), faults) << packet;
  }
}

// The extension schemas are written in a last rdf:Description of their own, behind the other
// properties and without the declaration of "my", which they only mention as text. Both
// descriptions keep the same rdf:about.
TEST_F(GOXMPMetadataTest, DescriptionsOfSchemasStandApart) {
  const std::string packet = Replaced(Packet("<my:own>1</my:own><dc:source>s</dc:source>" + Described("Text")),
                                      "rdf:about=\"\"", "rdf:about=\"urn:1\"");
  GBuffer first, second;
  GOXMPMetadata(GBuffer(packet)).Serialize(first);
  const std::string text = first.ToStdString();
  const std::size_t behind = text.rfind("<rdf:Description rdf:about=\"urn:1\"");
  EXPECT_LT(text.find("<my:own>"), behind);
  EXPECT_LT(text.find("<dc:source>"), behind);
  EXPECT_GT(text.find("<pdfaExtension:schemas>"), behind);
  EXPECT_EQ(text.find("xmlns:my", behind), text.npos);
  GOXMPMetadata(first).Serialize(second);
  // Writing must settle at once: parsing the output and writing it again may not change a byte.
  EXPECT_EQ(second.ToStdString(), text);
}

// Namespaces seen in one packet must not decide the prefixes in the next. The same prefix is used
// for another URI and the same URI under another prefix, and each time the output has to differ
// from the first only by that replacement.
TEST_F(GOXMPMetadataTest, PrefixesDoNotDependOnEarlierPackets) {
  const auto written = [](const std::string& packet) {
    GBuffer out;
    GOXMPMetadata(GBuffer(packet)).Serialize(out);
    return out.ToStdString();
  };
  const std::string packet = Packet("<my:own><rdf:Bag><rdf:li>my: xmlns:my=\"</rdf:li></rdf:Bag></my:own>");
  const std::string first = written(packet);
  EXPECT_EQ(written(Replaced(packet, "org/my", "org/yours")), Replaced(first, "org/my", "org/yours"));
  const auto renamed = [](const std::string& text) {
    // The patterns reach past the prefix so that they miss the item's text, which looks like a
    // prefix and a declaration but has to stay as it is.
    return Replaced(Replaced(text, "my:own", "mine:own"), "xmlns:my=\"h", "xmlns:mine=\"h");
  };
  EXPECT_EQ(written(renamed(packet)), renamed(first));
  // One takes the prefix that the other one had before.
  const std::string two =
      written(Replaced(Replaced(Packet("<q:own>1</q:own><my:own>2</my:own>"), "org/my", "org/third"),
                       "xmlns:my=", "xmlns:q=\"http://example.org/my/\" xmlns:my="));
  EXPECT_NE(two.find("<q:own>1"), two.npos) << two;
  EXPECT_NE(two.find("<my:own>2"), two.npos) << two;
  // The PDF/A identification is the exception: its prefix is put right instead of being kept.
  const std::string wrong = Replaced(Packet("<pdfaid:part>1</pdfaid:part>"), "pdfaid", "pdfaID");
  EXPECT_NE(written(wrong).find("<pdfaid:part>"), std::string::npos);

  // Braces are needed, as with parentheses this would declare a function that takes a parameter
  // named packet.
  GOXMPMetadata xmp{GBuffer(packet)};
  xmp.ReparseWithNamespaces({{GBuffer("http://example.org/my/"), GBuffer("mine")}});
  GBuffer out;
  xmp.Serialize(out);
  EXPECT_EQ(out.ToStdString(), renamed(first));
}

// A cut-off packet, a missing end tag and plain text are beyond repair. They count as not
// repaired, and their bytes must be unchanged even after the document has been saved.
TEST_F(GOXMPMetadataTest, WhatCannotBeRepairedStaysAsItIs) {
  const std::string whole = Packet("<dc:source>precious</dc:source>");
  for (const std::string& packet :
       {whole.substr(0, whole.find("</dc:source>")), Replaced(whole, "</dc:source>", ""), std::string("precious")}) {
    auto document = OpenWith(packet, whole);
    EXPECT_EQ(Visit(*document, GAVRemoveNonWellFormedMetadata(false)).GetRepairedCount(), 0) << packet;
    document->Save(GADocSaveParams(0, folder_ / "saved.pdf"));
    GBuffer stored;
    GOXMPMetadata::ReadMetadataStream(document->GetGADocRef(), stored);
    EXPECT_EQ(stored.View(), packet);
  }
}

TEST_F(GOXMPMetadataTest, MissingDescriptionsComeFromTheLibrary) {
  // The special folder is shared by the whole program, so it is kept here and put back at the end
  // for the tests that follow.
  const GPathName folder = GFileSystem::GetSpecialFolder(kXMLFolder);
  GFileSystem::SetSpecialFolder(kXMLFolder, folder_.GetPath());
  WriteTestFile(folder_ / "PDFAExtensionSchemasDescriptionSchemas.xml", Packet(Described("Text")));
  const std::string used = "<my:own>1</my:own><pdfaid:part>1</pdfaid:part>";
  auto document = OpenWith(Packet(used), Packet(used));
  const GAVCheckPDFAXMPSchemas check(GOPDFAStandard::kPDFA2);
  // Each packet has one fault, the property without a description. The change mends the page's
  // packet and not the catalog's, so one fault remains and a second run finds nothing more to do.
  EXPECT_EQ(Visit(*document, check).GetCount(), 2);
  EXPECT_EQ(CountChanges(*document), 1);  // not the catalog's
  EXPECT_EQ(Visit(*document, check).GetCount(), 1);
  EXPECT_EQ(CountChanges(*document), 0);
  GFileSystem::SetSpecialFolder(kXMLFolder, folder);
}

}  // namespace
