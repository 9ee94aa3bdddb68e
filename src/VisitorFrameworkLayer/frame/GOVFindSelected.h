#pragma once

#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// The objects at which a GOVFindSelected files its finding, to be joined with |.
namespace GOVAt {
constexpr std::uint32_t kDocument = 1 << 0;
constexpr std::uint32_t kDocumentEnd = 1 << 1;
constexpr std::uint32_t kLayer = 1 << 2;
constexpr std::uint32_t kPage = 1 << 3;
constexpr std::uint32_t kAnnotation = 1 << 4;
constexpr std::uint32_t kContent = 1 << 5;
constexpr std::uint32_t kContentElement = 1 << 6;  // all that stands in a content, but clips
constexpr std::uint32_t kElement = 1 << 7;         // all that paints
constexpr std::uint32_t kPath = 1 << 8;
constexpr std::uint32_t kPathBase = 1 << 9;  // paths and clip paths
constexpr std::uint32_t kSubPath = 1 << 10;
constexpr std::uint32_t kText = 1 << 11;
constexpr std::uint32_t kTextBase = 1 << 12;  // texts and clip texts
constexpr std::uint32_t kImage = 1 << 13;     // inline ones too
constexpr std::uint32_t kImageXObject = 1 << 14;
constexpr std::uint32_t kShading = 1 << 15;
constexpr std::uint32_t kForm = 1 << 16;
constexpr std::uint32_t kClip = 1 << 17;
constexpr std::uint32_t kResource = 1 << 18;
}  // namespace GOVAt

// What GOVFindSelected stands on.
class GOVFindSelectedBase : public GOVDefaultCheck {
 public:
  void CheckDocument(GODocument& object) override;
  void CheckEndVisitDocument(GODocument& object) override;
  void CheckOCGroup(GOOCGroup& object) override;
  void CheckBeginPage(GOPage& object) override;
  void CheckAnnotation(GOAnnotation& object) override;
  void CheckBeginContent(GOContent& object) override;
  void CheckContentElement(GOContentObject& object) override;
  void CheckElement(GOElement& object) override;
  void CheckPath(GOPath& object) override;
  void CheckPathBase(GOPathBase& object) override;
  void CheckSubPath(GOSubPath& object) override;
  void CheckText(GOText& object) override;
  void CheckTextBase(GOTextBase& object) override;
  void CheckImageInterface(GOImageInterface& object) override;
  void CheckImage(GOImage& object) override;
  void CheckShading(GOShading& object) override;
  void CheckBeginForm(GOForm& object) override;
  void CheckClippingObject(GOClippingObject& object) override;
  void CheckResource(GOResource& object) override;

 protected:
  GOVFindSelectedBase(const GOVIdentity& card, std::uint32_t places) : GOVDefaultCheck(card), places_(places) {}
  virtual void Found() { Finding(); }

 private:
  std::uint32_t places_;
};

// The base of the many checks that only report what their selector picked: a card, fields and the selector are all they
// need. The places must be named, since a selector of documents or pages picks all that lies in them too.
//   class GOVCheckBinding final : public GOVClass<GOVCheckBinding, GOVFindSelected<GOVAt::kDocument>>
template <std::uint32_t kPlaces>
class GOVFindSelected : public GOVFindSelectedBase {
 protected:
  explicit GOVFindSelected(const GOVIdentity& card) : GOVFindSelectedBase(card, kPlaces) {}
};
