/*
 * Converts colours between two ICC profiles, or through a device link, and caches on two levels.
 * The engine keeps transforms under a key of profile digests, intent and black point compensation;
 * on a miss it opens the profiles, describes both sides and builds one. Each transform in turn
 * remembers colours it has converted, and clips and scales values by those descriptions. Whoever
 * asks for the same key shares this state, so conversions on one transform must not overlap.
 */
#include "colour/BCMLittleCMSEngine.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "colour/BCMLittleCMSContext.h"
#include "colour/GCException.h"

namespace {

constexpr std::size_t kKeptTransforms = 32;

// The closing function is part of the type, so a handle is no bigger than a raw pointer. It is
// closed on every way out, exceptions included.
template <auto kClose>
struct Closer {
  void operator()(void* handle) const { kClose(handle); }
};
using Profile = std::unique_ptr<void, Closer<cmsCloseProfile>>;
using Transform = std::unique_ptr<void, Closer<cmsDeleteTransform>>;

// How one side's values are told to Little CMS, which takes inks in percent.
struct Side {
  std::int32_t family = 0;
  int components = 0;
  cmsUInt32Number format = 0;
  // Multiplies on the way in and divides on the way out, while the limits below are in PDF units.
  // CMYK 0.5 goes in as 50, and a result of 50 comes back as 0.5.
  double scale = 1;
  std::array<double, 4> low{};
  std::array<double, 4> high{1, 1, 1, 1};
};

// The signature comes from the file, so it may be none of the enumeration.
bool Describe(cmsUInt32Number space, Side& side) {
  switch (space) {
    case cmsSigGrayData:
      side = {kGCGray, 1, TYPE_GRAY_DBL};
      return true;
    case cmsSigRgbData:
      side = {kGCRGB, 3, TYPE_RGB_DBL};
      return true;
    case cmsSigCmykData:
      side = {kGCCMYK, 4, TYPE_CMYK_DBL, 100};
      return true;
    case cmsSigLabData:
      side = {kGCLab, 3, TYPE_Lab_DBL, 1, {0, -128, -128}, {100, 127, 127}};
      return true;
    case cmsSigXYZData:
      // The upper limit, just below 2, is the largest value that the 16-bit XYZ encoding of ICC
      // holds.
      side = {kGCXYZ, 3, TYPE_XYZ_DBL, 1, {}, {1 + 32767.0 / 32768, 1 + 32767.0 / 32768, 1 + 32767.0 / 32768}};
      return true;
    default:
      return false;
  }
}

double Clip(double value, double low, double high) {
  return value > low ? std::min(value, high) : low;  // low for what is no number
}

// Remembers the colours converted last: pages repeat their colours, and most neighbours in an image are alike. The
// others of a row go through Little CMS in one call.
class LittleCMSTransform final : public BCMTransform {
 public:
  LittleCMSTransform(Transform transform, const Side& source, const Side& target)
      : context_(BCMGetLittleCMSContext()),
        transform_(std::move(transform)),
        source_(source),
        target_(target),
        entries_(kEntries) {
    // A block adds at most one new colour for each pixel, so these sizes are enough and push_back
    // never allocates. An exception halfway would leave entries pointing at rows of a finished
    // block, and the next block would copy wrong colours from there.
    fresh_.reserve(std::size_t{kBlock} * source.components);  // nothing may fail while entries are unfinished
    freshHome_.reserve(kBlock);
    results_.resize(std::size_t{kBlock} * target.components);
    wanted_.reserve(kBlock);
  }

  std::int32_t GetSourceFamily() const override { return source_.family; }
  std::int32_t GetTargetFamily() const override { return target_.family; }

  // Works in blocks that fit the reserved buffers: 2500 pixels go as 1024, 1024 and 452. A count
  // of zero or less does nothing.
  void Convert(const double* in, double* out, std::int32_t pixels) override {
    while (pixels > 0) {
      const std::int32_t count = std::min(pixels, kBlock);
      ConvertBlock(in, out, count);
      in += std::int64_t{count} * source_.components;
      out += std::int64_t{count} * target_.components;
      pixels -= count;
    }
  }

 private:
  static constexpr int kEntryBits = 10;
  static constexpr std::size_t kEntries = 1 << kEntryBits;
  static constexpr std::int32_t kBlock = 1024;

  struct Entry {
    std::array<double, 4> in{};
    std::array<double, 4> out{};
    // Positions exist only while a block is being converted; between blocks each entry is empty or
    // known.
    std::int32_t newAt = kEmpty;  // position among the new colours of the block, or one of the two states below
    static constexpr std::int32_t kEmpty = -2;
    static constexpr std::int32_t kKnown = -1;
  };

