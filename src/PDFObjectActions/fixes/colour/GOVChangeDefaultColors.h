#pragma once

#include <array>
#include <vector>

#include "PDFObjectActions/support/colour/GOVSpaceParameters.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

class GOContainer;

// Gives pages and forms the configured DefaultGray, DefaultRGB and DefaultCMYK where they use the family, and removes
// all other Default spaces. In patterns, Type 3 fonts and appearances it replaces those that are there.
class GOVChangeDefaultColors final : public GOVClass<GOVChangeDefaultColors, GOVDefaultChange> {
 public:
  // What becomes of the Default space of a family for which none is configured.
  enum Others { kRemoveOthers, kLeaveOthers };

  // Spaces of any document; each may be null.
  explicit GOVChangeDefaultColors(const GOColorSpaceRef& gray = {}, const GOColorSpaceRef& rgb = {},
                                  const GOColorSpaceRef& cmyk = {});
  // A Default space that is in use then stays, whatever is configured.
  void SetOnlyIfAbsent(bool onlyIfAbsent);

  // For one container of the current document, not for those inside it; it logs nothing. The loss of a Default space
  // that nothing used is no change.
  Result UpdateContainer(GOContainer& container, Others others = kRemoveOthers);

  void BeginRun() override { adopted_.Reset(); }
  void EndRun() override { adopted_.Reset(); }
  Result ChangeBeginPage(GOPage& page) override;
  Result ChangeBeginForm(GOForm& form) override;
  Result ChangeAnnotation(GOAnnotation& annotation) override;
  Result ChangeBeginType3Font(GOType3FontResource& font) override;
  Result ChangeColorSpace(GOColorSpaceResource& space) override;

 private:
  enum Family { kGray, kCMYK, kRGB, kFamilyCount };  // in the order of their tags
  enum class Action { kKeep, kDropUnused, kRemove, kInstall };

  void Fields(GOVFields& f) override;
  void FieldsChanged() override;
  Action ClassifyFamily(Family family, const GOColorSpaceRef& present, const std::vector<GOColorSpaceRef>& used,
                        bool isBypassed, Others others) const;
  const GOColorSpaceRef& GetAdoptedSpace(Family family);
  Result UpdatePresent(GOContainer& container);
  Result UpdateDrawing(GOContainer& drawing, const GOResource& resource);

  static inline const GText kName{492850, "Change default color spaces"};
  static inline const GText kReplaced{4308509, "Changed default color spaces"};
  static inline const GText kRemoved{4310010, "Removed default color spaces"};
  static inline const GText kReadout{308509, "Changed default color spaces"};

  std::array<GOUniformSpaceRef, kFamilyCount> spaces_;
  bool onlyIfAbsent_ = false;
  GOVWork<std::array<GOColorSpaceRef, kFamilyCount>> adopted_;
};
