#pragma once

#include <unordered_map>

#include "PDFObjectLayer/core/GOCloneStrategy.h"
#include "pdf-core/graph/GACloneReplace.h"

// Copies share all resources, clips and masks with their originals. It costs nothing to make.
class GOCloneStrategyShallow final : public GOCloneStrategy {
 public:
  GOCloneStrategyShallow() = default;
  // PDF objects that have to be copied go into the document, and keep their references.
  explicit GOCloneStrategyShallow(const GADoc& target);

  GSharedObject<GOResource> CloneResource(const GSharedObject<GOResource>& resource) override;
  GSharedObject<GOClippingObject> CloneObject(const GSharedObject<GOClippingObject>& clip) override;

 protected:
  bool MayShare(const GAObject& object) const override;
};

// Copies resources, with all they refer to, into the document: each once, or with `freshCopies` each time.
class GOCloneStrategyDeepRes : public GOCloneStrategy {
 public:
  explicit GOCloneStrategyDeepRes(const GADoc& target, bool freshCopies = false);
  GSharedObject<GOResource> CloneResource(const GSharedObject<GOResource>& resource) override;

 protected:
  GSharedObject<GOResource> FindEarlierCopy(const GOResource& resource) const;

 private:
  bool freshCopies_;
};

// The same, but what lies in the document already, itself or as an equal resource, is not copied; and a clip that
// several originals share is shared by their copies.
class GOCloneStrategyMergeRes final : public GOCloneStrategyDeepRes {
 public:
  explicit GOCloneStrategyMergeRes(const GADoc& target);
  ~GOCloneStrategyMergeRes() override;
  GSharedObject<GOResource> CloneResource(const GSharedObject<GOResource>& resource) override;
  GSharedObject<GOClippingObject> CloneObject(const GSharedObject<GOClippingObject>& clip) override;

 protected:
  bool MayShare(const GAObject& object) const override;

 private:
  std::unordered_map<GSharedObject<GOResource>, GSharedObject<GOResource>> equivalents_;
  std::unordered_map<GSharedObject<GOClippingObject>, GSharedObject<GOClippingObject>> clips_;
};

// Follows what a visitor has replaced: a resource gives its replacement, or else a shallow copy that refers to the
// replacements of its parts. Such copies join the map, which is the caller's.
class GOCloneStrategyReplaceRes final : public GOCloneStrategy {
 public:
  GOCloneStrategyReplaceRes(GAReplacementMap& replacements, const GADoc& target);
  GSharedObject<GOResource> CloneResource(const GSharedObject<GOResource>& resource) override;
  GSharedObject<GOClippingObject> CloneObject(const GSharedObject<GOClippingObject>& clip) override;
  GSharedObject<GOSoftMaskDict> CloneSoftMask(const GSharedObject<GOSoftMaskDict>& mask) override;

 private:
  GAReplacementMap& replacements_;
};
