/*
 * Keeps a two-way link between subjects and observers: a subject holds entries sorted by priority,
 * an observer holds the subjects it is attached to. Attach and Detach change both lists together,
 * which lets either destructor undo the links that are left. Notifications walk the entries with a
 * GTableIterator, so a handler may change the list.
 */
#include "BasicFrameworkCoreLayer/core/GSubject.h"

#include <algorithm>

GObserver::~GObserver() {
  while (!subjects_.IsEmpty()) {
    GSubject* subject = subjects_.GetLast();
    // Taken out before the call, so the loop gets shorter whatever an overriding Detach does.
    subjects_.RemoveLast();
    subject->Detach(*this);
  }
}

GSubject::~GSubject() {
  while (!observers_.IsEmpty()) GSubject::Detach(*observers_[0].observer);
}

std::int32_t GSubject::Find(const GObserver& observer) const {
  const Entry* entry = std::find_if(observers_.begin(), observers_.end(),
                                    [&](const Entry& candidate) { return candidate.observer == &observer; });
  return entry == observers_.end() ? -1 : static_cast<std::int32_t>(entry - observers_.begin());
}

void GSubject::Attach(GObserver& observer, std::int32_t priority) {
  const std::int32_t present = Find(observer);
  if (present >= 0) {
    if (observers_[present].priority == priority) return;
    observers_.RemoveAt(present);
  }
  // Stops behind entries of equal priority: a new 3 among 5, 3, 3, 1 goes to index 3.
  const Entry* next =
      std::find_if(observers_.begin(), observers_.end(), [&](const Entry& entry) { return entry.priority < priority; });
  observers_.InsertAt(static_cast<std::int32_t>(next - observers_.begin()), {&observer, priority});
  observer.AddSubject(this);
}

void GSubject::Detach(GObserver& observer) {
  const std::int32_t present = Find(observer);
  if (present >= 0) observers_.RemoveAt(present);
  observer.RemoveSubject(this);
}

void GSubject::Notify(std::int32_t message) {
  for (GTableIterator<Entry> i(observers_); i.Next();) i.Get().observer->UpdateWithMessage(*this, message);
}

void GSubject::NotifyChanged() {
  for (GTableIterator<Entry> i(observers_); i.Next();) i.Get().observer->Update(*this);
}
