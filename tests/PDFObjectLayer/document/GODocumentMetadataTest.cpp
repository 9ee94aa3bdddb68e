/*
 * Tests how a PDF keeps its two stores of metadata, the Info dictionary and the XMP packet, in
 * step when a document is read, edited, synchronized and saved. The usual course is to write a
 * tiny PDF from a raw Info string and a raw packet, change it or merely save it, reopen the result
 * and compare both sides, so that the file counts and not a cache. A plain save may touch dates
 * only, while an edit or an explicit synchronization brings the sides into line. Some results are
 * also read with pdfinfo, exiftool and xmllint.
 */
#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "PDFObjectLayer/metadata/GOXMPMetadata.h"
#include "pdf-core/objects/GAObjectUtilities.h"
#include "tests/PDFObjectLayer/ObjectModelTest.h"

namespace {

using namespace std::string_literals;

// Puts the given property elements into the single rdf:Description of a complete packet. Besides x
// and rdf only dc, xmp, pdf and my are declared here, so a property with another prefix has to
// bring its own xmlns, as the vt element in the PDF/VT test does. The text is not escaped, which
// lets tests pass broken bytes.
std::string Packet(const std::string& properties) {
  return "<?xpacket begin=\"\" id=\"W5M0MpCehiHzreSzNTczkc9d\"?><x:xmpmeta xmlns:x=\"adobe:ns:meta/\"><rdf:RDF "
         "xmlns:rdf=\"http://www.w3.org/1999/02/22-rdf-syntax-ns#\"><rdf:Description rdf:about=\"\" "
         "xmlns:dc=\"http://purl.org/dc/elements/1.1/\" xmlns:xmp=\"http://ns.adobe.com/xap/1.0/\" "
         "xmlns:pdf=\"http://ns.adobe.com/pdf/1.3/\" xmlns:my=\"http://example.org/my/\">" +
         properties + "</rdf:Description></rdf:RDF></x:xmpmeta><?xpacket end=\"w\"?>";
}

class GODocumentMetadataTest : public ObjectModelTest {
 protected:
  // Both arguments go into the file as they are, so info must be valid PDF dictionary syntax. An
  // empty packet leaves out the Metadata key of the catalog; object 5 is still written, but
  // nothing refers to it and the document counts as one without XMP.
  std::unique_ptr<GODocument> OpenWith(const std::string& info, const std::string& packet) {
    const GPathName path = folder_ / ("metadata" + std::to_string(++files_) + ".pdf");
    WriteTestFile(path,
                  "%PDF-1.7\n1 0 obj << /Type /Catalog /Pages 2 0 R" + (packet.empty() ? ""s : " /Metadata 5 0 R"s) +
                      " >> endobj 2 0 obj << /Type /Pages /Count 1 /Kids [3 0 R] >> endobj 3 0 obj << /Type /Page "
                      "/Parent 2 0 R /MediaBox [0 0 9 9] >> endobj 4 0 obj << " +
                      info + " >> endobj 5 0 obj << /Type /Metadata /Subtype /XML /Length " +
                      std::to_string(packet.size()) + " >> stream\n" + packet +
                      "\nendstream endobj\ntrailer << /Root 1 0 R /Info 4 0 R >>\n");
    return std::make_unique<GODocument>(path);
  }
  // Takes the document over and gives back another one, read from the new file. Callers therefore
  // must not keep pages, dictionaries or snapshots of the old one across this call.
  std::unique_ptr<GODocument> SaveAndOpen(std::unique_ptr<GODocument> document) {
    const GPathName path = folder_ / ("metadata" + std::to_string(++files_) + ".pdf");
    document->Save(GADocSaveParams(0, path));
    // The old document goes before the file is examined and opened again, so nothing it holds in
    // memory can make up for something that was not written.
    document.reset();
    ExpectSound(path);
    return std::make_unique<GODocument>(path);
  }
  static std::string PacketOf(GODocument& document) {
    GBuffer packet;
    GOXMPMetadata::ReadMetadataStream(document.GetGADocRef(), packet);
    return packet.ToStdString();
  }

