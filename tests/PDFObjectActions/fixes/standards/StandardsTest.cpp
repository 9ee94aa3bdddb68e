// What rows can't say about the visitors of the standards: real profiles, sets of checks, and the bytes of files.

#include <gtest/gtest.h>

#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "PDFObjectActions/checks/metadata/GOVCheckTrappedFlag.h"
#include "PDFObjectActions/checks/standards/GOVCheckPDFXOutputIntent.h"
#include "PDFObjectActions/fixes/metadata/GOVChangeRemoveVWInfo.h"
#include "PDFObjectActions/fixes/standards/GOVChangePDFXOutputIntent.h"
#include "PDFObjectActions/fixes/standards/GOVChangePDFXVersionKey.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"

#include "tests/PDFObjectToolsLayer/shared/ManagedColors.h"
#include "tests/FontLayer/TestFonts.h"
#include "tests/SourceFolder.h"
#include "tests/VisitorFrameworkLayer/shared/IdleWorkflow.h"
#include "tests/VisitorFrameworkLayer/shared/VisitorBench.h"

// Works on one file at a time: file_ names its current state. Start writes it, Apply loads it,
// runs visitors and puts the saved result in its place, and Ask lets command line tools look at
// it. So calls of Apply build on each other, and what was not saved is lost between them.
class Standards : public testing::Test, public VisitorBench {
 protected:
  void Start(const TestPdf& pdf) { file_ = Save(*Open(pdf)); }
  // Their namespaces, then their properties.
  void StartWithMetadata(const std::string& description, const std::string& root = "") {
    // The description continues the opening tag of rdf:Description, so the caller closes that tag
    // with its own ">" after the namespaces and attributes. `root` lands inside the root
    // dictionary and may add further objects after an "&".
    Start("root /Metadata 10 0 R" + root +
          " & stream 10 <</Type/Metadata/Subtype/XML>> <rdf:RDF "
          "xmlns:rdf='http://www.w3.org/1999/02/22-rdf-syntax-ns#'><rdf:Description rdf:about='' " +
          description + "</rdf:Description></rdf:RDF>");
  }
  // The command finds the file as $F, and what it prints is the result, with its line feed; hence
  // the "\n" in the expected answers.
  std::string Ask(const std::string& command) const { return RunCommand("F=" + file_.GetNative() + "; " + command); }
  // Runs the list on the file at hand, which the result then is; the findings.
  std::string Apply(const GOVTable& table) {
    // The document is opened from the file anew on each call, so visitors see what a reader of the
    // saved file would see, not what an earlier run left in memory.
    GODocument document(file_);
    const std::string findings = RunVisitors(document, table).GetText();
    file_ = Save(document);
    // qpdf checks the structure of each result; its own words are dropped and just the exit code,
    // 0 for no complaint, is compared.
    EXPECT_EQ(Ask("qpdf --check $F >/dev/null; echo $?"), "0\n");
    return findings;
  }
  std::string Apply(const std::string& list) { return Apply(MakeVisitors(list)); }
  template <class Visitor, class... Arguments>
  std::string ApplyOne(Arguments&&... arguments) {
    GOVTable table;
    table.Add<Visitor>(std::forward<Arguments>(arguments)...).EnableLogging(true);
    return Apply(table);
  }
  // qpdf writes to a second file, which then takes the place of the first. With && the old file
  // stays if qpdf reports an error.
  void Rewrite(const std::string& options) { Ask("qpdf " + options + " $F $F.new && mv $F.new $F"); }
  std::string CompareProfile(const std::string& name) const {
    // Gives "0\n" if the profile embedded in the first output intent equals the named one byte for
    // byte. The exit code is that of cmp, the last command of the pipe.
    return Ask("mutool show -b $F Root/OutputIntents/1/DestOutputProfile | cmp - " + ManagedColors::PathOf(name) +
               "; echo $?");
  }
  static GOColorSpaceRef Space(const std::string& name) {
    return GOCreateICCBasedColorSpace(ManagedColors::Profile(name));
  }
  static GOPDFXSupport::OutputCondition Fogra() { return {GString("FOGRA39"), GString(kGCICCRegistry), {}}; }

