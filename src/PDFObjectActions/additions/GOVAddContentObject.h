#pragma once

#include <memory>

#include "PDFObjectActions/support/GOVInsertCopies.h"
#include "PDFObjectLayer/content/GOContentObject.h"
#include "PDFObjectLayer/core/GPtrTable.h"
#include "VisitorFrameworkLayer/kinds/GOVAdd.h"

// Puts copies of prepared objects into every selected content, in front of all or behind it. The objects are built for
// the page as displayed. Behind all, the last one comes lowest. Other actions make it; it has no settings.
class GOVAddContentObject final : public GOVClass<GOVAddContentObject, GOVDefaultAdd> {
 public:
  using Position = GOVInsertCopies::Position;
  // Clones share the list, so whoever made it can fill it during the run.
  using ObjectList = std::shared_ptr<GPtrTable<GOContentObject>>;

  explicit GOVAddContentObject(ObjectList objects = {}, Position position = GOVInsertCopies::kFront);
  GOVAddContentObject(std::unique_ptr<GOContentObject> object, Position position);
  void SetObjectList(ObjectList objects) { objects_ = std::move(objects); }
  void SetObject(std::unique_ptr<GOContentObject> object);

  void ExpandInto(GOVisitorList& list) const override;
  void EndRun() override { copies_.Reset(); }
  Result AddAtBeginContent(GOContent& content, Added& added) override;

 private:
  void CreateMessages() override { Constant("Position", position_ == GOVInsertCopies::kBack ? kBack : kFront); }

  static inline const GText kName{471500, "Add object"};
  static inline const GText kFinding{4309528, "Added content object to %Position%"};
  static inline const GText kFront{4308542, "front"};
  static inline const GText kBack{4308543, "back"};

  ObjectList objects_;
  Position position_;
  GOVWork<GOVInsertCopies> copies_;
};
