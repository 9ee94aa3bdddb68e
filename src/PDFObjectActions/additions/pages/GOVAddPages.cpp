/*
 * Inserts blank pages or pages of another file into a document and reports how many went where.
 * SourceFile opens that file when the settings change and keeps its page count and copy permission
 * for CheckSettings, while AddAtDocument opens it anew. ComputeInsertPositions and
 * CountMissingPages turn places and page count into numbers, and AddAtDocument then walks the
 * places from front to back, shifting each by what has been added before it. ExpandInto hands the
 * inserted pages to the step that follows through a shared set.
 */
#include "PDFObjectActions/additions/pages/GOVAddPages.h"

#include <algorithm>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/streams/GFileStream.h"
#include "BasicFrameworkCoreLayer/streams/GStreamUtilities.h"
#include "PDFObjectActions/support/GOVOldEntries.h"
#include "PDFObjectActions/support/GOVScopes.h"
#include "PDFObjectActions/support/annotations/GOVDrawnByViewers.h"
#include "PDFObjectActions/support/annotations/GOVWrittenField.h"
#include "PDFObjectActions/support/pages/GOVTransformPage.h"
#include "PDFObjectActions/support/standards/GOVVersionKeyFix.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/document/GOPageTree.h"
#include "PDFObjectLayer/forms/GOCachedFieldDict.h"
#include "PDFObjectLayer/page/GOLostContents.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "VisitorFrameworkLayer/frame/GOVPageLooks.h"
#include "pdf-core/filters/GAFilterImps.h"
#include "pdf-core/graph/GAClone.h"
#include "pdf-core/objects/GAStream.h"
#include "pdf-core/settings/GSettingsStore.h"

namespace {
namespace AddPages {

const GText kName{405149, "Add pages"};
struct Wording {
  GText one, several;
};
const Wording kFromFile{{4310593, "%NumberOfAddedPages% page added: %Location%"},
                        {4310592, "%NumberOfAddedPages% pages added: %Location%"}};
const Wording kAtEnd{{4309513, "%NumberOfAddedPages% blank page added to end of the document"},
                     {4309512, "%NumberOfAddedPages% blank pages added to end of the document"}};
const Wording kBlank{{4310595, "%NumberOfAddedPages% blank page added: %Location%"},
                     {4310594, "%NumberOfAddedPages% blank pages added: %Location%"}};
const Wording kReadout{{405120, "%1 blank page added to end of the document"},
                       {405119, "%1 blank pages added to end of the document"}};
const GText kOnlyAdds{4310803, "Number of pages was not changed because pages are only added, never removed"};
const GText kNoFile{473461, "Line %1: No valid PDF file selected"};
const GText kNoPlaces{473462, "Line %1: No locations selected"};
const GText kNoPages{473463, "Line %1: PDF does not have pages in the range"};
const GText kMayNotCopy{473464, "Line %1: PDF does not allow its content to be copied"};
const GText kNotCopied{4310596, "No pages added: the PDF file does not allow its content to be copied"};
const GText kLacksPages{4310597, "The PDF file is damaged and lacks pages that were to be added"};
constexpr std::int32_t kFileTag = 12, kOldCountTag = 20;

// Either bit is enough: full access, or the permission to copy alone.
bool MayCopyFrom(const GODocument& document) {
  constexpr std::uint32_t kMayCopy = 128;  // see GADocImp::ComputePermissions
  return document.GetGADocRefConst().GetPermissions() & (kGOFullAccess | kMayCopy);
}

// Page numbers in range sets start at 1. A count of 0 or less, as from a file that could not be
// opened, gives an empty set.
GRangeSet FirstPages(std::int32_t count) {
  GRangeSet pages;
  if (count > 0) pages.AddRange(1, count);
  return pages;
}

// Leaves out pages that have no valid dictionary or have lost their contents, so a result smaller
// than the given set tells AddAtDocument that the file is damaged. The tree counts from 0 and the
// set from 1, hence the subtraction.
GRangeSet PresentPages(const GODocument& source, const GRangeSet& pages) {
  const std::shared_ptr<GOPageTree> tree = GOPageTree::For(source.GetGADocRefConst());
  GRangeSet present;
  std::int32_t first, last;
  pages.GetBounds(first, last);
  for (std::int32_t page = first; page <= last; ++page) {
    const GADict dict = pages.Contains(page) ? tree->GetPage(page - 1) : GADict();
    if (dict.IsValid() && !GOHasLostContents(dict)) present.AddValue(page);
  }
  return present;
}

// True when there is at least one field and viewers are not asked to draw the fields.
bool HasDrawnFields(const GADoc& doc) {
  const GAArray fields = GOCachedFieldDict::GetFieldsArray(doc);
  return fields.IsValid() && fields.GetCount() > 0 && !GOVWrittenField::AreDrawnByViewers(doc);
}

// A parameter of type bool that is stored as a number.
void FlagField(GOVFields& f, const char* key, std::int32_t tag, bool& flag, bool older) {
  f(key, flag);
  // Taken after the key was handled, so that the number starts from the flag as it is then. Just 1
  // counts as true: a stored 0 or 2 gives false.
  std::int32_t stored = flag;
  f(tag, stored, 2, older);
  flag = stored == 1;
}

// The index starts at 0. The page gets its media box on insertion, then the other boxes the model
// has, its rotation and its user unit, so that it is displayed like the model.
void InsertBlankPage(GODocument& document, std::int32_t index, const GOPage& model) {
  document.InsertBlankPage(index, model.GetBox(GOPage::kMediaBox));
  const GSharedObject<GOPage> page = document.GetPage(index);
  for (const GOPage::PageBoxType type : GOVTransformPage::kAllBoxes) {
    if (type != GOPage::kMediaBox && model.HasBox(type) && !model.GetBox(type).IsEmpty())
      page->SetBox(type, model.GetBox(type), false);
  }
  page->SetRotation(model.GetRotation());
  if (model.GetUserUnit() != 1) page->SetUserUnit(model.GetUserUnit());
}

// Links lead to the copy of a page also where that comes later, or stands elsewhere. Answers what will be these copies.
std::vector<GADict> AnnouncePages(const GADoc& target, const GADoc& source, const GRangeSet& pages, std::int64_t count,
                                  GACloneStrategy& shown) {
  // Makes an empty indirect dictionary for each page that will be copied and maps the original to
  // it before any copying starts. No more than count are made: for pages 1-5 and a count of 3,
  // those of 1, 2 and 3.
  const std::shared_ptr<GOPageTree> tree = GOPageTree::For(source);
  std::vector<GADict> copies;
  std::int32_t page, last;
  pages.GetBounds(page, last);
  for (; std::ssize(copies) < count; page = pages.GetNext(page)) {
    const GADict original = tree->GetPage(page - 1);
    if (!original.IsValid()) break;
    shown.AddMapping(original, copies.emplace_back(target, kGAIndirect));
    // Leaves before GetNext would be asked for a page behind the last one.
    if (page == last) break;
  }
  return copies;
}

}  // namespace AddPages
}  // namespace

