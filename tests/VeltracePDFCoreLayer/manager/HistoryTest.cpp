// The history of documents from save to save, as other programs and the next reader see it.

#include <gtest/gtest.h>

#include <cstring>

#include "BasicFrameworkCoreLayer/core/GSignal.h"
#include "BasicFrameworkCoreLayer/platform/GFileFault.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/platform/GflFlavorData.h"
#include "BasicFrameworkCoreLayer/preferences/GPrefModule.h"
#include "BasicFrameworkCoreLayer/preferences/GPrefRegistry.h"
#include "BasicFrameworkCoreLayer/text/GMessageTable.h"
#include "MutatorLayer/profiles/GmProfileFile.h"
#include "VeltracePDFCoreLayer/certificates/GvwCertificateLegacyPreflight.h"
#include "VeltracePDFCoreLayer/editlog/GvwEditLog.h"
#include "VeltracePDFCoreLayer/manager/GvwCoreLayer.h"
#include "VeltracePDFCoreLayer/sessions/GvwActiveSession.h"
#include "VeltracePDFCoreLayer/signature/GvwSignatureSupport.h"
#include "VeltracePDFCoreLayer/tools/GvwtCertifyWorkflowCoreImp.h"
#include "VeltracePDFCoreLayer/tools/GvwtDocumentSessions.h"
#include "VeltracePDFCoreLayer/tools/GvwtVeltraceDocumentTool.h"
#include "VisitorFrameworkLayer/certification/GvwClientMessage.h"
#include "pdf-core/security/GADocSaveParams.h"
#include "tests/FontLayer/TestFonts.h"
#include "tests/SourceFolder.h"
#include "tests/VisitorFrameworkLayer/shared/VisitorBench.h"

namespace {

// Runs the workflow on real files in a test folder. file_ is the document the helpers open, at
// first one of two pages without a history; tests point it elsewhere to follow another file.
class History : public testing::Test, public VisitorBench {
 protected:
  History() {
    // The module has to be registered before a value can be set in it, and both come before the
    // workflow starts.
    GPrefRegistry::Register(kPrefSystemModule, std::make_unique<GPrefMemoryModule>());
    GPrefRegistry::SetValue(kPrefSystemModule, "VeltracePDF", "KeyFolder",
                            GString::FromUTF8(GetBuildPath("Resources")));
    GflFlavorData::Values product;
    product.applicationName = GString("Norvane Test");
    product.internalName = GString("Test");
    product.bundleIdentifier = GString("com.norvane.test");
    product.majorVersion = 7;
    GflFlavorData::Set(std::make_unique<GflFlavorData>(product));
    StartCertifyWorkflowModule();
    file_ = VisitorBench::Save(*VisitorBench::Open("0 0 m 90 90 l S & next & 0 0 9 9 re f"));
  }
  ~History() override {
    // Takes down in the reverse order of the constructor: the workflow first, then the product
    // data and preferences set up for it.
    StopCertifyWorkflowModule();
    GflFlavorData::Set(nullptr);
    GPrefRegistry::Stop();
  }

  static GvwCertifyWorkflowInterface& Workflow() { return *GvwCertifyWorkflowInterface::Instance(); }
  static GvwSessionManager& Manager(const GADoc& doc) {
    return GvwtVeltraceDocumentToolManager::Instance().GetDocumentTool(doc)->GetSessionManager();
  }
  static void SetOperator(const char* name) {
    GvwOperatorInfo info;
    info.userName = GString::FromUTF8(name);
    // The operator belongs to the core layer and not to a document, so he stays the same until the
    // next call. Later saves without a new operator are credited to the last one set.
    GvwCoreLayer::Instance()->SetOperatorInfo(info);
  }
  static void LogRecord(const GADoc& doc, const char* text) {
    GvwEditLogRecord record({{GString("enUS"), GString::FromUTF8(text)}});
    GvwEditLogRegion region(1);
    // The height of 4.5 shows whether fractions survive the way through the file.
    region.GetRects().Append({1, 2, 3, 4.5});
    record.AppendEntry(region);
    std::int32_t number;
    EXPECT_TRUE(Workflow().AddEditLogRecord(doc, record, number, GvwCertifyWorkflowInterface::kCurrentApplication));
  }
  // A session: someone opens the file, says what he does and saves it.
  void Work(const char* who, const char* comment, std::int32_t options = GvwCertifyWorkflowInterface::kSaveInFull,
            const GPathName& target = GPathName()) {
    SetOperator(who);
    // Opening the file anew for each session means that earlier sessions can come only from what
    // was saved. With a target, file_ still names the old file, and the caller has to move it on.
    const GADoc doc(file_);
    Workflow().StartWorkflow(doc);
    LogRecord(doc, comment);
    Workflow().SaveDocument(doc, GString::FromUTF8(comment), options, target);
    doc.Close();
  }
  // "Original document 0; Zoë: Trimmed 1": who did what in which session, and its state.
  static std::string Describe(const GADoc& doc) {
    std::string text;
    for (const auto& session : Manager(doc).GetSessions()) {
      // The session that is open for work isn't part of the stored history.
      if (session->As<GvwActiveSession>()) continue;
      GString name, comment;
      session->GetComment(comment);
      // The title stands in only where there is neither a user nor a comment, as for "Original
      // document". A comment alone is shown without a name.
      if (!session->GetUserName(name) && comment.IsEmpty()) session->GetTitle(name);
      // The number is the session's state. In these tests 1 is a session that holds and 3 one
      // whose signed content can't be confirmed; the original document has 0.
      text += (text.empty() ? "" : "; ") + name.ToUTF8() + (name.IsEmpty() || comment.IsEmpty() ? "" : ": ") +
              comment.ToUTF8() + " " + std::to_string(static_cast<int>(session->GetState()));
    }
    return text;
  }
  std::string Describe() const { return Describe(file_); }
  static std::string Describe(const GPathName& path) {
    const GADoc doc(path);
    std::string text = Describe(doc);
    doc.Close();
    return text;
  }
  // The assignment ends with a semicolon so that the shell knows F before it expands $F in the
  // command. Results keep their final line break, hence "1\n" in the comparisons.
  std::string Ask(const std::string& command) const { return RunCommand("F=" + file_.GetNative() + "; " + command); }

  GPathName file_;
};

}  // namespace

