#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GValue.h"
#include "BasicFrameworkCoreLayer/text/GLngMessage.h"
#include "BasicFrameworkCoreLayer/text/GText.h"
#include "PDFObjectLayer/core/GPtrTable.h"
#include "VisitorFrameworkLayer/base/GOVariableBindings.h"
#include "colour/GCICCProfile.h"

class GSettingsStore;
class GmProfile;
class GpetList;
class GpetParam;
class GpetProfileItem;

using GpetItemList = GPtrTable<GpetProfileItem>;

// How the checks of an item report; with any other value they do not run.
enum class GpetState : std::int32_t { kWarning = 0, kError = 1, kSignOff = 2 };

// What the compiler selects before an item's visitors. With kOwn they begin with a selector.
enum class GpetScope : std::int32_t { kOwn = -1, kAll = 0, kText = 1, kTextAndClips = 2, kImages = 3 };

// The card of an item, written with designators in this order.
struct GpetIdentity {
  GText name = {};
  GText description = {};
  GpetScope checks = GpetScope::kOwn;
  GpetScope fixes = GpetScope::kOwn;
  // An old profile has the item when both keys are set; 0 as the section is none.
  std::int32_t oldSection = 0;
  std::int32_t oldItem = 0;
  std::vector<std::int32_t> moreOldKeys = {};  // that go with it, besides those of its parameters
};

// An item in words: what it checks, and what it fixes. A line is a message or a text; a GText() is an empty one.
class GpetItemDescription {
 public:
  template <class... Lines>
  void Check(const Lines&... lines) {
    (checkLines.Append(GLngMessage(lines)), ...);
  }
  template <class... Lines>
  void Fix(const Lines&... lines) {
    (fixLines.Append(GLngMessage(lines)), ...);
  }
  void CheckIf(bool on, const GText& line) {
    if (on) Check(line);
  }
  void FixIf(bool on, const GText& line) {
    if (on) Fix(line);
  }

  GTable<GLngMessage> checkLines, fixLines;
};

// The item of the same ID in another profile, to which one is compared.
struct GpetOther {
  const GpetProfileItem& item;
  const GmProfile& ownProfile;
  const GmProfile& profile;
  operator const GpetProfileItem&() const { return item; }
};

// One kind of problem that a profile looks for: its settings, and the visitors that they stand for. The settings are
// members of the type GpetParam, from which this base makes defaults, stored form and import. To write one, see
// GpetItem.h.
class GpetProfileItem : GNonCopyable {
 public:
  enum Tag : std::int32_t { kIDTag = 100000, kStateTag = 100004, kVersionTag = 100005, kVariablesTag = 100008 };
  // kOneOfSeveral: store it, and ask the same object again.
  enum Imported : std::int32_t { kNothing = 0, kImported = 1, kOneOfSeveral = 2 };

  virtual ~GpetProfileItem();

  std::int32_t GetItemID() const { return id_; }
  GString GetName() const { return card_.name.ToString(); }
  GString GetDescription() const { return card_.description.ToString(); }
  std::int32_t GetNameMessageNumber() const { return card_.name; }

  // Its visitors. The list knows the item's state, and whether fixes are reported. Fixes are only asked for when the
  // profile wants them; the frame fixes run when the pages have their size, the last ones see what the fixes of all
  // items have made, the final ones run after the checks.
  virtual GpetScope GetCheckScope() const { return card_.checks; }
  virtual GpetScope GetFixScope() const { return card_.fixes; }
  virtual void CreateChecks(const GmProfile& profile, GpetList& list) const = 0;
  virtual void CreateFixes(const GmProfile&, GpetList&) const {}
  virtual void CreateFrameFixes(const GmProfile&, GpetList&) const {}
  virtual void CreateLastFixes(const GmProfile&, GpetList&) const {}
  virtual void CreateFinalFixes(const GmProfile&, GpetList&) const {}
  virtual void CreateFinalChecks(const GmProfile&, GpetList&) const {}

  virtual void Describe(GpetItemDescription& lines) const = 0;
  // Whether both are the same check.
  virtual bool Matches(const GpetOther&) const { return true; }
  // Whether this one reports all that the other does.
  virtual bool IsMatchedBy(const GpetOther&) const { return false; }