  // The writing fix, `between`, a check that the trapped flag is known, and the judging fix.
  static GOVTable MakeSet(std::unique_ptr<GOVisitorBase> between = nullptr) {
    // Two flags link the visitors: `changed` is shared by the writing and the judging fix,
    // `failed` carries the outcome of the check to the judge. They are shared pointers because the
    // table leaves this function and its visitors still need them. The check must come before the
    // judge in the table, or the judge would decide on a flag that nobody has set yet. The writing
    // fix does not log, so a message about the key comes from the judge.
    const auto failed = std::make_shared<bool>(), changed = std::make_shared<bool>();
    GOVTable table;
    table.Add<GOVChangePDFXVersionKey>(GOPDFXSupport::kPDFX4).ShareFlag(changed);
    if (between) table.AddVisitor(std::move(between));
    auto& check = table.Add<GOVCheckTrappedFlag>(GODocument::kTrappedUnknown);
    check.ShareFailureFlag(failed);
    check.EnableLogging(true);
    auto& judge = table.Add<GOVChangePDFXVersionKey>(GOPDFXSupport::kPDFX4);
    judge.ShareFlag(changed);
    judge.ShareFailureFlag(failed);
    judge.EnableLogging(true);
    return table;
  }

  ManagedColors colors_;
  GPathName file_;
};

TEST_F(Standards, AProfileIsReferredToAndEmbeddedAgain) {
  Start("0 0 9 9 re f");
  const GOColorSpaceRef press = Space("default_cmyk");
  // Written as PDF/X-4p, the intent refers to the profile by the name p.icc. The check then
  // accepts the same profile and objects to another one. Converting to PDF/X-4 has to bring back
  // an embedded profile with the same bytes.
  ApplyOne<GOVChangePDFXOutputIntent>(GOPDFXSupport::kPDFX4p, true, true, Fogra(), press,
                                      GTable<GString>{GString("p.icc")});
  EXPECT_EQ(ApplyOne<GOVCheckPDFXOutputIntent>(GOPDFXSupport::kPDFX4p, true, true, Fogra(), press), "");
  EXPECT_NE(ApplyOne<GOVCheckPDFXOutputIntent>(GOPDFXSupport::kPDFX4p, true, true, Fogra(), Space("ps_cmyk")), "");
  EXPECT_EQ(Apply("4414:"), "Converted PDF/X-4p Output Intent to PDF/X-4");
  EXPECT_EQ(CompareProfile("default_cmyk"), "0\n");
  EXPECT_EQ(ApplyOne<GOVCheckPDFXOutputIntent>(GOPDFXSupport::kPDFX4, true, true, Fogra(), press), "");
}

TEST_F(Standards, AnEmbeddedProfileTakesThePlaceOfAReferenceAndMayStay) {
  Start("root /OutputIntents[<</S/GTS_PDFX/DestOutputProfileRef<<>>>>]");
  const GOPDFXSupport::OutputCondition none;
  ApplyOne<GOVChangePDFXOutputIntent>(GOPDFXSupport::kPDFX4, false, true, none, Space("default_cmyk"));
  // The last argument lets a profile that is already there stay: ps_cmyk is asked for, but
  // default_cmyk is still found below.
  ApplyOne<GOVChangePDFXOutputIntent>(GOPDFXSupport::kPDFX4, false, true, none, Space("ps_cmyk"), GTable<GString>(),
                                      true);
  EXPECT_EQ(CompareProfile("default_cmyk"), "0\n");
  // The output condition passed in was empty, so the profile's own description serves as its text.
  // mutool prints a PDF string in parentheses.
  EXPECT_EQ(Ask("mutool show $F Root/OutputIntents/1/OutputCondition"),
            "(" + ManagedColors::Profile("default_cmyk")->GetDescription().ToUTF8() + ")\n");
  EXPECT_EQ(Apply("3174:7=4"), "");
}

