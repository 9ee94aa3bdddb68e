/*
 * Attaches watchers to subjects and reads the order of notification from a log in which each
 * watcher writes its letter. Both classes keep track of each other, so watchers may detach during
 * a notification and either side may be destroyed first.
 */
#include "BasicFrameworkCoreLayer/core/GSubject.h"

#include <gtest/gtest.h>

#include <memory>
#include <string>

namespace {

class Watcher : public GObserver {
 public:
  Watcher(std::string& log, char name) : log_(log), name_(name) {}
  void Update(GSubject& subject) override {
    log_ += name_;
    // Leaves while the subject is still going through its observers.
    if (leave) subject.Detach(*this);
  }
  bool leave = false;

 private:
  std::string& log_;
  char name_;
};

std::string NotifyAll(GSubject& subject, std::string& log) {
  log.clear();
  subject.Notify(7);
  return log;
}

TEST(GSubject, TellsTheHighestPriorityFirst) {
  std::string log;
  GSubject subject;
  Watcher a(log, 'a'), b(log, 'b'), c(log, 'c');
  subject.Attach(a, 5);
  subject.Attach(b, 10);
  subject.Attach(c, 5);
  // Attaching again adds no second entry; equal priorities keep their order, so a stays before c.
  // A new priority moves the entry, as the next call shows.
  subject.Attach(a, 5);
  EXPECT_EQ("bac", NotifyAll(subject, log));
  subject.Attach(a, 20);
  EXPECT_EQ("abc", NotifyAll(subject, log));
  a.leave = b.leave = true;
  EXPECT_EQ("abc", NotifyAll(subject, log));
  EXPECT_EQ("c", NotifyAll(subject, log));
}

TEST(GSubject, EitherSideMayGoFirst) {
  std::string log;
  auto watcher = std::make_unique<Watcher>(log, 'a');
  Watcher other(log, 'b');
  GSubject kept;
  {
    // Dies before its watchers, which then must not reach back to it when they are destroyed.
    GSubject gone;
    gone.Attach(*watcher);
    gone.Attach(other);
    kept.Attach(*watcher);
    kept.Attach(other);
  }
  watcher.reset();
  EXPECT_EQ("b", NotifyAll(kept, log));
}

}  // namespace
