/*
 * Clones a resource by handing this strategy to the resource's own Clone; the base class gets a
 * GADeepCloneStrategy to work with.
 */
#pragma once

#include "PDFObjectLayer/core/GOCloneStrategy.h"
#include "PDFObjectLayer/resources/GOResource.h"

// Copies everything into the document.
class TestCloneStrategy final : public GOCloneStrategy {
 public:
  explicit TestCloneStrategy(const GADoc& target) : GOCloneStrategy(target, std::make_unique<GADeepCloneStrategy>()) {}
  GSharedObject<GOResource> CloneResource(const GSharedObject<GOResource>& resource) override {
    return resource->Clone(*this);
  }
};
