#include "MutatorLayer/itemcore/GmtOldKeyAccess.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "BasicFrameworkCoreLayer/text/GRectText.h"
#include "MutatorLayer/itemcore/GpetConditions.h"
#include "MutatorLayer/profiles/GmProfile.h"
#include "PDFObjectToolsLayer/colour/GOICC2GCICCSpaceMap.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

struct OldItem {
  std::int32_t number, severityKey;
};

// The place in this list gives the key that permits signing off.
constexpr OldItem kOldItems[] = {
    {3000, 3100},   {3007, 3101},   {3008, 3102},   {3010, 3103},   {3011, 3104},   {3012, 3105},   {3014, 3106},
    {3018, 3107},   {4000, 4100},   {4003, 4101},   {4006, 4102},   {4009, 4103},   {4012, 4104},   {4015, 4105},
    {4018, 4106},   {5000, 5100},   {5005, 5101},   {5007, 5102},   {5009, 5103},   {5011, 5104},   {5013, 5105},
    {5015, 5106},   {5017, 5107},   {5019, 5108},   {6000, 6100},   {7001, 7200},   {7002, 7201},   {7003, 7202},
    {7006, 7203},   {7009, 7204},   {8000, 8100},   {8003, 8101},   {8009, 8102},   {8011, 8103},   {9000, 9100},
    {10000, 10100}, {10001, 10101}, {11000, 11100}, {11001, 11101}, {11002, 11102}, {11003, 11103}, {11004, 11104},
    {11008, 11105}, {11009, 11106}, {11010, 11107}, {11011, 11108}, {12000, 12100}, {12003, 12101}, {12005, 12102},
    {12007, 12103}, {12016, 12104}, {12017, 12105}, {13000, 13100}, {13002, 13101}, {13004, 13102}, {13005, 13103},
    {14000, 14100}, {15000, 15100}, {15002, 15101}, {15004, 15102}, {15006, 15103}, {16000, 16100}, {16002, 16101},
    {16004, 16102}, {16006, 16103}, {16008, 16104}, {16011, 16105}, {16014, 16106}, {16015, 16107}, {17000, 17100},
    {17001, 17101}, {17002, 17102}, {17003, 17103}, {18000, 18100}, {18001, 18101}, {18002, 18102}, {18003, 18103},
    {18004, 18104}, {18005, 18105}, {18008, 18106}, {19000, 19100}, {19002, 19101}, {19004, 19102}, {19006, 19103},
    {19008, 19104}, {19010, 19105}, {19012, 19106}, {19014, 19107}, {20000, 20100}, {20001, 20101}, {20002, 20102},
    {21000, 21100}, {21001, 21101}, {21006, 21102}, {22000, 22100}, {22002, 22101}, {22005, 22102}, {22008, 22103},
    {22009, 22104}, {23000, 23100}, {23002, 23101}, {23005, 23102}, {23007, 23103}, {23009, 23104}, {23011, 23105},
    {24000, 24100}, {24003, 24101}, {24004, 24102}, {24005, 24103}, {25000, 25100}, {25004, 25101}, {25002, 25102},
    {25006, 25103}, {25008, 25104}, {26000, 26100}, {26006, 26101}, {26013, 26102}, {27000, 27100}, {27001, 27101},
    {27003, 27102}, {28000, 28100}, {28007, 28101}, {28013, 28102}, {28015, 28103}, {29000, 29100}, {29001, 29101},
    {29002, 29102}, {29003, 29103}, {29004, 29104}, {29005, 29105}, {30000, 30100}, {30001, 30101}, {30002, 30102},
    {30003, 30103}, {31011, 31100}, {31001, 30101}, {31000, 30100}, {31012, 31101}, {31013, 31102}, {31014, 31103},
    {31017, 31104}, {31018, 31105}, {31002, 30102}, {31003, 30103}, {32000, 32100}, {33000, 33100}, {33002, 33101},
    {33003, 33102}, {34002, 34100}, {34003, 34101}, {34009, 34102}, {35001, 35002}, {37000, 37100}, {38050, 38051},
    {38020, 38032}, {40200, 40201}};
constexpr std::int32_t kFirstSignOffKey = 100000;
constexpr std::int32_t kNoSignOffKey = 38100;

enum OldSeverity : std::int32_t { kOldWarning = 0, kOldError = 1 };

const OldItem* FindOldItem(std::int32_t number) {
  const OldItem* found = std::ranges::find(kOldItems, number, &OldItem::number);
  return found == std::end(kOldItems) ? nullptr : found;
}

GString GetWithPoints(const GmProfile& profile, std::int32_t key) {
  GString text = profile.GetOldKeyString(key);
  text.ReplaceChar(0, ',', '.');
  return text;
}

}  // namespace

std::int32_t GmtGetOldKeyLong(const GmProfile& profile, std::int32_t key) {
  return profile.GetOldKeyString(key).ToLong();
}

double GmtGetOldKeyDouble(const GmProfile& profile, std::int32_t key) { return GetWithPoints(profile, key).ToDouble(); }

GSize GmtGetOldKeySize(const GmProfile& profile, std::int32_t key) {
  GSize size{};
  GSizeFromText(size, GetWithPoints(profile, key));
  return size;
}

