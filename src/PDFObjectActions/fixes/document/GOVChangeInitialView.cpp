/*
 * Changes how a document looks when it is opened: the panel, the page layout, the first page and
 * its zoom, and the window switches. Each setting has a "keep" value that leaves the document's
 * own alone. The others are compared with the document first, so a finding appears only where
 * something really changes. ChangeDocument handles the settings in turn and gathers the result,
 * while ChangeOpening treats page and zoom together. The tables at the top turn a setting into the
 * document's code and the word for the finding.
 */
#include "PDFObjectActions/fixes/document/GOVChangeInitialView.h"

#include <cmath>

namespace {
namespace InitialView {

const GText kName{474200, "Change initial view"};
const GText kTab{4311190, "Document navigation tab changed to %PageMode%"};
const GText kLayout{4311191, "Page layout changed to %PageLayout%"};
const GText kMenuBar{4311192, "Menu bar visibility on open document changed to %Visible%"};
const GText kToolBar{4311193, "Tool bar visibility on open document changed to %Visible%"};
const GText kWindowControl{4311194, "Window controls visibility on open document changed to %Visible%"};
const GText kVisible{4311195, "visible"};
const GText kInvisible{4311196, "invisible"};
const GText kTitleIsFileName{4311197, "Window title bar display changed to show file name"};
const GText kFullScreenOn{4311198, "Changed document full screen mode to on"};
const GText kFullScreenOff{4311199, "Changed document full screen mode to off"};
const GText kFitWindow{4311220, "Changed initial document window size to fit first page"};
const GText kDefaultWindow{4311221, "Changed initial document window size to default size"};
const GText kCenterWindow{4311222, "Changed initial document window position to the center of the screen"};
const GText kDefaultPosition{4311223, "Changed initial document window position to default position"};
const GText kTitleIsTitle{4311224, "Window title bar display changed to show document title"};
const GText kPage{4311225, "Changed document to open on page %OpenPage%"};
const GText kZoom{4311226, "Changed initial document magnification to %Magnification%"};

template <class Code>
struct Choice {
  Code code;
  GText word;
};
// By Tab, Layout and Zoom, from the second on.
const Choice<GODocument::PageMode> kTabs[] = {
    {GODocument::kUseNone, {4311200, "Page Only"}},
    {GODocument::kUseOutlines, {4311201, "Bookmarks Panel and Page"}},
    {GODocument::kUseThumbs, {4311202, "Pages Panel and Page"}},
    {GODocument::kUseAttachments, {4311203, "Attachments Panel and Page"}},
    {GODocument::kUseOC, {4311204, "Layers Panel and Page"}},
};
// Rows must keep the order of the Layout values, since the row is found by subtracting
// kDefaultLayout.
const Choice<GODocument::PageLayout> kLayouts[] = {
    {GODocument::kNoLayout, {4311210, "Default"}},
    {GODocument::kSinglePage, {4311211, "Single Page"}},
    {GODocument::kOneColumn, {4311212, "Single Page Continuous"}},
    {GODocument::kTwoPageLeft, {4311213, "Two-Up (Facing)"}},
    {GODocument::kTwoColumnLeft, {4311214, "Two-Up Continuous (Facing)"}},
    {GODocument::kTwoPageRight, {4311215, "Two-Up (Cover Page)"}},
    {GODocument::kTwoColumnRight, {4311216, "Two-Up Continuous (Cover Page)"}},
};
// Two rows share kZoom and have no word: one for actual size, which means 100 percent, and the
// last for a custom zoom. The missing word makes ChangeOpening report the percentage instead.
const Choice<GODocument::OpenViewKind> kZooms[] = {
    {GODocument::kInherit, {4311230, "Application Default"}},
    {GODocument::kZoom, {}},
    {GODocument::kFitPage, {4311231, "Fit Page"}},
    {GODocument::kFitWidth, {4311232, "Fit Width"}},
    {GODocument::kFitHeight, {4311233, "Fit Height"}},
    {GODocument::kFitBoundingBoxWidth, {4311234, "Fit Visible"}},
    {GODocument::kZoom, {}},
};

}  // namespace InitialView
}  // namespace

GOVChangeInitialView::GOVChangeInitialView(const View& view)
    : GOVClass({.id = 4815,
                .name = InitialView::kName,
                .certify = GOVCertify::kDocumentInfo,
                .kinds = GOVKinds::kDocument,
                .needs = GOVFacts::kPageCount}),
      view_(view) {
  // Called in the body because view_ is initialised only after the base class.
  Ready();
}

void GOVChangeInitialView::Fields(GOVFields& f) {
  f.Choice("NavigationTab", 1, view_.tab, kKeepTab, kLayers);
  f.Choice("PageLayout", 2, view_.layout, kKeepLayout, kTwoUpContinuousWithCover);
  f.Choice("Magnification", 3, view_.zoom, kKeepZoom, kCustomZoom);
  f("OpenPage", 4, view_.page);
  f.Choice("FitWindow", 5, view_.fitWindow, kKeep, kSecond);
  f.Choice("CenterWindow", 6, view_.centerWindow, kKeep, kSecond);
  f.Choice("FullScreen", 7, view_.fullScreen, kKeep, kSecond);
  // This field carries the title bar switch, in which kSecond stands for the document title and
  // kFirst for the file name.
  f.Choice("FileName", 8, view_.titleBar, kKeep, kSecond);
  f.Choice("Menubar", 9, view_.menuBar, kKeep, kSecond);
  f.Choice("Toolbar", 10, view_.toolBar, kKeep, kSecond);
  f.Choice("WindowControl", 11, view_.windowControl, kKeep, kSecond);
  f("CustomMagnification", 12, view_.customZoom);
}

