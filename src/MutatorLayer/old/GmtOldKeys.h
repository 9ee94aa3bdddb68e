#pragma once

#include <cstdint>

#include "MutatorLayer/itemcore/GmtOldKeyAccess.h"
#include "MutatorLayer/itemcore/GpetList.h"
#include "MutatorLayer/itemcore/GpetScopedVisitors.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"

class GmProfile;

// An old profile as it is turned into visitors: its settings, and whether one of them has no equivalent today. Such a
// profile is refused; one that ran without the setting would check less than it says.
class GmtOldKeys {
 public:
  explicit GmtOldKeys(GmProfile& profile) : profile_(profile) {}

  GmProfile& GetProfile() const { return profile_; }
  // An absent key is off, 0 and empty.
  bool On(std::int32_t key) const { return GmtIsOldKeySet(profile_, key); }
  std::int32_t Long(std::int32_t key) const { return GmtGetOldKeyLong(profile_, key); }
  double Real(std::int32_t key) const { return GmtGetOldKeyDouble(profile_, key); }
  GString Text(std::int32_t key) const;
  // The null reference when there is none.
  GCICCProfileRef ICCProfile(std::int32_t key) const { return GmtFindOldKeyICCProfile(profile_, key); }
  GOColorSpaceRef ICCSpace(std::int32_t key) const;

  // The value in the place that the key names. A key that names none makes the conversion lossy, and answers the first.
  template <class Value, std::size_t kCount>
  Value Map(std::int32_t key, const Value (&values)[kCount]) {
    const std::int32_t place = Long(key);
    if (place >= 0 && place < static_cast<std::int32_t>(kCount)) return values[place];
    SetLossy();
    return values[0];
  }
  // From media, crop, trim, bleed and art box.
  GOPage::PageBoxType Box(std::int32_t key);
  // For an unknown one it is the media box, and all is well.
  GOPage::PageBoxType BoxOrMedia(std::int32_t key) const;

  void SetLossy() { lossy_ = true; }
  bool IsLossy() const { return lossy_; }

  bool AppliesFixes() const { return !On(kNoFixes); }
  bool LogsFixes() const { return On(kLogFixes); }
  // How the checks of an item of version 2 report.
  GpetLogging GetLogging(std::int32_t item) const;

 private:
  enum Key : std::int32_t { kNoFixes = 2000, kLogFixes = 2001 };
  GmProfile& profile_;
  bool lossy_ = false;
};

// What a conversion makes, in the order in which it runs.
struct GmtOldVisitors {
  GpetScopedVisitors fixes, lastFixes, checks, finalFixes, finalChecks;
  void MoveTo(GOVTable& table);
};

// One setting of a version-2 profile: when it counts, and the visitors that it stands for. Rows with fixes and rows
// with checks write into lists of their own.
struct GmtOldRow {
  enum Shape : std::int32_t {
    kCheck,      // the item is on
    kFix,        // the item and the fix are on, and the profile wants fixes
    kFreeCheck,  // the body decides, and sets up its checks with GpetList::With
    kFreeFix,    // the body decides, when the profile wants fixes
    // Either needs the item on, too, if it names one.
  };
  Shape shape;
  std::int32_t group;  // a key that has to be on, too; kNoOldKey is none
  std::int32_t item;
  std::int32_t fix;
  // What is selected before the visitors of the body. With kOwn it begins with a selector.
  GpetScope scope;
  void (*body)(GmtOldKeys& keys, GpetList& list);

  bool IsFix() const { return shape == kFix || shape == kFreeFix; }
  bool IsOn(const GmtOldKeys& keys) const;
  void Append(GmtOldKeys& keys, GpetScopedVisitors& visitors) const;
};