TEST_F(History, ThreeSessionsByTwoOperatorsHold) {
  for (const std::int32_t options : {GvwCertifyWorkflowInterface::kSaveInFull, 0}) {
    // Both rounds have to start from the same document without a history, so the path is put back
    // at the end.
    const GPathName plain = file_;
    Work("Zoë", "Trimmed", options, folder_ / "a.pdf");
    file_ = folder_ / "a.pdf";
    Work("Yorick", "Colours", options);
    Work("Zoë", "Fonts", options);
    // An update leaves the first revision in the file, where it counts as a session of its own. A
    // full save leaves no trace of it.
    const std::string original = options == 0 ? "Original document 0; " : "";
    EXPECT_EQ(Describe(), original + "Zoë: Trimmed 1; Yorick: Colours 1; Zoë: Fonts 1");
    EXPECT_EQ(Ask("qpdf --check $F 2>&1 | grep -c 'No syntax or stream'"), "1\n");
    // Three sessions, but only one signature at a time: each save takes the former one out of use.
    EXPECT_EQ(Ask("pdfsig -nocert $F | grep -c 'Signature is Valid'"), "1\n");
    EXPECT_EQ(Ask("pdfsig -nocert $F | grep -c 'Total document signed'"), "1\n");
    // Earlier signatures are of no use in a file that was written anew.
    EXPECT_EQ(Ask("qpdf --qdf $F - | grep -ac RemovedDigSig"), options == 0 ? "2\n" : "1\n");

    const GADoc doc(file_);
    const auto& sessions = Manager(doc).GetSessions();
    // The list ends with the active session, so the third from the end is "Colours": Trimmed,
    // Colours, Fonts, active.
    GvwEditLog* log = sessions[sessions.GetCount() - 3]->GetEditLog();
    ASSERT_EQ(log->GetCount(), 1);
    GString text;
    log->GetAt(0).record.GetDescriptionText(GString("enUS"), text);
    EXPECT_EQ(text.ToUTF8(), "Colours");
    EXPECT_EQ(log->GetAt(0).record.GetEntries()[0].GetRects()[0], (GRect{1, 2, 3, 4.5}));
    doc.Close();
    file_ = plain;
  }
}

TEST_F(History, HoldsWhereAnUpdateBecomesAWholeFile) {
  Work("Zoë", "Trimmed", 0, folder_ / "a.pdf");
  file_ = folder_ / "a.pdf";
  const std::string before = ReadTestFile(file_);
  SetOperator("Yorick");
  const GADoc doc(file_);
  EXPECT_TRUE(Workflow().IsHistorySignature(*GvwSignatureSupport::FindHistorySignatureField(doc)));
  Workflow().StartWorkflow(doc);
  // The options ask for an update, but this setting makes the document write a whole file. The
  // history has to go by what was written, not by what was asked for.
  doc.SetIntSetting(kGASaveAnew);
  Workflow().SaveDocument(doc, GString("Anew"), 0, GPathName());
  doc.Close();
  // An update would begin with all the old bytes. This proves that the file really was written
  // anew.
  EXPECT_FALSE(ReadTestFile(file_).starts_with(before));
  Work("Zoë", "Fonts", 0);
  EXPECT_EQ(Describe(), "Zoë: Trimmed 1; Yorick: Anew 1; Zoë: Fonts 1");
  EXPECT_EQ(Ask("pdfsig -nocert $F | grep -c 'Signature is Valid'"), "1\n");
}

TEST_F(History, ChangesAreToldAsWhatTheyAre) {
  Work("Zoë", "Trimmed");
  Work("Yorick", "Colours");
  const GPathName whole = file_;

  std::string bytes = ReadTestFile(whole);
  const std::size_t at = bytes.find("/MediaBox");
  ASSERT_NE(at, std::string::npos);
  // The new name is as long as the old one, so all offsets stay right and only the signed content
  // differs. The last signature covers the whole file, so neither session can be confirmed.
  bytes.replace(at, 9, "/mediaBox");
  file_ = folder_ / "byte.pdf";
  WriteTestFile(file_, bytes);
  EXPECT_EQ(Describe(), "Zoë: Trimmed 3; Yorick: Colours 3");

  file_ = folder_ / "appended.pdf";
  WriteTestFile(file_, ReadTestFile(whole));
  // The tool appends an update and leaves the signed bytes alone. Both sessions therefore still
  // hold, and the addition is listed as a separate entry with state 2.
  Ask("exiftool -q -overwrite_original -PDF:Title=x $F");
  const std::string told = "Zoë: Trimmed 1; Yorick: Colours 1; Edited outside the Veltrace workflow 2";
  EXPECT_EQ(Describe(), told);
  for (const std::int32_t options : {0, GvwCertifyWorkflowInterface::kSaveInFull}) {
    const GPathName later = folder_ / "later.pdf";
    // Saves to another path, so both rounds start from the same appended file. The foreign edit
    // must stay in the list even after a full save, which removes the revision it was seen in.
    Work("Zoë", "Later", options, later);
    EXPECT_EQ(Describe(later), told + "; Zoë: Later 1");
  }

  // The page with the history's signature goes.
  file_ = folder_ / "cover.pdf";
  const GADoc doc(whole);
  const GAObject pages = doc.GetRoot().Get("Pages"_name);
  const std::string number = std::to_string(pages.GetObjectNumber());
  // The object numbers are needed for the update written by hand below, so they are read before
  // the document is closed.
  const std::string second = std::to_string(GADict::FromObject(pages).GetArray("Kids"_name).GetAt(1).GetObjectNumber());
  doc.Close();
  bytes = ReadTestFile(whole);
  // Finds the last trailer: the last "<<" before the last "startxref". Its entries are taken over,
  // closing brackets included, since the new trailer needs the same root.
  const std::size_t trailer = bytes.rfind("<<", bytes.rfind("startxref")), end = bytes.rfind("startxref");
  const std::string entries = bytes.substr(trailer + 2, end - trailer - 2);
  // The conversion stops at the first character after the digits, which leaves the plain offset of
  // the old table for /Prev.
  const std::string table = std::to_string(std::stoll(bytes.substr(end + 9)));
  const std::string offset = std::to_string(bytes.size());
  // Replaces the page tree by one with the second page only. The first page, with the signature on
  // it, is still in the file but no longer reachable.
  bytes += number + " 0 obj\n<</Type/Pages/Count 1/Kids[" + second + " 0 R]>>\nendobj\n";
  const std::string update = std::to_string(bytes.size());
  // An entry of the table has exactly 20 bytes, so the offset is padded to ten digits: 12345
  // becomes 0000012345. The space before the line break belongs to the entry.
  bytes += "xref\n" + number + " 1\n" + std::string(10 - offset.size(), '0') + offset + " 00000 n \ntrailer\n<</Prev " +
           table + entries + "startxref\n" + update + "\n%%EOF\n";
  WriteTestFile(file_, bytes);
  // Makes sure that the update written by hand is valid; otherwise the next check could pass or
  // fail for the wrong reason.
  EXPECT_EQ(Ask("qpdf --show-npages $F"), "1\n");
  EXPECT_EQ(Describe(), told);

  file_ = folder_ / "rewritten.pdf";
  // Everything moves when the file is rewritten, so no signed range is left to compare and all
  // entries get state 3.
  RunCommand("qpdf --object-streams=generate " + whole.GetNative() + " " + file_.GetNative());
  EXPECT_EQ(Describe(), "Zoë: Trimmed 3; Yorick: Colours 3; Edited outside the Veltrace workflow 3");
}

