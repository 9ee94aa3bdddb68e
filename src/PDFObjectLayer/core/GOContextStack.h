#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "PDFObjectLayer/page/GOPage.h"

class GODocument;

// Where the object being visited lies, for all those that are not told: reports, checks, the renderer. The answers come
// from the guards that are alive; without any there is no document and no page, and the matrices are the identity.
class GOContextStack {
 public:
  static GODocument* GetCurrentDocument();
  static GOPage* GetCurrentPage();

  // From the coordinates of the current content to the page's user space, from there to the page as displayed, and
  // both.
  static const GMatrix& GetUserMatrix();
  static const GMatrix& GetBaseMatrix();
  static const GMatrix& GetDisplayMatrix();
  // To the displayed space of a box of the current page.
  static GMatrix GetBoxUserMatrix(GOPage::PageBoxType box, bool withBox);

  // Lengths, measured along the y axis.
  static double DisplayToUserLength(double length);
  static double UserToDisplayLength(double length);
  static double BoxToUserLength(double length, GOPage::PageBoxType box, bool withBox);
  static double UserToBoxLength(double length, GOPage::PageBoxType box, bool withBox);
};

// Makes an object the current one while it lives. Guards are locals: the last made is the first to go.
class GOContextGuard {
 public:
  [[nodiscard]] static GOContextGuard GOContextGuardDocument(GODocument& document);
  [[nodiscard]] static GOContextGuard GOContextGuardPage(GOPage* page);  // null: no page
  // Coordinates go through the matrix first.
  [[nodiscard]] static GOContextGuard GOContextGuardMatrix(const GMatrix& matrix);
  GOContextGuard(const GOContextGuard&) = delete;
  GOContextGuard& operator=(const GOContextGuard&) = delete;
  ~GOContextGuard();

 private:
  enum Kind : std::int32_t { kDocument, kPage, kMatrix };
  explicit GOContextGuard(Kind kind) : kind_(kind) {}

  Kind kind_;
};