  // Hashes the bits of the components, in keeping with the bytewise comparison of entries. The top
  // 10 bits of the product give a place from 0 to 1023. As 0.0 and -0.0 differ in bits, they count
  // as two colours, which costs a conversion but changes no result.
  std::size_t Home(const double* pixel) const {
    std::uint64_t hash = 0;
    for (int i = 0; i < source_.components; ++i) {
      std::uint64_t bits;
      std::memcpy(&bits, pixel + i, sizeof bits);
      hash = (hash ^ bits) * 0x9E3779B97F4A7C15u;
      hash ^= hash >> 32;
    }
    return hash * 0x9E3779B97F4A7C15u >> (64 - kEntryBits);
  }

  // First sorts pixels into known and new colours, then converts the new ones together, then hands
  // out their rows. Take pixels A, A, B where A and B share a place: A gets row 0, the second A
  // finds it there, and B takes the place with row 1. Afterwards only B is remembered, yet both A
  // pixels still get row 0.
  void ConvertBlock(const double* in, double* out, std::int32_t pixels) {
    const int from = source_.components, to = target_.components;
    fresh_.clear();
    freshHome_.clear();
    wanted_.clear();
    for (std::int32_t pixel = 0; pixel < pixels; ++pixel, in += from) {
      const std::size_t home = Home(in);
      Entry& entry = entries_[home];
      // The test for empty is needed because a fresh entry holds zeros and would match a colour of
      // all zeros.
      if (entry.newAt == Entry::kEmpty || std::memcmp(entry.in.data(), in, from * sizeof(double)) != 0) {
        std::copy_n(in, from, entry.in.data());
        entry.newAt = static_cast<std::int32_t>(freshHome_.size());
        freshHome_.push_back(home);
        for (int i = 0; i < from; ++i) {
          // Only what goes to Little CMS is clipped. The entry keeps the input as it came, or a
          // colour out of range would never match again.
          fresh_.push_back(Clip(in[i], source_.low[i], source_.high[i]) * source_.scale);
        }
      }
      // Known colours are copied at once, since a later colour of this block may take over the
      // entry.
      if (entry.newAt == Entry::kKnown) {
        std::copy_n(entry.out.data(), to, out + std::int64_t{pixel} * to);
      } else {
        wanted_.push_back({pixel, entry.newAt});
      }
    }
    if (freshHome_.empty()) return;
    // The size counts pixels, not numbers.
    cmsDoTransform(transform_.get(), fresh_.data(), results_.data(), static_cast<cmsUInt32Number>(freshHome_.size()));
    for (std::size_t i = 0; i < freshHome_.size(); ++i) {
      double* result = &results_[i * to];
      // Done in place, so that the entry and the waiting pixels both get the finished values.
      for (int c = 0; c < to; ++c) result[c] = Clip(result[c] / target_.scale, target_.low[c], target_.high[c]);
      Entry& entry = entries_[freshHome_[i]];
      if (entry.newAt != static_cast<std::int32_t>(i)) continue;  // a later colour took the place
      std::copy_n(result, to, entry.out.data());
      entry.newAt = Entry::kKnown;
    }
    for (const auto& [pixel, index] : wanted_) {
      std::copy_n(&results_[std::size_t(index) * to], to, out + std::int64_t{pixel} * to);
    }
  }

