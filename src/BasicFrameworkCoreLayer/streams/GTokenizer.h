#pragma once

#include <cstdint>
#include <memory>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"
#include "BasicFrameworkCoreLayer/core/GDict.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/streams/GInStream.h"

// Splits a stream into words, numbers, keywords of the caller's table and single delimiter bytes.
class GTokenizer {
 public:
  static constexpr std::int32_t kDelimiter = -1;
  static constexpr std::int32_t kEnd = -2;
  static constexpr std::int32_t kWord = -3;
  static constexpr std::int32_t kInteger = -4;
  static constexpr std::int32_t kReal = -5;
  using KeywordTable = GDict<GBuffer, std::int32_t>;  // word to a kind from 0 up

  GTokenizer(const GInStream& source, KeywordTable keywords, const GTable<std::uint8_t>& delimiters);  // on a clone
  GTokenizer(std::unique_ptr<GInStream> source, KeywordTable keywords, const GTable<std::uint8_t>& delimiters);
  static const GTable<std::uint8_t>& GetDefaultDelimiters();

  std::int32_t NextToken();
  std::int32_t GetKind() const { return kind_; }
  const GBuffer& GetToken() const { return token_; }
  std::int32_t GetInteger() const { return static_cast<std::int32_t>(GetInteger64()); }
  std::int64_t GetInteger64() const { return static_cast<std::int64_t>(sign_ < 0 ? 0 - integer_ : integer_); }
  double GetReal() const { return sign_ * (static_cast<double>(integer_) + fraction_); }
  // Bytes of all tokens returned so far.
  std::int64_t GetOffset() const { return offset_; }

 private:
  void Classify();

  std::unique_ptr<GInStream> source_;
  GByteSource bytes_;
  KeywordTable keywords_;
  bool isDelimiter_[256] = {};
  std::int64_t offset_ = 0;
  GBuffer token_;
  std::int32_t kind_ = kWord;
  std::int32_t sign_ = 1;
  std::uint64_t integer_ = 0;
  double fraction_ = 0;
};
