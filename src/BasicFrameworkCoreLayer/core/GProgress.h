#pragma once

#include <cstdint>
#include <memory>

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"

// The display side of progress. Values only ever rise until Reset.
class GProgressor {
 public:
  virtual ~GProgressor();
  void SetValue(std::int32_t value);
  void SetState(std::int32_t state);
  void SetText(const GString& text);
  void Reset() { value_ = -1; }
  std::int32_t GetValue() const { return value_; }
  std::int32_t GetState() const { return state_; }
  const GString& GetText() const { return text_; }

 protected:
  virtual void OnValueChanged(std::int32_t value) { static_cast<void>(value); }
  virtual void OnStateChanged() {}
  virtual void OnTextChanged() {}

 private:
  std::int32_t value_ = -1;
  std::int32_t state_ = -1;  // the top of the value scale
  GString text_;
};

// Turns nested ranges of work into one fraction, and a request to cancel into a GAbortException when the next range
// opens. Work opens its ranges with GProgressScope.
class GProgressCenter {
 public:
  virtual ~GProgressCenter();
  virtual void PushRange(double share) = 0;
  virtual void PopRange() = 0;
  virtual void SetProgressor(std::unique_ptr<GProgressor> progressor);
  virtual void ResetProgressor();
  virtual void CheckAbort() = 0;

  static GProgressCenter* GetCurrent();
  static void SetCurrent(std::unique_ptr<GProgressCenter> center);

 protected:
  std::unique_ptr<GProgressor> progressor_;
};

class GDefaultProgressCenter : public GProgressCenter {
 public:
  void PushRange(double share) override;
  void PopRange() override;
  void CheckAbort() override;
  virtual double GetFraction() const;

 protected:
  struct Range {
    double share;  // of the enclosing range
    double done;   // of this range, 0 to 1
  };
  GTable<Range> ranges_;
  bool abort_ = false;
};

// Opens a range that stands for `share` of the work around it. A share of 0 is only a place to cancel at. Does nothing
// without a centre, and never throws on closing.
class GProgressScope {
 public:
  explicit GProgressScope(double share);
  GProgressScope(const GProgressScope&) = delete;
  GProgressScope& operator=(const GProgressScope&) = delete;
  ~GProgressScope();

 private:
  GProgressCenter* center_;
};