// Checks and fixes see it as it would be without one.
TEST_F(History, AnOpenDocumentShowsNothingOfIt) {
  file_ = VisitorBench::Save(*VisitorBench::Open("annot /F 4"));
  // Opens the file as a check would and tells what it sees. "1" is the page's own annotation with
  // no form, no metadata and no unsaved change; a visible history signature would make it 2.
  const auto describe = [&] {
    const GADoc doc(file_);
    Workflow().StartWorkflow(doc);
    const GADict root = doc.GetRoot(), page = GODocument(doc).GetPage(0)->GetGAObject();
    const std::string text =
        std::to_string(page.GetArray("Annots"_name).GetCount()) + (root.Contains("AcroForm"_name) ? " form" : "") +
        (root.Contains("Metadata"_name) ? " metadata" : "") + (doc.IsModified() ? " modified" : "");
    doc.Close();
    return text;
  };
  EXPECT_EQ(describe(), "1");
  for (const std::int32_t options : {0, GvwCertifyWorkflowInterface::kSaveInFull}) {
    Work("Zoë", "Trimmed", options);
    // The file does hold the form and the metadata. They are hidden only while the document is
    // open, so describe() must still return "1".
    EXPECT_EQ(Ask("qpdf --qdf $F - | grep -acE '/(AcroForm|Metadata) [0-9]'"), "2\n");
    EXPECT_EQ(describe(), "1") << options;
  }
  // Who may not change the document doesn't see it either, and keeps it whole.
  Ask("qpdf --encrypt '' owner 128 --use-aes=y --modify=none -- --replace-input $F");
  EXPECT_EQ(describe(), "1");
  Work("Yorick", "Looked");
  // Saving must bring back what was hidden, or the signature would be lost from a file that
  // forbids changes.
  EXPECT_EQ(Ask("pdfsig -nocert $F | grep -c 'Signature is Valid'"), "1\n");
}

// PDF/X allows no annotation on the bleed, and PDF/A-1 no field without an appearance, whoever looks.
TEST_F(History, ItsSignatureKeepsToTheStandards) {
  // The signature's rectangle has no size and lies ten units below and left of the page box. Each
  // coordinate takes the lesser of the box's edge and zero: -30 gives -40, while 30 in the last
  // row gives -10. That row also has its corners swapped.
  for (const auto& [box, place] : {std::pair("0 0 99 99", "-10 -10 -10 -10"),
                                   {"-30 -20.5 99 99", "-40 -30.5 -40 -30.5"},
                                   {"99 99 -30 30", "-40 -10 -40 -10"}}) {
    file_ = VisitorBench::Save(*VisitorBench::Open(std::string("page /MediaBox[") + box + "]"));
    Work("Zoë", "Trimmed");
    EXPECT_EQ(Ask("mutool show $F pages/1/Annots/1/Rect | tr -d '[]\\n' | xargs"), std::string(place) + "\n") << box;
    EXPECT_EQ(Ask("mutool show $F pages/1/Annots/1/AP/N/Subtype"), "/Form\n");
  }
}

TEST_F(History, StaysBehindWhenPagesGoToAnotherDocument) {
  Work("Zoë", "Trimmed");
  const std::unique_ptr<GODocument> target = VisitorBench::Open("0 0 9 9 re f");
  GODocument source(file_);
  target->InsertPages(0, source, 0, 1);
  // The entry itself must be absent: an empty array left behind would be a trace of the history as
  // well.
  EXPECT_FALSE(target->GetPage(0)->GetGAObject().Contains("Annots"_name));
  EXPECT_FALSE(target->GetGADocRef().GetRoot().Contains("AcroForm"_name));
}

