#include "PDFObjectLayer/resources/GOResourcesAround.h"

#include <algorithm>

#include "PDFObjectLayer/content/GOContainer.h"
#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/core/GOContextStack.h"

GOResourceManager* GOFindResourcesAround(const GOContainer& container) {
  const std::span<GOContent* const> open = GOContextStack::GetContents();
  // What lies in the container itself may look in it, and never the other way round.
  auto content =
      std::find_if(open.begin(), open.end(), [&](const GOContent* each) { return each->GetOwner() == &container; });
  while (content != open.begin()) {
    GOContainer* const owner = (*--content)->GetOwner();
    if (GOResourceManager* const resources = owner ? owner->GetResourceManager() : nullptr) return resources;
  }
  GOPage* const page = GOContextStack::GetCurrentPage();
  return page ? page->GetResourceManager() : nullptr;
}
