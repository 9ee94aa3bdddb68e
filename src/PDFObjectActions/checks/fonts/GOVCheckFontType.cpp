/*
 * Reports fonts of one chosen type, with a table that gives each type its ID, its words for the
 * description and the finding, and its text for old entries. Type 1 and TrueType have two more
 * switches and are compared here by font kind; the other types are left to the test of
 * GOVSelectFontType. The fields are stored in two stages, so reading must also cope with data that
 * lack the later ones.
 */
#include "PDFObjectActions/checks/fonts/GOVCheckFontType.h"

#include "VisitorFrameworkLayer/frame/GOVOldEntry.h"

namespace {

struct FontTypeVariant {
  std::int32_t id;
  GText word, phrase, readout;
};

// In the order of the types.
const FontTypeVariant kFontTypeVariants[] = {
    {1129, {410453, "Type 1"}, {4309483, "a Type 1 font"}, {301127, "Font %1 is a Type 1 font"}},
    {1132, {410456, "Type 3"}, {4309486, "a Type 3 font"}, {301066, "Font %1 is a Type 3 font"}},
    {1128, {410452, "Composite (all types)"}, {4309487, "a composite font"}, {301069, "Font %1 is a composite font"}},
    {1130,
     {410454, "Multiple Master"},
     {4309484, "a Multiple Master font"},
     {301068, "Font %1 is a Multiple Master font"}},
    {1131, {410455, "TrueType"}, {4309485, "a TrueType font"}, {301067, "Font %1 is a TrueType font"}},
    {3304,
     {410457, "Composite T1"},
     {4309488, "a composite Type 1 font"},
     {309210, "Font %1 is a composite Type 1 font"}},
    {3305,
     {410458, "Composite TT"},
     {4309489, "a composite TrueType font"},
     {309211, "Font %1 is a composite TrueType font"}}};

const FontTypeVariant& VariantOfFontType(GOVSelectFontType::Type type) {
  // The type serves as an index counted from kType1, so the rows must follow the enumerators
  // without a gap. A new type needs its row at the same place.
  return kFontTypeVariants[type - GOVSelectFontType::kType1];
}

}  // namespace

GOVCheckFontType::GOVCheckFontType(Type type, bool ignoreDoubleByte, bool ignoreEmbedAsOpenType)
    : GOVClass({.name = kName, .finding = kFinding}),
      type_(type),
      ignoreDoubleByte_(ignoreDoubleByte),
      ignoreEmbedAsOpenType_(ignoreEmbedAsOpenType) {
  Ready();
}

void GOVCheckFontType::Fields(GOVFields& f) {
  f.Choice("FontType", 1, type_, Type::kType1, Type::kCompositeTrueType);
  f("IgnoreEmbedAsOpenType", ignoreEmbedAsOpenType_);
  f("IgnoreDoubleByte", ignoreDoubleByte_);
  // True for the two composite subtypes, or where a switch that counts differs from its default.
  // TrueType with `ignoreDoubleByte_` false qualifies; Type 3 with the same value does not, as it
  // has no switches.
  if (f.Since(2, type_ >= Type::kCompositeType1 || (HasSwitches() && (ignoreEmbedAsOpenType_ || !ignoreDoubleByte_)))) {
    f(2, ignoreDoubleByte_);
    f(3, ignoreEmbedAsOpenType_);
  } else if (f.IsReading()) {
    // Data without the later fields get the constructor's defaults, so that no earlier values of
    // this object survive the reading.
    ignoreDoubleByte_ = true;
    ignoreEmbedAsOpenType_ = false;
  }
}

std::int32_t GOVCheckFontType::VariantID() const { return VariantOfFontType(type_).id; }
GString GOVCheckFontType::GetDescription() const { return kDescription.Format(VariantOfFontType(type_).word); }
void GOVCheckFontType::CreateMessages() { Constant("FontType", VariantOfFontType(type_).phrase); }

bool GOVCheckFontType::IsWanted(const GOFontResource& font) const {
  if (!HasSwitches()) return GOVSelectFontType::IsOfType(font, type_);
  // A composite font has the kind kType0, which equals neither type that has switches. One built
  // on TrueType is thus passed over when double-byte fonts are ignored, but matches kTrueType
  // through its base kind when they are not.
  const GOFontResource::FontKind kind = ignoreDoubleByte_ ? font.GetFontKind() : GOVGetBaseFontKind(font);
  // The cast compares by number, so Type 1 and TrueType must have equal values in both
  // enumerations.
  return static_cast<Type>(kind) == type_ && !(ignoreEmbedAsOpenType_ && font.IsEmbeddedOpenType());
}

void GOVCheckFontType::CheckFontOfText(GOTextBase&, GOFontResource& font) {
  if (IsWanted(font)) Report(font);
}

void GOVCheckFontType::InterpretEntry(GOVOldEntry& entry) {
  // Goes by the entry's ID and not by `type_`; an ID that is not in the table leaves the entry
  // without a text.
  for (const FontTypeVariant& variant : kFontTypeVariants) {
    if (variant.id == entry.GetVisitorID()) entry.PutAtObject(variant.readout.Format(GOVGetOldFontName(entry)));
  }
}

const GOVRegistration<GOVCheckFontType> kRegisterCheckFontType([](auto add) {
  // Registers one check per type with the switches at their defaults. The loop needs the
  // enumerators to be consecutive.
  for (std::int32_t type = GOVSelectFontType::kType1; type <= GOVSelectFontType::kCompositeTrueType; ++type)
    add(static_cast<GOVSelectFontType::Type>(type));
});
