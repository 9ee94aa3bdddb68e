#pragma once

#include <cstdint>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GString.h"

class GException;

// What happened during the host's current call: result codes of errors and warnings, and the text of the last
// exception. Every call begins by clearing it and ends with the code on top.
class GDCErrorContext {
 public:
  // Exists from the first use to the end of the process.
  static GDCErrorContext& Instance();

  void Clear();
  void PushError(std::int32_t code) { errors_.push_back(code); }
  // For what does not stop the call.
  void PushWarning(std::int32_t code) { warnings_.push_back(code); }
  // The last error, else the last warning, else 0.
  std::int32_t Top() const;

  // Keeps the text in the current language and in English.
  void RecordException(const GException& exception);
  const GString& GetDescription(bool english) const { return english ? english_ : description_; }

 private:
  std::vector<std::int32_t> errors_, warnings_;
  GString description_, english_;
};

// Set after a failure that may have left the library in disorder. From then on nothing works until it was stopped.
void GLCSetErrorFlag();
void GLCClearErrorFlag();
// Throws 8888 while the flag is set.
void GLCCheckErrorFlag();
// Throws 8002 while the library does not know what product it is.
void GLCCheckFlavorData();
