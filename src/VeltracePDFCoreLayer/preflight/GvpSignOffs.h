#pragma once

#include <memory>

#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "BasicFrameworkCoreLayer/core/GSignal.h"

class GODocument;
class GrReportDatabaseSet;
class GvpPreflightData;

// What somebody signed off of an open document's findings. It is taken out of the history once, follows the document's
// pages from then on, and goes back with the next save. After changes by another program nobody knows what was meant,
// and nothing is signed off any more; nor on a page whose objects changed places.
class GvpSignOffs final : GNonCopyable, GReceiver<GPair<GODocument*, std::int32_t>> {
 public:
  explicit GvpSignOffs(GvpPreflightData& data);
  ~GvpSignOffs() override;

  // Before anything moves pages, or changes the certificate.
  void TakeOut();
  void PutBack();
  // The history has others by now, or none.
  void Forget();
  // Gives a report without sign-offs a copy of these.
  void LinkTo(GrReportDatabaseSet& report);
  // The report whose sign-offs the history has just got. Nobody else touched them until they are taken out again.
  void SetStoredFrom(const std::shared_ptr<GrReportDatabaseSet>& report) { storedFrom_ = report; }
  bool IsStoredFrom(const std::shared_ptr<GrReportDatabaseSet>& report) const { return storedFrom_.lock() == report; }

 private:
  void Receive(std::intptr_t key, const GPair<GODocument*, std::int32_t>& message) override;

  GvpPreflightData& data_;
  bool isTakenOut_ = false;
  bool hasMoved_ = false;                      // since
  std::unique_ptr<GrReportDatabaseSet> held_;  // null where there are none
  std::weak_ptr<GrReportDatabaseSet> storedFrom_;
};
