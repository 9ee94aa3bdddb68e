#pragma once

#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Gives annotations the one look that PDF/A allows. What only viewers draw is drawn as they do, and what they hide as
// nothing, for PDF/A doesn't let it be hidden. It goes over all pages at once, so that the visitors behind it know what
// colours and fonts the new appearances use. Only the sets of the standards have it.
class GOVChangeAppearances final : public GOVClass<GOVChangeAppearances, GOVDefaultChange> {
 public:
  // As of GOVCheckAppearances.
  explicit GOVChangeAppearances(bool mustHaveOne = false);
  Result ChangeDocument(GODocument& document) override;

 private:
  Result ChangeLook(GOAnnotation& annotation);
  Result Draw(GOAnnotation& annotation);

  static inline const GText kName{473695, "Give annotations the appearance that PDF/A asks for"};
  static inline const GText kDrawn{4311304, "Drew the appearance of an annotation"};
  static inline const GText kHidden{4311305, "Drew a hidden annotation as nothing"};
  static inline const GText kReduced{4311306, "Reduced the appearances of an annotation to the one that PDF/A allows"};
  static inline const GText kNoLongerPDFX{
      4311358, "Document no longer says that it is PDF/X, since a drawn annotation reaches into the printable area"};

  bool mustHaveOne_;  // not stored
};
