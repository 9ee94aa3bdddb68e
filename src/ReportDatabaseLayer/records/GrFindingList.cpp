#include "ReportDatabaseLayer/records/GrFindingList.h"

namespace {

// Numbers in groups of seven bits, the lowest first; the top bit says that more follow.
class FindingPacker {
 public:
  void Put(std::uint32_t number) {
    for (; number > kGroup; number >>= kGroupBits) bytes.push_back(static_cast<std::uint8_t>(number | kMore));
    bytes.push_back(static_cast<std::uint8_t>(number));
  }
  // Small differences of either sign become small numbers.
  void PutStep(std::uint32_t from, std::uint32_t to) {
    const std::uint32_t step = to - from;
    Put(step >> 31 ? ~(step << 1) : step << 1);
  }

  static constexpr std::uint32_t kGroupBits = 7, kGroup = 0x7F, kMore = 0x80;
  std::vector<std::uint8_t> bytes;
};

class FindingUnpacker {
 public:
  explicit FindingUnpacker(const std::vector<std::uint8_t>& bytes) : at_(bytes.data()), end_(at_ + bytes.size()) {}
  bool IsAtEnd() const { return at_ == end_; }
  std::uint32_t Get() {
    std::uint32_t number = 0;
    for (std::uint32_t shift = 0;; shift += FindingPacker::kGroupBits) {
      number |= (*at_ & FindingPacker::kGroup) << shift;
      if (!(*at_++ & FindingPacker::kMore)) return number;
    }
  }
  std::uint32_t GetStep(std::uint32_t from) {
    const std::uint32_t step = Get();
    return from + (step & 1 ? ~(step >> 1) : step >> 1);
  }

 private:
  const std::uint8_t *at_, *end_;
};

}  // namespace

void GrFindingList::Pack() {
  if (open_.empty()) return;
  FindingPacker packer;
  GrFinding last{};
  for (std::size_t i = 0, next; i < open_.size(); i = next) {
    const GrFinding& first = open_[i];
    for (next = i + 1;
         next < open_.size() && open_[next].value == first.value && open_[next].object == open_[next - 1].object + 1;)
      ++next;
    packer.PutStep(last.value, first.value);
    packer.PutStep(last.object, first.object);
    packer.Put(static_cast<std::uint32_t>(next - i));
    last = open_[next - 1];
  }
  packed_.assign(packer.bytes.begin(), packer.bytes.end());  // no larger than need be
  open_ = std::vector<GrFinding>();
}

std::vector<GrFinding> GrFindingList::Read() const {
  if (packed_.empty()) return open_;
  std::vector<GrFinding> findings;
  GrFinding finding{};
  for (FindingUnpacker unpacker(packed_); !unpacker.IsAtEnd();) {
    finding.value = unpacker.GetStep(finding.value);
    finding.object = unpacker.GetStep(finding.object);
    for (std::uint32_t left = unpacker.Get(); left > 0; --left) {
      findings.push_back(finding);
      if (left > 1) ++finding.object;
    }
  }
  return findings;
}

void GrFindingList::Unpack() {
  open_ = Read();
  packed_ = std::vector<std::uint8_t>();
}
