/*
 * Takes transparency out of page content and tells the user, through a set of prepared texts,
 * where the look suffers by it. The change hooks handle elements, images, forms, pages and
 * annotations, and the private helpers judge soft masks, shades and covered letters for them. When
 * the content of a page or form ends, it is handed to the look object for arranging. What is
 * learned about masks and pictures is kept in maps that last for one run and are dropped when it
 * ends.
 */
#pragma once

#include <memory>
#include <optional>
#include <unordered_map>
#include <vector>

#include "PDFObjectActions/fixes/transparency/GOVLookBefore.h"
#include "PDFObjectActions/fixes/transparency/GOVLookOnGround.h"
#include "PDFObjectActions/fixes/transparency/GOVMaskStencil.h"
#include "PDFObjectActions/support/images/GOVImageMemo.h"
#include "PDFObjectActions/support/images/GOVMaskSamples.h"
#include "PDFObjectActions/support/state/GOVTransparencyScope.h"
#include "PDFObjectLayer/content/GOContents.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectLayer/state/GOSoftMaskDict.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"
#include "renderer/output/GprSoftMaskValues.h"

// Makes objects opaque: all of them, and then groups go too, or those that also overprint or have a spot colour.
class GOVChangeRemoveTrans final : public GOVClass<GOVChangeRemoveTrans, GOVDefaultChange> {
 public:
  // Since all three arguments have defaults, a lone bool would convert to this class without
  // explicit.
  explicit GOVChangeRemoveTrans(bool fillOverprints = false, bool strokeOverprints = false, bool hasSpotColor = false);
  // Another fix turns spot inks into others afterwards, so none is missed.
  void ExpectNoSpotInks() { losesNoInks_ = true; }
  // Other documents are also read in viewers that leave out overprint, as most do.
  void ExpectPDFX() { isForScreens_ = false; }
  bool CheckSettings(GString& message) const override;
  void ExpandInto(GOVisitorList& list) const override;
  Result ChangeElement(GOElement& element) override;
  Result ChangeImage(GOImage& image) override;
  Result ChangeBeginForm(GOForm& form) override;
  Result ChangeBeginPage(GOPage& page) override;
  Result ChangeAnnotation(GOAnnotation& annotation) override;
  void BeginPage(GOPage& page) override;
  void EndPage(GOPage& page) override;
  std::unique_ptr<GrObjectID> MakeObjectID() override;
  // Arranging waits until the content has ended. Forms are handled like pages, each with its own
  // content.
  void EndPageContent(GOPageContent& content) override { look_->Arrange(content); }
  void EndFormContent(GOFormContent& content) override { look_->Arrange(content); }
  // The maps are keyed by objects of the document, some by bare address. An entry left over could
  // be found by a later run whose new object has the same address, so a new map of this kind must
  // be reset here too.
  void EndRun() override {
    images_.Reset();
    stencils_.Reset();
    masks_.Reset();
    shades_.Reset();
    look_.Reset();
    evenMasks_.Reset();
    fades_.Reset();
    before_.Reset();
  }

 private:
  void Fields(GOVFields& f) override;

