#pragma once

#include <map>
#include <unordered_set>

#include "PDFObjectLayer/fonts/GOFontResource.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Writes the names of fonts in UTF-8, as PDF/X-4 and the second part of PDF/A want them. Word names Chinese and
// Japanese fonts in the encoding of its Windows. Only the sets of the standards have it.
class GOVChangeFontNames final : public GOVClass<GOVChangeFontNames, GOVDefaultChange> {
 public:
  GOVChangeFontNames();
  Result ChangeTextBase(GOTextBase& text) override;
  // A subset that was written since has a name of its own. And only now is known which fonts no text shows.
  Result ChangeEndVisitDocument(GODocument& document) override;
  void EndRun() override {
    unfinished_.Reset();
    unseen_.Reset();
    shown_.Reset();
  }

 private:
  static inline const GText kName{473688, "Write font names in UTF-8"};
  static inline const GText kFinding{4310812, "Wrote the name of font %[]FontName% in UTF-8"};

  GOVWork<std::map<std::uint32_t, GSharedObject<GOFontResource>>> unfinished_, unseen_;
  GOVWork<std::unordered_set<GAObject>> shown_;  // dictionaries of fonts that are not embedded
};