// However the metadata are written: the toolkit would write them in its own way, and make a list of this text.
TEST_F(History, LeavesOtherMetadataAsTheyAreWritten) {
  const std::string rdf = "xmlns:rdf='http://www.w3.org/1999/02/22-rdf-syntax-ns#'";
  const std::string plain = "<x:xmpmeta xmlns:x='adobe:ns:meta/'><rdf:RDF " + rdf +
                            "><rdf:Description rdf:about='uuid:1' xmlns:dc='http://purl.org/dc/elements/1.1/'>"
                            "<dc:description>Plain</dc:description></rdf:Description></rdf:RDF></x:xmpmeta>";
  // Inserts before the closing RDF tag, so the addition becomes a further description in the same
  // packet.
  const auto with = [&](const std::string& more) { return std::string(plain).insert(plain.find("</rdf:RDF"), more); };
  const std::string claim =
      "<rdf:Description rdf:about='uuid:1' xmlns:pdfaid='http://www.aiim.org/pdfa/ns/id/' pdfaid:part='2'/>";
  std::string otherPrefix = plain;
  // Each replacement removes one "rdf:" and adds none, so the loop ends. The namespace declaration
  // has no colon after the prefix and is changed separately; without that, the prefix "r" would be
  // undeclared.
  for (std::size_t at; (at = otherPrefix.find("rdf:")) != otherPrefix.npos;) otherPrefix.replace(at, 4, "r:");
  otherPrefix.replace(otherPrefix.find("xmlns:rdf"), 9, "xmlns:r");
  // The cases where adding text could go wrong: another prefix, a closing tag inside a comment, a
  // PDF/A claim, and a claim with its own list of extension schemas, whose tags contain blanks.
  const std::string packets[] = {
      plain,
      otherPrefix,
      with("<!-- </rdf:RDF> -->"),
      with(claim),
      with(claim +
           "<rdf:Description rdf:about='uuid:1' xmlns:pdfaExtension='http://www.aiim.org/pdfa/ns/extension/' "
           "xmlns:pdfaSchema='http://www.aiim.org/pdfa/ns/schema#'><pdfaExtension:schemas><rdf:Bag ><rdf:li "
           "rdf:parseType='Resource'><pdfaSchema:namespaceURI>http://my.example/</pdfaSchema:namespaceURI></rdf:li>"
           "</rdf:Bag ></pdfaExtension:schemas></rdf:Description>"),
  };
  for (const std::string& packet : packets) {
    file_ = VisitorBench::Save(
        *VisitorBench::Open("root /Metadata 10 0 R & stream 10 <</Type/Metadata/Subtype/XML>> " + packet));
    std::string before = Ask("pdfinfo -meta $F");
    // Cuts the text before the last closing RDF tag, whatever its prefix. What the history adds
    // goes behind this point, so the part before it can be compared unchanged.
    before.resize(before.rfind("</", before.rfind(":RDF>")));
    // The second round meets metadata that already hold a record. It has to be replaced, so there
    // is still exactly one session list.
    for (int i = 0; i < 2; ++i) {
      Work("Zoë", "Trimmed");
      EXPECT_EQ(Ask("pdfinfo -meta $F | grep -c '<VT2:sessions>'"), "1\n");
      // The tool prints only errors, so no output means that the packet is still well-formed XML.
      EXPECT_EQ(Ask("pdfinfo -meta $F | xmllint --noout - 2>&1"), "");
    }
    // The other program writes everything in its own words.
    for (const bool isRewritten : {false, true}) {
      if (isRewritten) Ask("exiftool -q -overwrite_original -XMP-dc:Source=x $F");
      const GADoc doc(file_);
      Workflow().RemoveAllCertificates(doc);
      // Saves to another path so that the second round still finds the history in file_.
      Workflow().SaveDocument(doc, GString(), GvwCertifyWorkflowInterface::kSaveInFull, folder_ / "cleared.pdf");
      doc.Close();
      const std::string after = RunCommand("pdfinfo -meta " + (folder_ / "cleared.pdf").GetNative());
      // After the other program has rewritten the packet its wording can't be the same, so only
      // the content is checked then.
      EXPECT_TRUE(isRewritten || after.starts_with(before)) << after;
      EXPECT_EQ(after.find("VT2"), std::string::npos) << after;
      EXPECT_NE(after.find("dc:description>Plain"), std::string::npos) << after;
    }
  }
}

TEST_F(History, DamageKeepsNobodyFromWorking) {
  Work("Zoë", "Trimmed");
  Work("Yorick", "Colours");
  const std::string whole = ReadTestFile(file_);
  // Each pair has the same length, so the file's offsets stay valid and only the one thing is
  // broken. Among them are a time that is no time, a session number used twice, an unknown user, a
  // start tag that no longer fits its end tag, and renamed dictionary keys.
  constexpr std::pair<const char*, const char*> kDamages[] = {
      {"<VT2:start_time>2", "<VT2:start_time>x"},
      {"<VT2:session_id>2", "<VT2:session_id>1"},
      {"<VT2:user_id_ref>Y", "<VT2:user_id_ref>X"},
      {"<VT2:start_byte>0", "<VT2:start_byte>-"},
      {"<VT2:sessions>", "<VT2:sessionz>"},
      {"/VeltraceWF", "/VeltraceWX"},
      {"/Sessions", "/Sessionz"},
      {"/FileMapping", "/FileMappinx"},
  };
  for (const auto& [from, to] : kDamages) {
    std::string bytes = whole;
    const std::size_t at = bytes.find(from);
    // The metadata stand in the file uncompressed, which is what makes this search possible. A
    // pair that isn't found would test nothing, so the test stops.
    ASSERT_NE(at, std::string::npos) << from;
    bytes.replace(at, std::strlen(to), to);
    WriteTestFile(file_, bytes);
    Work("Bob", "Goes on");
    // What is told of the damaged sessions differs from case to case. What counts is that a new
    // session can be added and holds.
    EXPECT_TRUE(Describe().ends_with("Bob: Goes on 1")) << to << ": " << Describe();
  }
}

TEST_F(History, TellsOfAProgramThatKeptTheMetadataAlone) {
  Work("Zoë", "Trimmed");
  Work("Yorick", "Colours");
  std::string bytes = ReadTestFile(file_);
  const std::size_t at = bytes.find("/NVRL:");
  ASSERT_NE(at, std::string::npos);
  // Renames the start of a key without changing its length. The sessions are then known from the
  // metadata alone and can't be confirmed against the file.
  WriteTestFile(file_, bytes.replace(at, 6, "/Lost:"));
  const std::string outside = "Edited outside the Veltrace workflow 2";
  EXPECT_EQ(Describe(), "Zoë: Trimmed 3; Yorick: Colours 3; " + outside);
  Work("Bob", "Goes on");
  Work("Bob", "And on");
  // The next save signs the record again, so the sessions return to state 1, but the entry for the
  // outside edit stays. Bob's two sessions must add no further one.
  EXPECT_EQ(Describe(), "Zoë: Trimmed 1; Yorick: Colours 1; " + outside + "; Bob: Goes on 1; Bob: And on 1");
}

TEST_F(History, GoesOnWhereItsSignatureLiesInTheField) {
  Work("Zoë", "Trimmed");
  // Puts a signature dictionary directly into the field instead of a reference to one. The text
  // goes through a second file because the shell empties $F before sed reads; LC_ALL=C lets sed
  // work on bytes that are no valid text. The new text is longer than, say, "/V 12 0 R", so
  // offsets behind it shift.
  Ask("qpdf --qdf $F $F.qdf; LC_ALL=C sed 's|/V [0-9]* 0 R|/V<</Type/Sig>>|' $F.qdf > $F");
  Work("Bob", "Goes on");
  EXPECT_TRUE(Describe().ends_with("Bob: Goes on 1")) << Describe();
}

