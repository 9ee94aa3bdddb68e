#include "PDFObjectActions/checks/standards/GOVCheckPDFAFileStructure.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "ReportDatabaseLayer/values/GrValueStringID.h"
#include "pdf-core/file/GAObjectSyntaxScanner.h"
#include "pdf-core/file/GAXRef.h"
#include "pdf-core/native/GANativeObjectFactory.h"

namespace {
namespace FileStructure {

const GText kName{473545, "Check for PDF/A file structure problems"};
const GText kNoSingleEOL{4310635, "No single EOL marker after xref keyword"};
const GText kNoSingleSpace{4310636,
                           "XRef subsection header's starting object number and range not separated by a single space"};
const GText kIDsDiffer{4310637, "Different Document IDs in 1st page trailer and last trailer in Linearized file"};
const GText kTooManyObjects{4310638, "Exceeded implementation limit for number of indirect objects"};
const GText kObjectFormat{4310639, "Low level object format: %ObjectFormatMessage% at byte offset %[]ObjectLocation%"};
const GText kThumbnailTooBig{4310810, "Thumbnail image size too big"};
// By GOContentSyntaxIssue.
const GText kContentIssues[] = {
    {4310662, "Unterminated string in content stream"},
    {4310660, "Integer constant in content stream larger than 2^31-1"},
    {4310661, "Negative integer constant in content stream smaller than -2^31"},
    {4310664, "String constant longer than 32767 bytes in content stream"},
    {4310665, "Name longer than 127 bytes in content stream"},
    {4310663, "More than 28 levels of save-restore graphic state in content stream"},
    {4310666, "Unknown character in content stream"},
    {4310667, "Missing named properties resource"},
};

constexpr std::size_t kMaxObjects = (1 << 23) - 1;
constexpr std::int32_t kMaxThumbnailSide = 106;
constexpr std::size_t kObjectsPerProgress = 1000;

bool HaveSameID(const GADict& first, const GADict& last) {
  const GAObject a = first.Get("ID"_name), b = last.Get("ID"_name);
  if (!a.Is(kGAArray) || !b.Is(kGAArray)) return false;
  for (const std::int32_t half : {0, 1}) {
    const GAObject x = GAArray::FromObject(a).GetAt(half), y = GAArray::FromObject(b).GetAt(half);
    if (!x.Is(kGAString) || !y.Is(kGAString) ||
        GAString::FromObject(x).GetBytes() != GAString::FromObject(y).GetBytes())
      return false;
  }
  return true;
}

}  // namespace FileStructure
}  // namespace

GOVCheckPDFAFileStructure::GOVCheckPDFAFileStructure(GOPDFXSupport::PDFALevel level)
    : GOVClass({.id = 4728,
                .name = FileStructure::kName,
                .certify = GOVCertify::kNothing,
                .kinds = GOVKinds::kDocument | GOVKinds::kAllContents}),
      level_(level) {
  Ready();
}

void GOVCheckPDFAFileStructure::CheckDocument(GODocument& document) {
  const GADoc& doc = document.GetGADocRef();
  std::vector<GAXRef*> sections;
  doc.GetObjectFactory().GetXRefSections(sections);
  if (sections.empty() || !sections.back()->GetTableAsRead().GetFile()) return;  // it was never saved
  CheckSections(sections);
  CheckObjects(doc, sections.back()->GetTableAsRead());
}

void GOVCheckPDFAFileStructure::CheckSections(const std::vector<GAXRef*>& sections) {
  for (GAXRef* section : sections) {
    if (!section->HasClassicSection()) continue;
    const GAXRefOriginal& table = section->GetTableAsRead();
    const std::string_view end = table.GetXRefWhiteSpace().View();
    if (end != "\r" && end != "\n" && end != "\r\n") Finding(FileStructure::kNoSingleEOL);
    if (IsPDFA1() && !table.AreSubsectionHeadersWellFormed()) Finding(FileStructure::kNoSingleSpace);
  }
  // One revision with two trailers is a linearized file, whose last trailer need not repeat the identifier.
  const GAObject last = sections.back()->GetTableAsRead().GetPreviousTrailer();
  if (sections.size() == 1 && last.Is(kGADict) && GADict::FromObject(last).Contains("ID"_name) &&
      !FileStructure::HaveSameID(GADict::FromObject(sections.back()->GetTrailer()), GADict::FromObject(last))) {
    Finding(FileStructure::kIDsDiffer);
  }
}

void GOVCheckPDFAFileStructure::CheckObjects(const GADoc& doc, const GAXRefOriginal& table) {
  std::vector<GAObjRef> objects;
  table.GetInUseObjects(objects);
  if (objects.size() > FileStructure::kMaxObjects) Finding(FileStructure::kTooManyObjects);
  // Those in object streams have no bytes of their own, and those that were changed will be written anew.
  std::vector<GAObjRef> changed;
  if (auto* factory = dynamic_cast<GANativeObjectFactory*>(&doc.GetObjectFactory()))
    factory->GetChangedObjects(changed);
  std::sort(changed.begin(), changed.end());
  for (std::size_t i = 0; i < objects.size(); ++i) {
    if (i % FileStructure::kObjectsPerProgress == 0) GProgressScope(0);
    if (table.IsObjectCompressed(objects[i]) || std::binary_search(changed.begin(), changed.end(), objects[i]))
      continue;
    CheckObjectSyntax(doc, table, objects[i]);
  }
}

void GOVCheckPDFAFileStructure::CheckObjectSyntax(const GADoc& doc, const GAXRefOriginal& table, const GAObjRef& ref) {
  GAObjectSyntaxScanner scanner(*table.GetFile(), table.GetObjectOffset(ref));
  try {
    const GAObject object = doc.GetObject(ref.GetNumber());
    if (object.Is(kGAStream)) {
      scanner.ScanStream(GAStream::FromObject(object).GetDict().GetNumber("Length"_name).GetInt64());
    } else {
      scanner.Scan();
    }
  } catch (const GAbortException&) {
    throw;
  } catch (const GException&) {
    GetExceptionHandler().HandleCurrent();
  }
  for (const GAObjectSyntaxScanner::Finding& fault : scanner.GetFindings()) {
    SeparateFinding(FileStructure::kObjectFormat)
        .Value("ObjectFormatMessage", std::make_unique<GrValueStringID>(GAObjectSyntaxScanner::GetMessageNumber(fault)))
        .Value("ObjectLocation", GString::FromBytesDetectEncoding(fault.context));
  }
}

void GOVCheckPDFAFileStructure::CheckBeginPage(GOPage& page) {
  const GAObject thumbnail = page.GetGAObject().Get("Thumb"_name);
  if (!IsPDFA1() || !thumbnail.Is(kGAStream)) return;
  const GADict image = GAStream::FromObject(thumbnail).GetDict();
  if (image.GetNumber("Width"_name).GetInteger() > FileStructure::kMaxThumbnailSide ||
      image.GetNumber("Height"_name).GetInteger() > FileStructure::kMaxThumbnailSide) {
    Finding(FileStructure::kThumbnailTooBig);
  }
}

void GOVCheckPDFAFileStructure::CheckBeginContent(GOContent& content) {
  for (const GOContentSyntaxIssue issue : content.GetSyntaxIssues())
    Finding(FileStructure::kContentIssues[static_cast<std::int32_t>(issue)]);
}

const GOVRegistration<GOVCheckPDFAFileStructure> kRegisterCheckPDFAFileStructure;
