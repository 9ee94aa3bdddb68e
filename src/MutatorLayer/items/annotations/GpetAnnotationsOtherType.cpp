/*
 * Reports and removes annotations of the kinds that the user ticks. One table ties each switch to
 * its annotation bits and its line of text. The bits are joined into one mask for the check and
 * the selection of the fix, and the description walks the same table. With no kind ticked, neither
 * a check nor a fix is added.
 */
#include <array>

#include "MutatorLayer/itemcore/GpetItem.h"
#include "MutatorLayer/itemcore/GpetPageSteps.h"
#include "MutatorLayer/items/annotations/GpetAnnotationTexts.h"
#include "PDFObjectActions/checks/annotations/GOVCheckAnnotationType.h"
#include "PDFObjectActions/removals/annotations/GOVRemoveAnnot.h"
#include "PDFObjectActions/selectors/annotations/GOVSelectAnnotation.h"

namespace {

// Reports annotations other than notes, comments and links, and can remove them.
class GpetAnnotationsOtherType final : public GpetItem<kGpetAnnotationsOtherType> {
 public:
  GpetAnnotationsOtherType()
      : GpetItem({.name = kName,
                  .description = kGpetAnnotationDescription,
                  .checks = GpetScope::kAll,
                  .oldSection = 1025,
                  .oldItem = 28007}) {}

 private:
  GpetBool multimedia_{this, 28006, "Multimedia", false, 28008};
  GpetBool trapNets_{this, 28007, "TrapNets", false, 28009};
  GpetBool printerMarks_{this, 28008, "PrinterMarks", false, 28010};
  GpetBool files_{this, 28009, "AttachedFiles", false, 28011};
  GpetBool screens_{this, 28013, "Screens", false, 34011};
  GpetBool watermarks_{this, 28012, "Watermarks", false, 34010};
  GpetBool others_{this, 28010, "Others", false, 28012};
  GpetBool fix_{this, 28016, "Fix", false, 28202};

  // Holds a reference to a switch of the item, so a Kind must not outlive the item it came from.
  struct Kind {
    const GpetBool& isWanted;
    std::uint32_t bits;
    GText line;
  };
  // A new kind needs a switch, a row here with the array size raised, and a place in both
  // comparisons below. The order of the rows is the order of the description lines.
  std::array<Kind, 7> GetAllKinds() const {
    using A = GOAnnotation;
    return {{{multimedia_, GpetAnnotationKinds::kMultimedia, kMultimedia},
             {trapNets_, A::kTrapNet, kTrapNet},
             {printerMarks_, A::kPrinterMark, kPrinterMark},
             {files_, A::kFileAttachment, kFile},
             {screens_, A::kScreen, kScreen},
             {watermarks_, A::kWatermark, kWatermark},
             {others_, A::kCustom, kOther}}};
  }
  std::uint32_t GetKinds() const {
    std::uint32_t kinds = 0;
    // With files_ and screens_ on, the result is A::kFileAttachment | A::kScreen; with all
    // switches off it stays 0, which the callers take as nothing to do.
    for (const Kind& kind : GetAllKinds()) kinds |= kind.isWanted ? kind.bits : 0;
    return kinds;
  }

  void CreateChecks(const GmProfile&, GpetList& list) const override {
    if (GetKinds()) list.Check<GOVCheckAnnotationType>(GetKinds());
  }

  void CreateFixes(const GmProfile&, GpetList& list) const override {
    if (!fix_ || !GetKinds()) return;
    // The selection has to come before the removal, which is given no kinds itself and works on
    // what was selected.
    list.Select<GOVSelectAnnotation>(GetKinds());
    list.Fix<GOVRemoveAnnot>();
  }

  void Describe(GpetItemDescription& lines) const override {
    lines.Check(kGpetAnnotationIsUsedLine);
    for (const Kind& kind : GetAllKinds()) lines.CheckIf(kind.isWanted, kind.line);
    lines.FixIf(fix_, kGpetRemoveAnnotationLine);
  }

  bool Matches(const GpetOther& other) const override {
    // The fix switch is not compared: items that report the same kinds match even if just one of
    // them removes.
    return SameParameters(other, multimedia_, trapNets_, printerMarks_, files_, screens_, watermarks_, others_);
  }
  bool IsMatchedBy(const GpetOther& other) const override {
    return CoversFlags(other, multimedia_, trapNets_, printerMarks_, files_, screens_, watermarks_, others_);
  }

  static inline const GText kName{204740, "Other annotations"};
  static inline const GText kMultimedia{202621, "Movie, sound or 3D"};
  static inline const GText kTrapNet{202622, "Trap network"};
  static inline const GText kPrinterMark{202623, "Printer's mark"};
  static inline const GText kFile{202624, "Attached file"};
  static inline const GText kScreen{202640, "Screen"};
  static inline const GText kWatermark{202641, "Watermark"};
  static inline const GText kOther{202625, "Of an unknown kind"};
};

const GpetRegistration<GpetAnnotationsOtherType> kRegisterAnnotationsOtherType;

}  // namespace