GOVChange::Result GOVChangeInitialView::ChangeDocument(GODocument& document) {
  Result result = kUnchanged;
  if (view_.tab != kKeepTab) {
    // kKeepTab is ruled out above; it comes before kPageOnly and would give an index below zero.
    const auto& tab = InitialView::kTabs[view_.tab - kPageOnly];
    if (document.GetPageMode() != tab.code) {
      document.SetPageMode(tab.code);
      Finding(InitialView::kTab).Value("PageMode", tab.word);
      result = kChanged;
    }
  }
  if (view_.layout != kKeepLayout) {
    const auto& layout = InitialView::kLayouts[view_.layout - kDefaultLayout];
    if (document.GetPageLayout() != layout.code) {
      document.SetPageLayout(layout.code);
      Finding(InitialView::kLayout).Value("PageLayout", layout.word);
      result = kChanged;
    }
  }
  // Joined with |= so that a change made above is not lost when the opening stays as it is.
  result |= ChangeOpening(document);

  // Whether the preference had to change.
  const auto set = [&](Switch choice, GODocument::ViewerPreferenceFlag flag, bool wanted) {
    // False both for a setting to keep and for a flag that is already right, so callers report a
    // finding only after a real change.
    if (choice == kKeep || document.GetViewerPreferenceFlag(flag) == wanted) return false;
    document.SetViewerPreferenceFlag(flag, wanted);
    result = kChanged;
    return true;
  };
  // These preferences hide things, so the sense is turned round: kFirst sets the flag and is
  // reported as invisible, kSecond clears it and is reported as visible.
  const auto show = [&](Switch choice, GODocument::ViewerPreferenceFlag hide, const GText& finding) {
    if (set(choice, hide, choice == kFirst))
      Finding(finding).Value("Visible", choice == kFirst ? InitialView::kInvisible : InitialView::kVisible);
  };
  if (set(view_.fitWindow, GODocument::kFitWindow, view_.fitWindow == kSecond))
    Finding(view_.fitWindow == kSecond ? InitialView::kFitWindow : InitialView::kDefaultWindow);
  if (set(view_.centerWindow, GODocument::kCenterWindow, view_.centerWindow == kSecond))
    Finding(view_.centerWindow == kSecond ? InitialView::kCenterWindow : InitialView::kDefaultPosition);
  // Full screen is a page mode in PDF and not a viewer preference, so it cannot go through set.
  if (view_.fullScreen != kKeep && document.IsFullScreen() != (view_.fullScreen == kSecond)) {
    document.SetFullScreen(view_.fullScreen == kSecond);
    Finding(view_.fullScreen == kSecond ? InitialView::kFullScreenOn : InitialView::kFullScreenOff);
    result = kChanged;
  }
  if (set(view_.titleBar, GODocument::kDisplayDocTitle, view_.titleBar == kSecond))
    Finding(view_.titleBar == kSecond ? InitialView::kTitleIsTitle : InitialView::kTitleIsFileName);
  show(view_.menuBar, GODocument::kHideMenubar, InitialView::kMenuBar);
  show(view_.toolBar, GODocument::kHideToolbar, InitialView::kToolBar);
  show(view_.windowControl, GODocument::kHideWindowUI, InitialView::kWindowControl);
  return result;
}

// Page, kind of view and percentage form one open destination, which is written as a whole. The
// present one is therefore read first, and only the requested parts are replaced: with just a zoom
// given, the document still opens on the page it had.
GOVChange::Result GOVChangeInitialView::ChangeOpening(GODocument& document) {
  if (view_.page.IsEmpty() && view_.zoom == kKeepZoom) return kUnchanged;
  GString page;
  GODocument::OpenViewKind kind = GODocument::kInherit;
  constexpr double kActualPercent = 100;
  double percent = kActualPercent;
  document.GetOpenDestination(page, kind, percent);

  const bool newPage = !view_.page.IsEmpty() && !(view_.page == page);
  if (newPage) page = view_.page;
  bool newZoom = false;
  if (view_.zoom != kKeepZoom) {
    const GODocument::OpenViewKind wanted = InitialView::kZooms[view_.zoom - kDefaultZoom].code;
    // Used only when the wanted kind is kZoom; for the fitting kinds it is passed along but not
    // compared.
    const double wantedPercent = view_.zoom == kCustomZoom ? view_.customZoom : kActualPercent;
    constexpr double kSamePercent = 0.001;
    // Percentages count as equal when they differ by less than 0.001: 150.0004 against 150 is no
    // change, 150.01 is one. Written with the negation, a percentage that is not a number counts
    // as different.
    newZoom = wanted != kind || (wanted == GODocument::kZoom && !(std::abs(wantedPercent - percent) < kSamePercent));
    if (newZoom) {
      kind = wanted;
      percent = wantedPercent;
    }
  }
  if (!newPage && !newZoom) return kUnchanged;
  // The answer matters for the page alone. If only a page was requested and this returns false,
  // there is no finding and the result is kUnchanged; a new zoom is reported either way.
  const bool hasPage = document.SetOpenDestination(page, kind, percent);
  if (newPage && hasPage) Finding(InitialView::kPage).Value("OpenPage", view_.page);
  if (newZoom) {
    if (const GText& word = InitialView::kZooms[view_.zoom - kDefaultZoom].word) {
      Finding(InitialView::kZoom).Value("Magnification", word);
    } else {
      // Reached for actual size and custom zoom, whose rows have no word. By now percent holds the
      // wanted value, so actual size is reported as 100 and a percent sign.
      Finding(InitialView::kZoom).Value("Magnification", GString::GStringFromDouble(percent, 6) + GString("%"));
    }
  }
  return newZoom || hasPage ? kChanged : kUnchanged;
}

const GOVRegistration<GOVChangeInitialView> kRegisterChangeInitialView;