  static inline const GText kName{492350, "Remove transparency"};
  static inline const GText kDescription{492351, "Remove transparency"};
  static inline const GText kNoBox{492361, "Line %1: At least one of the check boxes should be selected"};
  static inline const GText kFinding{4308428, "Removed transparency"};
  // These texts are static, so methods can pass a const GText* to one of them around without
  // owning it. A text built inside a method would dangle if handed out this way.
  static inline const GText kShowsAll{
      4311449, "An object shows as a whole now, since its soft mask holds more than plain shapes"};
  static inline const GText kHasHardEdge{4311451, "An object that faded out has a hard edge now"};
  static inline const GText kIsGone{4311452, "An object that showed faintly through a soft mask is gone now"};
  static inline const GText kIsSolid{4311453, "A faint object is solid now"};
  static inline const GText kIsLeftOut{4311454, "A faint object is gone now, since it would hide text"};
  static inline const GText kHides{4311455, "An object hides now what could be seen through it"};
  static inline const GText kIsDull{4311462,
                                    "A picture in RGB may look duller in CMYK, since no color profiles are set"};
  static inline const GText kTakesInks{4311467, "A color in RGB may look duller now, since it was mixed with CMYK"};
  static inline const GText kLooksDifferent{4311458, "Page looks different without transparency"};
  static inline const GText kNeedsOverprint{4311461, "Page looks different in viewers that don't show overprint"};
  static inline const GText kLosesInk{4311460,
                                      "Spot color %[]SpotColorName% no longer prints where objects were transparent"};
  static inline const GText kGainsInk{4311463,
                                      "Spot color %[]SpotColorName% prints stronger where objects were transparent"};
  static inline const GText kIsNotCompared{4311459,
                                           "Page may look different without transparency: it can't be rendered"};
  static inline const GText kReadout{308428, "Removed transparency"};

  // Unset counts as false here. Code that must tell "not known yet" from "no" has to test the
  // optional itself.
  bool PrintsInCMYK() const { return printsInCMYK_->value_or(false); }
  // The stencil is built only if this mask has none yet. References into an unordered_map survive
  // later insertions, so the result stays good until EndRun resets the map.
  GOVMaskStencil& FindStencil(GOSoftMaskDict& mask) { return stencils_->try_emplace(&mask, mask).first->second; }
  const GOVShade& FindShade(const GOImage& image);
  // What a picture shows at most that should go.
  std::optional<double> FindUnwantedShade(GOElement& element);
  bool HasFadingMask(const GOElement& element);
  bool FadesOut(const GOImageResource& mask);
  void ChangeShade(GOForm& group);
  bool ShadeGround(GOElement& element, GOElement& shadow);
  void ShadeGroundOfGroup(GOForm& group);
  void FadeOut(GOElement& masked, GOImage& photo, const std::vector<GOForm*>& around);
  // The stencil is a pointer here, which leaves room for an element without one, while
  // HidesLetters takes it by reference and so needs one.
  bool CarriesLetters(GOElement& element, const GOVMaskStencil* cut);
  bool HidesLetters(GOElement& element, const std::vector<GOElement*>& held, const GOVMaskStencil& stencil);
  // The same for pictures.
  bool CarriesLettersInFade(GOImage& image);
  bool HidesLettersInShade(const GOImage& image);
  const GText* ClipToMask(GOElement& element);
  const GText* KeepLook(GOElement& element);
  const GText* GetText(GOVLookOnGround::Loss loss) const;
  void TakeEvenMask(GOImage& image);
  void TakeMaskOnPaper(GOImage& image);
  Result MakeOpaque(GOElement& element, const GText* loss);
  void ChangeMaskedArea(GOForm& group);

  GOVTransparencyScope scope_;
  bool losesNoInks_ = false, isForScreens_ = true;
  GOVWork<GOVImageMemo> images_;
  GOVWork<std::unordered_map<const GOSoftMaskDict*, GOVMaskStencil>> stencils_;
  GOVWork<GprSoftMaskReader> masks_;
  GOVWork<std::unordered_map<GAObject, GOVShade>> shades_;  // by picture
  GOVWork<GOVLookOnGround> look_;
  // No entry and an entry with an empty optional are different things, and an entry of 0.0 is a
  // value too, so test with has_value and not by comparing with zero.
  GOVWork<std::unordered_map<GAObject, std::optional<double>>> evenMasks_;
  // Pictures that share a mask share one entry. Look up with find, since operator[] would add
  // false for a mask nobody has examined.
  GOVWork<std::unordered_map<GAObject, bool>> fades_;  // by the mask of a picture
  GOVWork<GOVLookBefore> before_;
  // Only a pointer is held, so the ID must live until the finding has used it.
  GOVWork<const GrAreaID*> lossPlace_;         // of the next finding
  GOVWork<std::optional<bool>> printsInCMYK_;  // the current page
};
