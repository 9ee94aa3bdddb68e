#pragma once

#include <cstdint>
#include <span>
#include <utility>

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "PDFObjectLayer/content/GOContentObject.h"
#include "PDFObjectLayer/page/GOPage.h"

class GODeviceNSpace;
class GODocument;
class GOForm;

// Where the object being visited lies, for all those that are not told: reports, checks, the renderer. The answers come
// from the guards that are alive; without any they are null, and the matrices are the identity.
class GOContextStack {
 public:
  static GODocument* GetCurrentDocument();
  static GOPage* GetCurrentPage();
  static GOForm* GetCurrentForm();
  static GOAnnotation* GetCurrentAnnotation();
  static GOContent* GetCurrentContent();
  static GODeviceNSpace* GetCurrentDeviceNSpace();
  // All that are open, the outermost first; valid while the last of them is. A page begins without forms.
  static std::span<GOForm* const> GetForms();
  static std::span<GOContent* const> GetContents();

  // That of the innermost element guard, or else the object at which the walk of the current content stands.
  static GOContentObject* GetCurrentElement();
  // The same, but inside patterns, Type 3 glyphs and soft masks: the object that uses the outermost of them.
  static GOContentObject* GetHostElement();
  // How many contents of patterns, Type 3 glyphs and soft masks are open; appearances do not count.
  static std::int32_t GetSpecialContentDepth();
  static std::int32_t GetSoftMaskDepth();
  static std::int32_t GetTilingPatternDepth();

  // From the coordinates of the current content to the page's user space, from there to the page as displayed, and
  // both. A reference is good while the guards that are alive now live.
  static const GMatrix& GetUserMatrix();
  static const GMatrix& GetBaseMatrix();
  static const GMatrix& GetDisplayMatrix();
  // From the coordinates of the current content to those of the mode.
  static const GMatrix& GetMatrixToSpace(GOBoundsMode mode);
  // To the displayed space of a box of the current page.
  static GMatrix GetBoxUserMatrix(GOPage::PageBoxType box, bool withBox);
  // To the coordinates of an open content; with `rotate` turned as the page is displayed. The identity for the current
  // content and for one that is not open.
  static GMatrix GetMatrixToContent(const GOContent& content, bool rotate);
  // From the page's user space into an open content; the quad stays as it is for any other.
  static void MapQuadToContent(GQuad& quad, const GOContent& content);

  // Lengths, measured along the y axis.
  static double DisplayToUserLength(double length);
  static double UserToDisplayLength(double length);
  static double BoxToUserLength(double length, GOPage::PageBoxType box, bool withBox);
  static double UserToBoxLength(double length, GOPage::PageBoxType box, bool withBox);
  // How large a matrix to the displayed page shows things along both axes, in steps of less than a hundredth.
  using ShownSize = std::pair<long, long>;
  static ShownSize GetShownSize(const GMatrix& matrix);
};

// Makes an object the current one while it lives. Guards are locals: the last made is the first to go.
class GOContextGuard {
 public:
  [[nodiscard]] static GOContextGuard GOContextGuardDocument(GODocument& document);
  [[nodiscard]] static GOContextGuard GOContextGuardPage(GOPage* page);  // null: no page
  [[nodiscard]] static GOContextGuard GOContextGuardForm(GOForm& form);
  [[nodiscard]] static GOContextGuard GOContextGuardAnnotation(GOAnnotation& annotation);
  // Enters the content's coordinates too: see GOContainer::GetPlacementMatrix. Those of a soft mask come from the
  // current element.
  [[nodiscard]] static GOContextGuard GOContextGuardContent(GOContent& content);
  [[nodiscard]] static GOContextGuard GOContextGuardElement(GOContentObject& element);
  [[nodiscard]] static GOContextGuard GOContextGuardDeviceN(GODeviceNSpace& space);
  // Coordinates go through the matrix first.
  [[nodiscard]] static GOContextGuard GOContextGuardMatrix(const GMatrix& matrix);
  GOContextGuard(const GOContextGuard&) = delete;
  GOContextGuard& operator=(const GOContextGuard&) = delete;
  ~GOContextGuard();

 private:
  enum Kind : std::int32_t { kNothing, kDocument, kPage, kForm, kAnnotation, kContent, kElement, kDeviceN, kMatrix };
  explicit GOContextGuard(Kind kind) : kind_(kind) {}

  Kind kind_;
};
