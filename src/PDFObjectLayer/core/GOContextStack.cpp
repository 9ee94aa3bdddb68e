#include "PDFObjectLayer/core/GOContextStack.h"

#include <cmath>
#include <vector>

namespace {

struct Matrices {
  GMatrix user, base, display;
};
struct Stacks {
  std::vector<GODocument*> documents{nullptr};
  std::vector<GOPage*> pages{nullptr};
  std::vector<Matrices> matrices{Matrices()};
};
Stacks& Get() {
  static Stacks stacks;
  return stacks;
}

double YScale(const GMatrix& matrix) { return std::sqrt(matrix.c * matrix.c + matrix.d * matrix.d); }

}  // namespace

GODocument* GOContextStack::GetCurrentDocument() { return Get().documents.back(); }
GOPage* GOContextStack::GetCurrentPage() { return Get().pages.back(); }
const GMatrix& GOContextStack::GetUserMatrix() { return Get().matrices.back().user; }
const GMatrix& GOContextStack::GetBaseMatrix() { return Get().matrices.back().base; }
const GMatrix& GOContextStack::GetDisplayMatrix() { return Get().matrices.back().display; }

GMatrix GOContextStack::GetBoxUserMatrix(GOPage::PageBoxType box, bool withBox) {
  const GOPage* page = GetCurrentPage();
  return withBox && page ? GetUserMatrix().Then(page->GetBoxOriginMatrix(box)) : GetUserMatrix();
}

double GOContextStack::DisplayToUserLength(double length) { return length * YScale(GetDisplayMatrix().GetInverse()); }
double GOContextStack::UserToDisplayLength(double length) {
  return length == 0 ? 0 : length / YScale(GetDisplayMatrix().GetInverse());
}
double GOContextStack::BoxToUserLength(double length, GOPage::PageBoxType box, bool withBox) {
  return length * YScale(GetBoxUserMatrix(box, withBox).GetInverse());
}
double GOContextStack::UserToBoxLength(double length, GOPage::PageBoxType box, bool withBox) {
  return length == 0 ? 0 : length / YScale(GetBoxUserMatrix(box, withBox).GetInverse());
}

GOContextGuard GOContextGuard::GOContextGuardDocument(GODocument& document) {
  Get().documents.push_back(&document);
  return GOContextGuard(kDocument);
}

GOContextGuard GOContextGuard::GOContextGuardPage(GOPage* page) {
  const GMatrix base = page ? page->GetDefaultMatrix() : GMatrix();
  Get().matrices.push_back({GMatrix(), base, base});
  Get().pages.push_back(page);
  return GOContextGuard(kPage);
}

GOContextGuard GOContextGuard::GOContextGuardMatrix(const GMatrix& matrix) {
  const GMatrix user = matrix.Then(GOContextStack::GetUserMatrix());
  const GMatrix base = GOContextStack::GetBaseMatrix();
  Get().matrices.push_back({user, base, user.Then(base)});
  return GOContextGuard(kMatrix);
}

GOContextGuard::~GOContextGuard() {
  Stacks& stacks = Get();
  if (kind_ == kDocument) {
    stacks.documents.pop_back();
    return;
  }
  stacks.matrices.pop_back();
  if (kind_ == kPage) stacks.pages.pop_back();
}
