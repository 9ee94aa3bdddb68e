/*
 * Compares the producer entry with a text, or tests whether it is empty, and can fill in an empty
 * one. Three parameters feed all methods: condition_ decides whether text_ is used and whether
 * fix_ has any effect. Check, fix and description each make that decision for themselves, so they
 * must be changed together.
 */
#include "MutatorLayer/itemcore/GpetConditions.h"
#include "MutatorLayer/itemcore/GpetDocumentSteps.h"
#include "MutatorLayer/itemcore/GpetItem.h"

namespace {

// Reports documents by the program that wrote the file, and can fill in "Unknown" where none is named.
class GpetDocumentInfoProducer final : public GpetItem<31> {
 public:
  GpetDocumentInfoProducer()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .oldSection = 1001,
                  .oldItem = 4012}) {}

 private:
  // The first two are those of GpetTextRule.
  enum Condition : std::int32_t { kContains, kDoesNotContain, kIsEmpty };

  GpetChoice<Condition> condition_{this, 3028, "Condition", "contains doesNotContain isEmpty", kContains, 4013};
  GpetString text_{this, 3029, "Text", {}, 4014};
  GpetBool fix_{this, 3040, "Fix", false, 4208};

  void CreateChecks(const GmProfile&, GpetList& list) const override {
    // Only kDoesNotContain turns the rule round. For kIsEmpty the stored text is left out, since
    // it may still hold a word from an earlier condition.
    GpetInfoRule{GOVMetadataSource::kProducer, condition_ != kDoesNotContain,
                 condition_ == kIsEmpty ? GString() : *text_}
        .AppendCheck(list);
  }
  void CreateFixes(const GmProfile&, GpetList& list) const override {
    // fix_ may stay on when the condition is changed, but has no effect then: there is nothing to
    // fill in if a name was found. Describe repeats the test.
    if (fix_ && condition_ == kIsEmpty) GpetSetMissingProducer(list);
  }

  void Describe(GpetItemDescription& lines) const override {
    lines.Check(kProducer);
    if (condition_ == kIsEmpty) {
      lines.Check(kIsEmptyWord);
    } else if (const GText word = condition_.Pick({kGpetContainsLine, kGpetDoesNotContainLine}); word) {
      lines.Check(word, *text_);
    }
    lines.FixIf(fix_ && condition_ == kIsEmpty, kFillIn);
  }

  // The cast holds only while kContains and kDoesNotContain have the same numbers as in
  // GpetTextRule.
  GpetTextRule GetRule(const GpetProfileItem& item) const { return static_cast<GpetTextRule>(condition_.Of(item)); }
  bool Matches(const GpetOther& other) const override {
    // Two items that test for an empty entry match whatever their unused texts are.
    if (condition_ == kIsEmpty) return condition_.IsSameIn(other);
    return GpetTextConditionsEqual(*text_, text_.Of(other), GetRule(*this), GetRule(other));
  }
  bool IsMatchedBy(const GpetOther& other) const override {
    return GpetTextConditionCovers(*text_, text_.Of(other), GetRule(*this), GetRule(other));
  }

  static inline const GText kName{204623, "Document producer"};
  static inline const GText kDescription{203434, "Files of some programs are known to fail in print."};
  static inline const GText kProducer{200337, "Document producer"};
  static inline const GText kIsEmptyWord{200401, "is empty"};
  static inline const GText kFillIn{200399, "Set an empty producer to \"Unknown\""};
};

const GpetRegistration<GpetDocumentInfoProducer> kRegisterDocumentInfoProducer;

}  // namespace
