#pragma once

#include <cstdint>
#include <memory>

#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/core/GValue.h"
#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectLayer/content/GOContainer.h"
#include "PDFObjectLayer/content/GOContents.h"
#include "PDFObjectLayer/core/GOTransparencyGroup.h"
#include "pdf-core/objects/GAContainers.h"

class GOAnnotation;
class GOCloneStrategy;
class GODocument;
class GOPageImp;
class GOPageSignature;
class GOResourceManager;

// One page of a document, over its dictionary: every read and write goes there. What is built from it (content,
// resources, annotations) is built on first use and kept until ReleaseCaches. The document hands pages out counted and
// outlives them. Changes need the document's permission and are announced, see GODocument.h.
class GOPage final : public GOObject, public GRefCount, public GOContainer, public GOTransparencyGroup {
 public:
  static constexpr GOObjectTypeSet kTypes =
      GOObject::kTypes | GOObjectTypeSet::Of(GOObjectKind::kPage) | GOObjectTypeSet::Of(GOObjectKind::kContainer);

  enum PageBoxType : std::int32_t { kMediaBox = 1, kCropBox, kArtBox, kTrimBox, kBleedBox };
  // In the page's dictionary; that of the media box for unknown types.
  static const GInternedName& GetBoxKey(PageBoxType type);
  enum BoxMode : std::int32_t { kUserSpace = 1, kDisplaySpace };
  enum Orientation : std::int32_t { kPortrait = 580, kLandscape, kSquare };

  // What a box that the page lacks is read as.
  class BoxFallbacks {
   public:
    PageBoxType Get(PageBoxType type) const;
    void Set(PageBoxType type, PageBoxType fallback);

   private:
    PageBoxType crop_ = kMediaBox, art_ = kCropBox, bleed_ = kCropBox, trim_ = kCropBox;
  };

  // A new page, which is in no page tree yet.
  GOPage(GODocument& document, const GRect& mediaBox);
  GOPage(GODocument& document, const GADict& dict, std::int32_t index);
  ~GOPage() override;
  // Another object over the same dictionary, without an index and with nothing built yet.
  GSharedObject<GOPage> Clone(GOCloneStrategy& strategy) const;

  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
  void Accept(GOVisitor& visitor) override { ProcessContent(visitor); }
  // The page's begin, what is on it, its annotations, its end.
  void ProcessContent(GOVisitor& visitor) override;
  const GOObjectTypeSet& GetContainerTypeMask() const override { return kTypes; }
  GOGraphicsState GetInitialGraphicsState() const override;
  GMatrix GetPlacementMatrix() const override { return {}; }

  const GADict& GetGAObject() const { return dict_; }
  GODocument& GetDocument() const { return document_; }
  // The position in the page tree, also while a page index map counts otherwise; -1 for a new page.
  std::int32_t GetPageIndex() const;
  void SetPageIndex(std::int32_t index) { index_ = index; }
  // Parses the content and the forms in it. What cannot be read is left out.
  // Without `makeSubPaths` the items of sub-paths that nobody has asked for yet have no object, which is much cheaper.
  void ComputeSignature(GOPageSignature& out, bool makeSubPaths = true);

  // Its own resources first, then those of the page tree above it. Never null.
  GOResourceManager* GetResourceManager() override;

  GOPageContent* ReadContent() override;
  GOPageContent* GetContent() { return GetWhole(ReadContent()); }
  // For who will change it later, and must know now whether that is possible.
  void RequireWholeContent() { GetContent(); }
  // Null while nobody has asked for it.
  GOPageContent* GetLoadedContent() const { return content_.get(); }
  // Loaded and read to its end: only then are changes to it ever written.
  bool IsContentComplete() const { return content_ && content_->IsComplete(); }
  // Appends the page's own streams, also while alternate contents are shown.
  void CollectContentStreams(GTable<GAStream>& streams) const;
  // Writes a modified and complete content back, with its resources, and then the annotations' appearances. When the
  // content can't be written, the page stays as it was.
  void UpdateContent(bool compress);
  // Frees the objects of a content that has no changes to be written; it is parsed again on next use.
  void ReleaseContent();
  // Views that show something else on the page for a while, which does not count as a change of the document.
  void SetAlternateContents(GOContent& content);
  void RestoreOriginalContents();

  // Forgets everything that was built from the dictionary.
  void ReleaseCaches();
  // Tells listeners that the page object is about to go.
  void NotifyRelease();
  // For those who must not keep the page alive.
  std::weak_ptr<GOPage> GetWeakReference() const { return self_; }

