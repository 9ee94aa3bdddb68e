/*
 * Caches the spaces that stand for gray, RGB and CMYK in the content of a container. The three are
 * read together from the resource manager on first use, and the setters change cache and resources
 * alike. Changes made to the resources by other means show only after a reload, or after the cache
 * was forgotten.
 */
#include "PDFObjectLayer/content/GOContainer.h"

#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/core/GOCloneStrategy.h"
#include "PDFObjectLayer/resources/GOResourceManager.h"

struct GOContainer::DefaultSpaces {
  GSharedObject<GOColorSpaceResource> gray, rgb, cmyk;
};

GOContainer::GOContainer() = default;

GOContainer::GOContainer(const GOContainer& source, GOCloneStrategy& strategy) {
  // If the source has read nothing yet, the copy stays unread too and asks its own resources
  // later.
  if (!source.defaults_) return;
  defaults_ = std::make_unique<DefaultSpaces>();
  defaults_->gray = strategy.CloneResourceOf(source.defaults_->gray);
  defaults_->rgb = strategy.CloneResourceOf(source.defaults_->rgb);
  defaults_->cmyk = strategy.CloneResourceOf(source.defaults_->cmyk);
}

// Defined here because unique_ptr needs the complete DefaultSpaces to delete it.
GOContainer::~GOContainer() = default;

GOContent* GOContainer::GetContent() { return GetWhole(ReadContent()); }

GOContainer::DefaultSpaces& GOContainer::GetDefaultSpaces() {
  if (!defaults_) ReloadDefaultSpaces();
  return *defaults_;
}

void GOContainer::ReloadDefaultSpaces() {
  DefaultSpaces read;
  if (GOResourceManager* resources = GetResourceManager()) {
    read = {resources->GetDefaultGray(), resources->GetDefaultRGB(), resources->GetDefaultCMYK()};
  }
  // An existing struct is overwritten in place, so references from the getters stay valid and show
  // the new values.
  if (!defaults_) defaults_ = std::make_unique<DefaultSpaces>();
  *defaults_ = read;
}

// This destroys what the getters' references point to, so none may be used after it.
void GOContainer::ForgetDefaultSpaces() { defaults_.reset(); }

const GSharedObject<GOColorSpaceResource>& GOContainer::GetDefaultGraySpace() { return GetDefaultSpaces().gray; }
const GSharedObject<GOColorSpaceResource>& GOContainer::GetDefaultRGBSpace() { return GetDefaultSpaces().rgb; }
const GSharedObject<GOColorSpaceResource>& GOContainer::GetDefaultCMYKSpace() { return GetDefaultSpaces().cmyk; }

bool GOContainer::HasDefaultSpaces() {
  const DefaultSpaces& spaces = GetDefaultSpaces();
  return spaces.gray || spaces.rgb || spaces.cmyk;
}

void GOContainer::SetDefaultGraySpace(const GSharedObject<GOColorSpaceResource>& space) {
  // Going through GetDefaultSpaces loads the other two spaces as well. Without a resource manager,
  // only the cache changes.
  GetDefaultSpaces().gray = space;
  if (GOResourceManager* resources = GetResourceManager()) resources->SetDefaultGray(space);
}

void GOContainer::SetDefaultRGBSpace(const GSharedObject<GOColorSpaceResource>& space) {
  GetDefaultSpaces().rgb = space;
  if (GOResourceManager* resources = GetResourceManager()) resources->SetDefaultRGB(space);
}

void GOContainer::SetDefaultCMYKSpace(const GSharedObject<GOColorSpaceResource>& space) {
  GetDefaultSpaces().cmyk = space;
  if (GOResourceManager* resources = GetResourceManager()) resources->SetDefaultCMYK(space);
}
