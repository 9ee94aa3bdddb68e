#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GTable.h"

class GSubject;

// Watches subjects. Either side may go first and detaches itself from the other.
class GObserver {
 public:
  GObserver() = default;
  GObserver(const GObserver&) = delete;
  GObserver& operator=(const GObserver&) = delete;
  virtual ~GObserver();

  virtual void Update(GSubject& subject) { static_cast<void>(subject); }
  virtual void UpdateWithMessage(GSubject& subject, std::int32_t message) {
    static_cast<void>(message);
    Update(subject);
  }

 private:
  friend class GSubject;
  void AddSubject(GSubject* subject) { subjects_.AddUnique(subject); }
  void RemoveSubject(GSubject* subject) { subjects_.RemoveValue(subject); }

  GTable<GSubject*> subjects_;
};

// Tells its observers of changes, the highest priority first, equal ones in the order in which they came. Observers may
// attach and detach meanwhile.
class GSubject {
 public:
  GSubject() = default;
  GSubject(const GSubject&) = delete;
  GSubject& operator=(const GSubject&) = delete;
  virtual ~GSubject();

  // Moves an observer that is attached with another priority.
  virtual void Attach(GObserver& observer, std::int32_t priority = 0);
  virtual void Detach(GObserver& observer);
  void Notify(std::int32_t message);
  void NotifyChanged();

 private:
  struct Entry {
    GObserver* observer;
    std::int32_t priority;
  };
  std::int32_t Find(const GObserver& observer) const;

  GTable<Entry> observers_;
};
