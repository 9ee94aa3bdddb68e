#pragma once

#include <cstdint>

class GString;

// Takes the failed assertions of the library, so that they never stop the host. GTraceSettings holds the one in use.
class GCallbackAssert {
 public:
  GCallbackAssert() = default;
  GCallbackAssert(const GCallbackAssert&) = delete;
  GCallbackAssert& operator=(const GCallbackAssert&) = delete;
  virtual ~GCallbackAssert() = default;
  // Must return normally.
  virtual void Assert(const GString& condition, const GString& file, std::int32_t line) = 0;
};
