#pragma once

#include "PDFObjectActions/support/fonts/GOVFontMemo.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

class GOXMPMetadata;

// Gives the embedded programs of fonts metadata that name them and tell their rights. What these say already stays.
class GOVChangeFontMetadata final : public GOVClass<GOVChangeFontMetadata, GOVDefaultChange> {
 public:
  GOVChangeFontMetadata();
  Result ChangeTextBase(GOTextBase& text) override;
  // A subset that was written since has none again.
  void EndVisitDocument(GODocument& document) override;
  void EndRun() override { state_.Reset(); }

 private:
  struct State {
    GOVFontMemo<bool> seen;
    GTable<GSharedObject<GOFontResource>> described;
  };

  // Whether anything was missing.
  static bool Complete(const GOFontResource& font, GOXMPMetadata& metadata);
  // The same for the program of a font, if it has one. No text and no other font needs to know of it: with copies, a
  // page without text that lists the same fonts would keep the old programs in the file.
  static bool Describe(const GOFontResource& font);

  static inline const GText kName{473740, "Add font metadata"};
  static inline const GText kFinding{4310840, "Added metadata for font %[]FontName%"};

  GOVWork<State> state_;
};
