/*
 * Ties a context, constants and a severity into one kind of finding, numbered when made, and
 * compares such kinds across databases by their content, not by address or number.
 */
#include "ReportDatabaseLayer/records/GrRecordConfiguration.h"

#include "BasicFrameworkCoreLayer/text/GUUID.h"

GrRecordConfiguration::GrRecordConfiguration(const Parts& parts) : parts_(parts), number_(GUniqueNumber().Get()) {}

std::uint32_t GrRecordConfiguration::Parts::Hash() const {
  return GDictTraits<const void*>::Hash(context) + 31 * GDictTraits<const void*>::Hash(constants) +
         static_cast<std::uint32_t>(level);
}

GTable<GInternedName> GrRecordConfiguration::GetInstanceKeys() const {
  GTable<GInternedName> keys;
  for (const GrRecordContext::Parameter& parameter : GetContext().GetParameters()) {
    if (!GetConstants().GetValue(parameter.key)) keys.Append(parameter.key);
  }
  return keys;
}

void GrRecordConfiguration::SetUpdateConfiguration(GrRecordConfiguration* update) {
  // If A already leads to B, setting B's update to A is silently refused and B keeps its old link.
  // Equals follows these chains and needs them to end.
  for (const GrRecordConfiguration* link = update; link; link = link->parts_.update) {
    if (link == this) return;  // the chain must end
  }
  parts_.update = update;
}

bool GrRecordConfiguration::Equals(const GrRecordConfiguration& a, const GrRecordConfiguration& b) {
  const Parts &x = a.parts_, &y = b.parts_;
  // If just one has an update, the pointers differ and the result is false; two without any count
  // as equal.
  return x.level == y.level && x.signOff == y.signOff && GrRecordContext::Equals(*x.context, *y.context) &&
         GrRecordConstants::Match(*x.constants, *y.constants) &&
         (x.update && y.update ? Equals(*x.update, *y.update) : x.update == y.update);
}
