/*
 * Packs findings as runs of one value over consecutive objects. The latest run stays open in
 * last_, where Add can lengthen it; StartRun writes it out as two steps and a count once another
 * begins, and Reader gives the written runs first and the open one last.
 */
#include "ReportDatabaseLayer/records/GrFindingList.h"

namespace {

// Numbers in groups of seven bits, the lowest first; the top bit says that more follow.
constexpr std::uint32_t kGroupBits = 7, kGroup = 0x7F, kMore = 0x80;

}  // namespace

void GrFindingList::Put(std::uint32_t number) {
  // 300 becomes the bytes 0xAC and 0x02.
  for (; number > kGroup; number >>= kGroupBits) packed_.push_back(static_cast<std::uint8_t>(number | kMore));
  packed_.push_back(static_cast<std::uint8_t>(number));
}

// Small differences of either sign become small numbers.
void GrFindingList::PutStep(std::uint32_t from, std::uint32_t to) {
  // Unsigned arithmetic wraps, so steps of 3 and -1 become 6 and 1.
  const std::uint32_t step = to - from;
  Put(step >> 31 ? ~(step << 1) : step << 1);
}

void GrFindingList::StartRun(const GrFinding& finding) {
  if (last_.count > 0) {
    PutStep(packedEnd_.value, last_.value);
    PutStep(packedEnd_.object, last_.object);
    Put(last_.count);
    // The next steps count from the last object of this run; Reader::Next moves before_ in the
    // same way, and the two must agree.
    packedEnd_ = {last_.value, last_.object + last_.count - 1};
  }
  last_ = {finding.value, finding.object, 1};
}

void GrFindingList::Assign(const std::vector<GrFinding>& findings) {
  *this = GrFindingList();
  for (const GrFinding& finding : findings) Add(finding);
  Shrink();
}

std::vector<GrFinding> GrFindingList::Read() const {
  std::vector<GrFinding> findings;
  ForEach([&](const GrFinding& finding) { findings.push_back(finding); });
  return findings;
}

std::uint32_t GrFindingList::Reader::Get() {
  std::uint32_t number = 0;
  for (std::uint32_t shift = 0;; shift += kGroupBits) {
    number |= (*at_ & kGroup) << shift;
    if (!(*at_++ & kMore)) return number;
  }
}

std::uint32_t GrFindingList::Reader::GetStep(std::uint32_t from) {
  const std::uint32_t step = Get();
  return from + (step & 1 ? ~(step >> 1) : step >> 1);
}

bool GrFindingList::Reader::Next(Run& run) {
  // at_ points into packed_, so nothing may be added to the list while it is read.
  if (at_ != list_.packed_.data() + list_.packed_.size()) {
    run.value = GetStep(before_.value);
    run.object = GetStep(before_.object);
    run.count = Get();
    before_ = {run.value, run.object + run.count - 1};
    return true;
  }
  if (isAtEnd_ || list_.IsEmpty()) return false;
  run = list_.last_;
  return isAtEnd_ = true;
}
