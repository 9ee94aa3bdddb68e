#pragma once

#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "PDFObjectActions/support/bounds/GOVGetClippedBoundingBox.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/core/GOVCollector.h"
#include "VisitorFrameworkLayer/base/GOVKinds.h"

struct GOCollectedPath {
  GOPath* path;    // lives until the page is left
  GMatrix matrix;  // from its content to the page as it is shown: points go through the path's own matrix first
  GRect room;      // where its clip and the forms around it let it show there

  bool ShowsAt(const GPoint& place) const;
};

// Appends every path of a page that accepts it, selected or not, also from forms and appearances. Those of patterns,
// glyphs and soft masks have no place on the page, and are left out.
class GOVCollectPaths final : public GOVCollector {
 public:
  explicit GOVCollectPaths(GTable<GOCollectedPath>& paths)
      : GOVCollector(GOVKinds::kPageContent | GOVKinds::kFormContent | GOVKinds::kAppearanceContent), paths_(paths) {}

  void BeginForm(GOForm& form) override { shown_.BeginForm(form); }
  void EndForm(GOForm& form) override { shown_.EndForm(form); }
  void VisitPath(GOPath& path) override;

 private:
  GTable<GOCollectedPath>& paths_;
  GOVGetClippedBoundingBox shown_{false, GOVGetClippedBoundingBox::kNoLimit};
};
