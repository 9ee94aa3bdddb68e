/*
 * Finds the row of a registered printing condition and stores a condition as five texts. The index
 * itself is not stored.
 */
#include "PDFObjectToolsLayer/standards/GOOutputCondition.h"

#include "pdf-core/settings/GSettingsStore.h"

namespace GOPDFXSupport {
namespace {

std::int32_t FindConditionIndex(const GString& identifier, const GString& registryName) {
  const std::int32_t row = GCFindOutputCondition(identifier, registryName);
  // A miss gives the count plus one, 41 for a count of 40, which is told apart from kNone.
  return row >= 0 ? row : GCCountNeutralTextsFrom500000() + 1;
}

}  // namespace

OutputCondition::OutputCondition(const GString& identifier, const GString& registryName, const GString& colorSpace)
    : index(FindConditionIndex(identifier, registryName)),
      identifier(identifier),
      shownName(identifier),
      registryName(registryName),
      colorSpace(colorSpace) {}

void OutputCondition::ReadSettings(const GSettingsStore& store, std::int32_t firstTag) {
  std::int32_t tag = firstTag;
  // This order is the stored format: the identifier is at firstTag, the colour space at firstTag +
  // 4. WriteSettings has to keep to it.
  for (GString* text : {&identifier, &shownName, &information, &registryName, &colorSpace})
    store.GetString(tag++, *text);
  index = identifier.IsEmpty() ? kNone : FindConditionIndex(identifier, registryName);
}

void OutputCondition::WriteSettings(GSettingsStore& store, std::int32_t firstTag) const {
  std::int32_t tag = firstTag;
  for (const GString& text : {GetIdentifier(), GetShownName(), GetInformation(), GetRegistryName(), GetColorSpace()}) {
    store.SetString(tag++, text);
  }
}

}  // namespace GOPDFXSupport
