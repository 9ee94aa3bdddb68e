#pragma once

#include <optional>

#include "PDFObjectActions/fixes/colour/GOVChangeTagging.h"
#include "PDFObjectActions/selectors/standards/GOVSelectICCDiffOutputIntent.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"

// Puts the device space, or the Lab space, of its profile in the place of each ICC-based space.
class GOVChangeRemoveICCTagColor final : public GOVClass<GOVChangeRemoveICCTagColor, GOVChangeTagging> {
 public:
  explicit GOVChangeRemoveICCTagColor(State state = kFillAndStroke);
  // Only the profile of the output intent goes. Not stored.
  void SetOnlyOfOutputIntent(GOPDFXSupport::StandardCode standard) { outputIntent_.emplace().SetStandard(standard); }
  // Only profiles go that are for another number of components than the colours have. Not stored.
  void SetOnlyMisfits() { onlyMisfits_ = true; }
  void VisitDocument(GODocument& document) override;

 private:
  void Fields(GOVFields& f) override { f("State", 1, state_, 2, kFillAndStroke); }
  GOColorSpaceRef FindNewSpace(const GOColorSpaceResource& space) override;
  Result Replaced(GOElement& element) override;

  static inline const GText kName{400445, "Remove ICC tag"};
  static inline const GText kFinding{4308113, "Removed ICC profile tag from ICC based color space"};
  static inline const GText kReadout{308113, "Removed ICC profile tag from ICC based color space"};

  std::optional<GOVSelectICCDiffOutputIntent> outputIntent_;
  bool onlyMisfits_ = false;
};
