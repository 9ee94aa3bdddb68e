#pragma once

#include <cstdint>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "pdf-core/objects/GADoc.h"

class GODocument;

// The name under which viewers show a page. In the document each label dictionary tells that of the first page of a
// range; those after it count on.
class GOPageLabel {
 public:
  enum Style : std::int32_t { kNone, kDecimal, kUpperRoman, kLowerRoman, kUpperLetters, kLowerLetters };

  GOPageLabel() = default;
  GOPageLabel(Style style, const GString& prefix, std::int32_t number)
      : style_(style), prefix_(prefix), number_(number) {}

  static Style StyleFromName(const GInternedName& name);  // kNone for unknown ones
  // For the page that lies `offset` pages behind the first of the range.
  void ReadFromDictionary(const GADict& dictionary, std::int32_t offset);
  GADict WriteToDictionary(const GADoc& doc) const;

  std::int32_t GetNumber() const { return number_; }
  void SetNumber(std::int32_t number) { number_ = number; }
  GString Format() const;

  bool operator==(const GOPageLabel& other) const = default;
  // Whether the other one is that of the next page of the same range.
  bool IsContinuedBy(const GOPageLabel& next) const;

 private:
  Style style_ = kNone;
  GString prefix_;
  std::int32_t number_ = 1;
};

// For new pages that bring no labels. Empty where they may count on from the page before them; where that number
// belongs to the page behind them, they have none, and all others keep theirs.
std::vector<GOPageLabel> GOLabelNewPages(const GODocument& document, std::int32_t position, std::int32_t count);