TEST_F(Standards, PDFAKeepsTheIntentsOfItsProfile) {
  Start("0 0 9 9 re f");
  ApplyOne<GOVChangePDFXOutputIntent>(GOPDFXSupport::kPDFX4, true, true, Fogra(), Space("default_cmyk"));
  // The PDF/A intent has the same profile as the PDF/X intent before it, so both stay and neither
  // check finds anything.
  ApplyOne<GOVChangePDFXOutputIntent>(GOPDFXSupport::kPDFA2, true, true, Fogra(), Space("default_cmyk"));
  EXPECT_EQ(Apply("3174:7=4 ; 3174:7=7"), "");
  // With srgb the profiles differ. The PDF/X intent has to go, and the first of the two checks
  // reports that it is missing.
  ApplyOne<GOVChangePDFXOutputIntent>(GOPDFXSupport::kPDFA2, false, true, Fogra(), Space("srgb"));
  EXPECT_EQ(Apply("3174:7=4 ; 3174:7=7"), "PDF/X-4 Output Intent is missing");
}

TEST_F(Standards, OnlyADocumentThatPassesKeepsItsKey) {
  Start("info /Trapped/False");
  // The trapped flag is False and therefore known, so the check passes and the key stays.
  EXPECT_EQ(Apply(MakeSet()), "Changed PDF/X version key to PDF/X-4");
  EXPECT_EQ(Ask("pdfinfo -meta $F | xmllint --xpath 'string(//*[local-name()=\"GTS_PDFXVersion\"])' -"), "PDF/X-4\n");
  // Makes the trapped flag unknown, while the key from the first run is still in the file.
  Apply("2049:1=false 2=1");
  EXPECT_EQ(
      Apply(MakeSet()),
      "Document trapped flag is Unknown & File is not PDF/X-4 compliant, therefore PDF/X version key was removed");
  // The file had no key before this run, so there is no removal to report and only the check
  // speaks. The key must be absent afterwards all the same.
  EXPECT_EQ(Apply(MakeSet()), "Document trapped flag is Unknown");
  EXPECT_EQ(Ask("grep -ac GTS_PDFX $F"), "0\n");
}

namespace {

// Throws at the first page it is given, which ends a run while the set around it is still at work.
class AbortingAtPage final : public GOVClass<AbortingAtPage, GOVDefaultChange> {
  Result ChangeBeginPage(GOPage&) override { throw GAbortException(); }
};

// Still claims the document after the first removal and lets go after the second. The count lives
// in the instance, so it carries on from one run to the next.
class StubbornWorkflow final : public IdleWorkflow {
  bool IsVeltraceDocument(const GADoc&) override { return removals_ < 2; }
  void RemoveAllCertificates(const GADoc&) override { ++removals_; }
  int removals_ = 0;
};

}  // namespace

TEST_F(Standards, AnAbortTakesTheKeyBack) {
  const auto document = Open("info /Trapped/False");
  // The exception leaves RunVisitors, so Apply would never come to save. The test keeps the
  // document itself and saves it afterwards, to see what the aborted run left in it.
  EXPECT_THROW(RunVisitors(*document, MakeSet(std::make_unique<AbortingAtPage>())), GAbortException);
  file_ = Save(*document);
  EXPECT_EQ(Ask("grep -ac GTS_PDFX $F"), "0\n");
}

TEST_F(Standards, ARunOverSomePagesClaimsNothingForTheDocument) {
  const auto document = Open("info /Trapped/False & next");
  // The scope covers page 1 of two. Such a run can't speak for the whole document: it neither
  // reports nor leaves a key. The run over all pages further down does both.
  EXPECT_EQ(RunVisitors(*document, MakeSet(), GOVScope(GRangeSet(GString("1")))).GetText(), "");
  file_ = Save(*document);
  EXPECT_EQ(Ask("grep -ac GTS_PDFX $F"), "0\n");
  EXPECT_NE(Apply(MakeSet()), "");
  EXPECT_NE(Ask("grep -ac GTS_PDFX $F"), "0\n");
}