TEST_F(History, GoesAlsoWhereItsOnlyRecordIsDamaged) {
  // Without the first generation the record in the metadata is the only one, so nothing can stand
  // in for it once it is damaged.
  GPrefRegistry::SetValue(kPrefSystemModule, "VeltracePDF", "WriteVeltracePDF1", GString("false"));
  Work("Zoë", "Trimmed");
  std::string bytes = ReadTestFile(file_);
  bytes.replace(bytes.find("<VT2:start_time>2"), 17, "<VT2:start_time>x");
  WriteTestFile(file_, bytes);
  const GADoc doc(file_);
  // A record that can't be read still counts as a history; otherwise there would be no way to
  // remove it.
  EXPECT_TRUE(Workflow().IsVeltraceDocument(doc));
  Workflow().RemoveAllCertificates(doc);
  Workflow().SaveDocument(doc, GString(), GvwCertifyWorkflowInterface::kSaveInFull, GPathName());
  doc.Close();
  EXPECT_EQ(Ask("qpdf --qdf $F - | grep -acE 'VT2|Norvane Preflight'"), "0\n");
}

// Every step by which a save can fail, one after the other, until the save succeeds.
TEST_F(History, AFailedSaveLeavesTheFileAndTheHistoryAsTheyWere) {
  Work("Zoë", "Trimmed");
  const std::string before = ReadTestFile(file_);
  SetOperator("Yorick");
  const GADoc doc(file_);
  Workflow().StartWorkflow(doc);
  LogRecord(doc, "First");
  int failures = 0;
  // There is no upper bound: each round lets one more file operation through, and the loop ends
  // when the fault lies behind the last one and the save succeeds.
  for (int step = 0;; ++step) {
    GFileFault fault(step, ENOSPC, true);
    try {
      Workflow().SaveDocument(doc, GString("Colours"), GvwCertifyWorkflowInterface::kSaveInFull, GPathName());
    } catch (const GException&) {
      ++failures;
      // Compares to a bool so that a failure doesn't print two whole files.
      ASSERT_EQ(ReadTestFile(file_) == before, true) << step << fault.GetCall();
      // A failed save has to take back its own session from the open document too, or the next
      // attempt, made on the same document, would store it twice.
      EXPECT_EQ(Manager(doc).GetWorkflowDict().GetSessionsArray().GetCount(), 1) << step;
      EXPECT_FALSE(Manager(doc).GetActiveSession()->HasDromalRecord()) << step;
      continue;
    }
    break;
  }
  // Guards the test itself: if the fault never took effect, the first save would succeed and
  // nothing would have been checked.
  EXPECT_GT(failures, 5);
  doc.Close();
  // Of all the attempts only the successful one may show up, and only once.
  EXPECT_EQ(Describe(), "Zoë: Trimmed 1; Yorick: Colours 1");
  // What a signature holds until it is written: PDF/A allows no such numbers.
  EXPECT_EQ(Ask("qpdf --qdf $F - | grep -acE '^ *[0-9]{15}$'"), "0\n");
}

TEST_F(History, ACancelledSaveIsTakenBack) {
  // Throws out of the message sent before a save, which is how a user's cancelling reaches the
  // code.
  class Canceller final : public GReceiver<GADocWillSaveMessage> {
    void Receive(std::intptr_t, const GADocWillSaveMessage&) override { throw GAbortException(); }
  };
  Work("Zoë", "Trimmed");
  const GADoc doc(file_);
  {
    Canceller canceller;
    // Creating the manager first puts it ahead of the canceller among the receivers. It has then
    // already prepared its session when the exception comes, and has something to undo.
    Manager(doc);  // hears of the save first
    canceller.Subscribe(kGAWillSave);
    EXPECT_THROW(Workflow().SaveDocument(doc, GString("No"), 0, GPathName()), GAbortException);
  }
  // The session must still accept records after the cancelled save, and the next save must succeed
  // without opening the file again.
  LogRecord(doc, "Still logged");
  Workflow().SaveDocument(doc, GString("Yes"), 0, GPathName());
  doc.Close();
  EXPECT_EQ(Describe(), "Zoë: Trimmed 1; Zoë: Yes 1");
}

TEST_F(History, ADocumentWithoutOneGetsNothing) {
  const GADoc doc(file_);
  EXPECT_FALSE(Workflow().IsVeltraceDocument(doc));
  {
    GODocument document(doc);
    // Saves through the document and not through the workflow. The mere presence of the module
    // must not add a history to a file that has none.
    document.Save(GADocSaveParams(0, folder_ / "plain.pdf"));
  }
  doc.Close();
  file_ = folder_ / "plain.pdf";
  EXPECT_EQ(Ask("qpdf --qdf $F - | grep -acE 'Norvane|VT2|Metadata|AcroForm'"), "0\n");
}

TEST_F(History, GoesAsAWhole) {
  Work("Zoë", "Trimmed");
  Work("Yorick", "Colours");
  const GADoc doc(file_);
  Workflow().RemoveAllCertificates(doc);
  EXPECT_FALSE(Workflow().IsVeltraceDocument(doc));
  // The open document has to show the removal at once, before anything is saved.
  EXPECT_EQ(Describe(doc), "Original document 0; Active Session 0");
  Workflow().SaveDocument(doc, GString(), GvwCertifyWorkflowInterface::kSaveInFull, GPathName());
  doc.Close();
  // Looks into the unpacked file, so leftovers that no reader would show are found as well.
  EXPECT_EQ(Ask("qpdf --qdf $F - | grep -acE 'VeltraceWF|VT2|VeltracePDF|Norvane Preflight'"), "0\n");
}

TEST_F(History, GoesAlsoWhereOnlyTheFirstGenerationIsWritten) {
  Work("Zoë", "Trimmed");
  // Switched off only after the first session, so the file already has records of both generations
  // when Yorick saves. His session is written to the first one only, and must still be found.
  GPrefRegistry::SetValue(kPrefSystemModule, "VeltracePDF", "WriteVeltracePDF2", GString("false"));
  Work("Yorick", "Colours");
  EXPECT_EQ(Describe(), "Zoë: Trimmed 1; Yorick: Colours 1");
  const GADoc doc(file_);
  Workflow().RemoveAllCertificates(doc);
  Workflow().SaveDocument(doc, GString(), GvwCertifyWorkflowInterface::kSaveInFull, GPathName());
  doc.Close();
  // Both generations have to be gone; a second record left in the file would bring the old
  // sessions back here.
  EXPECT_EQ(Describe(), "Original document 0; Active Session 0");
}

TEST_F(History, IsStoredWhereTheMetadataCantBeRead) {
  // With the first generation off, the metadata are the only place for the history, so it has to
  // be stored there even if the packet in the file isn't valid XML.
  GPrefRegistry::SetValue(kPrefSystemModule, "VeltracePDF", "WriteVeltracePDF1", GString("false"));
  for (const char* packet : {"root /Metadata 10 0 R & stream 10 <</Type/Metadata/Subtype/XML>> <cut", ""}) {
    file_ = VisitorBench::Save(*VisitorBench::Open(packet));
    Work("Zoë", "Trimmed");
    EXPECT_EQ(Describe(), "Zoë: Trimmed 1") << packet;
  }
}

