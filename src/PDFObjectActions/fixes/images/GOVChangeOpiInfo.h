#pragma once

#include <unordered_map>

#include "PDFObjectActions/support/images/GOVImageMemo.h"
#include "PDFObjectLayer/images/GOOpiInfo.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"
#include "pdf-core/objects/GAObject.h"

// Gives the files that stand for images and forms other names: those that the host answers when it is asked, or without
// a host none; or else the given ones.
class GOVChangeOpiInfo final : public GOVClass<GOVChangeOpiInfo, GOVDefaultChange> {
 public:
  GOVChangeOpiInfo();
  explicit GOVChangeOpiInfo(const GOOpiInfo& info);
  void EndRun() override { work_.Reset(); }
  Result ChangeXObject(GOXObject& object) override;

 private:
  struct Work {
    // For each XObject what it gets, or the null object: the host is asked once.
    std::unordered_map<GAObject, GAObject> dictionaries;
    GOVImageMemo images;
  };
  // Versions without a new name are not in its kind.
  GOOpiInfo FindNames(const GADict& opi) const;

  static inline const GText kName{410375, "Change OPI info"};
  static inline const GText kFinding{4308126, "Changed OPI"};
  static inline const GText kReadout{308126, "Changed OPI"};

  bool askHost_ = true;
  GOOpiInfo info_;
  GOVWork<Work> work_;
};
