#pragma once

#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"

// A group of objects that is composed by itself before it meets the page: that of a page or a form.
class GOTransparencyGroup {
 public:
  virtual bool HasTransparencyGroup() const = 0;
  virtual void RemoveTransparencyGroup() = 0;
  virtual GSharedObject<GOColorSpaceResource> GetGroupColorSpace() = 0;
  virtual void SetGroupColorSpace(const GSharedObject<GOColorSpaceResource>& space) = 0;  // empty: none
  virtual bool IsKnockout() const = 0;
  virtual void SetKnockout(bool knockout) = 0;
  virtual bool IsIsolated() const = 0;
  virtual void SetIsolated(bool isolated) = 0;

  // The Default space that stands for the group's device space, in the model alone: the file keeps what it has. While
  // there is one, GetGroupColorSpace answers it; setting a space or removing the group drops it.
  const GSharedObject<GOColorSpaceResource>& GetGroupColorSpaceOverride() const { return override_; }
  void SetGroupColorSpaceOverride(const GSharedObject<GOColorSpaceResource>& space) { override_ = space; }

 protected:
  ~GOTransparencyGroup() = default;

 private:
  GSharedObject<GOColorSpaceResource> override_;
};
