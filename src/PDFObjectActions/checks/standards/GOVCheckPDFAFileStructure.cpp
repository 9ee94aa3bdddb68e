/*
 * Checks how a PDF is written at the level of bytes and some limits that PDF/A sets for pages,
 * content and colour spaces. File gives access to the cross-reference table as it was read and
 * scans its sections and objects, passing each fault to a callback that decides whether to go on.
 * IsWellWritten uses the scans for a yes or no, whereas CheckDocument turns the faults into
 * findings. The other methods look at one page, content or colour space at a time, and what they
 * demand depends on whether the level belongs to PDF/A-1.
 */
#include "PDFObjectActions/checks/standards/GOVCheckPDFAFileStructure.h"

#include <algorithm>
#include <array>

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "PDFObjectActions/selectors/spots/GOVSelectDeviceN.h"
#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "ReportDatabaseLayer/values/GrValueStringID.h"
#include "pdf-core/file/GAObjectSyntaxScanner.h"
#include "pdf-core/file/GAXRef.h"
#include "pdf-core/native/GANativeObjectFactory.h"
#include "pdf-core/security/GADocSaveParams.h"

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
const GText kPageGroup{4380411, "Page has a transparency group"};
const GText kTooManyColorants{4380413, "DeviceN color space has too many colorants"};
const GText kNotTagged{4380444, "Document is not tagged for screen readers"};
const GText kPageBoxSize{4380442, "Page box is less than 3 or more than 14400 units wide or high"};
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
    {4380441, "Real number in content stream larger than 32767"},
};

// That is 8388607; a file with exactly so many objects still passes.
constexpr std::size_t kMaxObjects = (1 << 23) - 1;
constexpr std::int32_t kMaxThumbnailSide = 106;
constexpr std::int32_t kMaxColorantsInFirstPart = 8, kMaxColorants = 32;
constexpr std::size_t kObjectsPerProgress = 1000;

// All five boxes must pass in width and height, limits included: sides of 3 and 14400 are allowed,
// 2.9 is not.
bool HasAllowedBoxes(const GOPage& page) {
  constexpr double kShortestSide = 3, kLongestSide = 14400;  // whatever the page takes for a unit
  const auto isAllowed = [](double side) { return side >= kShortestSide && side <= kLongestSide; };
  return std::ranges::all_of(
      std::array{GOPage::kMediaBox, GOPage::kCropBox, GOPage::kArtBox, GOPage::kTrimBox, GOPage::kBleedBox},
      [&](GOPage::PageBoxType type) {
        const GRect box = page.GetBox(type);
        return isAllowed(box.GetWidth()) && isAllowed(box.GetHeight());
      });
}

// A Marked entry that is missing or no boolean counts as false, and true is not enough without a
// structure tree.
bool IsTagged(const GADict& catalog) {
  const GAObject info = catalog.Get("MarkInfo"_name);
  const GAObject marked = info.Is(kGADict) ? GADict::FromObject(info).Get("Marked"_name) : GAObject();
  return marked.Is(kGABool) && GABool::FromObject(marked).GetValue() && catalog.Get("StructTreeRoot"_name).Is(kGADict);
}

// An identifier that is missing or malformed on either side counts as different. Types are tested
// before each conversion.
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

// The bytes of a document's file, as it was read.
class File {
 public:
  explicit File(const GADoc& doc) : factory_(dynamic_cast<GANativeObjectFactory*>(&doc.GetObjectFactory())) {
    // A document whose objects come from another kind of factory, or that has no file behind it,
    // leaves table_ null.
    if (!factory_ || !factory_->GetXRef().GetTableAsRead().GetFile()) return;
    table_ = &factory_->GetXRef().GetTableAsRead();
    table_->GetInUseObjects(objects_);
  }
  // Must be true before either scan is called, as both use table_ without a test.
  bool WasSaved() const { return table_ != nullptr; }
  std::size_t GetObjectCount() const { return objects_.size(); }

