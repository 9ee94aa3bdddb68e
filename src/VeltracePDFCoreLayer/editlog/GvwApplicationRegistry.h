#pragma once

#include <cstdint>

#include "VisitorFrameworkLayer/certification/GvwCertifyWorkflowInterface.h"

// The applications that write histories, by the numbers that they get here, and who works with each.
class GvwApplicationRegistry {
 public:
  static std::int32_t Register(const GvwApplicationRecord& record);
  static bool Contains(std::int32_t id) { return Lookup(id) != nullptr; }
  static const GvwApplicationRecord* Lookup(std::int32_t id);  // or null
  static bool Remove(std::int32_t id);
  static void Clear();
};

class GvwApplicationUserRegistry {
 public:
  static void Set(std::int32_t id, const GvwApplicationUser& user);
  static void Remove(std::int32_t id);
  static void Clear();
  // Appends them.
  static void CollectAll(GTable<GvwApplicationUser>& users);
};