TEST_F(History, MovesToAnotherDocument) {
  Work("Zoë", "Trimmed");
  Work("Yorick", "Colours");
  const GPathName other = VisitorBench::Save(*VisitorBench::Open("0 0 9 9 re f"));
  const GADoc source(file_), target(other);
  // A document can't be merged into itself. The error must come before anything is changed, as the
  // next check shows.
  EXPECT_EQ(GetThrownCode([&] { Workflow().MergeHistory(source, source, false); }), 2201);
  EXPECT_EQ(Describe(source), "Zoë: Trimmed 1; Yorick: Colours 1");
  // With true the last session is left out. The second call, with false, brings in the one still
  // lacking and doesn't repeat the first.
  Workflow().MergeHistory(source, target, true);
  EXPECT_EQ(Describe(target), "Zoë: Trimmed 1");
  Workflow().MergeHistory(source, target, false);
  EXPECT_EQ(Describe(target), "Zoë: Trimmed 1; Yorick: Colours 1");
  Workflow().SaveDocument(target, GString("Merged"), 0, GPathName());
  source.Close();
  target.Close();
  // The merged sessions have to hold after the target is saved, although their signatures were
  // made for another file. The operator is still Yorick from the last Work.
  EXPECT_EQ(Describe(other), "Zoë: Trimmed 1; Yorick: Colours 1; Yorick: Merged 1");
}

TEST_F(History, SnapshotsShowTheDocumentAsItWas) {
  for (const bool keepsCopies : {true, false}) {
    std::vector<std::string> states;
    const GPathName first = file_;
    for (const char* comment : {"a", "b", "c"}) {
      const GADoc doc(file_);
      Workflow().StartWorkflow(doc);
      // Has to be set on every opened document before it is saved. The other round uses the
      // default mode, and the snapshots must be the same in both.
      if (keepsCopies) Manager(doc).SetFileMappingMode(GvwSessionManager::FileMapping::kCopy);
      file_ = folder_ / (std::string(comment) + (keepsCopies ? "1" : "2") + ".pdf");
      Workflow().SaveDocument(doc, GString(comment), GvwCertifyWorkflowInterface::kSaveInFull, file_);
      doc.Close();
      // Kept as the reference for the snapshots, so it is read after the save is complete and the
      // document closed.
      states.push_back(ReadTestFile(file_));
    }
    const GADoc doc(file_);
    const GPathName target = folder_ / "snapshot.pdf";
    const auto sessions =
        GvwtDocumentSessions(*GvwtVeltraceDocumentToolManager::Instance().GetDocumentTool(doc)).GetSessions();
    // Three saved sessions and the active one, which has no file yet and therefore no snapshot.
    ASSERT_EQ(sessions.size(), 4u);
    for (std::size_t i = 0; i < 3; ++i) {
      EXPECT_EQ(sessions[i].CreateSnapshotNoUserInteraction(target), GvwtSessionReference::Snapshot::kWritten) << i;
      // A snapshot is the earlier file byte for byte, not merely a document that looks the same.
      // The comparison yields a bool so that a failure doesn't print the files.
      EXPECT_EQ(ReadTestFile(target) == states[i], true) << i;
    }
    EXPECT_EQ(sessions[3].CreateSnapshotNoUserInteraction(target), GvwtSessionReference::Snapshot::kNone);
    // Each earlier file is unpacked once, though each session has a key of its own for it.
    std::size_t unpacked = 0;
    for (const auto& entry :
         std::filesystem::directory_iterator(GFileSystem::GetSpecialFolder(kSystemGlobalTempFolder).GetNative())) {
      unpacked += entry.path().filename().native().starts_with("Dromal_");
    }
    // Three snapshots need only two unpacked files. The second round expects none, so those of the
    // first must be gone once its document is closed.
    EXPECT_EQ(unpacked, keepsCopies ? 2u : 0u);
    doc.Close();
    file_ = first;
  }
}