// The user's file, or a temporary copy of one that came with the settings and goes with this.
class GOVAddPages::SourceFile : GNonCopyable {
 public:
  explicit SourceFile(const GPathName& path) : path_(path) { OpenAndCountPages(); }
  // The delegated constructor gets an empty path, so it opens nothing. Once it has finished, the
  // destructor runs even if the body here throws, which is why ownsFile_ is set before writing: a
  // half-written file is deleted too.
  explicit SourceFile(const GAStream& stream) : SourceFile(GPathName()) {
    GFileSystem::CreateUniqueFilePath(
        GPathName::GPathNameJoined(GFileSystem::GetSpecialFolder(kSystemGlobalTempFolder), "AddPages_XXXXXXXX.pdf"),
        path_);
    ownsFile_ = true;
    GFileOutStream out(path_, true);
    GInStreamCopyToOutStream(*stream.GetInStream(true), out);
    // The file is opened again by its path below, so all bytes must have been written out by then.
    out.Close();
    OpenAndCountPages();
  }
  ~SourceFile() {
    if (ownsFile_) GFileSystem::DeleteFileNoThrow(path_);
  }

  const GPathName& GetPath() const { return path_; }
  std::int32_t GetPageCount() const { return pageCount_; }  // -1 when it could not be opened
  bool MayCopy() const { return mayCopy_; }

  // Reads the whole file into memory each time settings are written, so the file must still be at
  // its path then.
  GAStream Embed(const GADoc& doc) const {
    GFileInStream in(path_);
    GBuffer bytes;
    GInStreamReadAll(in, bytes);
    return GAStream(doc, GADict(doc), bytes, {GAFlateFilterImp::Create()});
  }

