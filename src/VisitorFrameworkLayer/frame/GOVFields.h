#pragma once

#include <concepts>
#include <cstdint>
#include <type_traits>

#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/core/GValue.h"

class GOVAction;
class GSettingsRepository;
class GSettingsStore;
struct GMatrix;
struct GPoint;
struct GRect;
struct GSize;

// The stored form of a field. For a further type, declare such a pair beside it. Reading is only asked for a tag that
// is there.
#define GOV_STORED_TYPE(Type)                                                     \
  void GOVWriteField(GSettingsStore& store, std::int32_t tag, const Type& value); \
  void GOVReadField(const GSettingsStore& store, std::int32_t tag, Type& value)
GOV_STORED_TYPE(bool);
GOV_STORED_TYPE(std::int32_t);  // enumerations and unsigned words too
GOV_STORED_TYPE(double);
GOV_STORED_TYPE(GString);
GOV_STORED_TYPE(GBuffer);  // written as a string; a name is read too
GOV_STORED_TYPE(GRect);
GOV_STORED_TYPE(GSize);
GOV_STORED_TYPE(GPoint);
GOV_STORED_TYPE(GMatrix);
GOV_STORED_TYPE(GRangeSet);
GOV_STORED_TYPE(GTable<std::int32_t>);

// What a visitor's Fields is handed. One line names a field's parameter key, its stored tag and its member, and serves
// for declaring, loading, writing and reading:
//   f("LineWidth", 1, width_);
//   f("Visual", 2, visual_, 2, true);                  // since version 2; true in settings that are older
//   f.Choice("LineCap", 3, cap_, kButt, kSquare);      // any other value is passed over
//   f(4, flags_);                                      // stored, but no parameter
//   f.Bit("Hidden", flags_, kHidden);                  // a parameter, but not stored
// A field stays as it is when its tag is absent or its parameter has another type. Enumerations without a GValueType
// and unsigned words are parameters of the type std::int32_t. The version that is written is the highest `since` of a
// field that differs from what older settings mean, and newer fields are left out; see GOVAction::WriteVersion.
class GOVFields {
 public:
  template <class T>
  void operator()(const char* key, std::int32_t tag, T& member) {
    (*this)(key, member);
    (*this)(tag, member);
  }
  template <class T>
  void operator()(const char* key, std::int32_t tag, T& member, std::int32_t since,
                  const std::type_identity_t<T>& older = {}) {
    (*this)(key, member);
    (*this)(tag, member, since, older);
  }

  template <class T>
  void operator()(const char* key, T& member) {
    using Boxed = std::conditional_t<kIsWord<T> && !kHasValueType<T>, std::int32_t, T>;
    if (pass_ == kToParameters) Put(key, GValue(static_cast<Boxed>(member)));
    if (const GValue* value = Take(key, GValueType<Boxed>::code)) member = static_cast<T>(*value->Get<Boxed>());
  }

  template <class T>
  void operator()(std::int32_t tag, T& member) {
    if constexpr (kIsWord<T>) {
      auto word = static_cast<std::int32_t>(member);
      (*this)(tag, word);
      member = static_cast<T>(word);
    } else if (IsWriting()) {
      GOVWriteField(*target_, tag, member);
    } else if (Has(tag)) {
      GOVReadField(*source_, tag, member);
    }
  }
  template <class T>
  void operator()(std::int32_t tag, T& member, std::int32_t since, const std::type_identity_t<T>& older = {}) {
    if (Since(since, !(member == older))) {
      (*this)(tag, member);
    } else if (IsReading()) {
      member = older;
    }
  }

  // A number or an enumeration from `first` to `last`, so that it is safe as an index. The key may be null.
  template <class T>
  void Choice(const char* key, std::int32_t tag, T& member, std::type_identity_t<T> first, std::type_identity_t<T> last,
              std::int32_t since = 1, std::type_identity_t<T> older = {}) {
    T value = member;
    if (key) (*this)(key, value);
    (*this)(tag, value, since, older);
    if (value >= first && value <= last) member = value;
  }

  // One bit of a word as a boolean: a parameter, or a parameter with a tag of its own.
  template <class T>
  void Bit(const char* key, T& word, std::type_identity_t<T> bit) {
    bool on = (word & bit) != 0;
    (*this)(key, on);
    word = on ? word | bit : word & ~bit;
  }
  template <class T>
  void Bit(const char* key, std::int32_t tag, T& word, std::type_identity_t<T> bit, std::int32_t since = 1,
           bool older = false) {
    bool on = (word & bit) != 0;
    (*this)(key, tag, on, since, older);
    word = on ? word | bit : word & ~bit;
  }

  // All fields of a visitor inside this one, as if they were its own.
  void Include(GOVAction& inner);

  // For what no line says: old layouts, lists, objects in the repository. Fields is also called for the parameters, and
  // to find the version; then both are false.
  bool IsReading() const { return pass_ == kRead; }
  bool IsWriting() const { return pass_ == kWrite; }
  // Of the settings that are being read or written. Those that are newer than the class count as version 1.
  std::int32_t GetVersion() const { return version_; }
  // Tells of something that is stored from this version on, and whether it is `needed` now. False when the settings
  // that are being read or written are older.
  bool Since(std::int32_t version, bool needed);
  // While reading: whether the tag is there.
  bool Has(std::int32_t tag) const;
  const GSettingsStore& GetSource() const { return *source_; }
  GSettingsStore& GetTarget() const { return *target_; }
  GSettingsRepository* GetRepository() const { return repository_; }

 private:
  friend class GOVAction;
  enum Pass { kToParameters, kFromParameters, kFindVersions, kWrite, kRead };
  template <class T>
  static constexpr bool kIsWord = std::is_enum_v<T> || std::same_as<T, std::uint32_t>;
  template <class T>
  static constexpr bool kHasValueType = requires {
    GValueType<T>::code;
  };

  GOVFields(GOVAction& owner, Pass pass) : owner_(owner), pass_(pass) {}
  void Put(const char* key, const GValue& value);
  const GValue* Take(const char* key, std::uint32_t type) const;

  GOVAction& owner_;
  Pass pass_;
  const GSettingsStore* source_ = nullptr;
  GSettingsStore* target_ = nullptr;
  GSettingsRepository* repository_ = nullptr;
  std::int32_t version_ = 1;
  std::int32_t newest_ = 1;
  std::int32_t needed_ = 1;
};
