/*
 * Holds the applications known to the process in one table and their user entries in another, both
 * under the same ID. Register fills both tables and Remove clears the ID from both. IDs are
 * positive, so -1 can stand for no application.
 */
#include "VeltracePDFCoreLayer/editlog/GvwApplicationRegistry.h"

#include "BasicFrameworkCoreLayer/core/GDict.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"

namespace {

GDict<std::int32_t, GvwApplicationRecord>& TheApplications() {
  static auto& applications = *new GDict<std::int32_t, GvwApplicationRecord>;
  return applications;
}

GDict<std::int32_t, GvwApplicationUser>& TheApplicationUsers() {
  static auto& users = *new GDict<std::int32_t, GvwApplicationUser>;
  return users;
}

}  // namespace

std::int32_t GvwApplicationRegistry::Register(const GvwApplicationRecord& record) {
  // The count gives only a first guess. With 1, 2 and 3 registered and 2 removed, the count is 2,
  // the guess 3 is taken, and the new ID is 4.
  std::int32_t id = TheApplications().GetCount() + 1;
  while (Contains(id)) ++id;
  TheApplications().Put(id, record);
  // The user entry starts with the long name and two empty texts until Set supplies others.
  GvwApplicationUserRegistry::Set(id, {record.longName, GString(), GString()});
  return id;
}

const GvwApplicationRecord* GvwApplicationRegistry::Lookup(std::int32_t id) { return TheApplications().Find(id); }

bool GvwApplicationRegistry::Remove(std::int32_t id) {
  // An unknown ID gives false and touches neither table.
  if (!Contains(id)) return false;
  GvwApplicationUserRegistry::Remove(id);
  return TheApplications().Remove(id);
}

void GvwApplicationRegistry::Clear() { TheApplications().RemoveAll(); }

void GvwApplicationUserRegistry::Set(std::int32_t id, const GvwApplicationUser& user) {
  TheApplicationUsers().Put(id, user);
}

void GvwApplicationUserRegistry::Remove(std::int32_t id) { TheApplicationUsers().Remove(id); }

void GvwApplicationUserRegistry::Clear() { TheApplicationUsers().RemoveAll(); }

// Appends to what the caller's table already holds; it is not emptied first.
void GvwApplicationUserRegistry::CollectAll(GTable<GvwApplicationUser>& users) {
  for (const auto& slot : TheApplicationUsers()) users.Append(slot.value);
}