 private:
  // A file that cannot be opened leaves the count at -1 instead of throwing, so settings can be
  // loaded without it.
  void OpenAndCountPages() {
    try {
      if (path_.IsEmpty()) return;
      GODocument document(path_);
      mayCopy_ = AddPages::MayCopyFrom(document);
      pageCount_ = document.GetPageCount();
    } catch (const GException&) {  // CheckSettings tells
    }
  }

  GPathName path_;
  bool ownsFile_ = false;
  std::int32_t pageCount_ = -1;
  bool mayCopy_ = false;
};

GOVAddPages::GOVAddPages(Condition condition, std::int32_t number)
    : GOVClass({.id = 3114,
                .name = AddPages::kName,
                .certify = GOVCertify::kAll,  // those of another file bring whatever a page can hold
                .kinds = GOVKinds::kDocument,
                .permissions = kGOMayAssemble,
                .changes = GOVFacts::kKeepsPageLooks}),
      condition_(condition),
      number_(number) {
  Ready();
}

void GOVAddPages::Fields(GOVFields& f) {
  if (f.IsReading()) {
    // Settings of the older form return below before these entries are read, so they must not keep
    // values from earlier settings.
    condition_ = kAtLeast, number_ = exactNumber_ = 1, allSourcePages_ = true;
    beforeRange_ = afterRange_ = sourceRange_ = {};
  }
  f("NumOfPages", 1, number_);
  f("CompareOperator", 2, condition_);
  AddPages::FlagField(f, "HasStopCondition", 3, hasStopCondition_, true);
  f("BeforeLastPage", 5, beforeLast_, 2, false);
  f("AfterLastPage", 6, afterLast_, 2, true);
  f("BeforePages", 7, before_, 2, false);
  f("AfterPages", 9, after_, 2, false);
  AddPages::FlagField(f, "InsertFromDocument", 11, fromDocument_, false);
  // The rest means nothing unless one of the above asks for version 2.
  const bool isStored = f.Since(2, false);
  // Has to come before the return, since on reading it also drops the former source file.
  SourceFields(f, isStored);
  if (!isStored) return;
  f("ExactNumber", 4, exactNumber_);
  f("BeforePagesRange", 8, beforeRange_);
  f("AfterPagesRange", 10, afterRange_);
  f("SourceFileName", 13, sourceName_);
  f("SourceFileAllPages", 14, allSourcePages_);
  f("SourceFilePageRange", 15, sourceRange_);
}

void GOVAddPages::FieldsChanged() {
  // Blank pages are as large as the first page, which fixes before may have changed.
  SetNeededFacts(fromDocument_ ? GOVFacts::kPageCount : GOVFacts::kPageCount | GOVFacts::kPageLooks);
}

void GOVAddPages::SourceFields(GOVFields& f, bool isStored) {
  const GPathName known = source_ ? source_->GetPath() : GPathName();
  GPathName path = known;
  f("SourceFile", path);
  // A SourceFile is replaced, never altered, because clones of this object share it. The
  // comparison avoids opening the file again while the path is the same.
  if (path != known) source_ = path.IsEmpty() ? nullptr : std::make_shared<SourceFile>(path);
  if (f.IsWriting() && isStored && fromDocument_ && source_)
    f.GetTarget().PutObject(AddPages::kFileTag, source_->Embed(f.GetTarget().GetDoc()));
  if (!f.IsReading()) return;
  // On reading, the embedded stream alone decides: whatever path was set above is dropped, and
  // without a stream there is no source.
  source_.reset();
  sourceName_ = {};
  if (GAObject file; isStored && f.GetSource().GetObject(AddPages::kFileTag, file) && file.Is(kGAStream))
    source_ = std::make_shared<SourceFile>(GAStream::FromObject(file));
}

// A chosen range is cut down to the pages that exist: 4-9 in a file of 5 pages gives 4-5, and 7-9
// gives nothing.
GRangeSet GOVAddPages::GetSourcePages(std::int32_t count) const {
  return allSourcePages_ ? AddPages::FirstPages(count) : GRangeSet(AddPages::FirstPages(count), sourceRange_);
}

