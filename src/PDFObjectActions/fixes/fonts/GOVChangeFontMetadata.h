#pragma once

#include "PDFObjectActions/support/fonts/GOVFontMemo.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

class GOXMPMetadata;

// Gives texts a copy of their embedded font whose program has metadata that name it and tell its rights. What these
// say already stays.
class GOVChangeFontMetadata final : public GOVClass<GOVChangeFontMetadata, GOVDefaultChange> {
 public:
  GOVChangeFontMetadata();
  Result ChangeTextBase(GOTextBase& text) override;
  // A subset that was written since has none again.
  void EndVisitDocument(GODocument& document) override;
  void EndRun() override { state_.Reset(); }

 private:
  struct State {
    GOVFontMemo<GSharedObject<GOFontResource>> replacements;  // empty: nothing to add
    GTable<GSharedObject<GOFontResource>> described;
    std::unordered_map<GAStream, GAStream> files;  // the new programs by the old ones
  };

  // Whether anything was missing.
  static bool Complete(const GOFontResource& font, GOXMPMetadata& metadata);
  // The program with complete metadata; not valid when there is none, or it has them.
  GAStream MakeDescribedFile(const GOFontResource& font);
  static void PutFile(GOFontResource& font, const GAStream& file);

  static inline const GText kName{473740, "Add font metadata"};
  static inline const GText kFinding{4310840, "Added metadata for font %[]FontName%"};

  GOVWork<State> state_;
};