TEST_F(History, CertificatesHoldUntilSomethingTheyVouchForChanges) {
  class Type final : public GvwClientInterface {
    void GetCertificateID(GvwCertificateID& id) const override {
      id = {GBuffer("com.example.check"), GBuffer("1.0"), GString("Check"), GvwCertificateID::kGeneric};
    }
    bool AcceptCertificate(const GADoc&, const GBuffer&) override { return true; }
  };
  class Observer final : public GvwClientObserver {
   public:
    // Writes down each message as one digit, its kind, so the whole sequence can be compared as a
    // text.
    void Update(const GvwClientMessage& message) override { kinds += static_cast<char>('0' + message.GetKind()); }
    std::string kinds;
  } observer;
  const std::int32_t type =
      Workflow().RegisterCertificateType(std::make_unique<Type>(), GvwCertifyWorkflowInterface::kCurrentApplication);
  GADoc doc(file_);
  Workflow().StartWorkflow(doc);
  observer.Subscribe(GBuffer("com.example.check"));
  GBuffer id;
  ASSERT_TRUE(Workflow().AddCertificate(doc, type, id));
  Workflow().SetCertificateZones(doc, id, GOVCertify::kAnnotations);
  // Setting the same zones again is no change and sends no message: five calls follow the adding,
  // but "01111" has only four ones.
  Workflow().SetCertificateZones(doc, id, GOVCertify::kAnnotations);
  // Automatic storage picks the form by content: a null byte leads to Base64, and the 5000 bytes
  // below go to a separate object by reference.
  Workflow().SetCertificateData(doc, id, "Odd"_name, GBuffer(std::string_view("a\0b", 3)), GvwDataStorage::kAutomatic);
  Workflow().SetCertificateData(doc, id, "Long"_name, GBuffer(std::string(5000, 'x')), GvwDataStorage::kAutomatic);
  Workflow().SetCertificateResult(doc, id, GvwCertificateResult::kSuccess);
  EXPECT_EQ(observer.kinds, "01111");
  Workflow().SaveDocument(doc, GString("Checked"), 0, GPathName());
  // After the save the certificate belongs to a finished session, and its zones can no longer be
  // changed.
  EXPECT_EQ(GetThrownCode([&] { Workflow().SetCertificateZones(doc, id, 0); }), 1201200);
  doc.Close();

  doc = GADoc(file_);
  GTable<GBuffer> ids;
  // Gives the session's state, then an exclamation mark if the certificate is invalidated, then
  // the result: "1!3" is a session that holds, with a certificate that was a success but no longer
  // applies. The IDs are fetched anew each time.
  const auto state = [&] {
    GvwSessionState session;
    bool invalidated;
    GvwCertificateResult result;
    Workflow().GetCertificateIDs(doc, ids);
    Workflow().GetCertificateStatus(doc, ids[0], session, invalidated, result);
    return std::to_string(static_cast<int>(session)) + (invalidated ? "!" : " ") +
           std::to_string(static_cast<int>(result));
  };
  EXPECT_EQ(state(), "1 3");
  GString statement;
  Workflow().GetCertificateStatement(doc, ids[0], statement);
  EXPECT_EQ(statement.ToUTF8(), "Check");  // nobody gave it one
  GBuffer data;
  GvwDataStorage storage;
  Workflow().GetCertificateData(doc, ids[0], "Odd"_name, data, storage);
  EXPECT_EQ(data == std::string_view("a\0b", 3) && storage == GvwDataStorage::kBase64, true);
  Workflow().GetCertificateData(doc, ids[0], "Long"_name, data, storage);
  EXPECT_EQ(data.GetLength() == 5000 && storage == GvwDataStorage::kReference, true);
  {
    const GADoc other(VisitorBench::Save(*VisitorBench::Open("0 0 9 9 re f")));
    // Data stored by reference have to be carried over as well, or the target would hold a
    // reference without its 5000 bytes.
    Workflow().MergeHistory(doc, other, false);
    GTable<GBuffer> merged;
    Workflow().GetCertificateIDs(other, merged);
    Workflow().GetCertificateData(other, merged[0], "Long"_name, data, storage);
    EXPECT_EQ(data.GetLength(), 5000);
    other.Close();
  }
  // The certificate vouches for annotations only, so a change to the metadata doesn't touch it.
  // The boxes below are part of the annotations and do.
  Workflow().CheckSessionChange(doc, GOVCertify::kMetadata);
  EXPECT_EQ(state(), "1 3");
  Workflow().CheckSessionChange(doc, GOVCertify::kAnnotationBoxes);
  EXPECT_EQ(state(), "1!3");
  // A new result takes the invalidation away, since it speaks for the document as it is now.
  Workflow().SetCertificateResult(doc, ids[0], GvwCertificateResult::kErrors);
  EXPECT_EQ(state(), "1 1");
  doc.Close();
}

// Another program's ticket is taken at its word until something changes.
TEST_F(History, ATicketStartsOne) {
  constexpr const char* kFields[] = {"profile_name",           "profile_creator",   "profile_creator_version",
                                     "profile_format_version", "preflight_results", "preflight_executed_date",
                                     "profile_fingerprint"};
  constexpr const char* kValues[] = {"Magazines", "Other", "3", "1", "Success", "2026-01-02T03:04:05Z", "abc"};
  // Writes a file with the first count fields, then saves it outside the workflow. Only the full
  // set may make the document count as one with a history.
  const auto save = [&](std::size_t count) {
    std::string fields;
    for (std::size_t i = 0; i < count; ++i) fields += std::string(" g:") + kFields[i] + "='" + kValues[i] + "'";
    file_ = VisitorBench::Save(*VisitorBench::Open(
        "root /Metadata 10 0 R & stream 10 <</Type/Metadata/Subtype/XML>> <x:xmpmeta xmlns:x='adobe:ns:meta/'><rdf:RDF "
        "xmlns:rdf='http://www.w3.org/1999/02/22-rdf-syntax-ns#'><rdf:Description rdf:about='' "
        "xmlns:g='http://www.gwg.org/ns/gwg_preflight_v1/'" +
        fields + "/></rdf:RDF></x:xmpmeta>"));
    const GADoc doc(file_);
    EXPECT_EQ(Workflow().IsVeltraceDocument(doc), count == std::size(kFields));
    GODocument(doc).Save(GADocSaveParams(0, file_));
    doc.Close();
  };
  const std::string signer = "pdfsig -nocert $F 2>&1 | grep -o 'Name: [VP].*'";
  // Leaves out the last field. Six of seven are no ticket, and saving such a file must add
  // nothing.
  save(std::size(kFields) - 1);
  EXPECT_EQ(Ask("qpdf --qdf $F - | grep -acE 'VeltraceWF|VT2'"), "0\n");
  save(std::size(kFields));
  EXPECT_EQ(Ask(signer), "Name: Preflight Ticket Signature\n");
  EXPECT_EQ(Ask("pdfinfo -meta $F | grep -c 'preflight_results>Success'"), "1\n");
  {
    const GADoc doc(file_);
    const GPathName without = folder_ / "without.pdf";
    Workflow().RemoveAllCertificates(doc);
    Workflow().SaveDocument(doc, GString(), GvwCertifyWorkflowInterface::kSaveInFull, without);
    doc.Close();
    // Removing the history takes the ticket's own properties along; if they stayed, the next
    // opening would start a new history from them.
    EXPECT_EQ(RunCommand("qpdf --qdf " + without.GetNative() + " - | grep -acE 'VT2|preflight_|Norvane Preflight'"),
              "0\n");
  }
  // The file now differs from what the ticket spoke for. The following session therefore signs
  // under the usual name and drops the ticket.
  Ask("exiftool -q -overwrite_original -PDF:Title=x $F");
  Work("Zoë", "Later");
  EXPECT_EQ(Ask(signer), "Name: Veltrace PDF 2 Signature\n");
  EXPECT_EQ(Ask("pdfinfo -meta $F | grep -c 'preflight_results>Success'"), "0\n");

  // Also where saves leave the record as it is.
  save(std::size(kFields));
  GPrefRegistry::SetValue(kPrefSystemModule, "VeltracePDF", "WriteVeltracePDF2", GString("false"));
  const GADoc doc(file_);
  // Nothing was changed here, so the ticket may stay. The session below logs a change, and then it
  // has to go even though the second generation isn't written.
  Workflow().SaveDocument(doc, GString(), GvwCertifyWorkflowInterface::kSaveInFull, GPathName());
  doc.Close();
  EXPECT_EQ(Ask("pdfinfo -meta $F | grep -c 'preflight_results>Success'"), "1\n");
  Work("Zoë", "Later");
  EXPECT_EQ(Ask("pdfinfo -meta $F | grep -c 'preflight_results>Success'"), "0\n");
}

