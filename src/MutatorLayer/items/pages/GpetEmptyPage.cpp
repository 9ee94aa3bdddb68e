/*
 * Lists a check for empty pages and, if asked, their removal. A page can be judged as a whole or
 * by what lies inside a chosen page box. Check and removal receive the same two arguments, so what
 * is removed is judged by the rule that reported it.
 */
#include "MutatorLayer/itemcore/GpetItem.h"
#include "PDFObjectActions/checks/pages/GOVCheckEmptyPages.h"
#include "PDFObjectActions/removals/pages/GOVRemoveEmptyPages.h"

namespace {

// Reports and removes pages with nothing on them, or with nothing inside a page box.
class GpetEmptyPage final : public GpetItem<42> {
 public:
  GpetEmptyPage()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .fixes = GpetScope::kAll,
                  .oldSection = 1005,
                  .oldItem = 8000}) {}

 private:
  GpetBool fix_{this, 6052, "Fix", false, 8200};
  GpetBool onlyInBox_{this, 6039, "OnlyInsideBox", false, 8001};
  GpetPageBox box_{this, 6040, "PageBox", GpetBox::kMedia, 8002};
  GpetBool editorFlag_{this, 6057, "EditorFlag", true};

  // The stored box counts only while the switch is on. With the switch off and a trim box stored,
  // the media box is passed on.
  GOPage::PageBoxType GetBox() const { return onlyInBox_ ? box_.GetType() : GOPage::kMediaBox; }

  void CreateChecks(const GmProfile&, GpetList& list) const override {
    list.Check<GOVCheckEmptyPages>(onlyInBox_, GetBox());
  }
  void CreateFixes(const GmProfile&, GpetList& list) const override {
    if (fix_) list.Fix<GOVRemoveEmptyPages>(onlyInBox_, GetBox());
  }

  void Describe(GpetItemDescription& lines) const override {
    lines.Check(kIsEmpty);
    if (onlyInBox_) lines.Check(kInside, GpetKindMessageText(GetBox()));
    lines.FixIf(fix_, kRemove);
  }

  bool Matches(const GpetOther& other) const override { return SameParameters(other, onlyInBox_, box_); }
  // A page with nothing on it also has nothing inside a box. An item that looks only inside a box
  // therefore covers one that asks for wholly empty pages, whichever box it uses, but not the
  // other way round.
  bool IsMatchedBy(const GpetOther& other) const override { return onlyInBox_ && !onlyInBox_.Of(other); }

  static inline const GText kName{204643, "Empty page"};
  static inline const GText kDescription{203480, "A page without content may be there by mistake."};
  static inline const GText kIsEmpty{200510, "Page is empty"};
  static inline const GText kInside{200580, "inside the"};
  static inline const GText kRemove{200570, "Remove empty pages"};
};

const GpetRegistration<GpetEmptyPage> kRegisterEmptyPage;

}  // namespace
