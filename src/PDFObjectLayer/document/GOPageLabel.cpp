/*
 * Turns label dictionaries into labels, labels back into dictionaries, and a label into the text
 * that is shown. Reading adds the offset of the page to the start number of its range, so that a
 * label stands for one page and Format needs nothing else. Reading and writing share one table of
 * styles.
 */
#include "PDFObjectLayer/document/GOPageLabel.h"

#include <algorithm>
#include <limits>
#include <string>

#include "BasicFrameworkCoreLayer/streams/GBufferText.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

constexpr std::pair<GOPageLabel::Style, const char*> kStyles[] = {
    {GOPageLabel::kDecimal, "D"},      {GOPageLabel::kUpperRoman, "R"},   {GOPageLabel::kLowerRoman, "r"},
    {GOPageLabel::kUpperLetters, "A"}, {GOPageLabel::kLowerLetters, "a"},
};

// Beyond it Roman numbers and letters give way to digits: no damaged file must make a label of millions of them.
constexpr std::int32_t kLastSpelled = 100000;

}  // namespace

GOPageLabel::Style GOPageLabel::StyleFromName(const GInternedName& name) {
  for (const auto& [style, text] : kStyles) {
    if (name.View() == text) return style;
  }
  return kNone;
}

void GOPageLabel::ReadFromDictionary(const GADict& dictionary, std::int32_t offset) {
  const GAObject style = dictionary.Get("S"_name), start = dictionary.Get("St"_name);
  style_ = style.Is(kGAName) ? StyleFromName(GAName::FromObject(style).GetName()) : kNone;
  GADictGetText(dictionary, "P"_name, prefix_);
  const std::int64_t first = start.Is(kGANumber) ? GANumber::FromObject(start).GetInteger() : 1;
  // The sum is made in 64 bits and then held at the greatest 32-bit number: a start of 2147483647
  // with an offset of 5 stays 2147483647 instead of overflowing.
  number_ = static_cast<std::int32_t>(std::min<std::int64_t>(first + offset, std::numeric_limits<std::int32_t>::max()));
}

GADict GOPageLabel::WriteToDictionary(const GADoc& doc) const {
  const GADict dictionary(doc, kGAIndirect);
  dictionary.Put("Type"_name, GAName(doc, "PageLabel"_name));
  for (const auto& [style, text] : kStyles) {
    if (style == style_) dictionary.Put("S"_name, GAName(doc, GInternedName(text)));
  }
  if (!prefix_.IsEmpty()) dictionary.Put("P"_name, GAString(doc, prefix_));
  // Entries that equal what ReadFromDictionary assumes for a missing one are left out: no style,
  // no prefix, number 1.
  if (number_ != 1) dictionary.Put("St"_name, GANumber(doc, number_));
  return dictionary;
}

GString GOPageLabel::Format() const {
  // Roman numbers and letters have no zero, so only the prefix remains.
  if (style_ == kNone || (style_ != kDecimal && number_ == 0)) return prefix_;
  if (style_ == kDecimal || number_ < 0 || number_ > kLastSpelled) return prefix_ + GString::GStringFromLong(number_);
  GBuffer text;
  if (style_ == kUpperRoman) {
    RomanNumeral(static_cast<std::uint32_t>(number_), text);
  } else if (style_ == kLowerRoman) {
    RomanNumeralLower(static_cast<std::uint32_t>(number_), text);
  } else {
    // After z the letter is doubled, then tripled: 28 gives (28 - 1) % 26 = 1, a B, written 27 /
    // 26 + 1 = 2 times, so BB.
    const int letter = (style_ == kUpperLetters ? 'A' : 'a') + (number_ - 1) % 26;
    text = GBuffer(std::string(static_cast<std::size_t>((number_ - 1) / 26 + 1), static_cast<char>(letter)));
  }
  return prefix_ + GString(text, GEncoding::GetDefault());
}

bool GOPageLabel::IsContinuedBy(const GOPageLabel& next) const {
  // Widened first, so that the greatest number has no successor instead of overflowing.
  return style_ == next.style_ && prefix_ == next.prefix_ && std::int64_t{number_} + 1 == next.number_;
}
