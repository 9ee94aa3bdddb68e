#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GCallbackAssert.h"

// The result code of the exception now being handled; its text goes to the error context. 8888 for an exception that
// the library should have turned into one of its own. Only inside a catch block.
std::int32_t GLCHandleCurrentException();

// Hands failed assertions to the host.
class GLCAssertHandler final : public GCallbackAssert {
 public:
  using Callback = void (*)(void* userData, const GString& condition, const GString& file, std::int32_t line);

  // Takes the place of the one before; null for none. It outlives the library's stop, so that it also hears of the next
  // start.
  static void Set(Callback callback, void* userData);
  // Puts it to work: when the base library has started.
  static void Install();

  void Assert(const GString& condition, const GString& file, std::int32_t line) override;
};
