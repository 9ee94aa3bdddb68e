#pragma once

#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

// Selects the objects of some kinds, such as GOVKinds::kImageInterface. The usual sets have an ID and a name of their
// own.
class GOVSelectType final : public GOVClass<GOVSelectType, GOVDefaultSelect> {
 public:
  static constexpr GOObjectTypeSet kLineArt = GOVKinds::kPath | GOVKinds::kSubPath;
  static constexpr GOObjectTypeSet kPostScript = GOVKinds::kInlinePS | GOVKinds::kPSXObject;

  explicit GOVSelectType(const GOObjectTypeSet& kinds);
  const GOObjectTypeSet& GetKinds() const { return kinds_; }
  bool SelectObject(GOObject& object) override;
  // A set that names paths or clip paths selects only the sub-paths of those.
  bool SelectSubPath(GOSubPath& path) override;

 private:
  void Fields(GOVFields& f) override;
  void FieldsChanged() override;

  GOObjectTypeSet kinds_;
};
