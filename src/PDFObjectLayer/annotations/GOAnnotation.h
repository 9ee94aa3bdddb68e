#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "PDFObjectLayer/core/GOObject.h"
#include "pdf-core/objects/GAContainers.h"

class GACloneStrategy;
class GOAnnotation;
class GOAnnotationAppearance;
class GOColor;
class GOPage;
class GString;

// What the setters of annotations tell before and after a change.
struct GOAnnotChangeMessage {
  GADict annotation;
  std::int32_t pageIndex;  // -1 for one that is on no page
  GInternedName key;       // of the entry that changes
};
enum GOAnnotSignal : std::intptr_t { kGOWillChangeAnnotation = 312, kGODidChangeAnnotation = 313 };

// Tells of a change of one entry when it is made and when it goes, also when the change failed.
class GOAnnotChangeGuard {
 public:
  GOAnnotChangeGuard(const GOAnnotation& annotation, const GInternedName& key);
  GOAnnotChangeGuard(const GOAnnotChangeGuard&) = delete;
  GOAnnotChangeGuard& operator=(const GOAnnotChangeGuard&) = delete;
  ~GOAnnotChangeGuard();

 private:
  GOAnnotChangeMessage message_;
};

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

  explicit GOAnnotation(const GADict& dict);
  // A new one, which is on no page yet.
  GOAnnotation(const GADoc& doc, const GInternedName& subtype, const GRect& rect);
  ~GOAnnotation() override;

  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
  // The contents of all its appearances, then the annotation itself.
  void Accept(GOVisitor& visitor) override;

  const GADict& GetDictionary() const { return dict_; }
  Kind GetKind() const { return GetKind(dict_); }
  bool IsMarkup() const { return (GetKind() & kMarkupKinds) != 0; }
  static Kind GetKind(const GADict& dict);
  static constexpr std::uint32_t kMarkupKinds = kText | kSound | kFreeText | kStamp | kLine | kSquare | kCircle |
                                                kStrikeOut | kHighlight | kUnderline | kInk | kFileAttachment |
                                                kSquiggly | kPolygon | kPolyLine | kCaret;
  // A copy of its dictionary in the target, on no page yet.
  GSharedObject<GOAnnotation> Clone(GACloneStrategy& strategy, const GADoc& target) const;
  // What users call annotations of a subtype.
  static GString GetKindDisplayName(const GBuffer& subtype);
  GOPage* GetPage() const { return page_; }
  virtual void SetPage(GOPage* page);

  // Entries of the dictionary. Getters with a result answer false, and leave the rest alone, where there is none of the
  // right type.
  GBuffer GetSubtype() const;  // empty for one of the custom kind that has none
  bool HasRect() const;        // without one, viewers show nothing of it
  GRect GetRect() const;       // corners in order; empty when there is none
  void SetRect(const GRect& rect);
  bool GetQuadPoints(GTable<GQuad>& quads) const;  // appends
  void SetQuadPoints(const GTable<GQuad>& quads);  // none removes the entry
  bool GetModDate(GBuffer& date) const;
  void SetModDate(const GBuffer& date);
  bool GetTitle(GString& title) const;
  void SetTitle(const GString& title);
  struct Border {
    double horizontalRadius = 0, verticalRadius = 0, width = 1;
    GTable<double> dash;
  };
  bool GetBorder(Border& border) const;  // the default where there is none
  void SetBorder(const Border& border);
  // Empty, and false, where there is no text.
  bool GetContents(GString& text) const;
  void SetContents(const GString& text);
  bool GetColor(GOColor& color) const { return GetColorEntry("C"_name, color); }
  void SetColor(const GOColor& color) { SetColorEntry("C"_name, color); }  // one that has no array removes the entry
  // One component is gray, three are RGB, four CMYK, in the page's Default space where it has one; there is no colour
  // with another number of them. The way back takes the components of any space but a pattern.
  bool ColorFromArray(const GAArray& array, GOColor& color) const;
  bool ColorToArray(const GOColor& color, GAArray& array) const;

  bool GetAppearanceDict(GADict& dict) const { return GetDictEntry("AP"_name, dict); }
  void SetAppearanceDict(const GADict& dict);  // an empty handle removes it
  bool GetAppearanceState(GBuffer& state) const;
  void SetAppearanceState(const GBuffer& state);
  enum Appearance { kNormal, kRollover, kDown };
  // The names of its states; none where it looks the same in all.
  void GetAppearanceStates(Appearance appearance, GTable<GBuffer>& states) const;
  bool GetAppearanceStream(Appearance appearance, const GBuffer& state, GAStream& stream) const;
  // An empty state is any.
  void SetAppearanceStream(Appearance appearance, const GBuffer& state, const GAStream& stream);
  // Its streams as containers of content: all states of the normal look, then of rollover and down; none without a
  // rectangle to paint them in. They are kept. What fails goes to the handler of the visitor, if there is one.
  const GTable<GSharedObject<GOAnnotationAppearance>>& LoadAppearances(GOVisitor* visitor = nullptr);
  // Gives those whose content was changed new streams. Needs the permission to annotate then.
  void SaveAppearances();

  bool GetAction(GADict& action) const { return GetDictEntry("A"_name, action); }
  void SetAction(const GADict& action) { SetEntry("A"_name, action); }
  bool GetAdditionalActions(GADict& actions) const { return GetDictEntry("AA"_name, actions); }
  void SetAdditionalActions(const GADict& actions) { SetEntry("AA"_name, actions); }
  // Only markup annotations have one; others are opaque.
  double GetOpacity() const;
  void SetOpacity(double opacity);
  // The annotation of the window that shows its text; empty when there is none.
  GSharedObject<GOAnnotation> GetPopup();

  enum Flag : std::int32_t { kHidden = 2, kPrint = 4 };
  // As the author set them, also while a view hides the annotation.
  std::int32_t GetFlags() const;
  void SetFlags(std::int32_t flags);
  // Hides it for a while, which does not count as a change of the document.
  void HideForViewMode();
  bool RestoreViewModeFlags();  // whether it was hidden so

 protected:
  void SetDictionary(const GADict& dict) { dict_ = dict; }
  GBuffer GetNameEntry(const GInternedName& key, const char* orElse) const;
  void SetNameEntry(const GInternedName& key, const GBuffer& name);
  bool GetColorEntry(const GInternedName& key, GOColor& color) const;
  void SetColorEntry(const GInternedName& key, const GOColor& color);
  void SetEntry(const GInternedName& key, const GAObject& value);

 private:
  bool GetDictEntry(const GInternedName& key, GADict& out) const;
  GADict GetViewModeSupport() const;

  GADict dict_;
  GOPage* page_ = nullptr;
  GSharedObject<GOAnnotation> popup_;
  GTable<GSharedObject<GOAnnotationAppearance>> appearances_;
  bool appearancesLoaded_ = false;
  bool isNew_ = false;
};