  // Both call `found` until it answers false, and then answer that too; so does `failed` for an object that can't be
  // read, inside the handler of its exception.
  template <class Found>
  bool ScanSections(bool isPDFA1, Found found) const {
    for (const GAXRefOriginal::ClassicSection& section : table_->GetClassicSections()) {
      const std::string_view end = section.spaceBehindKeyword.View();
      // Exactly one line end may follow the keyword: a carriage return with a line feed passes, a
      // blank before the line feed does not.
      if (end != "\r" && end != "\n" && end != "\r\n" && !found(kNoSingleEOL)) return false;
      if (isPDFA1 && !section.hasWellFormedHeaders && !found(kNoSingleSpace)) return false;
    }
    // One revision with two trailers is a linearized file, whose last trailer need not repeat the identifier.
    const GAObject last = table_->GetPreviousTrailer();
    // The first condition that holds clears the file: two revisions do so at once, as does a
    // previous trailer without ID. Identifiers are compared only when none of these applies, and a
    // difference goes to the callback.
    return table_->GetRevisionEnds().size() != 1 || !last.Is(kGADict) ||
           !GADict::FromObject(last).Contains("ID"_name) ||
           HaveSameID(GADict::FromObject(table_->GetTrailer()), GADict::FromObject(last)) || found(kIDsDiffer);
  }
  template <class Found, class Failed>
  bool ScanObjects(Found found, Failed failed) const {
    // Those in object streams have no bytes of their own, and those that were changed will be written anew.
    std::vector<GAObjRef> changed;
    factory_->GetChangedObjects(changed);
    // The binary search below needs this order.
    std::sort(changed.begin(), changed.end());
    for (std::size_t i = 0; i < objects_.size(); ++i) {
      if (i % kObjectsPerProgress == 0) GProgressScope(0);
      if (table_->IsObjectCompressed(objects_[i]) || std::binary_search(changed.begin(), changed.end(), objects_[i]))
        continue;
      // Declared outside the try, so that faults found before an exception can still be told after
      // it.
      GAObjectSyntaxScanner scanner(*table_->GetFile(), table_->GetObjectOffset(objects_[i]));
      try {
        Scan(scanner, objects_[i]);
      } catch (const GAbortException&) {
        // An abort must end the whole scan and not pass for an unreadable object in the next
        // handler.
        throw;
      } catch (const GException&) {
        if (!failed()) return false;
      }
      for (const GAObjectSyntaxScanner::Finding& fault : scanner.GetFindings()) {
        if (!found(fault)) return false;
      }
    }
    return true;
  }

 private:
  // The object is fetched through the factory to learn whether it is a stream and how long; a
  // Length that is no number counts as 0.
  void Scan(GAObjectSyntaxScanner& scanner, const GAObjRef& ref) const {
    const GAObject object = factory_->GetObject(ref);
    if (!object.Is(kGAStream)) {
      scanner.Scan();
      return;
    }
    const GAObject length = GAStream::FromObject(object).GetDict().Get("Length"_name);
    scanner.ScanStream(length.Is(kGANumber) ? GANumber::FromObject(length).GetInt64() : 0);
  }

  GANativeObjectFactory* const factory_;
  const GAXRefOriginal* table_ = nullptr;
  std::vector<GAObjRef> objects_;
};

}  // namespace FileStructure
}  // namespace

GOVCheckPDFAFileStructure::GOVCheckPDFAFileStructure(GOPDFXSupport::PDFALevel level)
    : GOVClass({.id = 4728,
                .name = FileStructure::kName,
                .certify = GOVCertify::kNothing,
                .kinds = GOVKinds::kDocument | GOVKinds::kAllContents | GOVKinds::kColorSpaceResource}),
      level_(level) {
  Ready();
}

// A document that was not read from a file counts as well written. Otherwise the first fault in a
// section, the first unreadable object or the first object fault that is no limit gives false,
// whereas exceeded limits are passed over.
bool GOVCheckPDFAFileStructure::IsWellWritten(const GADoc& doc, GOPDFXSupport::StandardCode standard) {
  const FileStructure::File file(doc);
  return !file.WasSaved() ||
         (file.ScanSections(standard == GOPDFXSupport::kPDFA1, [](const GText&) { return false; }) &&
          file.ScanObjects([](const auto& fault) { return GAObjectSyntaxScanner::IsLimit(fault); },
                           [] { return false; }));
}