  // Parameters by tag, the state among them.
  const std::vector<GpetParam*>& GetParams() const { return params_; }
  bool HasParameter(std::int32_t tag) const { return values_.contains(tag); }
  const GValue* FindParameter(std::int32_t tag) const;
  void SetParameter(std::int32_t tag, const GValue& value) { values_.insert_or_assign(tag, value); }
  // For bool, std::int32_t, double and GString. One that is absent or of another type is false, 0 or empty.
  template <class T>
  T Get(std::int32_t tag) const {
    const GValue* value = FindParameter(tag);
    return value && value->Get<T>() ? *value->Get<T>() : T{};
  }
  GpetState GetState() const;
  void SetState(GpetState state) { SetParameter(kStateTag, GValue(static_cast<std::int32_t>(state))); }
  virtual void SetDefaultParameters();
  // Parameters, ICC profiles and variables.
  void CopySettingsFrom(const GpetProfileItem& other);

  // By the parameter's tag in decimal.
  GOVariableBindings& GetVariableBindings() { return variables_; }
  const GOVariableBindings& GetVariableBindings() const { return variables_; }

  // Empty and null when there is none. Without a name a profile gets its description.
  GString GetICCProfileName(std::int32_t tag) const;
  GCICCProfileRef GetICCProfile(std::int32_t tag) const;
  GString IdentifyICCProfile(std::int32_t tag) const;  // to compare it
  void SetICCProfileParameter(std::int32_t tag, const GCICCProfileRef& profile, const GString& name = GString());
  void ReadICCProfileParameter(const GSettingsStore& store, std::int32_t tag);
  void WriteICCProfileParameters(GSettingsStore& store) const;

  // The stored form. An absent tag reads as false, 0 or the empty text, not as the default.
  virtual void WriteSettings(GSettingsStore& store) const;
  virtual void ReadSettings(const GSettingsStore& store);
  // The newest that it knows: by default the highest `since` of its parameters.
  virtual std::int32_t GetSettingsVersion() const;
  static std::int32_t GetStoredSettingsVersion(const GSettingsStore& store);
  // Whether nothing is lost by reading these settings.
  virtual bool CanRead(const GSettingsStore& store) const;
  virtual std::int32_t GetRequiredMinorVersion() const { return 0; }

  // From an old profile, which loses the keys. The base does: when IsOldItemOn, ImportOldState, ImportOldParameters and
  // ImportMoreOldKeys; in any case RemoveOldKeys.
  virtual Imported ImportOldKeys(GmProfile& old);

 protected:
  GpetProfileItem(std::int32_t id, GpetIdentity card);

  virtual void WriteParameters(GSettingsStore& store) const;
  virtual void ReadParameters(const GSettingsStore& store);

  bool IsOldItemOn(const GmProfile& old) const;
  void ImportOldState(GmProfile& old, std::int32_t oldItem);
  // That of the card's item, whose keys stay for another one.
  void ImportSharedOldState(GmProfile& old);
  // All that name an old key.
  void ImportOldParameters(const GmProfile& old);
  // What takes more than a key's value.
  virtual void ImportMoreOldKeys(GmProfile&) {}
  void RemoveOldKeys(GmProfile& old) const;

  // For Matches: SameParameters(other, limit_, box_).
  template <class... Params>
  static bool SameParameters(const GpetProfileItem& other, const Params&... params) {
    return (params.IsSameIn(other) && ...);
  }
  // For IsMatchedBy, with switches that make a check report more: this one has all on that the other has.
  template <class... Flags>
  static bool CoversFlags(const GpetProfileItem& other, const Flags&... flags) {
    return ((*flags || !flags.Of(other)) && ...);
  }
  // And with switches that make it report less.
  template <class... Flags>
  static bool CoversExemptions(const GpetProfileItem& other, const Flags&... flags) {
    return ((!*flags || flags.Of(other)) && ...);
  }

 private:
  friend class GpetParam;
  struct ICCEntry {
    GString name;
    GCICCProfileRef profile;
  };

  const std::int32_t id_;
  const GpetIdentity card_;
  std::vector<GpetParam*> params_;
  std::map<std::int32_t, GValue> values_;
  std::map<std::int32_t, ICCEntry> iccProfiles_;
  GOVariableBindings variables_;
};