  // Declared before the transform and so destroyed after it: deleting the transform still needs
  // the context's allocator.
  BCMLittleCMSContext context_;
  Transform transform_;
  Side source_;
  Side target_;
  std::vector<Entry> entries_;
  std::vector<double> fresh_;           // colours of the block that were not known
  std::vector<std::size_t> freshHome_;  // and where they are remembered
  std::vector<double> results_;
  std::vector<std::pair<std::int32_t, std::int32_t>> wanted_;  // pixels and their places among the new colours
};

Profile Open(const GCICCProfileRef& profile) {
  if (!profile) return Profile(cmsCreateXYZProfileTHR(BCMGetLittleCMSContext().get()));
  const GBuffer& data = profile->GetData();
  if (!BCMHasReasonableElements(data.View())) throw GCSimpleException(GCSimpleException::kInvalidProfile);
  // The library copies the data when it opens a profile for reading, so the buffer need not
  // outlive this call. The copy counts against the granted memory.
  Profile opened(cmsOpenProfileFromMemTHR(BCMGetLittleCMSContext().get(), data.GetData(),
                                          static_cast<cmsUInt32Number>(data.GetLength())));
  if (!opened || cmsGetDeviceClass(opened.get()) == cmsSigNamedColorClass) {
    throw GCSimpleException(GCSimpleException::kInvalidProfile);
  }
  return opened;
}

// Code 3 and all unknown codes give relative colorimetric.
cmsUInt32Number IntentOf(std::int32_t intent) {
  switch (intent) {
    case 1:
      return INTENT_PERCEPTUAL;
    case 2:
      return INTENT_SATURATION;
    case 4:
      return INTENT_ABSOLUTE_COLORIMETRIC;
    default:
      return INTENT_RELATIVE_COLORIMETRIC;
  }
}

std::shared_ptr<BCMTransform> CreateTransform(const BCMBaseEngine::Request& request) {
  // Comes before any profile is opened, as opening and building draw on the same grant.
  BCMGrantLittleCMSMemory();
  const cmsUInt32Number flags = request.blackPointCompensation ? cmsFLAGS_BLACKPOINTCOMPENSATION : 0;
  Side source, target;
  Transform transform;
  if (request.deviceLink) {
    const Profile link = Open(request.deviceLink);
    // A link holds its output space in the field where other profiles name their connection space,
    // so one handle describes both sides and no second profile is passed.
    if (cmsGetDeviceClass(link.get()) == cmsSigLinkClass && Describe(cmsGetColorSpace(link.get()), source) &&
        Describe(cmsGetPCS(link.get()), target)) {
      transform.reset(cmsCreateTransformTHR(BCMGetLittleCMSContext().get(), link.get(), source.format, nullptr,
                                            target.format, IntentOf(request.intent), flags));
    }
  } else {
    const Profile from = Open(request.source);
    const Profile to = Open(request.target);
    // A link converts by itself and can't serve as one end of a pair.
    if (cmsGetDeviceClass(from.get()) != cmsSigLinkClass && cmsGetDeviceClass(to.get()) != cmsSigLinkClass &&
        Describe(cmsGetColorSpace(from.get()), source) && Describe(cmsGetColorSpace(to.get()), target)) {
      transform.reset(cmsCreateTransformTHR(BCMGetLittleCMSContext().get(), from.get(), source.format, to.get(),
                                            target.format, IntentOf(request.intent), flags));
    }
  }
  // Also reached when a colour space is unsupported or a class doesn't fit, as the transform was
  // then never made.
  if (!transform) throw GCSimpleException(GCSimpleException::kInvalidProfile);
  return std::make_shared<LittleCMSTransform>(std::move(transform), source, target);
}

std::string KeyOf(const GCICCProfileRef& profile) {
  return profile ? profile->GetMD5().ToStdString() : std::string(16, '\0');
}

}  // namespace

BCMLittleCMSEngine& BCMLittleCMSEngine::Instance() {
  // Never destroyed, so it can still be used while other static objects go.
  static auto& engine = *new BCMLittleCMSEngine;
  return engine;
}

std::shared_ptr<BCMTransform> BCMLittleCMSEngine::GetTransform(const Request& request) {
  std::string key =
      request.deviceLink ? "L" + KeyOf(request.deviceLink) : "P" + KeyOf(request.source) + KeyOf(request.target);
  // Uses the translated intent, so that requests whose codes mean the same share one transform.
  key += static_cast<char>('0' + IntentOf(request.intent));
  key += request.blackPointCompensation ? 'b' : '-';
  auto known = transforms_.find(key);
  if (known == transforms_.end()) {
    if (transforms_.size() >= kKeptTransforms) {
      // A count of 1 means that only this map holds the transform, and remembered failures count
      // 0, so both go. Those in use stay, and the map may grow past the limit.
      std::erase_if(transforms_, [](const auto& entry) { return entry.second.use_count() <= 1; });
    }
    std::shared_ptr<BCMTransform> made;  // none for profiles that are no good: each colour would try them again
    try {
      made = CreateTransform(request);
    } catch (const GCSimpleException&) {
      // Thrown before anything is stored, so a later request tries again. A profile that used up
      // its grant is remembered as a failure instead.
      if (BCMWasSystemShortOfMemory()) throw GMemoryException();
    }
    known = transforms_.emplace(std::move(key), std::move(made)).first;
  }
  // Reports a failure the same way whether it is new or remembered.
  if (!known->second) throw GCSimpleException(GCSimpleException::kInvalidProfile);
  return known->second;
}