  // Boxes, corners in order; the empty rectangle stands for a missing one.
  bool HasBox(PageBoxType type) const;
  // With `clip`, the part inside the media box.
  GRect GetBox(PageBoxType type, bool clip = false, BoxMode mode = kUserSpace) const;
  // With `adjust` the others are brought into line: boxes are cut or removed to fit the media box, or that one grows.
  void SetBox(PageBoxType type, const GRect& box, bool adjust);
  void RemoveBox(PageBoxType type);
  void TransformBoxes(const GMatrix& matrix, bool inDisplayedCropBox);
  const BoxFallbacks& GetBoxFallbacks() const { return fallbacks_; }
  void SetBoxFallbacks(const BoxFallbacks& fallbacks) { fallbacks_ = fallbacks; }
  // Views that show another part of the page for a while; the page's own box stays known.
  void SetAlternateCropBox(const GRect& box);
  void RestoreOriginalCropBox();

  std::int32_t GetRotation() const;  // as stored: not reduced
  void SetRotation(std::int32_t degrees);
  double GetUserUnit() const;  // at least 1
  bool ReadUserUnit(double& unit) const;
  void SetUserUnit(double unit);
  bool RemoveUserUnit();

  // From user space to the page as displayed: turned about its media box, scaled by its unit.
  GMatrix GetDefaultMatrix() const { return ComputeDefaultMatrix(GetRotation(), GetUserUnit()); }
  GMatrix GetRotationMatrix() const { return ComputeDefaultMatrix(GetRotation(), 1.0); }
  GMatrix ComputeDefaultMatrix(std::int32_t rotation, double userUnit) const;
  // To the displayed space whose origin is the box's lower left corner.
  GMatrix GetBoxOriginMatrix(PageBoxType type) const;
  Orientation GetOrientation(PageBoxType type) const;

  // In the order of the page; walk it with GTableIterator where annotations may come or go.
  GTable<GSharedObject<GOAnnotation>>& GetAnnotations();
  GOAnnotation& GetAnnotation(std::int32_t index) { return *GetAnnotations()[index]; }
  std::int32_t GetAnnotationCount() const;  // without making their objects
  void AddAnnotation(const GSharedObject<GOAnnotation>& annotation);
  bool RemoveAnnotation(GOAnnotation& annotation);

  bool HasTransparencyGroup() const override;
  void RemoveTransparencyGroup() override;
  GSharedObject<GOColorSpaceResource> GetGroupColorSpace() override;
  void SetGroupColorSpace(const GSharedObject<GOColorSpaceResource>& space) override;
  bool IsKnockout() const override { return GetGroupFlag("K"_name); }
  void SetKnockout(bool knockout) override { SetGroupFlag("K"_name, knockout); }
  bool IsIsolated() const override { return GetGroupFlag("I"_name); }
  void SetIsolated(bool isolated) override { SetGroupFlag("I"_name, isolated); }

  void GetPieceInfoKeys(GTable<GBuffer>& keys) const;
  bool RemovePieceInfo();
  void TouchLastModified();
  // Takes the page's beads out of their article threads; for pages that are about to be deleted.
  void UnlinkArticleBeads();

  // What an alternate view of the page has replaced; an empty handle while there is none.
  GADict GetViewModeSupport() const;
  GADict GetOrCreateViewModeSupport();

 private:
  void ProcessContentWhileParsing(GOVisitor& visitor);
  void WriteContent(bool compress);
  GADict GetOwnContentsHolder() const;
  void SaveOriginalContents();
  GAObject GetBoxEntry(PageBoxType type) const;
  bool HasAlternateCropBox() const;
  GRect ReadBox(PageBoxType type) const;
  void FitBoxesToMediaBox();
  void GrowMediaBoxToBoxes();
  void DropViewModeSupportIfUnused();
  void PostBoxChange(PageBoxType type);
  bool GetGroupFlag(const GInternedName& key) const;
  void SetGroupFlag(const GInternedName& key, bool value);
  GADict EnsureTransparencyGroup();
  void CheckAnnotationPermission(const GOAnnotation& annotation) const;

  GODocument& document_;
  GADict dict_;
  std::int32_t index_;
  BoxFallbacks fallbacks_;
  std::shared_ptr<GOPage> self_{this, [](GOPage*) {}};  // owns nothing
  std::unique_ptr<GOPageImp> imp_;
  std::unique_ptr<GOResourceManager> resourceManager_;
  std::unique_ptr<GOPageContent> content_;  // goes first: the managers of its forms are children of the page's
  GSharedObject<GOColorSpaceResource> groupColorSpace_;
  std::unique_ptr<GTable<GSharedObject<GOAnnotation>>> annotations_;
};

template <>
struct GValueType<GOPage::PageBoxType> : GValueTypeCode<1014> {};
template <>
struct GValueType<GTable<GOPage::PageBoxType>> : GValueTypeCode<1023> {};
