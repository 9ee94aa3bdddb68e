/*
 * Computes stamps of a file's first bytes: an MD4 digest in which masked ranges count as fixed
 * text, with the length written over bytes 12 to 15. ComputeStamp alternates between Advance,
 * which hashes what is in the file, and Fill, which hashes the text for a mask. Several stamps
 * share work through reached_, the state up to the first mask that isn't a digit, so the bytes
 * already read must not change between calls on one object.
 */
#include "VeltracePDFCoreLayer/stamps/GvwFileDigest.h"

#include <algorithm>
#include <string_view>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/platform/GFileBase.h"
#include "pdf-core/file/GAPDFFile.h"

namespace {

constexpr std::int32_t kBlock = 1 << 20;
constexpr std::int32_t kDigestBytes = 12;
constexpr std::string_view kByteRangeText = "[0 2147483647 2147483647 2147483647]";

bool IsSameMask(const GvwFileMask& a, const GvwFileMask& b) {
  return a.start == b.start && a.end == b.end && a.kind == b.kind && a.digit == b.digit;
}

void AddRepeated(GMD4Context& context, char character, std::int64_t count) {
  const std::string block(static_cast<std::size_t>(std::clamp<std::int64_t>(count, 0, kBlock)), character);
  for (; count > 0; count -= kBlock) GMD4Update(context, block.data(), std::min<std::int64_t>(count, kBlock));
}

}  // namespace

GvwFileReader GvwReadFrom(const GFileBase& file) {
  // The reader holds a reference, so the file must outlive it.
  return [&file](std::int64_t position, void* out, std::int64_t count) { return file.ReadAt(position, out, count); };
}

GvwFileReader GvwReadFrom(GAPDFFile& file) {
  return [&file](std::int64_t position, void* out, std::int64_t count) -> std::int64_t {
    const std::int64_t most = std::min<std::int64_t>(count, kBlock);
    return file.ReadAt(position, static_cast<std::uint8_t*>(out), static_cast<std::int32_t>(most));
  };
}

GvwFileDigest::GvwFileDigest(GvwFileReader read) : read_(std::move(read)) { GMD4Init(reached_.context); }

void GvwFileDigest::Advance(State& state, std::int64_t end) {
  block_.resize(kBlock);
  while (state.position < end) {
    const std::int64_t count =
        read_(state.position, block_.data(), std::min<std::int64_t>(kBlock, end - state.position));
    // A short read is fine, but one that gives nothing would keep the loop going for ever.
    if (count <= 0) throw GSimpleException(GErrorCode::kUnexpectedEnd);
    GMD4Update(state.context, block_.data(), count);
    state.position += count;
  }
}

void GvwFileDigest::Fill(State& state, const GvwFileMask& mask) {
  const std::int64_t length = mask.end - mask.start;
  GMD4Context& context = state.context;
  switch (mask.kind) {
    case GvwFileMask::kOmitted:
      break;
    case GvwFileMask::kContents:
      AddRepeated(context, '<', 1);
      // A mask of 10 bytes counts as 8 zeros between the angle brackets.
      AddRepeated(context, '0', length - 2);
      AddRepeated(context, '>', 1);
      break;
    case GvwFileMask::kByteRange:
      GMD4Update(context, kByteRangeText.data(), std::min<std::int64_t>(length, kByteRangeText.size()));
      // The text has 36 characters: a mask of 40 bytes adds 4 spaces, one of 30 takes the first 30
      // and adds none.
      AddRepeated(context, ' ', length - static_cast<std::int64_t>(kByteRangeText.size()));
      break;
    case GvwFileMask::kDigit:
      AddRepeated(context, mask.digit, 1);
      break;
  }
  state.position = mask.end;
  state.masks.push_back(mask);
}

GBuffer GvwFileDigest::ComputeStamp(std::int64_t length, std::vector<GvwFileMask> masks) {
  // A mask that reaches beyond this length is left out whole, and its bytes up to the length count
  // as they are.
  std::erase_if(masks, [&](const GvwFileMask& mask) { return mask.end > length; });
  std::sort(masks.begin(), masks.end(), [](const auto& a, const auto& b) { return a.start < b.start; });
  const std::size_t common = reached_.masks.size();
  // The saved state serves only if its masks begin this list alike and neither the length nor the
  // next mask lies before its position. With that position at 5000, a length of 3000 starts anew.
  const bool goesOn = common <= masks.size() && reached_.position <= length &&
                      std::equal(reached_.masks.begin(), reached_.masks.end(), masks.begin(), IsSameMask) &&
                      (common == masks.size() || masks[common].start >= reached_.position);
  if (!goesOn) {
    reached_ = State();
    GMD4Init(reached_.context);
  }
  // A digit in the header counts for other stamps too; what else is masked belongs to this one.
  State state = reached_;
  bool isShared = true;
  for (std::size_t i = state.masks.size(); i < masks.size(); ++i) {
    if (masks[i].start < state.position) continue;  // within another one
    Advance(state, masks[i].start);
    if (isShared && masks[i].kind != GvwFileMask::kDigit) {
      // Saved before the mask is filled in, so that a later stamp may mask this place otherwise.
      reached_ = state;
      isShared = false;
    }
    Fill(state, masks[i]);
  }
  Advance(state, length);
  if (isShared) reached_ = state;

  std::uint8_t digest[kStampLength];
  GMD4Final(state.context, digest);
  // The highest byte comes first: a length of 66051 gives 0, 1, 2, 3.
  for (int i = 0; i < 4; ++i) digest[kDigestBytes + i] = static_cast<std::uint8_t>(length >> (24 - 8 * i));
  return GBuffer(std::string_view(reinterpret_cast<const char*>(digest), sizeof digest));
}

bool GvwFileDigest::IsStampOf(const GBuffer& stamp, std::int64_t length, std::vector<GvwFileMask> masks) {
  // Compares the 12 digest bytes and not the length that follows them.
  return ComputeStamp(length, std::move(masks)).View().substr(0, kDigestBytes) == stamp.View().substr(0, kDigestBytes);
}