 private:
  int files_ = 0;
};

GString Text(const char* text) { return GString::FromUTF8(text); }
// Gives an empty string on success and otherwise the part together with the whole text. Comparing
// the result with "" thus prints what was searched, where a plain boolean check would only say
// false.
std::string Has(const std::string& text, const std::string& part) {
  return text.find(part) == text.npos ? "\"" + part + "\" is missing in:\n" + text : "";
}

TEST_F(GODocumentMetadataTest, OtherProgramsReadWhatWasSetAfterThreeMoreSaves) {
  auto document = OpenWith("", "");
  document->SetInfoEntry("Title"_name, Text("Größe \"8\" & <mehr>"));
  document->SetInfoEntry("Subject"_name, Text("日本語"));
  document->SetInfoEntry("Author"_name, Text("\"Doe, Jane\";Müller"));
  document->SetInfoEntry("Keywords"_name, Text("\"Paris, France\",Rome"));
  document->SetInfoEntry("CreationDate"_name, Text("D:20240102030405+02'00'"));
  document->SetTrapped(GODocument::kNotTrapped);
  // The first round writes the edits above, and the other three are plain saves that must add,
  // drop or requote nothing.
  for (int i = 0; i < 4; ++i) document = SaveAndOpen(std::move(document));

  const std::string info = Run("pdfinfo " + document->GetPathName().GetNative());
  // Of the two authors only the first is in Info, without its quotes, while the keywords keep the
  // quotes and the comma exactly as they were set.
  for (const char* line : {"Title:           Größe \"8\" & <mehr>\n", "Subject:         日本語\n",
                           "Author:          Doe, Jane\n", "Keywords:        \"Paris, France\",Rome\n"}) {
    EXPECT_EQ(Has(info, line), "");
  }
  // The separator given to exiftool is a bar, because the items contain commas themselves. "Doe,
  // Jane" and "Paris, France" have to arrive as one item each, which shows that the quoted commas
  // did not split them, whereas the semicolon and the bare comma did.
  EXPECT_EQ(Has(Run("exiftool -s3 -XMP-dc:Title -XMP-dc:Description -XMP-dc:Subject -XMP-dc:Creator -XMP-pdf:Keywords "
                    "-XMP-xmp:CreateDate -PDF:CreateDate -XMP-pdf:Trapped -sep '|' " +
                    document->GetPathName().GetNative()),
                "Größe \"8\" & <mehr>\n日本語\nParis, France|Rome\nDoe, Jane|Müller\n\"Paris, France\",Rome\n"
                "2024:01:02 03:04:05+02:00\n2024:01:02 03:04:05+02:00\nFalse\n"),
            "");
  EXPECT_EQ(document->GetTrapped(), GODocument::kNotTrapped);

  const GPathName packet = folder_ / "packet.xml";
  WriteTestFile(packet, PacketOf(*document));
  EXPECT_EQ(Run("xmllint --noout " + packet.GetNative()), "");
}

// Everything but the dates, in the words of both sides.
TEST_F(GODocumentMetadataTest, PlainSaveChangesOnlyDates) {
  // The two sides already say the same, though in ways that a careless save would alter: several
  // languages, a list of authors against "A; B", and keywords without quotes, where "Paris,
  // France" is one item of the bag but would fall apart if the text were split at its commas.
  const std::string properties =
      "<dc:title><rdf:Alt><rdf:li xml:lang=\"x-default\">Hello</rdf:li><rdf:li xml:lang=\"de\">Hallo</rdf:li></rdf:Alt>"
      "</dc:title><dc:description><rdf:Alt><rdf:li xml:lang=\"x-default\">One</rdf:li><rdf:li xml:lang=\"de\">Eins"
      "</rdf:li><rdf:li xml:lang=\"fr\">Un</rdf:li></rdf:Alt></dc:description><dc:creator><rdf:Seq><rdf:li>A</rdf:li>"
      "<rdf:li>B</rdf:li></rdf:Seq></dc:creator><dc:subject><rdf:Bag><rdf:li>Paris, France</rdf:li><rdf:li>Rome"
      "</rdf:li></rdf:Bag></dc:subject><pdf:Keywords>Paris, France; Rome</pdf:Keywords><my:own>kept</my:own>"
      "<xmp:CreateDate>2024-01-02T03:04:05Z</xmp:CreateDate><xmp:ModifyDate>2024-01-02T03:04:05Z</xmp:ModifyDate>"
      "<xmp:MetadataDate>2024-01-02T03:04:05Z</xmp:MetadataDate>";
  const std::string info =
      "/Title (Hello) /Subject (One) /Author (A; B) /Keywords (Paris, France; Rome) /Own (kept) /CreationDate "
      "(D:20240102030405Z) /ModDate ";
  // With the first date Info is as old as the packet, with the second a year newer. Neither may
  // lead a plain save to copy values from one side to the other.
  for (const std::string date : {"(D:20240102030405Z)", "(D:20250102030405Z)"}) {
    auto document = OpenWith(info + date, Packet(properties));
    // Other programs need the file's table of objects.
    document->GetGADocRef().SetKeepModDate(true);
    // Characters 3 to 6 of the date are the year, so the two rounds write original2024.pdf and
    // original2025.pdf.
    document = std::make_unique<GODocument>(Save(*document, "original" + date.substr(3, 4) + ".pdf"));
    // Captures the document by reference and so reads whichever file is current when it is called,
    // first before and then after the three saves. Info's modification date is left out since it
    // has to change, and sorting takes the order of the entries out of the comparison.
    const auto entries = [&] {
      return Run(
          "exiftool -a -G1 -s -XMP-dc:all -XMP-pdf:all -PDF:all -XMP-my:all --PDF:ModifyDate --PDF:PDFVersion "
          "--PDF:Linearized -XMP-xmp:CreateDate " +
          document->GetPathName().GetNative() + " | sort");
    };
    const std::string before = entries();
    EXPECT_EQ(Has(before, "Hallo"), "");
    for (int i = 0; i < 3; ++i) document = SaveAndOpen(std::move(document));
    EXPECT_EQ(entries(), before);
    EXPECT_EQ(Has(PacketOf(*document), ">Hallo</rdf:li></rdf:Alt>"), "");
    const GString now = document->GetInfoEntry("ModDate"_name);
    EXPECT_EQ(document->GetXMPInfoEntry("ModDate"_name), now);
    GDateTime saved;
    ASSERT_EQ(saved.FromPDFString(now.GetBytes()), 1);
    EXPECT_LT(std::abs(saved.ToTime() - GDateTime::Now().ToTime()), 600);
  }
}

TEST_F(GODocumentMetadataTest, PlainSaveKeepsTheTextOfThePacket) {
  // A bare packet without xpacket lines, with r in place of rdf and with white space at its end.
  // All of that has to survive, so the save cannot rely on the usual prefix or rebuild the packet
  // from parsed data.
  const auto rdf = [](const std::string& descriptions) {
    return "<r:RDF xmlns:r='http://www.w3.org/1999/02/22-rdf-syntax-ns#'>" + descriptions + "</r:RDF>\n  ";
  };
  const std::string basic = "<r:Description r:about='' xmlns:xap='http://ns.adobe.com/xap/1.0/'";
  // Here xap is bound to another namespace, so its ModifyDate is not the one to update. The >
  // inside the attribute value would also end the tag too early for a search that ignores quotes.
  const std::string other = "<r:Description r:about='a>b' xmlns:xap='http://example.org/other/' xap:ModifyDate='1'/>";
  // Things that look like dates or like faulty properties but must stay untouched: a ModifyDate in
  // a comment, one nested in another property, a creator without a list, a TIFF date, and Latin-1
  // bytes that are not valid UTF-8.
  const std::string odd =
      "<!-- <xmp:ModifyDate>1</xmp:ModifyDate> --><dc:creator>no list</dc:creator><my:part rdf:parseType='Resource'>"
      "<xmp:ModifyDate>1999</xmp:ModifyDate></my:part><t:DateTime xmlns:t='http://ns.adobe.com/tiff/1.0/'>1998"
      "</t:DateTime><m:copyright xmlns:m='http://ns.adobe.com/xmp/1.0/DynamicMedia/'><rdf:Bag><rdf:li>c</rdf:li>"
      "</rdf:Bag></m:copyright><my:latin>Gr\xFC\xDF</my:latin>";
  const std::string dates = "<xmp:MetadataDate>NOW</xmp:MetadataDate><xmp:ModifyDate>NOW</xmp:ModifyDate>";
  // Each pair is a packet and its expected text after saving. In turn, an empty and a filled date
  // element are replaced in place; both dates are put before the first property; an attribute
  // keeps its spacing and quotes while the other date joins it as an attribute; and a description
  // of its own is added, with the same about value, where no basic one exists.
  const std::pair<std::string, std::string> kCases[] = {
      {Packet(odd + "<xmp:MetadataDate/><xmp:ModifyDate>2001</xmp:ModifyDate>"), Packet(odd + dates)},
      {Packet("<my:a>b</my:a>"), Packet(dates + "<my:a>b</my:a>")},
      {rdf(basic + " xap:ModifyDate = '2001'/>"), rdf(basic + " xap:ModifyDate = 'NOW' xap:MetadataDate=\"NOW\"/>")},
      {rdf(other), rdf(other + "<r:Description r:about='a>b' xmlns:xmp=\"http://ns.adobe.com/xap/1.0/\">" + dates +
                       "</r:Description>\n")},
  };
  for (const auto& [before, after] : kCases) {
    // Saving twice shows that the second save finds the dates that the first one wrote instead of
    // adding them again.
    const auto document = SaveAndOpen(SaveAndOpen(OpenWith("", before)));
    GString now;
    document->GetXMPSnapshot()->GetText(GOXMPSchema::kBasic, "ModifyDate", now);
    // A date such as 2024-01-02T03:04:05Z has 20 characters. The check also protects the loop
    // below: an empty string is found at position 0 every time, and the replacing would never end.
    ASSERT_GE(now.ToUTF8().size(), 20u);
    std::string packet = PacketOf(*document);
    for (std::size_t at; (at = packet.find(now.ToUTF8())) != packet.npos;)
      packet.replace(at, now.ToUTF8().size(), "NOW");
    EXPECT_EQ(packet, after);
  }
}

TEST_F(GODocumentMetadataTest, PacketThatTellsItsLengthGoesOnDoingSo) {
  // The first nine characters are the opening mark and the word xpacket, so the attribute lands
  // directly behind them. Spaces before the closing instruction then fill the packet to 990 bytes,
  // which makes the stated length true before the save.
  std::string packet = Packet("").insert(9, " bytes='990'");
  packet.insert(packet.rfind("<?"), 990 - packet.size(), ' ');
  packet = PacketOf(*SaveAndOpen(OpenWith("", packet)));
  // The dates that the save adds push the length past 1000. The number then needs four digits
  // instead of three, and the stated length has to include that extra digit of its own.
  EXPECT_GT(packet.size(), 1000u);
  EXPECT_EQ(Has(packet, " bytes='" + std::to_string(packet.size()) + "'"), "");
}

TEST_F(GODocumentMetadataTest, SaveWritesWhatWasChangedAndNotWrittenBack) {
  auto document = OpenWith("", Packet("<my:a>old</my:a>"));
  // Changes the parsed metadata only; nothing here writes it back to the stream. The save has to
  // notice that by itself, and further down the same holds for a change that concerns just the
  // prefix.
  document->GetXMPMetadata(false)->SetText("http://example.org/my/", "a", Text("new"));
  document = SaveAndOpen(std::move(document));
  EXPECT_EQ(Has(PacketOf(*document), "<my:a>new<"), "");
  document->GetXMPMetadata(false)->ReparseWithNamespaces({{GBuffer("http://example.org/my/"), GBuffer("mine")}});
  document = SaveAndOpen(std::move(document));
  EXPECT_EQ(Has(PacketOf(*document), "<mine:a>new<"), "");
}

TEST_F(GODocumentMetadataTest, TheNewerSideHolds) {
  const std::string packet = Packet(
      "<dc:title><rdf:Alt><rdf:li xml:lang=\"x-default\">XMP</rdf:li><rdf:li xml:lang=\"de\">Titel</rdf:li><rdf:li "
      "xml:lang=\"fr\">Titre</rdf:li></rdf:Alt></dc:title><xmp:MetadataDate>2024-06-01T00:00:00Z</xmp:MetadataDate>");
  // The packet dates from June 2024. An Info date of January 2024 is older, so the title "XMP" is
  // read; one of January 2025 is newer, so "Info" is read.
  for (const auto& [date, title] : {std::pair("20240101", "XMP"), std::pair("20250101", "Info")}) {
    auto document = OpenWith("/Title (Info) /Subject (only here) /ModDate (D:"s + date + ")", packet);
    EXPECT_EQ(document->GetMergedInfoEntry("Title"_name), Text(title));
    document = SaveAndOpen(std::move(document));
    EXPECT_EQ(document->GetMergedInfoEntry("Title"_name), Text(title));
    // The plain save leaves the disagreement in place on both sides. Only the next edit, though it
    // concerns another key, settles the title and copies the subject that Info alone had.
    EXPECT_EQ(document->GetInfoEntry("Title"_name), Text("Info"));
    EXPECT_EQ(document->GetXMPInfoEntry("Title"_name), Text("XMP"));
    document->SetTrapped(GODocument::kTrapped);
    EXPECT_EQ(document->GetInfoEntry("Title"_name), Text(title));
    EXPECT_EQ(document->GetXMPInfoEntry("Title"_name), Text(title));
    EXPECT_EQ(document->GetXMPInfoEntry("Subject"_name), Text("only here"));
    EXPECT_FALSE(document->SynchronizeMetadata(true));
    // Only the default text may be overwritten. The German and French titles have to outlast it,
    // whichever side won.
    EXPECT_EQ(Has(PacketOf(*document), "Titel"), "");
    EXPECT_EQ(Has(PacketOf(*document), "Titre"), "");
  }
}

// As Ghostscript and LibreOffice write it, with the same date on both sides.
TEST_F(GODocumentMetadataTest, SpoiledCopyTakesNoPlaceOfTheText) {
  const struct {
    // Info as PDF string syntax, the XMP text, and what must be read. In the first four the packet
    // holds a damaged copy of Info: lost characters, entities escaped twice, or PDF escapes taken
    // literally, such as \374 for ü or \376\377 before UTF-16, where \040\023 is U+2013. In the
    // last the packet says something else, so it is read in spite of its replacement character.
    std::string info, xmp, merged;
  } kCases[] = {
      {"Don\\220t 5 \\240", "Don\uFFFDt 5 \uFFFD", "Don\u2019t 5 \u20AC"},
      {"L'art & <b>", "L&amp;apos;art &amp;amp; &amp;lt;b&amp;gt;", "L'art & <b>"},
      {"M\\374ller \\(1\\)", "M\\374ller \\(1\\)", "M\u00FCller (1)"},
      {"\\376\\377\\000A\\040\\023", "\\376\\377\\000A\\040\\023", "A\u2013"},
      {"Old title", "New \uFFFD tit", "New \uFFFD tit"},
  };
  for (const auto& [info, xmp, merged] : kCases) {
    SCOPED_TRACE(info);
    const std::string item = xmp + "</rdf:li>";
    const auto document = OpenWith("/Title (" + info + ") /Author (" + info + ") /Keywords (" + info + ")",
                                   Packet("<dc:title><rdf:Alt><rdf:li xml:lang=\"x-default\">" + item +
                                          "</rdf:Alt></dc:title><dc:creator><rdf:Seq>" + "<rdf:li>" + item +
                                          "</rdf:Seq></dc:creator><pdf:Keywords>" + xmp + "</pdf:Keywords>"));
    EXPECT_EQ(document->GetMergedInfoEntry("Title"_name), Text(merged.c_str()));
    EXPECT_EQ(document->GetMergedInfoEntry("Author"_name), Text(merged.c_str()));
    EXPECT_TRUE(document->SynchronizeMetadata(true));
    for (const GInternedName& key : {"Title"_name, "Author"_name, "Keywords"_name}) {
      EXPECT_EQ(document->GetInfoEntry(key), Text(merged.c_str()));
      EXPECT_EQ(document->GetXMPInfoEntry(key), Text(merged.c_str()));
    }
    // A second call finds nothing to do, so the repaired texts are stable and do not count as
    // different from each other.
    EXPECT_FALSE(document->SynchronizeMetadata(true));
  }
}

// Afterwards all three places have the keywords, and the authors have an order.
TEST_F(GODocumentMetadataTest, SynchronizingCompletesKeywordsAndAuthors) {
  const std::string list = "<dc:subject><rdf:Bag><rdf:li>a, b</rdf:li><rdf:li>c</rdf:li></rdf:Bag></dc:subject>";
  const std::string authors = "<dc:creator><rdf:Bag><rdf:li>A</rdf:li><rdf:li>B</rdf:li></rdf:Bag></dc:creator>";
  const std::string text = "\"a, b\"; c", joined = "\"a, b\",c";
  const struct {
    std::string info, properties, keywords;
  } kCases[] = {
      {"", list, joined},
      {"", "<pdf:Keywords>" + text + "</pdf:Keywords>", text},
      {"/Keywords (" + text + ")", "", text},
      {"/Keywords (" + text + ")", list, text},
      {"/Keywords (old)", list + "<pdf:Keywords>older</pdf:Keywords>", joined},
      {"/ModDate (D:2025) /Keywords (" + text + ")", "<pdf:Keywords>old</pdf:Keywords>", text},
  };
  for (const auto& [info, properties, keywords] : kCases) {
    SCOPED_TRACE(info + properties);
    const auto document = OpenWith(info, Packet(properties + authors));
    EXPECT_TRUE(document->SynchronizeMetadata(true));
    EXPECT_EQ(document->GetInfoEntry("Keywords"_name).ToUTF8(), keywords);
    EXPECT_EQ(Has(PacketOf(*document), "<pdf:Keywords>" + keywords + "<"), "");
    EXPECT_EQ(Has(PacketOf(*document), "<rdf:li>a, b</rdf:li>"), "");
    GString names;
    EXPECT_EQ(document->ReadXMPInfoEntry("Author"_name, names), GOXMPMetadata::kFound);
    EXPECT_EQ(names, Text("A,B"));
    // With true, Info gets only the first author and XMP keeps the list. With false, below, Info
    // gets "A; B" and the list in XMP shrinks to a single entry.
    EXPECT_EQ(document->GetInfoEntry("Author"_name), Text("A"));
    EXPECT_FALSE(document->SynchronizeMetadata(true));
    EXPECT_TRUE(document->SynchronizeMetadata(false));
    EXPECT_EQ(document->GetInfoEntry("Author"_name), Text("A; B"));
    GTable<GString> creators;
    document->ReadXMPInfoEntryList("Author"_name, creators);
    EXPECT_EQ(creators.GetCount(), 1);
  }
}

// "ü" as one letter and as two are not the same to a validator.
TEST_F(GODocumentMetadataTest, BothSidesHaveTheSameLetters) {
  const GInternedName keys[] = {"Title"_name, "Author"_name, "Keywords"_name};
  std::string info;
  // The hexadecimal string is UTF-16 with its byte order mark: u (0075) followed by the combining
  // diaeresis (0308). After synchronizing, Info must hold the one byte FC, the composed ü, and so
  // the raw bytes are compared below, not the decoded text.
  for (const GInternedName& key : keys) info += "/" + key.GetText().ToStdString() + " <FEFF00750308>";
  const auto document = OpenWith(info, Packet(""));
  EXPECT_TRUE(document->SynchronizeMetadata(true));
  for (const GInternedName& key : keys) {
    GBuffer written;
    GADictGetBytes(document->GetGADocRef().GetInfo(), key, written);
    EXPECT_EQ(written, "\xFC");
  }
  EXPECT_FALSE(document->SynchronizeMetadata(true));
}

TEST_F(GODocumentMetadataTest, PDFVTGetsItsOwnDate) {
  auto document = SaveAndOpen(OpenWith(
      "", Packet("<vt:GTS_PDFVTVersion xmlns:vt=\"http://www.npes.org/pdfvt/ns/id/\">PDF/VT-2</vt:GTS_PDFVTVersion>")));
  EXPECT_TRUE(document->IsPDFVT());
  EXPECT_EQ(Has(PacketOf(*document), "<pdfvtid:GTS_PDFVTModDate>"), "");
  EXPECT_EQ(document->GetXMPInfoEntry("GTS_PDFVTModDate"_name), document->GetInfoEntry("ModDate"_name));
}

TEST_F(GODocumentMetadataTest, AnEditCopiesWhatOnlyOneSideHas) {
  auto document = OpenWith("/Subject (S)", Packet("<pdf:Producer>P</pdf:Producer>"));
  document->SetInfoEntry("Title"_name, Text("T"));
  document = SaveAndOpen(std::move(document));
  EXPECT_EQ(document->GetXMPInfoEntry("Subject"_name), Text("S"));
  EXPECT_EQ(document->GetInfoEntry("Producer"_name), Text("P"));
}

TEST_F(GODocumentMetadataTest, ForbiddenChangesAreRefusedAndNoDateIsStamped) {
  auto document = OpenWith("/ModDate (D:20200101000000Z)", Packet("<pdf:Producer>P</pdf:Producer>"));
  const GPathName locked = folder_ / "locked.pdf";
  // Keeps the date of 2020 in the copy that qpdf encrypts, since the end of the test checks that
  // saving the locked document leaves this date alone.
  document->GetGADocRef().SetKeepModDate(true);
  Save(*document);
  Run("qpdf --encrypt '' owner 128 --use-aes=y --modify=none -- " + document->GetPathName().GetNative() + " " +
      locked.GetNative());
  document = std::make_unique<GODocument>(locked);
  EXPECT_EQ(GetThrownCode([&] { document->SetInfoEntry("Title"_name, Text("T")); }), GOCode::kMayNotModify);
  EXPECT_EQ(GetThrownCode([&] { document->SetTrapped(GODocument::kTrapped); }), GOCode::kMayNotModify);
  document = SaveAndOpen(std::move(document));
  EXPECT_EQ(document->GetInfoEntry("ModDate"_name), Text("D:20200101000000Z"));
}

TEST_F(GODocumentMetadataTest, UnreadablePacketStaysAndMislabelledOneIsRead) {
  auto document = OpenWith("/Title (T)", "<x:xmpmeta this is <no> XML");
  document->SetInfoEntry("Title"_name, Text("New"));
  document = SaveAndOpen(std::move(document));
  // A packet that cannot be parsed is written back byte for byte, even after an edit, and the new
  // title is then read from Info. The second half has a packet that parses except for Latin-1
  // bytes in place of UTF-8; there the text is understood.
  EXPECT_EQ(PacketOf(*document), "<x:xmpmeta this is <no> XML");
  EXPECT_EQ(document->GetMergedInfoEntry("Title"_name), Text("New"));

  document = OpenWith("", Packet("<pdf:Producer>Gr\xFC\xDF</pdf:Producer>"));
  document = SaveAndOpen(std::move(document));
  EXPECT_EQ(document->GetXMPInfoEntry("Producer"_name), Text("Grüß"));
}

TEST_F(GODocumentMetadataTest, StreamThatCannotBeDecodedStaysAndEndsNoSave) {
  // Braces lie outside the ASCII85 alphabet, so the filter fails. The save must neither throw nor
  // replace the stream, and its nine raw bytes have to be found in the new file.
  const auto document = Open(
      "1 0 obj << /Type /Catalog /Metadata 2 0 R >> endobj 2 0 obj << /Type /Metadata /Subtype /XML /Filter /A85 "
      "/Length 9 >> stream\nab{}cde~>\nendstream endobj");
  const GPathName path = folder_ / "undecodable.pdf";
  document->Save(GADocSaveParams(0, path));
  EXPECT_FALSE(document->GetXMPSnapshot()->IsWellFormed());
  EXPECT_EQ(Has(Run("cat " + path.GetNative()), "ab{}cde~>"), "");
}

TEST_F(GODocumentMetadataTest, RemovingTellsWhetherThereWasAnything) {
  auto document = OpenWith("/Title (T) /Keywords (a)", Packet("<pdf:Keywords>a</pdf:Keywords>"));
  EXPECT_FALSE(document->RemoveInfoEntry("Subject"_name));
  EXPECT_TRUE(document->RemoveInfoEntry("Keywords"_name));
  EXPECT_FALSE(document->RemoveInfoEntry("Keywords"_name));
  document = SaveAndOpen(std::move(document));
  // The key has to be gone from both sides. If the packet still had it, the merged value would
  // bring it back here.
  EXPECT_TRUE(document->GetMergedInfoEntry("Keywords"_name).IsEmpty());
  EXPECT_EQ(document->GetMergedInfoEntry("Title"_name), Text("T"));
}

TEST_F(GODocumentMetadataTest, UnknownTellsNothingAgainstWhatIsKnown) {
  // Runs all four combinations of which side says Unknown and which side is newer than June 2024.
  // The definite state must win each time, and the edit must then write it to both sides.
  for (const auto& [info, xmp] : {std::pair("True", "Unknown"), std::pair("Unknown", "True")}) {
    for (const char* date : {"20240101", "20250101"}) {
      const auto document = OpenWith(
          "/Trapped /"s + info + " /ModDate (D:" + date + ")",
          Packet("<pdf:Trapped>"s + xmp + "</pdf:Trapped><xmp:MetadataDate>2024-06-01T00:00:00Z</xmp:MetadataDate>"));
      EXPECT_EQ(document->GetTrapped(), GODocument::kTrapped);
      document->SetInfoEntry("Title"_name, Text("T"));
      EXPECT_EQ(document->GetInfoTrappedState(), GODocument::kTrapped);
      EXPECT_EQ(document->GetXMPTrappedState(), GODocument::kTrapped);
    }
  }
}

TEST_F(GODocumentMetadataTest, DocumentsWithoutMetadataGetNone) {
  // A plain save of a document that has only Info must not create a packet.
  auto document = SaveAndOpen(OpenWith("/Title (T)", ""));
  EXPECT_EQ(PacketOf(*document), "");
  EXPECT_EQ(document->GetMergedInfoEntry("Title"_name), Text("T"));
  EXPECT_EQ(document->GetTrapped(), GODocument::kTrappedUnknown);
}

TEST(InfoListTest, QuotedItemsComeBack) {
  const GTable<GString> items = {Text("a\"b"), Text("c, d"), Text("e; f"), Text("g")};
  const GString text = GODocument::JoinInfoList(items);
  // An item is quoted when it contains a quote, a comma or a semicolon, and a quote inside it is
  // doubled. The letter g needs none of this. Splitting reverses it, and a text of separators and
  // blanks alone yields no items.
  EXPECT_EQ(text, Text("\"a\"\"b\",\"c, d\",\"e; f\",g"));
  const GTable<GString> again = GODocument::SplitInfoList(text);
  ASSERT_EQ(again.GetCount(), 4);
  for (std::int32_t i = 0; i < 4; ++i) EXPECT_EQ(again[i], items[i]);
  EXPECT_EQ(GODocument::SplitInfoList(Text(" , ;")).GetCount(), 0);
}

}  // namespace
