#pragma once

#include "PDFObjectActions/support/text/GOVGlyphOutlines.h"
#include "PDFObjectLayer/state/GOClippingObject.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Replaces each text by a path for each of its glyphs, or one for all when it is half-transparent, and texts that clip
// together by one clip path. These count as added last.
class GOVChangeTextToOutlines final : public GOVClass<GOVChangeTextToOutlines, GOVDefaultChange> {
 public:
  explicit GOVChangeTextToOutlines(bool respectFontPermissions = true, bool outlineNotdefChar = true);
  void ExpandInto(GOVisitorList& list) const override;
  Result ChangeText(GOText& text) override;
  Result ChangeClipText(GOClipText& text) override;
  // A group is converted as a whole, when its texts are selected.
  void VisitTextClippingGroup(GOTextClippingGroup&) override { ++*openGroups_; }
  void EndTextClippingGroup(GOTextClippingGroup& group) override;
  bool GetExtraFlag() const override { return true; }

 private:
  void Fields(GOVFields& f) override { f("OutlineNotdefChar", 1, options_.acceptNotdef, 2, true); }
  bool Collect(GOTextBase& text, std::vector<GPathData>& outlines);
  GOPath* FindLetterBefore(const GOText& text) const;
  bool ReplaceByClipPath(GOClippingObject& clip, const std::vector<GOClipRef>& texts);
  void ReportConverted();
  void ReportFailure(GOTextBase& text, const GText& reason);

  static inline const GText kName{410310, "Convert text to outlines"};
  static inline const GText kDescription{410311, "Convert text to outlines"};
  static inline const GText kFinding{4309530, "Converted text to outlines"};
  static inline const GText kFailure{4309572, "Font %FontName% could not be converted to outlines: %Reason%"};
  static inline const GText kPartlySelected{4309986, "not the entire clip was selected"};

  GOVGlyphOutlines::Options options_;
  GOVWork<GOVGlyphOutlines> outlines_;
  struct Letter {
    GOPath* path = nullptr;  // perhaps gone
    std::uint64_t textObject = 0;
  };
  GOVWork<Letter> lastLetter_;
  GOVWork<int> openGroups_;
  GOVWork<bool> tookTagged_;
};
