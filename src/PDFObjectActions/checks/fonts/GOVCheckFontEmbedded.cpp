/*
 * Sets up two checks that share one scheme: FieldsChanged turns a yes/no setting into a finding
 * text and a selector for the fonts that break the rule, so that what gets through is already a
 * fault. The embedding check also has an ID and a wording for each pair of flags. One table
 * supplies these to the constructor, to the registration and to the reading of old entries.
 */
#include "PDFObjectActions/checks/fonts/GOVCheckFontEmbedded.h"

#include "PDFObjectActions/selectors/fonts/GOVSelectFontEmbedded.h"
#include "VisitorFrameworkLayer/frame/GOVOldEntry.h"

namespace {

struct FontEmbeddingVariant {
  std::int32_t id;
  // The wording speaks of emulation where the two flags are equal: {false, true} is the plain
  // 1181, {false, false} is 1183.
  bool mustBeEmbedded, emulationWording;
  GText finding, readout;
};

// The plain ones first.
const FontEmbeddingVariant kFontEmbeddingVariants[] = {
    {1180, true, false, {4301054, "Font %[]FontName% is not embedded"}, {301054, "Font %1 is not embedded"}},
    {1181, false, true, {4301058, "Font %[]FontName% is embedded"}, {301058, "Font %1 is embedded"}},
    {1182,
     true,
     true,
     {4301055, "Font %[]FontName% cannot be emulated and is not embedded"},
     {301055, "Font %1 cannot be emulated and is not embedded"}},
    {1183,
     false,
     false,
     {4301059, "Font %[]FontName% is embedded and can be emulated for viewing"},
     {301059, "Font %1 is embedded and can be emulated for viewing"}}};

// The one of that ID while it fits the setting, else the plain one that does.
const FontEmbeddingVariant& FindFontEmbeddingVariant(std::int32_t id, bool mustBeEmbedded) {
  for (const FontEmbeddingVariant& variant : kFontEmbeddingVariants) {
    if (variant.id == id && variant.mustBeEmbedded == mustBeEmbedded) return variant;
  }
  // Relies on the first two rows being the plain ones, true before false. ID 1182 with the setting
  // false matches no row and so gives index 1, which is 1181.
  return kFontEmbeddingVariants[mustBeEmbedded ? 0 : 1];
}

}  // namespace

GOVCheckFontEmbedded::GOVCheckFontEmbedded(bool mustBeEmbedded, bool emulationWording)
    : GOVClass({.name = kName}), mustBeEmbedded_(mustBeEmbedded) {
  // The four rows hold each pair of flags once, so exactly one ID gets set. FieldsChanged looks
  // the wording up by that ID, so it must be there first.
  for (const FontEmbeddingVariant& variant : kFontEmbeddingVariants) {
    if (variant.mustBeEmbedded == mustBeEmbedded && variant.emulationWording == emulationWording)
      SetVisitorID(variant.id);
  }
  Ready();
}

// Goes through the look-up instead of returning the stored ID, which may no longer fit once the
// setting has changed: 1180 with the setting false gives 1181.
std::int32_t GOVCheckFontEmbedded::VariantID() const {
  return FindFontEmbeddingVariant(GetVisitorID(), mustBeEmbedded_).id;
}

void GOVCheckFontEmbedded::FieldsChanged() {
  SetFinding(FindFontEmbeddingVariant(GetVisitorID(), mustBeEmbedded_).finding);
  // Negated, because the selector has to pick the offenders: if fonts must be embedded, it looks
  // for those that are not.
  SetSelector(std::make_unique<GOVSelectFontEmbedded>(!mustBeEmbedded_));
}

void GOVCheckFontEmbedded::CheckFontOfText(GOTextBase&, GOFontResource& font) {
  if (!font.IsMarked()) Report(font);  // else a fix of this run is embedding it
}

void GOVCheckFontEmbedded::InterpretEntry(GOVOldEntry& entry) {
  // An entry whose ID is not in the table gets no text.
  for (const FontEmbeddingVariant& variant : kFontEmbeddingVariants) {
    if (variant.id == entry.GetVisitorID()) entry.PutAtObject(variant.readout.Format(GOVGetOldFontName(entry)));
  }
}

GOVCheckOpenTypeEmbedded::GOVCheckOpenTypeEmbedded(bool mustBeOpenType)
    : GOVClass({.id = 3301, .name = kName}), mustBeOpenType_(mustBeOpenType) {
  Ready();
}

void GOVCheckOpenTypeEmbedded::FieldsChanged() {
  SetFinding(mustBeOpenType_ ? kIsNotOpenType : kIsOpenType);
  SetSelector(std::make_unique<GOVSelectOpenTypeEmbedded>(!mustBeOpenType_));
}

void GOVCheckOpenTypeEmbedded::InterpretEntry(GOVOldEntry& entry) {
  // Both wordings share the ID 3301, so the flag kept in the entry has to choose between them.
  constexpr std::int32_t kNameTag = 17, kMustBeOpenTypeTag = 20;
  entry.PutAtObject(
      (entry.GetBool(kMustBeOpenTypeTag) ? kOldIsNotOpenType : kOldIsOpenType).Format(entry.GetText(kNameTag)));
}

const GOVRegistration<GOVCheckFontEmbedded> kRegisterCheckFontEmbedded([](auto add) {
  for (const FontEmbeddingVariant& variant : kFontEmbeddingVariants)
    add(variant.mustBeEmbedded, variant.emulationWording);
});
const GOVRegistration<GOVCheckOpenTypeEmbedded> kRegisterCheckOpenTypeEmbedded;
