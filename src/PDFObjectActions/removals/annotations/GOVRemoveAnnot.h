#pragma once

#include <unordered_map>

#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "VisitorFrameworkLayer/kinds/GOVRemove.h"

// Takes the selected annotations from their pages, each with the window that shows its text.
class GOVRemoveAnnot final : public GOVClass<GOVRemoveAnnot, GOVDefaultRemoveBase> {
 public:
  GOVRemoveAnnot();

  void BeforePage() override { windows_.Reset(); }
  Result RemoveAnnotation(GOAnnotation& annotation) override;

 private:
  // Of the page, by the annotations whose texts they show.
  using Windows = std::unordered_multimap<GAObject, GSharedObject<GOAnnotation>>;
  struct WindowsOfPage {
    bool known = false;
    Windows windows;
  };

  const Windows& GetWindows(GOPage& page);
  void RemoveWindows(GOPage& page, const GOAnnotation& annotation);

  static inline const GText kName{441030, "Remove annotation"};
  static inline const GText kFinding{4308122, "Removed annotation"};
  static inline const GText kReadout{308122, "Removed annotation"};

  GOVWork<WindowsOfPage> windows_;
};