bool GOVAddPages::CheckSettings(GString& message) const {
  const auto refuse = [&](const GText& text) {
    message = text.ToString();
    return false;
  };
  // Must be the first test, since the next two use source_ without asking whether it is there.
  if (fromDocument_ && (!source_ || source_->GetPageCount() < 1)) return refuse(AddPages::kNoFile);
  if (fromDocument_ && !source_->MayCopy()) return refuse(AddPages::kMayNotCopy);
  if (fromDocument_ && GetSourcePages(source_->GetPageCount()).GetCount() == 0) return refuse(AddPages::kNoPages);
  // A job ticket may give 0.
  const auto namesNoPage = [](const GRangeSet& pages) {
    // Intersects with all numbers from 1 upwards, so a range that holds 0 alone is found empty.
    return GRangeSet(AddPages::FirstPages(GRangeSet::kOpenEnd), pages).GetCount() == 0;
  };
  if (!(before_ || after_ || beforeLast_ || afterLast_) || (before_ && namesNoPage(beforeRange_)) ||
      (after_ && namesNoPage(afterRange_)))
    return refuse(AddPages::kNoPlaces);
  return true;
}

void GOVAddPages::ExpandInto(GOVisitorList& list) const {
  auto clone = std::make_unique<GOVAddPages>(*this);
  // A new set for each expansion, filled by the clone in AddAtDocument and read by the step added
  // after it. Two uses of the same action therefore do not mix their pages.
  const auto inserted = clone->inserted_ = std::make_shared<GOPageSet>();
  GOVScopes(list).ClearLastAdded().Append(std::move(clone)).Add(GOVSetLastAddedPages(inserted));
}

// Works on the page numbers before anything is added. As a set it merges equal places: after page
// 2 and before page 3 both give 3, and pages go there once. In an empty document only the end
// remains, as position 1.
GRangeSet GOVAddPages::ComputeInsertPositions(std::int32_t count) const {
  GRangeSet positions;
  for (std::int32_t page = 1; page <= count; ++page) {
    if ((before_ && beforeRange_.Contains(page)) || (beforeLast_ && page == count)) positions.AddValue(page);
    if (after_ && afterRange_.Contains(page)) positions.AddValue(page + 1);
  }
  if (afterLast_) positions.AddValue(std::max(count, 0) + 1);
  return positions;
}

// The result can be 0 or negative, which the caller takes as nothing to add. At least 10 pages
// with 7 present gives 3, with 12 present -2.
std::int64_t GOVAddPages::CountMissingPages(std::int32_t count) const {
  if (condition_ == kAtLeast) return std::int64_t{number_} - count;
  // For a multiple of 4 and 10 pages, 10 % 4 is 2, so 2 are missing. The test of number_ comes
  // first because a division by 0 must not happen.
  if (condition_ == kMultiple) return number_ > 0 && count % number_ != 0 ? number_ - count % number_ : 0;
  // One page changes the parity: 6 pages lack one if the count is to be odd, 5 if it is to be
  // even.
  return condition_ == (count % 2 == 0 ? kOdd : kEven) ? 1 : 0;
}

