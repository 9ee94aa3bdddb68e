#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "PDFObjectLayer/core/GOObject.h"
#include "pdf-core/objects/GAContainers.h"

class GOPage;

// An annotation of a page, over its dictionary. The page's list keeps it; it is counted so that a visitor may remove
// the one it is visiting.
class GOAnnotation : public GOObject, public GRefCount {
 public:
  static constexpr GOObjectTypeSet kTypes = GOObject::kTypes | GOObjectTypeSet::Of(GOObjectKind::kAnnotation);

  // Bits, so that selectors can ask for several.
  enum Kind : std::uint32_t {
    kText = 1 << 0,
    kLink = 1 << 1,
    kMovie = 1 << 2,
    kSound = 1 << 3,
    kFreeText = 1 << 4,
    kStamp = 1 << 5,
    kLine = 1 << 6,
    kSquare = 1 << 7,
    kCircle = 1 << 8,
    kStrikeOut = 1 << 9,
    kHighlight = 1 << 10,
    kUnderline = 1 << 11,
    kInk = 1 << 12,
    kFileAttachment = 1 << 13,
    kPopup = 1 << 14,
    kTrapNet = 1 << 15,
    kSquiggly = 1 << 16,
    kPrinterMark = 1 << 17,
    kWidget = 1 << 18,
    kPolygon = 1 << 19,
    kPolyLine = 1 << 20,
    kCaret = 1 << 21,
    kScreen = 1 << 22,
    kWatermark = 1 << 23,
    k3D = 1 << 24,
    kCustom = 1 << 30,  // any other
  };

  explicit GOAnnotation(const GADict& dict) : dict_(dict) {}
  // A new one, which is on no page yet.
  GOAnnotation(const GADoc& doc, const GInternedName& subtype, const GRect& rect);
  ~GOAnnotation() override;

  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
  void Accept(GOVisitor& visitor) override;

  const GADict& GetDictionary() const { return dict_; }
  Kind GetKind() const;
  GOPage* GetPage() const { return page_; }
  virtual void SetPage(GOPage* page);

 protected:
  void SetDictionary(const GADict& dict) { dict_ = dict; }

 private:
  GADict dict_;
  GOPage* page_ = nullptr;
  bool isNew_ = false;
};
