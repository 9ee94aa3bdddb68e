#pragma once

#include <cstdint>

#include "VisitorFrameworkLayer/kinds/GOVSettings.h"

// An entry of an action list under which an editor shows those that follow it. A run is the same without it.
class GOVCosmeticGroup final : public GOVClass<GOVCosmeticGroup, GOVSettings> {
 public:
  static constexpr std::int32_t kID = 4724;

  GOVCosmeticGroup();

  GOVFamily GetVisitorFamily() const override { return GOVFamily::kGroup; }
  GString GetDescription() const override { return kDescription.Format(name_); }
  void ExpandInto(GOVisitorList&) const override {}

  // Its children, of which a group counts as one. A stored count may exceed the list.
  std::int32_t GetEntryCount() const { return entryCount_; }
  void SetEntryCount(std::int32_t count) { entryCount_ = count; }
  // Its place in the flat list when that was stored.
  std::int32_t GetListIndex() const { return listIndex_; }
  void SetListIndex(std::int32_t index) { listIndex_ = index; }

 private:
  void Fields(GOVFields& f) override;
  void FieldsChanged() override;

  static inline const GText kName{473500, "Group Actions"};
  static inline const GText kDescription{473501, "%1"};

  std::int32_t entryCount_ = 0;
  std::int32_t listIndex_ = 0;
  GString name_;
  GString comment_;
  bool editorFlag_ = true;
};
