#pragma once

#include "PDFObjectLayer/document/GODocument.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Sets how a viewer opens the document.
class GOVChangeInitialView final : public GOVClass<GOVChangeInitialView, GOVDefaultChange> {
 public:
  enum Tab : std::int32_t { kKeepTab, kPageOnly, kBookmarks, kPages, kAttachments, kLayers };
  enum Layout : std::int32_t {
    kKeepLayout,
    kDefaultLayout,
    kSinglePage,
    kSinglePageContinuous,
    kTwoUp,
    kTwoUpContinuous,
    kTwoUpWithCover,
    kTwoUpContinuousWithCover,
  };
  enum Zoom : std::int32_t {
    kKeepZoom,
    kDefaultZoom,
    kActualSize,
    kFitPage,
    kFitWidth,
    kFitHeight,
    kFitVisible,
    kCustomZoom,
  };
  // What the second and third mean stands at each switch.
  enum Switch : std::int32_t { kKeep, kFirst, kSecond };

  struct View {
    Tab tab = kKeepTab;
    Layout layout = kKeepLayout;
    Zoom zoom = kKeepZoom;
    double customZoom = 0;         // per cent
    GString page;                  // its label or number; the empty text keeps it
    Switch fitWindow = kKeep;      // off, on
    Switch centerWindow = kKeep;   // off, on
    Switch fullScreen = kKeep;     // off, on
    Switch titleBar = kKeep;       // file name, title of the document
    Switch menuBar = kKeep;        // hidden, shown
    Switch toolBar = kKeep;        // hidden, shown
    Switch windowControl = kKeep;  // hidden, shown
  };

  GOVChangeInitialView() : GOVChangeInitialView(View()) {}
  explicit GOVChangeInitialView(const View& view);
  Result ChangeDocument(GODocument& document) override;

 private:
  void Fields(GOVFields& f) override;
  Result ChangeOpening(GODocument& document);

  View view_;
};
