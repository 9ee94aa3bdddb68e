#pragma once

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "VisitorFrameworkLayer/kinds/GOVInform.h"

class GrRecordConfiguration;
class GrReportItem;

// What accepting findings and taking that back have in common. They change a report, which must be the current
// database during the run, and not the pages: so they also reach objects on a page that can't be read to its end.
// Whoever runs them opens the change logger, so that the document's history hears of it.
class GOVSignOffBase : public GOVDefaultInform {
 protected:
  explicit GOVSignOffBase(const GOVIdentity& card);
  // Whether the findings of this kind on the current object count; null is none.
  void SetCurrentObjectLogged(GrRecordConfiguration* record, bool logged);
  void NoteChange();
};

// Accepts the findings of a report's item on the selected objects, and says of each who accepted what, and why: they
// count no longer.
class GOVSignOffSelectedObjects final : public GOVClass<GOVSignOffSelectedObjects, GOVSignOffBase> {
 public:
  // The instance is an index, or GrReportItem::kWholeItem. The item's database must outlive this.
  GOVSignOffSelectedObjects(const GrReportItem& item, std::int32_t instance, const GString& reason);

  GString GetDescription() const override;
  void CreateMessages() override;
  void InformObject(GOObject& object) override;

 private:
  const GrRecordConfiguration& item_;
  const GString errors_, reason_;
  GOVWork<GrRecordConfiguration*> accepted_;  // the item's kind of finding, in the current database
};

// Takes back on the selected objects what an item says that GOVSignOffSelectedObjects made.
class GOVUnSignOffSelectedObjects final : public GOVClass<GOVUnSignOffSelectedObjects, GOVSignOffBase> {
 public:
  // The item's database must outlive this.
  explicit GOVUnSignOffSelectedObjects(const GrReportItem& signOff);

  void CreateMessages() override;
  void InformObject(GOObject& object) override;

 private:
  const GrRecordConfiguration& item_;
  GOVWork<GrRecordConfiguration*> signOff_;  // in the current database
};
