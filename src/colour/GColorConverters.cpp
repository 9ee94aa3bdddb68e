/*
 * Counts the users of colour management, registers its message texts on the first start and clears
 * the settings on the last stop. Each start needs one stop of its own.
 */
#include "colour/GColorConverters.h"

#include <iterator>

#include "BasicFrameworkCoreLayer/text/GMessageTable.h"
#include "colour/GCColorManipulation.h"
#include "colour/GCException.h"
#include "colour/GCOutputConditions.h"

namespace {

int useCount = 0;

const GMessageRecord kTexts[] = {
    {GCSimpleException::kEngineUnavailable, "The color engine is not available"},
    {GCSimpleException::kConversionFailed, "Color conversion failed"},
    {GCSimpleException::kInvalidProfile, "Invalid ICC profile was found"},
    {GCSimpleException::kEngineUnavailableMessage,
     "Color conversion was not possible because the requested CMM engine was not available."},
};

}  // namespace

bool GColorConvertersInitialize() {
  // Also true for a start that follows a complete stop, which then registers the texts again.
  if (useCount == 0) {
    RegisterMessageTable("enUS", "UTF8Encoding", kTexts, std::size(kTexts));
    GCRegisterOutputConditions();
  }
  ++useCount;
  return true;
}

void GColorConvertersTerminate() {
  // A stop without a start is ignored, so the count can't become negative. After two starts the
  // first stop leaves 1 and returns; the second reaches 0 and clears the settings.
  if (useCount == 0 || --useCount > 0) return;
  GCColorManipulation::Instance()->RemoveAllSettings();
}
