#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GDict.h"
#include "BasicFrameworkCoreLayer/core/GInternedName.h"
#include "VisitorFrameworkLayer/certification/GvwCertifyWorkflowInterface.h"
#include "VisitorFrameworkLayer/certification/GvwEditLogRecord.h"

struct GvwEditLogItem {
  GvwEditLogRecord record;
  GInternedName application;
  std::int32_t number = 0;  // never given twice
};

// What was changed in a session, in order, and by which applications.
class GvwEditLog {
 public:
  GvwEditLog() = default;
  GvwEditLog(const GvwEditLog&) = delete;
  GvwEditLog& operator=(const GvwEditLog&) = delete;

  std::int32_t GetCount() const { return items_.GetCount(); }
  // Whether it holds as many records as a stored one can. Of more, the last one there says that they are left out.
  bool IsFull() const;
  const GvwEditLogItem& GetAt(std::int32_t index) const { return items_[index]; }
  // As it was when it made its first record; null when nobody noted it.
  const GvwApplicationRecord* GetApplication(std::int32_t index) const;
  const GvwEditLogItem* Find(std::int32_t number) const;  // or null
  bool Remove(std::int32_t number);
  // The new number.
  std::int32_t Add(std::int32_t application, const GvwEditLogRecord& record);

  // Two new dictionaries in the document, or two null objects for an empty log.
  void Write(const GADoc& doc, GAObject& records, GAObject& applications) const;
  // Adds what is stored. Of damaged records none is left, of damaged applications neither.
  void Read(const GAObject& records, const GAObject& applications);

 private:
  GTable<GvwEditLogItem> Shorten() const;
  void ReadApplications(const GADict& dict);
  void ReadRecords(const GADict& dict);

  std::int32_t nextNumber_ = 1;
  GTable<GvwEditLogItem> items_;
  GDict<GInternedName, GvwApplicationRecord> applications_;
};
