/*
 * Selects a page when the layout object reports a problem with its boxes. That object holds both
 * the rules and the settings, so Judge, Fields and WriteVersion all hand their work to it.
 */
#include "PDFObjectActions/support/pages/GOVPageBoxLayout.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "VisitorFrameworkLayer/frame/GOVAnswers.h"

// Selects the pages, with all on them, whose boxes break the rules of a purpose.
class GOVSelectByPageBoxLayout final : public GOVClass<GOVSelectByPageBoxLayout, GOVPageAnswer> {
 public:
  GOVSelectByPageBoxLayout()
      : GOVClass({.id = 4210, .certify = GOVCertify::kPageBoxes, .barrier = GOVBarrier::kShares, .version = 3}) {
    Ready();
  }

  bool Judge(GOPage& page) override { return layout_.GetLayoutProblem(page) != GOVPageBoxLayout::kNoProblem; }

 private:
  void Fields(GOVFields& f) override { layout_.Fields(f, 10); }
  // The version follows from the settings held; the number passed in is ignored.
  std::int32_t WriteVersion(std::int32_t) const override { return layout_.GetSettingsVersion(); }

  GOVPageBoxLayout layout_;
};

const GOVRegistration<GOVSelectByPageBoxLayout> kRegisterSelectByPageBoxLayout;
