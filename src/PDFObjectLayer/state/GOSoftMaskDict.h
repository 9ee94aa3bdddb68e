#pragma once

#include <cstdint>
#include <memory>

#include "PDFObjectLayer/content/GOContainer.h"
#include "PDFObjectLayer/content/GOContents.h"
#include "PDFObjectLayer/state/GOGraphicsState.h"
#include "pdf-core/objects/GAContainers.h"

// The soft mask of an ExtGState, over its dictionary. The factory makes one for each dictionary, so all its users share
// it; where it lies is told by each user's own soft-mask matrix. Its content is one form that draws the group. What is
// changed goes into a dictionary of its own when its users are written, since other pages may go on with the old one.
class GOSoftMaskDict final : public GRefCount, public GOContainer {
 public:
  // Lets the object factory make them.
  static void Register();
  explicit GOSoftMaskDict(const GADict& dict);
  ~GOSoftMaskDict() override;
  // Over a copy of the dictionary when the strategy has a document, else over the same one.
  GSharedObject<GOSoftMaskDict> Clone(GOCloneStrategy& strategy) const;

  const GADict& GetDict() const { return dict_; }
  // Else its values come from the luminosity. The getters throw 1000000 for entries of the wrong type.
  bool IsAlpha() const;
  void SetAlpha(bool alpha);
  // In the group's colour space; no components: none.
  GTable<double> GetBackdropColor() const;
  void SetBackdropColor(const GTable<double>& components);
  GSharedObject<GOFunction> GetTransferFunction() const;  // empty: none
  void SetTransferFunction(const GSharedObject<GOFunction>& function);
  GSharedObject<GOXObjectResource> GetGroup() const;
  // A group that is no form has none, and takes none: false. Other masks and forms that draw the group keep theirs.
  GSharedObject<GOColorSpaceResource> GetGroupColorSpace() const;
  bool SetGroupColorSpace(const GSharedObject<GOColorSpaceResource>& space);

  // Takes colours, line and text parameters: the group is drawn without matrix, clip and transparency.
  void SetInitialGraphicsState(const GOGraphicsState& state);
  const GOGraphicsState& GetInitialGraphicsStateRef() const { return initialState_; }
  GOGraphicsState GetInitialGraphicsState() const override { return initialState_; }

  GOSoftMaskContent* ReadContent() override;
  GOSoftMaskContent* GetContent() { return GetWhole(ReadContent()); }
  GOResourceManager* GetResourceManager() override { return nullptr; }
  GMatrix GetPlacementMatrix() const override { return {}; }
  void ProcessContent(GOVisitor& visitor) override;
  // Since it was last written: whoever names it has to be written, too.
  bool IsModified() const { return content_ && content_->IsModified(); }
  // Writes what was changed; for the generator.
  void Update();
  // Lets go of the content and the state, which may lead back to this mask.
  void ResetState();

 private:
  void DropContent();
  const GADict& GetEntries() const { return changed_.IsValid() ? changed_ : dict_; }
  void Put(const GInternedName& key, const GAObject& value);

  GADict dict_;
  GADict changed_;  // what is to take its place
  mutable GSharedObject<GOXObjectResource> group_;
  mutable GSharedObject<GOFunction> transferFunction_;
  GOGraphicsState initialState_;
  std::unique_ptr<GOSoftMaskContent> content_;
  std::vector<std::unique_ptr<GOSoftMaskContent>> retired_;  // dropped while they were being walked
  bool updating_ = false;
};

// For a content that is kept from page to page. Its objects have the masks that earlier pages changed, while its stream
// still names the old ones: it then has to be read anew.
class GOSeenMasks {
 public:
  // Once, when other pages have changed masks since. What this page selects in the content stays.
  bool HaveChangedElsewhere();

 private:
  std::uint32_t updates_ = CountUpdates();
  static std::uint32_t CountUpdates();
};
