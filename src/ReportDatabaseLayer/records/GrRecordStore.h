#pragma once

#include <cstdint>
#include <deque>
#include <memory>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

#include "ReportDatabaseLayer/records/GrRecordConfiguration.h"
#include "pdf-core/objects/GAContainers.h"

// Owns the kinds of findings of one report database, and knows which report contexts are open.
class GrRecordStore : public GNonCopyable {
 public:
  GrRecordStore();

  // Differs from that of every other store of the process, and from 0. Who keeps pointers into a store keeps this too.
  std::uint64_t GetEpoch() const { return epoch_; }
  // Does not follow the pointer: it may be null, or of a database that is gone.
  bool ContainsConfiguration(const GrRecordConfiguration* configuration) const {
    return members_.contains(configuration);
  }

  GrRecordConstants& NewConstants() { return constants_.emplace_back(); }
  GrRecordContext& NewContext();  // inside the report contexts that are open
  // The one configuration of these parts, which are of this store.
  GrRecordConfiguration& GetConfiguration(GrRecordContext& context, GrRecordConstants& constants, GrWarningLevel level,
                                          GrAllowSignOff signOff);
  // The one of this store that stands for the same kind of finding; made when there is none. Null for null.
  GrRecordConfiguration* ImportConfiguration(const GrRecordConfiguration* configuration);
  // After a configuration got an update configuration.
  void Reindex();

  // Report contexts: messages with "%Context%" that frame those of all records made while they are open.
  void PushReportContext(std::int32_t message) { reportContexts_.Append(message); }
  void PopReportContext();  // never below the floor
  std::int32_t GetReportContextDepth() const { return reportContexts_.GetCount(); }
  // For a run: makes the contexts that are open now ones that nobody can close; answers the floor from before.
  std::int32_t RaiseReportContextFloor() { return std::exchange(reportContextFloor_, GetReportContextDepth()); }
  void RestoreReportContextFloor(std::int32_t floor) { reportContextFloor_ = floor; }
  // Closes all above the floor.
  void ResetReportContexts() { reportContexts_.SetCount(reportContextFloor_); }

  // Makes the value the same object as an equal one that was shared lately: pages hold the same names and sizes again.
  void ShareValue(GSharedObject<GrValue>& value);

  // Part of a flush.
  void RememberTexts();
  void KeepResources(GrResourceKeeper& keeper);

  // The configurations of one file. Those that share a dictionary share an object, and the other way round.
  class Reader {
   public:
    explicit Reader(GrRecordStore& store) : store_(store) {}
    // Throws 1000000 without "Context", "Constants" or "ConfigID".
    GrRecordConfiguration& ReadConfiguration(const GADict& stored);

   private:
    GrRecordStore& store_;
    std::unordered_map<GADict, GrRecordConfiguration*> configurations_;
    std::unordered_map<GADict, GrRecordContext*> contexts_;
    std::unordered_map<GADict, GrRecordConstants*> constants_;
  };
  class Writer {
   public:
    GADict WriteConfiguration(const GrRecordConfiguration& configuration, const GADoc& doc);

   private:
    std::unordered_map<const void*, GADict> written_;
  };

 private:
  GrRecordConfiguration& FindOrCreateConfiguration(const GrRecordConfiguration::Parts& parts);

  std::uint64_t epoch_;
  std::deque<GrRecordContext> contexts_;
  std::deque<GrRecordConstants> constants_;
  GSharedObject<GrValue> sharedValues_[1024];  // by their hashes
  std::vector<std::unique_ptr<GrRecordConfiguration>> configurations_;
  GDict<GrRecordConfiguration::Parts, GrRecordConfiguration*> byParts_;
  std::unordered_set<const GrRecordConfiguration*> members_;
  GTable<std::int32_t> reportContexts_;
  std::int32_t reportContextFloor_ = 0;
};

// A new kind of finding with a context and constants of its own, which the caller fills.
GrRecordConfiguration& GrCreateRecord(GrRecordStore& store, GrWarningLevel level,
                                      GrAllowSignOff signOff = GrAllowSignOff::kNo);
// The same with its category, its action and its message.
GrRecordConfiguration& GrCreateRecord(GrRecordStore& store, GrWarningLevel level, GrCategory category,
                                      std::int32_t actionID, std::int32_t message);
