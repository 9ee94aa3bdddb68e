#pragma once

#include <cstdint>
#include <initializer_list>
#include <string>
#include <type_traits>
#include <utility>
#include <vector>

#include "MutatorLayer/itemcore/GmtOldKeyAccess.h"
#include "MutatorLayer/itemcore/GpetProfileItem.h"
#include "PDFObjectLayer/page/GOPage.h"

// A parameter of an item, as one of its members. One line gives tag, name, default and old key, and serves for the
// defaults, for writing, reading and importing, and for profiles that are written as text:
//   GpetBool fix_{this, 6053, "Fix", false, 8201};
//   GpetLong pages_{this, 6042, "Pages", 1};                                // no old key
//   GpetDouble tolerance_{this, 6072, "Tolerance", 5, kNoOldKey, 2, 5};     // since version 2; 5 in older settings
//   GpetChoice<Mode> mode_{this, 6041, "Condition", "less equal more", kLess, 8005};
// It converts to its value; `*name_` says so where the compiler can't know, and `name_.Of(other)` is the value in
// another item. The version that is written is the highest `since` of a parameter that differs from what older settings
// mean, and newer parameters are left out.
class GpetParam : GNonCopyable {
 public:
  std::int32_t GetTag() const { return tag_; }
  const char* GetName() const { return name_; }
  std::int32_t GetOldKey() const { return oldKey_; }
  std::int32_t GetSince() const { return since_; }
  // The names of its values with their numbers. None for one that is no choice.
  using ValueNames = std::vector<std::pair<std::string, std::int32_t>>;
  ValueNames GetValueNames() const;
  // Whether the number is one of them. True for one that is no choice.
  bool Offers(std::int32_t number) const;
  // Why it can't be this text; empty when it can.
  virtual GString FindMistake(const GString&) const { return GString(); }
  virtual bool IsICCProfile() const { return false; }

  virtual void SetDefault();
  virtual void Write(GSettingsStore& store) const;
  virtual void Read(const GSettingsStore& store);
  // From the text of an old key; a switch is on for any number but 0.
  virtual void Import(const GmProfile& old, std::int32_t key);
  virtual bool IsSameIn(const GpetProfileItem& other) const;
  bool IsAsInOlderSettings() const;
  void SetAsInOlderSettings() { item_.SetParameter(tag_, older_); }

 protected:
  GpetParam(GpetProfileItem* item, std::int32_t tag, const char* name, GValue initial, std::int32_t oldKey,
            std::int32_t since = 1, GValue older = GValue(), const char* words = nullptr);
  ~GpetParam() = default;

  GpetProfileItem& item_;

 private:
  const std::int32_t tag_;
  const char* const name_;
  const char* const words_;  // the names between blanks, from 0 on; "name=7" goes on from there
  const GValue default_, older_;
  const std::int32_t oldKey_, since_;
};

template <class T>
class GpetValue : public GpetParam {
  using Stored = std::conditional_t<std::is_enum_v<T>, std::int32_t, T>;

 public:
  GpetValue(GpetProfileItem* item, std::int32_t tag, const char* name, T initial = {}, std::int32_t oldKey = kNoOldKey,
            std::int32_t since = 1, T older = {}, const char* words = nullptr)
      : GpetParam(item, tag, name, Box(initial), oldKey, since, Box(older), words) {}

  T Of(const GpetProfileItem& item) const { return static_cast<T>(item.Get<Stored>(GetTag())); }
  T operator*() const { return Of(item_); }
  operator T() const { return **this; }
  void Set(const T& value) { item_.SetParameter(GetTag(), Box(value)); }

  // What the value stands for, from 0 on; a stored number may be any.
  template <class Meaning>
  Meaning Pick(std::initializer_list<Meaning> meanings, std::type_identity_t<Meaning> otherwise = {}) const {
    const auto index = static_cast<std::uint32_t>(**this);
    return index < meanings.size() ? meanings.begin()[index] : otherwise;
  }
  // A number as a line of a description.
  GString ToText() const {
    if constexpr (std::is_same_v<T, double>) {
      return GString(GBuffer::FromDouble(**this).CStr());
    } else {
      return GString::GStringFromLong(**this);
    }
  }

 private:
  static GValue Box(const T& value) { return GValue(static_cast<Stored>(value)); }
};

using GpetBool = GpetValue<bool>;
using GpetLong = GpetValue<std::int32_t>;
using GpetDouble = GpetValue<double>;
using GpetString = GpetValue<GString>;

// A number whose values have names. Declare the enumeration with `: std::int32_t`: a stored number may be any.
template <class Enum>
class GpetChoice : public GpetValue<Enum> {
 public:
  GpetChoice(GpetProfileItem* item, std::int32_t tag, const char* name, const char* words, Enum initial,
             std::int32_t oldKey = kNoOldKey, std::int32_t since = 1, Enum older = {})
      : GpetValue<Enum>(item, tag, name, initial, oldKey, since, older, words) {}
};

// Page boxes as items count them, which is not as visitors do.
enum class GpetBox : std::int32_t { kMedia, kCrop, kTrim, kBleed, kArt };
// The media box for any other number.
GOPage::PageBoxType GpetRegionCodeForSelector(GpetBox box);

class GpetPageBox final : public GpetChoice<GpetBox> {
 public:
  GpetPageBox(GpetProfileItem* item, std::int32_t tag, const char* name, GpetBox initial,
              std::int32_t oldKey = kNoOldKey)
      : GpetChoice(item, tag, name, "media crop trim bleed art", initial, oldKey) {}
  GOPage::PageBoxType GetType() const { return GpetRegionCodeForSelector(**this); }
};

// An ICC profile with its name; by default none.
class GpetICC final : public GpetParam {
 public:
  GpetICC(GpetProfileItem* item, std::int32_t tag, const char* name, std::int32_t oldKey = kNoOldKey)
      : GpetParam(item, tag, name, GValue(), oldKey) {}

  GCICCProfileRef Of(const GpetProfileItem& item) const { return item.GetICCProfile(GetTag()); }
  GCICCProfileRef operator*() const { return Of(item_); }
  GString GetProfileName() const { return item_.GetICCProfileName(GetTag()); }
  void Set(const GCICCProfileRef& profile, const GString& name = GString()) {
    item_.SetICCProfileParameter(GetTag(), profile, name);
  }

  bool IsICCProfile() const override { return true; }
  void SetDefault() override { Set(nullptr); }
  void Write(GSettingsStore&) const override {}  // the item writes them all
  void Read(const GSettingsStore& store) override { item_.ReadICCProfileParameter(store, GetTag()); }
  void Import(const GmProfile& old, std::int32_t key) override;
  bool IsSameIn(const GpetProfileItem& other) const override {
    return item_.IdentifyICCProfile(GetTag()) == other.IdentifyICCProfile(GetTag());
  }
};
