#include "BasicFrameworkCoreLayer/streams/GTokenizer.h"

#include "BasicFrameworkCoreLayer/core/GException.h"

namespace {

std::unique_ptr<GInStream> CloneOf(const GInStream& source) {
  std::unique_ptr<GInStream> clone = source.Clone();
  if (!clone) throw GSimpleException(GErrorCode::kInvalidData);
  return clone;
}

constexpr std::uint32_t DigitOf(std::uint8_t byte) { return byte - static_cast<std::uint32_t>('0'); }

}  // namespace

GTokenizer::GTokenizer(const GInStream& source, KeywordTable keywords, const GTable<std::uint8_t>& delimiters)
    : GTokenizer(CloneOf(source), std::move(keywords), delimiters) {}

GTokenizer::GTokenizer(std::unique_ptr<GInStream> source, KeywordTable keywords, const GTable<std::uint8_t>& delimiters)
    : source_(std::move(source)), bytes_(*source_), keywords_(std::move(keywords)) {
  for (const std::uint8_t byte : delimiters) isDelimiter_[byte] = true;
}

const GTable<std::uint8_t>& GTokenizer::GetDefaultDelimiters() {
  static const GTable<std::uint8_t>& delimiters = *new GTable<std::uint8_t>{9, 8, 11, 13, 10, 0, 32};
  return delimiters;
}

std::int32_t GTokenizer::NextToken() {
  token_.SetLength(0);
  kind_ = kEnd;
  std::int32_t have;
  for (const std::uint8_t* block = bytes_.GetBlock(have); have > 0; block = bytes_.GetBlock(have)) {
    std::int32_t length = 0;
    while (length < have && !isDelimiter_[block[length]]) ++length;
    const bool ended = length < have;
    if (ended && length == 0 && token_.IsEmpty()) {
      length = 1;
      kind_ = kDelimiter;
    }
    token_.Append(block, length);
    bytes_.Advance(length);
    if (ended) break;
  }
  offset_ += token_.GetLength();
  if (kind_ != kDelimiter && !token_.IsEmpty()) Classify();
  return kind_;
}

void GTokenizer::Classify() {
  kind_ = kWord;
  if (const std::int32_t* keyword = keywords_.Find(token_)) {
    kind_ = *keyword;
    return;
  }
  const std::uint8_t* at = token_.begin();
  const std::uint8_t* const end = token_.end();
  if (DigitOf(*at) > 9 && *at != '+' && *at != '-' && *at != '.') return;

  sign_ = *at == '-' ? -1 : 1;
  if (*at == '+' || *at == '-') ++at;
  integer_ = 0;
  fraction_ = 0;
  for (; at < end && DigitOf(*at) < 10; ++at) integer_ = integer_ * 10 + DigitOf(*at);
  if (at == end) {
    kind_ = kInteger;
    return;
  }
  if (*at != '.') return;
  std::uint64_t numerator = 0;
  std::uint64_t denominator = 1;
  for (++at; at < end && DigitOf(*at) < 10; ++at) {
    if (denominator >= 1000000000000000000u) continue;  // beyond what a double holds
    numerator = numerator * 10 + DigitOf(*at);
    denominator *= 10;
  }
  if (at < end) return;
  fraction_ = static_cast<double>(numerator) / static_cast<double>(denominator);
  kind_ = kReal;
}