// Preflight data of the first generation are one certificate with those of the second, and each session keeps its own.
TEST_F(History, EachSessionTellsItsProfile) {
  struct {
    const char* profile;
    GvwCertificateResult result;
  } const kRuns[] = {{"Sheetfed", GvwCertificateResult::kSuccess}, {"Newspaper", GvwCertificateResult::kErrors}};
  for (const auto& run : kRuns) {
    const GPathName path = folder_ / (std::string(run.profile) + ".lpp");
    GmProfileFile profile(path, true);
    profile.GetProfile()->SetName(GString(run.profile));
    ASSERT_TRUE(profile.Save());
    const GADoc doc(file_);
    Workflow().StartWorkflow(doc);
    GvwActiveSession& session = *Manager(doc).GetActiveSession();
    // Goes through the first generation's interface, so the test also covers how its data are
    // joined with the second generation's certificate.
    GvwCertificate& data = *session.GetCertify1().GetLegacyPreflight(true);
    data.SetData("PDFProfile"_name, GfmReadFile(path), GvwDataStorage::kReference);
    data.SetData("ReportDatabase2"_name, GBuffer(std::string("report ") + run.profile), GvwDataStorage::kReference);
    data.SetResult(run.result);
    Workflow().SaveDocument(doc, GString(), GvwCertifyWorkflowInterface::kSaveInFull, GPathName());
    doc.Close();
  }
  // Brings no profile of its own, and so shows what a session inherits.
  Work("Zoë", "Only edits");

  const GADoc doc(file_);
  std::string told;
  for (const auto& session : Manager(doc).GetSessions()) {
    const std::optional<GvwSessionProfileInfo> info = GetSessionProfileInfo(*session);
    told += info
                ? info->name.ToUTF8() + (info->isNew ? "! " : " ") + std::to_string(static_cast<int>(info->state)) + " "
                : "none ";
  }
  // The mark stands for a session that brought its profile. "Only edits" and the active session
  // just carry on with Newspaper, with state 1 and not the result of the run. Sheetfed stays with
  // its own session.
  EXPECT_EQ(told, "Sheetfed! 3 Newspaper! 2 Newspaper 1 Newspaper 1 ");

  GTable<GBuffer> ids;
  Workflow().GetCertificateIDs(doc, ids);
  // Two runs, but one certificate: the later data replace the earlier ones, so the report is that
  // of Newspaper.
  ASSERT_EQ(ids.GetCount(), 1);
  GvwCertificateID id;
  Workflow().GetCertificateTypeInfo(doc, ids[0], id);
  EXPECT_EQ(id.description.ToUTF8(), "Norvane Preflight Certificate v1.0");
  GBuffer report;
  GvwDataStorage storage;
  Workflow().GetCertificateData(doc, ids[0], "ReportDatabase2"_name, report, storage);
  EXPECT_EQ(report.ToStdString(), "report Newspaper");
  doc.Close();
}

TEST_F(History, EachDocumentSpeaksTheLanguageOfItsOwnSession) {
  constexpr std::int32_t kCertificate = 1201090;
  // The French table gets just this message, so the test doesn't depend on an installed
  // translation.
  GetOrCreateMessageTable(GString("frFR")).Set(kCertificate, GString("Certificat v%1"), nullptr);
  std::string told;
  for (const char* language : {"frFR", "enUS", "frFR"}) {
    // Has to be set before the document is opened, as its session takes the language from here.
    // Returning to French in the third round shows that no earlier text is kept.
    ASSERT_TRUE(SetCurrentLanguage(GString(language)));
    const GADoc doc(file_);
    Workflow().StartWorkflow(doc);
    const GvwCertificate& data = *Manager(doc).GetActiveSession()->GetCertify1().GetLegacyPreflight(true);
    told += data.GetCertificateID().description.ToUTF8() + "; ";
    doc.Close();
  }
  // The language is shared by the whole process, so it is put back before a check can end the
  // test.
  ASSERT_TRUE(SetCurrentLanguage(GString("enUS")));
  EXPECT_EQ(told, "Certificat v1.0; Norvane Preflight Certificate v1.0; Certificat v1.0; ");
}

TEST_F(History, AnUpdateSaysItsVersionInTheHeader) {
  Work("Zoë", "Trimmed", 0);
  const GADoc doc(file_);
  EXPECT_TRUE(GvwSharedEditingInterface::Instance()->SetPDFVersion(doc, 1, 4));
  Workflow().SaveDocument(doc, GString("Older"), 0, GPathName());
  doc.Close();
  // An update leaves the old bytes in place except for this: the version in the header is
  // overwritten. The sessions must hold all the same, as the last check shows.
  EXPECT_EQ(ReadTestFile(file_).substr(0, 8), "%PDF-1.4");
  EXPECT_EQ(Ask("pdfinfo $F | grep 'PDF version'"), "PDF version:     1.4\n");
  EXPECT_EQ(Describe(), "Original document 0; Zoë: Trimmed 1; Zoë: Older 1");
}

TEST_F(History, SessionsOfOneSecondStayApartInEveryTimeZone) {
  const auto useZone = [](const char* zone) {
    setenv("TZ", zone, 1);
    // The C library takes a changed TZ into account reliably only after this call.
    tzset();
  };
  useZone("Asia/Tokyo");
  // The two readings bracket all five saves, so each start time must lie between them, both ends
  // included.
  const std::time_t before = std::time(nullptr);
  for (const char* comment : {"1", "2", "3", "4", "5"}) Work("Zoë", comment);
  const std::time_t after = std::time(nullptr);
  // Lima is 14 hours behind Tokyo. If the zone were lost when times are stored or read, they would
  // miss the bracket by hours.
  useZone("America/Lima");
  EXPECT_EQ(Describe(), "Zoë: 1 1; Zoë: 2 1; Zoë: 3 1; Zoë: 4 1; Zoë: 5 1");
  const GADoc doc(file_);
  for (const auto& session : Manager(doc).GetSessions()) {
    GDateTime start;
    ASSERT_TRUE(session->GetStartDate(start));
    // The active session started after the second reading and may lie outside the bracket.
    if (session->As<GvwActiveSession>()) continue;
    EXPECT_GE(start.ToTime(), before);
    EXPECT_LE(start.ToTime(), after);
  }
  doc.Close();
  // The environment belongs to the process, so later tests would otherwise run in Lima's time.
  unsetenv("TZ");
  tzset();
}