TEST_F(Standards, NothingIsClaimedOfAPacketThatCantBeWritten) {
  const auto document = Open("root /Metadata 10 0 R & stream 10 <</Type/Metadata/Subtype/XML>> <cut");
  // The packet breaks off within a tag and is no XML. Each of the four visitors has to report a
  // failure, and none may count a change that could not be stored.
  const RunResult result = RunVisitors(*document, MakeVisitors("4409: ; 4749: ; 3168:1=4 ; 4412:"));
  EXPECT_EQ(result.failures, 4) << result.GetText();
  EXPECT_EQ(result.changes, 0);
}

TEST_F(Standards, ALoweredVersionHasNoObjectStreams) {
  Start("0 0 9 9 re f");
  // Puts object streams into the file first, so that lowering the version has something to undo.
  Rewrite("--object-streams=generate");
  Apply("3207:1=1 2=3 ; 4330:");
  // The first eight bytes are %PDF-1.3 without a line feed, so the count of lines with ObjStm, 0,
  // follows directly and gives "%PDF-1.30". Then come one line with version 1.3 from pdfinfo and
  // one with an /ID.
  EXPECT_EQ(Ask("head -c 8 $F; grep -ac ObjStm $F; pdfinfo $F | grep -c 'version: *1.3'; grep -ac '/ID' $F"),
            "%PDF-1.30\n1\n1\n");
}

TEST_F(Standards, ObjectsInObjectStreamsAndChangedOnesAreNotScanned) {
  Start("0 0 9 9 re f");
  // Of the three rewrites here, just the last leaves out the line feed before endstream, and it is
  // the one that is reported. The first has object streams as well, which shows that they alone
  // are no finding.
  Rewrite("--object-streams=generate --newline-before-endstream");
  EXPECT_EQ(Apply("4728:1=3"), "");
  Rewrite("--linearize --object-streams=disable --newline-before-endstream");
  EXPECT_EQ(Apply("4728:1=1"), "");
  Rewrite("--object-streams=generate");
  EXPECT_NE(Apply("4728:1=3").find("Low level object format"), std::string::npos);

  const auto document = Open("info /Title<ABC>");
  // <ABC> has an odd number of hex digits in the file. The entry is replaced in memory before the
  // run, so the bytes in the file no longer stand for the object and must not be reported.
  document->WriteInfoEntry("Title"_name, GString("Sound"));
  EXPECT_EQ(RunVisitors(*document, MakeVisitors("4728:")).GetText(), "");
}

