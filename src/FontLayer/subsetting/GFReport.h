#pragma once

#include <vector>

#include "FontLayer/GFException.h"

// What conversions and subsetters found wrong: errors that stop them, and warnings.
class GFReport {
 public:
  virtual ~GFReport() = default;

  virtual void AddError(const GLngMessage& message) { errors_.push_back(message); }
  virtual void AddWarning(const GLngMessage& message) { warnings_.push_back(message); }
  void AddErrors(const GFReport& other) {
    for (const GLngMessage& message : other.errors_) AddError(message);
  }
  void Clear() {
    errors_.clear();
    warnings_.clear();
  }
  bool HasErrors() const { return !errors_.empty(); }
  // Only with errors.
  const GLngMessage& GetLastError() const { return errors_.back(); }
  const std::vector<GLngMessage>& GetErrors() const { return errors_; }
  const std::vector<GLngMessage>& GetWarnings() const { return warnings_; }

 private:
  std::vector<GLngMessage> errors_, warnings_;
};

// Throws each error that it is told.
class GFReportException final : public GFReport {
 public:
  void AddError(const GLngMessage& message) override { throw GFException::GFExceptionMessage(message); }
};
