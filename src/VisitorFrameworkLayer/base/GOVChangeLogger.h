#pragma once

#include <cstdint>
#include <memory>

#include "VisitorFrameworkLayer/base/GOVisitorBase.h"

struct GRect;

// Hears of every change that a visitor makes to a document; certification installs one that keeps them. Boxes are in
// the page's user space, and the empty one stands for none. The kinds of visitors report by themselves.
class GOVChangeLogger {
 public:
  virtual ~GOVChangeLogger();

  // Never null: one that records nothing stands in while there is none, and while logging is off.
  static GOVChangeLogger& GetCurrent();
  static void SetCurrent(std::unique_ptr<GOVChangeLogger> logger);
  // Answers how it was before.
  static bool SetEnabled(bool enabled);

  // Around a run in which something may change.
  virtual void BeginLogging() = 0;
  virtual void EndLogging() = 0;
  void LogChange(const GOVisitorBase& visitor);
  void LogChangedArea(const GOVisitorBase& visitor, const GRect& before, const GRect& after);
  void LogSignOff(const GOVisitorBase& visitor);
  // While it answers false nobody measures objects or describes visitors for it.
  virtual bool IsRecording() const { return true; }

 protected:
  virtual void RecordChange(const GOVDescriptions& descriptions, std::uint32_t certifyFlags) = 0;
  virtual void RecordChangedArea(const GOVDescriptions& descriptions, std::uint32_t certifyFlags, const GRect& before,
                                 const GRect& after) = 0;
  virtual void RecordSignOff(const GOVDescriptions& descriptions, std::uint32_t certifyFlags) = 0;
};

class GOVChangeLoggerNull final : public GOVChangeLogger {
 public:
  void BeginLogging() override {}
  void EndLogging() override {}
  bool IsRecording() const override { return false; }

 private:
  void RecordChange(const GOVDescriptions&, std::uint32_t) override {}
  void RecordChangedArea(const GOVDescriptions&, std::uint32_t, const GRect&, const GRect&) override {}
  void RecordSignOff(const GOVDescriptions&, std::uint32_t) override {}
};

// While it lives, changes are nobody's history: those to a report that is being written, for one.
class GOVUnloggedScope : GNonCopyable {
 public:
  GOVUnloggedScope() : before_(GOVChangeLogger::SetEnabled(false)) {}
  ~GOVUnloggedScope() { GOVChangeLogger::SetEnabled(before_); }

 private:
  bool before_;
};

// Hears of the areas alone, whether change logging is on or not.
class GOVBBoxLogger {
 public:
  virtual ~GOVBBoxLogger();
  // Null while the visitor module is not started.
  static GOVBBoxLogger* GetCurrent();
  static void SetCurrent(std::unique_ptr<GOVBBoxLogger> logger);

  virtual void LogBBox(const GRect& before, const GRect& after) = 0;
  virtual bool IsRecording() const { return true; }
};

class GOVBBoxLoggerNull final : public GOVBBoxLogger {
 public:
  void LogBBox(const GRect&, const GRect&) override {}
  bool IsRecording() const override { return false; }
};

// Whether either logger wants boxes, and the report to both.
bool GOVAreAreasLogged();
void GOVLogArea(const GOVisitorBase& visitor, const GRect& before, const GRect& after);