void GmtRemoveOldKeys(GmProfile& profile, std::initializer_list<std::int32_t> keys) {
  for (const std::int32_t key : keys) profile.RemoveOldKey(key);
}

std::int32_t GmtOldItemEnableKey(std::int32_t item) {
  const OldItem* found = FindOldItem(item);
  return kFirstSignOffKey + (found ? static_cast<std::int32_t>(found - kOldItems) : -1);
}

std::int32_t GmtOldItemSeverityKey(std::int32_t item) {
  const OldItem* found = FindOldItem(item);
  return found ? found->severityKey : 0;
}

bool GmtIsOldItemEnabled(const GmProfile& profile, std::int32_t item) {
  return !GmtIsOldKeySet(profile, kNoSignOffKey) && GmtGetOldKeyLong(profile, GmtOldItemEnableKey(item)) == 1;
}

GrWarningLevel GmtGetOldItemSeverity(const GmProfile& profile, std::int32_t item) {
  switch (GmtGetOldKeyLong(profile, GmtOldItemSeverityKey(item))) {
    case kOldWarning:
      return GrWarningLevel::kCaution;
    case kOldError:
      return GrWarningLevel::kEnforce;
  }
  return GrWarningLevel::kIgnore;
}

GmtOldCheckLevel GmtGetOldCheckLevel(const GmProfile& profile, std::int32_t item) {
  const GrWarningLevel severity = GmtGetOldItemSeverity(profile, item);
  if (severity == GrWarningLevel::kIgnore) return GmtOldCheckLevel::kOff;
  if (severity == GrWarningLevel::kCaution) return GmtOldCheckLevel::kWarning;
  const bool maySignOff = GmtGetOldKeyLong(profile, GmtOldItemEnableKey(item)) == 1;
  return maySignOff ? GmtOldCheckLevel::kSignOff : GmtOldCheckLevel::kError;
}

bool GmtCheckOldProfileDataFormat(const GmProfile& profile) {
  if (profile.GetMajorVersion() == 2) {
    constexpr std::int32_t kSection = 1000, kItem = 3008, kFormat = 3009, kASCII = 1;
    return !GmtIsOldKeySet(profile, kSection) || !GmtIsOldKeySet(profile, kItem) ||
           GmtGetOldKeyLong(profile, kFormat) != kASCII;
  }
  if (profile.GetMajorVersion() == 1) {
    constexpr std::int32_t kState = 11003, kWarns = 2, kFails = 3, kFormat = 11004, kASCII = 2;
    const std::int32_t state = GmtGetOldKeyLong(profile, kState);
    return (state != kWarns && state != kFails) || GmtGetOldKeyLong(profile, kFormat) != kASCII;
  }
  return true;
}

std::int32_t GmtRemapOldItemKey(const GmProfile& profile, std::int32_t key) {
  using namespace GpetColorTags;
  return GpetColorSwitches{GmtIsOldKeySet(profile, kImagesAsOthers), GmtIsOldKeySet(profile, kTargetsAsSources),
                           GmtIsOldKeySet(profile, kTargetsAsSources + kForImages)}
      .Resolve(key);
}

bool GmtGetOldKeyICCStream(const GmProfile& profile, std::int32_t key, GAStream& stream) {
  GAObject data;
  profile.GetOldKeyObject(key + kOldICCDataOffset, data);
  if (profile.GetOldKeyString(key).IsEmpty() || !data.Is(kGAStream)) return false;
  stream = GAStream::FromObject(data);
  return true;
}

GCICCProfileRef GmtFindOldKeyICCProfile(const GmProfile& profile, std::int32_t key) {
  GAStream stream;
  return GmtGetOldKeyICCStream(profile, key, stream) ? GOICC2GCICCSpaceMap::Instance().Lookup(stream) : nullptr;
}

GString GmtIdentifyOldKeyICCProfile(const GmProfile& profile, std::int32_t key) {
  return GpetIdentifyICCProfile(profile.GetOldKeyString(key), GmtFindOldKeyICCProfile(profile, key));
}

bool GmtGetOldKeyICCProfile(const GmProfile& profile, std::int32_t key, GCICCProfileRef& icc) {
  icc = GmtFindOldKeyICCProfile(profile, key);
  return static_cast<bool>(icc);
}

void GmtSetOldKeyICCProfile(GmProfile& profile, std::int32_t key, const GCICCProfileRef& icc) {
  if (profile.IsValid() && icc && icc->IsValid()) {
    profile.SetOldKeyString(key, icc->GetDescription());
    profile.SetOldKeyObject(key + kOldICCDataOffset,
                            GANewStreamFromBuffer(icc->GetData(), profile.GetDictionary().GetDoc()));
  } else {
    profile.SetOldKeyString(key, GString());
    profile.RemoveOldKey(key + kOldICCDataOffset);
  }
}

void GmtCopyOldKeyICCProfile(GmProfile& profile, std::int32_t source, std::int32_t target) {
  profile.SetOldKeyString(target, profile.GetOldKeyString(source));
  if (GAObject data; profile.GetOldKeyObject(source + kOldICCDataOffset, data)) {
    profile.SetOldKeyObject(target + kOldICCDataOffset, data);
  }
}
