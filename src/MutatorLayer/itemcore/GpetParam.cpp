/*
 * Does the work of a parameter that needs no knowledge of its C++ type at compile time:
 * registering with the item, then setting, writing, reading, importing and comparing. The
 * parameter holds only its description, while the value lives in the item under the tag. The type
 * of the default value decides at run time which typed code runs. ICC profiles consist of two
 * parts and have an import of their own.
 */
#include "MutatorLayer/itemcore/GpetParam.h"

#include <algorithm>
#include <sstream>

#include "MutatorLayer/itemcore/GmtOldKeyAccess.h"
#include "MutatorLayer/itemcore/GpetItemServices.h"
#include "MutatorLayer/profiles/GmProfile.h"
#include "VisitorFrameworkLayer/frame/GOVFields.h"

namespace {

// Calls `use` with an empty value of the parameter's type.
template <class Use>
auto WithTypeOf(const GValue& value, Use use) {
  // `use` is compiled for all four types and must return the same type for each. Text is the
  // fallback when none of the tests fits.
  if (value.Get<bool>()) return use(false);
  if (value.Get<std::int32_t>()) return use(std::int32_t{});
  if (value.Get<double>()) return use(0.0);
  return use(GString());
}

void ImportOldValue(const GmProfile& old, std::int32_t key, bool& value) { value = GmtIsOldKeySet(old, key); }
void ImportOldValue(const GmProfile& old, std::int32_t key, std::int32_t& value) { value = GmtGetOldKeyLong(old, key); }
void ImportOldValue(const GmProfile& old, std::int32_t key, double& value) { value = GmtGetOldKeyDouble(old, key); }
void ImportOldValue(const GmProfile& old, std::int32_t key, GString& value) { value = old.GetOldKeyString(key); }

}  // namespace

GpetParam::GpetParam(GpetProfileItem* item, std::int32_t tag, const char* name, GValue initial, std::int32_t oldKey,
                     std::int32_t since, GValue older, const char* words)
    : item_(*item),
      tag_(tag),
      name_(name),
      words_(words),
      default_(std::move(initial)),
      older_(std::move(older)),
      oldKey_(oldKey),
      since_(since) {
  // The item keeps a bare pointer, and its loops follow the order in which the members are
  // declared. This relies on the parameter being a member of that same item, so that neither
  // outlives the other.
  item->params_.push_back(this);
}

GpetParam::ValueNames GpetParam::GetValueNames() const {
  ValueNames names;
  std::istringstream words(words_ ? words_ : "");
  std::int32_t number = 0;
  for (std::string word; words >> word; ++number) {
    if (const std::size_t equals = word.find('='); equals != std::string::npos) {
      // Numbering goes on from an explicit number: "less equal=4 more" gives 0, 4 and 5. std::stoi
      // throws when no number follows the sign.
      number = std::stoi(word.substr(equals + 1));
      word.erase(equals);
    }
    names.emplace_back(word, number);
  }
  return names;
}

bool GpetParam::Offers(std::int32_t number) const {
  const ValueNames names = GetValueNames();
  return names.empty() || std::ranges::count(names, number, &ValueNames::value_type::second) > 0;
}

void GpetParam::SetDefault() { item_.SetParameter(tag_, default_); }

void GpetParam::Write(GSettingsStore& store) const {
  WithTypeOf(default_, [&]<class T>(T) { GOVWriteField(store, tag_, item_.Get<T>(tag_)); });
}

void GpetParam::Read(const GSettingsStore& store) {
  WithTypeOf(default_, [&](auto value) {
    // A tag that is not in the store sets the empty value of the type (false, 0 or no text), not
    // the default of the parameter.
    if (store.Contains(tag_)) GOVReadField(store, tag_, value);
    item_.SetParameter(tag_, GValue(value));
  });
}

void GpetParam::Import(const GmProfile& old, std::int32_t key) {
  // The type of `value` picks the overload of ImportOldValue, so a further type needs a case in
  // WithTypeOf and an overload as well.
  WithTypeOf(default_, [&](auto value) {
    ImportOldValue(old, key, value);
    item_.SetParameter(tag_, GValue(value));
  });
}

bool GpetParam::IsSameIn(const GpetProfileItem& other) const {
  // Doubles are compared exactly, without a tolerance.
  return WithTypeOf(default_, [&]<class T>(T) { return item_.Get<T>(tag_) == other.Get<T>(tag_); });
}

bool GpetParam::IsAsInOlderSettings() const {
  return WithTypeOf(older_, [&]<class T>(T) { return item_.Get<T>(tag_) == *older_.Get<T>(); });
}

void GpetICC::Import(const GmProfile& old, std::int32_t key) {
  GCICCProfileRef profile;
  GString name;
  // One old key yields both the profile and its name, which the general import of a single value
  // could not deliver.
  GpetReadOldICCProfile(old, key, profile, name);
  Set(profile, name);
}

GOPage::PageBoxType GpetRegionCodeForSelector(GpetBox box) {
  switch (box) {
    case GpetBox::kCrop:
      return GOPage::kCropBox;
    case GpetBox::kTrim:
      return GOPage::kTrimBox;
    case GpetBox::kBleed:
      return GOPage::kBleedBox;
    case GpetBox::kArt:
      return GOPage::kArtBox;
    default:
      return GOPage::kMediaBox;
  }
}