TEST_F(Standards, SchemasOfTheLibraryAreDescribed) {
  // The folder is a global setting: it points to the schemas in the source tree for this test and
  // is put back at the end.
  const GPathName before = GFileSystem::GetSpecialFolder(kXMLFolder);
  GFileSystem::SetSpecialFolder(kXMLFolder, GPathName(GetSourcePath("resources/xml")));
  Start("info /Trapped/False");
  Apply("3168:1=4 ; 4749:1=1");
  EXPECT_EQ(Apply("4613:"), "2 XMP schema descriptions are wrong or not embedded in the metadata streams");
  // The fix runs first, and the visitors after it in the list have nothing left to say, so its
  // message is the only one.
  EXPECT_EQ(Apply("4741: ; 4613: ; 4746: ; 4381: ; 4750: ; 4402:"),
            "Fixed PDF/A extension schema definitions in document XMP metadata");
  // A schema that is described, but for the property in use.
  StartWithMetadata(
      "xmlns:pdf='http://ns.adobe.com/pdf/1.3/' xmlns:pdfaExtension='http://www.aiim.org/pdfa/ns/extension/' "
      "xmlns:pdfaSchema='http://www.aiim.org/pdfa/ns/schema#'><pdf:Trapped>False</pdf:Trapped><pdfaExtension:schemas>"
      "<rdf:Bag><rdf:li rdf:parseType='Resource'><pdfaSchema:namespaceURI>http://ns.adobe.com/pdf/1.3/"
      "</pdfaSchema:namespaceURI><pdfaSchema:prefix>pdf</pdfaSchema:prefix><pdfaSchema:schema>PDF</pdfaSchema:schema>"
      "</rdf:li></rdf:Bag></pdfaExtension:schemas>");
  EXPECT_EQ(Apply("4741: ; 4613:"), "Fixed PDF/A extension schema definitions in document XMP metadata");
  StartWithMetadata("xmlns:pdfx='http://ns.adobe.com/pdfx/1.3/'><pdfx:Mine>1</pdfx:Mine>");
  EXPECT_EQ(Apply("4741: ; 4613:"), "Fixed PDF/A extension schema definitions in document XMP metadata");
  // The mark of accessible documents, and what only the program knows that wrote it.
  for (const std::string property :
       {"<a:part>1</a:part>", "<a:own><rdf:Bag><rdf:li>1</rdf:li></rdf:Bag></a:own>",
        "<a:own><rdf:Alt><rdf:li xml:lang='x-default'>1</rdf:li></rdf:Alt></a:own><a:more>2</a:more>",
        "<a:own><rdf:Seq><rdf:li rdf:parseType='Resource'><a:Text>1</a:Text></rdf:li><rdf:li rdf:parseType='Resource'>"
        "<a:in rdf:parseType='Resource'><pdf:x xmlns:pdf='urn:x/'>1</pdf:x></a:in></rdf:li></rdf:Seq></a:own>"}) {
    // Each property is tried under a known namespace and an invented one. The fix has to describe
    // both, and a second run has to find nothing more to do.
    for (const std::string uri : {"http://www.aiim.org/pdfua/ns/id/", "urn:example:own/"}) {
      StartWithMetadata("xmlns:a='" + uri + "'>" + property);
      EXPECT_EQ(Apply("4741: ; 4613:"), "Fixed PDF/A extension schema definitions in document XMP metadata");
      EXPECT_EQ(Apply("4741: ; 4613:1=7"), "");
    }
  }
  // PDF/A-2 knows this one, PDF/A-1 does not.
  for (const std::string part : {"1", "2"}) {
    StartWithMetadata(
        "xmlns:xmp='http://ns.adobe.com/xap/1.0/' xmlns:pdfaid='http://www.aiim.org/pdfa/ns/id/' pdfaid:part='" + part +
        "'><xmp:Rating>1</xmp:Rating>");
    // Part 1 is checked with 6 and part 2 with 7. The first run must report something for part 1
    // alone; the second must be silent for both.
    EXPECT_EQ(Apply("4741: ; 4613:1=" + std::string(part == "1" ? "6" : "7")) != "", part == "1");
    EXPECT_EQ(Apply("4741: ; 4613:1=" + std::string(part == "1" ? "6" : "7")), "");
  }
  // Illustrator lists placed files with where they lay, and keeps previews of pages, whose fields are of two
  // namespaces.
  for (const char* metadata :
       {"xmlns:xmpMM='http://ns.adobe.com/xap/1.0/mm/' xmlns:stMfs='http://ns.adobe.com/xap/1.0/sType/ManifestItem#' "
        "xmlns:stRef='http://ns.adobe.com/xap/1.0/sType/ResourceRef#'><xmpMM:Manifest><rdf:Bag>"
        "<rdf:li rdf:parseType='Resource'><stMfs:linkForm>EmbedByReference</stMfs:linkForm>"
        "<stMfs:reference rdf:parseType='Resource'><stRef:filePath>a.psd</stRef:filePath></stMfs:reference></rdf:li>"
        "</rdf:Bag></xmpMM:Manifest><xmpMM:Ingredients><rdf:Bag><rdf:li rdf:parseType='Resource'>"
        "<stRef:filePath>a.psd</stRef:filePath></rdf:li></rdf:Bag></xmpMM:Ingredients>",
        "xmlns:xmp='http://ns.adobe.com/xap/1.0/'><xmp:PageInfo><rdf:Seq><rdf:li rdf:parseType='Resource'>"
        "<xmpTPg:PageNumber xmlns:xmpTPg='http://ns.adobe.com/xap/1.0/t/pg/'>1</xmpTPg:PageNumber>"
        "<xmpGImg:format xmlns:xmpGImg='http://ns.adobe.com/xap/1.0/g/img/'>JPEG</xmpGImg:format></rdf:li></rdf:Seq>"
        "</xmp:PageInfo>"}) {
    StartWithMetadata(metadata);
    EXPECT_EQ(Apply("4741: ; 4613:"), "Fixed PDF/A extension schema definitions in document XMP metadata");
    EXPECT_EQ(Apply("4741: ; 4613:"), "");
  }
  // Acrobat's PDFMaker writes this into each document of Word.
  StartWithMetadata(
      "xmlns:xmpMM='http://ns.adobe.com/xap/1.0/mm/'><xmpMM:subject><rdf:Seq><rdf:li>8</rdf:li></rdf:Seq>"
      "</xmpMM:subject>");
  EXPECT_EQ(Apply("4741: ; 4613:"), "Fixed PDF/A extension schema definitions in document XMP metadata");
  // A list or structure may be empty, also where it held no other fields than the newer ones.
  for (const std::string property :
       {"<xmpMM:History><rdf:Seq/></xmpMM:History>", "<xmpMM:DerivedFrom rdf:parseType='Resource'/>",
        "<xmpMM:DerivedFrom rdf:parseType='Resource'><stRef:originalDocumentID "
        "xmlns:stRef='http://ns.adobe.com/xap/1.0/sType/ResourceRef#'>a</stRef:originalDocumentID></"
        "xmpMM:DerivedFrom>"}) {
    StartWithMetadata("xmlns:xmpMM='http://ns.adobe.com/xap/1.0/mm/'>" + property);
    // Only the property with a stRef field gives the fix something to do. The two empty ones are
    // left as they are, so the first run is silent for them.
    EXPECT_EQ(Apply("4741: ; 4613:").empty(), property.find("stRef") == property.npos);
    EXPECT_EQ(Apply("4741: ; 4613:"), "");
  }
  // The XMP of PDF/A-1 may lack the identifier of a version.
  for (const std::string part : {"1", "2"}) {
    const std::string identifier =
        "xmlns:xmpMM='http://ns.adobe.com/xap/1.0/mm/' xmlns:pdfaid='http://www.aiim.org/pdfa/ns/id/' pdfaid:part='" +
        part + "'><xmpMM:InstanceID>uuid:1</xmpMM:InstanceID>";
    StartWithMetadata(identifier);
    EXPECT_EQ(Apply("4741:") != "", part == "1");
    EXPECT_EQ(Apply("4741:"), "");
    // That is no reason to break a signature, but a fault is.
    const std::string form = "/AcroForm<</Fields[20 0 R]>> & obj 20 <</FT/Sig/T(Boss)/V<</Type/Sig>>>>";
    // The form adds a signature field with a value. The same metadata that was changed for part 1
    // above now stays untouched.
    StartWithMetadata(identifier, form);
    EXPECT_EQ(Apply("4741:"), "");
    // An undescribed property of its own is a fault, and for that the metadata is changed in spite
    // of the signature.
    StartWithMetadata(identifier + "<my:own xmlns:my='urn:example:my/'>1</my:own>", form);
    EXPECT_NE(Apply("4741:"), "");
  }
  GFileSystem::SetSpecialFolder(kXMLFolder, before);
}

TEST_F(Standards, AHistoryThatStaysIsAFailure) {
  // The workflow is global, too. One instance serves both runs: after the first removal it still
  // claims the document, which is a failure; after the second it does not. Setting null at the end
  // keeps it from later tests.
  GvwCertifyWorkflowInterface::SetInstance(std::make_unique<StubbornWorkflow>());
  Start("");
  EXPECT_EQ(Apply("2101:"), "Failed to remove Veltrace PDF information");
  EXPECT_EQ(Apply("2101:"), "Removed Veltrace PDF information");
  GvwCertifyWorkflowInterface::SetInstance(nullptr);
}