GOVEdit::Result GOVAddPages::AddAtDocument(GODocument& document, Added&) {
  const std::int32_t count = document.GetPageCount();
  const GRangeSet positions = ComputeInsertPositions(count);
  // Returns before the source is opened, so a document without a matching place does not need the
  // file.
  if (positions.GetCount() == 0) return kUnchanged;
  // Throws when the file has gone: blank pages are no substitute.
  const auto source =
      fromDocument_ ? GODocument::GODocumentFromPath(source_ ? source_->GetPath() : GPathName()) : nullptr;
  // Blank pages use a set with page 1 alone, so the loop below serves both cases: each run is then
  // one page long and next stays 1.
  const GRangeSet wanted = source ? GetSourcePages(source->GetPageCount()) : AddPages::FirstPages(1);
  const GRangeSet sourcePages = source ? AddPages::PresentPages(*source, wanted) : wanted;
  // With a stop condition each place gets one page and the last one the rest: 5 pages at 3 places
  // go 1, 1, 3. Otherwise 2 copies of 3 pages make 6 for each place, so 24 at 4 places.
  const std::int64_t perPlace =
      hasStopCondition_ ? 1 : std::min<std::int64_t>(std::int64_t{exactNumber_} * sourcePages.GetCount(), INT32_MAX);
  const std::int64_t total =
      hasStopCondition_ ? CountMissingPages(count) : std::max<std::int64_t>(perPlace, 0) * positions.GetCount();
  if (sourcePages.GetCount() < wanted.GetCount() && (total > 0 || !hasStopCondition_)) Failure(AddPages::kLacksPages);
  if (total < 1 && tellsWhyNot_) Failure(AddPages::kOnlyAdds);
  // The new page count must fit into 32 bits, since the index and the counters below are of that
  // size.
  if (total < 1 || total > INT32_MAX - std::max(count, 0) || sourcePages.GetCount() == 0) return kUnchanged;
  // Asked of the file as it is now, since the SourceFile holds what was true when the settings
  // were made.
  if (source && !AddPages::MayCopyFrom(*source)) {
    Failure(AddPages::kNotCopied);
    return kUnchanged;
  }
  if (source) GOVShareFieldValues(source->GetGADocRef());
  // A form asks viewers for all its fields or none, and they know less of how to show those that are drawn.
  if (source && AddPages::HasDrawnFields(document.GetGADocRefConst())) GOVDrawFields(*source, sourcePages);
  if (source && AddPages::HasDrawnFields(source->GetGADocRefConst())) {
    // Has to run before the insertion, while 1 to count still are the document's own pages.
    GOVDrawFields(document, AddPages::FirstPages(count));
  }

  // Fetched before anything is inserted, so a blank page put in front does not become the model.
  const GSharedObject<GOPage> model = source ? GSharedObject<GOPage>() : document.GetPage(0);
  std::int32_t position, lastPosition, firstSource, lastSource, added = 0;
  positions.GetBounds(position, lastPosition);
  sourcePages.GetBounds(firstSource, lastSource);
  GRangeSet inserted;
  GADeepCloneStrategy shown;
  std::vector<GADict> announced;
  const std::shared_ptr<GOPageTree> tree = GOPageTree::For(document.GetGADocRefConst());
  // The place in the source carries over from one position to the next, so with one page at each
  // place the second place gets the second source page.
  for (std::int32_t next = firstSource; added < total; position = positions.GetNext(position)) {
    for (std::int64_t left = position == lastPosition ? total - added : perPlace; left > 0;) {
      const GProgressScope progress(0);  // a slip of the number asks for millions
      // Each pass through the source needs new dictionaries, as those of the pass before are pages
      // of the document already. Links then stay within their own pass.
      if (source && next == firstSource)
        announced = AddPages::AnnouncePages(document.GetGADocRefConst(), source->GetGADocRefConst(), sourcePages,
                                            total - added, shown);
      // Pages that follow each other go in one call, so that what they share is copied once.
      std::int32_t run = 1;
      while (run < left && sourcePages.Contains(next + run)) ++run;
      // Positions are old page numbers and ascend, so all pages added so far stand in front:
      // position 3 after 2 added pages is index 4.
      const std::int32_t index = position - 1 + added;
      source ? document.InsertPages(index, *source, next - 1, run, &shown)
             : AddPages::InsertBlankPage(document, index, *model);
      // Later insertions come behind these pages, so the numbers noted here still hold in the
      // report.
      inserted.AddCount(index + 1, run);
      // Without ExpandInto there is no set, and the loop does not run.
      for (std::int32_t i = 0; inserted_ && i < run; ++i) inserted_->insert(tree->GetPage(index + i));
      added += run;
      left -= run;
      // Starts over behind the last source page. With pages 2-4 and 7, a run of 3 from page 2
      // leads to 7, and the run after that begins at 2 again.
      next = next + run > lastSource ? firstSource : sourcePages.GetNext(next + run - 1);
    }
  }

  if (source) GOVRemoveAccessibilityKeys(document);  // their tags stay behind

  GString location;
  inserted.ToString(location, 0, GString(","), GString("-"));
  const AddPages::Wording& wording = source ? AddPages::kFromFile : IsOnlyAtEnd() ? AddPages::kAtEnd : AddPages::kBlank;
  Finding(added == 1 ? wording.one : wording.several).Value("NumberOfAddedPages", added).Value("Location", location);
  return kChanged;
}

bool GOVAddPages::InterpretRecord(GrReportDataV1& data) {
  return GOVForEachOldEntry(data, GetVisitorID(), [](GOVOldEntry& entry) {
    // Old report entries hold just a number. One that lacks it counts as one page, and the
    // finished text is stored in its place.
    const std::int32_t count = entry.GetInteger(AddPages::kOldCountTag, 1);
    entry.AsFixed().Put((count < 2 ? AddPages::kReadout.one : AddPages::kReadout.several).Format(count));
  });
}

const GOVRegistration<GOVAddPages> kRegisterAddPages;
