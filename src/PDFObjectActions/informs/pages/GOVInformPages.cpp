/*
 * Reports page facts through two visitors that share one set of texts. The first collects the
 * index of each page as its visit begins and files a single finding when the document's visit
 * ends, so its page set has to be emptied at the start of a run. The second keeps nothing between
 * pages and files one finding for each. Records of the older report format are read back here for
 * the first visitor alone.
 */
#include "PDFObjectActions/informs/pages/GOVInformPages.h"

#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "ReportDatabaseLayer/version1/GrReportDataV1.h"

namespace {
namespace PagesInfo {

const GText kName{410555, "Gather pages information"};
const GText kFinding{4309912, "%PageRange% %NumberOfPages%"};
const GText kPages{302010, "Pages"}, kPageRange{302011, "Page Range"};
const GText kBoxesName{433190, "Gather page box information"};
const GText kBoxesFinding{4311240, "%ArtBox% %BleedBox% %CropBox% %MediaBox% %TrimBox% %Rotate% %PageScalingFactor%"};

enum Tag : std::int32_t { kCountTag = 15, kFirstTag = 17, kLastTag = 20, kRangesTag = 23 };

}  // namespace PagesInfo

const GOVRegistration<GOVInformPages> kRegisterInformPages;
const GOVRegistration<GOVInformPageBoxes> kRegisterInformPageBoxes;

}  // namespace

GOVInformPages::GOVInformPages()
    : GOVClass({.id = 1213,
                .name = PagesInfo::kName,
                .finding = PagesInfo::kFinding,
                .kinds = GOVKinds::kDocument | GOVKinds::kPage,
                .version = 3,
                .category = GrCategory::kGeneralDocInfo}) {}

void GOVInformPages::InformBeginPage(GOPage& page) { visited_->AddValue(page.GetPageIndex()); }

void GOVInformPages::InformEndVisitDocument(GODocument& document) {
  GString numbers;
  // The set holds indices from 0, and the 1 turns them into page numbers: pages 0, 1, 2 and 4 read
  // as 1-3,5.
  visited_->ToString(numbers, 1, GString(","), GString("-"));
  // The count is that of the whole document, while the range holds just the pages visited, so the
  // two can differ.
  Finding().Value("NumberOfPages", document.GetPageCount()).Value("PageRange", numbers);
}

bool GOVInformPages::InterpretRecord(GrReportDataV1& data) {
  const GOVOldEntry entry(data);
  GODBInterpreter& lines = *GODBInterpreter::Current();
  lines.AddInfoNumber(PagesInfo::kPages.ToString(), entry.GetInteger(PagesInfo::kCountTag, 0));
  GRangeSet pages;
  // A record without a range set still has a first and a last page: 2 and 5 become the one range
  // from 2 to 5. A missing tag counts as 0.
  if (!GOGetTaggedRangeSet(data, PagesInfo::kRangesTag, pages)) {
    pages.AddRange(entry.GetInteger(PagesInfo::kFirstTag, 0), entry.GetInteger(PagesInfo::kLastTag, 0));
  }
  lines.AddInfoPages(PagesInfo::kPageRange.ToString(), pages);
  return true;
}

GOVInformPageBoxes::GOVInformPageBoxes()
    : GOVClass({.id = 4331,
                .name = PagesInfo::kBoxesName,
                .finding = PagesInfo::kBoxesFinding,
                .kinds = GOVKinds::kPage,
                .category = GrCategory::kPageBoxInfo}) {}

void GOVInformPageBoxes::InformBeginPage(GOPage& page) {
  // A box that the page lacks gives an empty text, so that its place in the finding is still
  // filled.
  const auto box = [&](GOPage::PageBoxType type) {
    return page.HasBox(type) ? GOVValue::Length(page.GetBox(type)) : GOVValue(GString());
  };
  Finding()
      .Value("ArtBox", box(GOPage::kArtBox))
      .Value("BleedBox", box(GOPage::kBleedBox))
      .Value("CropBox", box(GOPage::kCropBox))
      .Value("MediaBox", box(GOPage::kMediaBox))
      .Value("TrimBox", box(GOPage::kTrimBox))
      .Value("Rotate", page.GetRotation())
      .Value("PageScalingFactor", page.GetUserUnit());
}
