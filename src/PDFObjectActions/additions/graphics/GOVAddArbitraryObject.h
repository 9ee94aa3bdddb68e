#pragma once

#include "PDFObjectActions/additions/GOVAddContentObject.h"
#include "PDFObjectActions/additions/GOVObjectPlacement.h"

template <>
struct GValueType<GOVAddContentObject::ObjectList> : GValueTypeCode<1020> {};

// Puts copies of objects that were taken from some page onto every selected page, turned, scaled and placed as one.
class GOVAddArbitraryObject final : public GOVClass<GOVAddArbitraryObject, GOVDefaultAdd> {
 public:
  using ObjectList = GOVAddContentObject::ObjectList;

  explicit GOVAddArbitraryObject(ObjectList objects = {}, const GOVObjectPlacement& placement = {},
                                 bool foreground = true, double degrees = 0, double percent = 100);
  bool CheckSettings(GString& message) const override;
  void ExpandInto(GOVisitorList& list) const override;
  void EndRun() override { copies_.Reset(); }
  Result AddAtBeginPage(GOPage& page, Added& added) override;

 private:
  void Fields(GOVFields& f) override;
  void CreateMessages() override;

  static inline const GText kName{410270, "Add copied graphics"};
  static inline const GText kDescription{410271, "Add copied graphics"};
  static inline const GText kNoSample{471830, "Line %1:No sample was grabbed"};
  static inline const GText kFinding{4308104, "Added custom object"};
  static inline const GText kReadout{308104, "Added custom object"};

  ObjectList objects_;  // in the order of painting; clones share it
  GOVObjectPlacement placement_;
  bool foreground_;
  double degrees_, percent_;
  GOVWork<GOVInsertCopies> copies_;
};