void GOVCheckPDFAFileStructure::CheckDocument(GODocument& document) {
  const GADoc& doc = document.GetGADocRef();
  const bool needsTags = level_ == GOPDFXSupport::kPDFA1a || level_ == GOPDFXSupport::kPDFA2a;
  // Asked before the file is looked at, so that a document never saved is judged by its tags too.
  if (needsTags && !FileStructure::IsTagged(doc.GetRoot())) Finding(FileStructure::kNotTagged);
  const FileStructure::File file(doc);
  if (!file.WasSaved()) return;
  // When the file is to be written anew, its present syntax no longer matters, but an exceeded
  // limit stays exceeded.
  const bool onlyLimits = (doc.GetIntSetting() & kGASaveAnew) != 0;
  if (!onlyLimits) {
    file.ScanSections(IsPDFA1(), [this](const GText& fault) {
      Finding(fault);
      return true;
    });
  }
  if (file.GetObjectCount() > FileStructure::kMaxObjects) Finding(FileStructure::kTooManyObjects);
  // Answers true on each path, so the scan goes on to the last object and each fault that counts
  // gets its own finding.
  const auto report = [this, onlyLimits](const GAObjectSyntaxScanner::Finding& fault) {
    if (onlyLimits && !GAObjectSyntaxScanner::IsLimit(fault)) return true;
    if (!IsPDFA1() && GAObjectSyntaxScanner::IsOldLimit(fault)) return true;
    SeparateFinding(FileStructure::kObjectFormat)
        .Value("ObjectFormatMessage", std::make_unique<GrValueStringID>(GAObjectSyntaxScanner::GetMessageNumber(fault)))
        .Value("ObjectLocation", GString::FromBytesDetectEncoding(fault.context));
    return true;
  };
  // HandleCurrent needs an exception that is still being handled, which holds because ScanObjects
  // calls this inside its catch.
  file.ScanObjects(report, [this] {
    GetExceptionHandler().HandleCurrent();
    return true;
  });
}

void GOVCheckPDFAFileStructure::CheckBeginPage(GOPage& page) {
  // Levels of PDF/A-1 are checked for page groups and thumbnails, the others for box sizes, never
  // both.
  if (!IsPDFA1()) {
    if (!FileStructure::HasAllowedBoxes(page)) Finding(FileStructure::kPageBoxSize);
    return;
  }
  if (page.HasTransparencyGroup()) Finding(FileStructure::kPageGroup);
  const GAObject thumbnail = page.GetGAObject().Get("Thumb"_name);
  if (!thumbnail.Is(kGAStream)) return;
  const GADict image = GAStream::FromObject(thumbnail).GetDict();
  // One long side is enough: 106 by 106 passes, 107 by 50 does not.
  if (image.GetNumber("Width"_name).GetInteger() > FileStructure::kMaxThumbnailSide ||
      image.GetNumber("Height"_name).GetInteger() > FileStructure::kMaxThumbnailSide) {
    Finding(FileStructure::kThumbnailTooBig);
  }
}

void GOVCheckPDFAFileStructure::CheckBeginContent(GOContent& content) {
  for (const GOContentSyntaxIssue issue : content.GetSyntaxIssues()) {
    if (issue == GOContentSyntaxIssue::kRealTooLarge && !IsPDFA1()) continue;
    // The value of the issue is the index, so kContentIssues must keep the order of the
    // enumeration and hold a text for each value that gets here.
    Finding(FileStructure::kContentIssues[static_cast<std::int32_t>(issue)]);
  }
}

void GOVCheckPDFAFileStructure::CheckColorSpace(GOColorSpaceResource& space) {
  const GSharedObject<GODeviceNSpace> deviceN = GODeviceNBeneath(space);
  // Without a DeviceN space beneath there is nothing to count. In PDF/A-1 8 colorants pass and 9
  // do not; otherwise the border lies between 32 and 33.
  if (deviceN && deviceN->GetComponentCount() >
                     (IsPDFA1() ? FileStructure::kMaxColorantsInFirstPart : FileStructure::kMaxColorants)) {
    Finding(FileStructure::kTooManyColorants);
  }
}

const GOVRegistration<GOVCheckPDFAFileStructure> kRegisterCheckPDFAFileStructure;
