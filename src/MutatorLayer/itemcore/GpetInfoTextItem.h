#pragma once

#include "MutatorLayer/itemcore/GpetConditions.h"
#include "MutatorLayer/itemcore/GpetDocumentSteps.h"
#include "MutatorLayer/itemcore/GpetParam.h"

// An item that looks for words in an entry that describes the document, such as its title, and can write another text
// there. With the fix the check is left out.
class GpetInfoTextItem : public GpetProfileItem {
 protected:
  struct Entry {
    GOVMetadataSource::InfoType type;
    // The tags of the four parameters.
    std::int32_t rule, text, fix, newText;
    const char* initialText = "";
  };
  struct Texts {
    GText entry, change;
  };

  // Old keys follow on each other: rule and text on that of the item, the new text on that of the fix.
  GpetInfoTextItem(std::int32_t id, const GpetIdentity& card, const Entry& entry, std::int32_t oldFix,
                   const Texts& texts);

 private:
  GpetInfoRule GetRule() const { return {type_, rule_ != GpetTextRule::kDoesNotContain, text_}; }
  void CreateChecks(const GmProfile& profile, GpetList& list) const override;
  void CreateFixes(const GmProfile& profile, GpetList& list) const override;
  void Describe(GpetItemDescription& lines) const override;
  bool Matches(const GpetOther& other) const override;
  bool IsMatchedBy(const GpetOther& other) const override;

  const GOVMetadataSource::InfoType type_;
  const Texts texts_;
  GpetChoice<GpetTextRule> rule_;
  GpetString text_;
  GpetBool fix_;
  GpetString newText_;
};

// Descriptions of such items.
inline const GText kGpetInfoDescription{203430, "The job asks for certain words in the document information."};
