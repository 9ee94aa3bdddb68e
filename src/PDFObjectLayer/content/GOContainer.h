#pragma once

#include "BasicFrameworkCoreLayer/core/GOObjectTypeSet.h"
#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"

class GOCloneStrategy;
class GOColorSpaceResource;
class GOContent;
class GOGraphicsState;
class GOResourceManager;
class GOVisitor;

// The side of a page, a form, a tiling pattern, a Type 3 font, a soft mask or an appearance that owns a content, and
// gives it its resources and the state in which it starts.
class GOContainer {
 public:
  static constexpr GOObjectTypeSet kTypes = GOObjectTypeSet::Of(GOObjectKind::kContainer);

  GOContainer& operator=(const GOContainer&) = delete;
  // Containers that are model objects answer with their whole set.
  virtual const GOObjectTypeSet& GetContainerTypeMask() const { return kTypes; }
  // Parsed on first use, and kept: what could be read of it. Null only for a font, which has one for each glyph.
  virtual GOContent* ReadContent() = 0;
  // The same for who needs all of it: a damaged one throws, see GOContent::RequireWhole.
  GOContent* GetContent();
  // Null only for a soft mask.
  virtual GOResourceManager* GetResourceManager() = 0;
  virtual GOGraphicsState GetInitialGraphicsState() const = 0;
  // From the coordinates of its content to those of the content that uses it. A form: its Matrix, then the element's;
  // a pattern: its Matrix; an appearance: onto the rectangle of the current annotation; the others: the identity.
  virtual GMatrix GetPlacementMatrix() const = 0;
  virtual void ProcessContent(GOVisitor& visitor) = 0;

  // What stands for the device colour spaces in its content, or empty. Read from the resources on first use, and kept
  // when these lose the entries.
  const GSharedObject<GOColorSpaceResource>& GetDefaultGraySpace();
  const GSharedObject<GOColorSpaceResource>& GetDefaultRGBSpace();
  const GSharedObject<GOColorSpaceResource>& GetDefaultCMYKSpace();
  bool HasDefaultSpaces();
  // These change the resources too; an empty handle removes the entry.
  void SetDefaultGraySpace(const GSharedObject<GOColorSpaceResource>& space);
  void SetDefaultRGBSpace(const GSharedObject<GOColorSpaceResource>& space);
  void SetDefaultCMYKSpace(const GSharedObject<GOColorSpaceResource>& space);
  void ReloadDefaultSpaces();
  // They are read again on next use.
  void ForgetDefaultSpaces();

 protected:
  template <class Content>
  static Content* GetWhole(Content* content) {
    if (content) content->RequireWhole();
    return content;
  }
  GOContainer();
  GOContainer(const GOContainer& source, GOCloneStrategy& strategy);
  ~GOContainer();

 private:
  struct DefaultSpaces;
  DefaultSpaces& GetDefaultSpaces();

  std::unique_ptr<DefaultSpaces> defaults_;
};
