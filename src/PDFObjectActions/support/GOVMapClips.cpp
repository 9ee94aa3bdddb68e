#include "PDFObjectActions/support/GOVMapClips.h"

#include "PDFObjectLayer/core/GOCloneStrategies.h"

GOClipRef GOVMapClips(const GOClipRef& group, const std::function<GOClipRef(const GOClipRef&)>& map,
                      GOVMappedClips* last) {
  const auto& whole = static_cast<const GOClippingGroup&>(*group);
  const auto* earlier = last && group->IsPlainGroup() ? static_cast<GOClippingGroup*>(last->group.Get()) : nullptr;
  const bool hasGrown = earlier && whole.CountCommonMembers(*earlier) == earlier->GetCount();
  const std::vector<GOClipRef> members = whole.GetMembers(hasGrown ? earlier->GetCount() : 0);
  std::vector<GOClipRef> mapped;
  for (const GOClipRef& member : members) mapped.push_back(map(member));

  GOClipRef result = group;
  if (mapped != members || (hasGrown && last->mapped != last->group)) {
    if (group->IsPlainGroup()) {
      const auto copy = hasGrown ? GMakeShared<GOClippingGroup>(static_cast<const GOClippingGroup&>(*last->mapped))
                                 : GMakeShared<GOClippingGroup>();
      copy->GOContentObject::SetParent(group->GetParent());
      copy->CopySelection(*group);
      for (const GOClipRef& member : mapped) copy->Append(member);
      result = copy;
    } else {
      GOCloneStrategyShallow shallow;
      result = GOCloneShared(*group, shallow);
      for (std::size_t i = 0; i < mapped.size(); ++i)
        static_cast<GOClippingGroup&>(*result).SetAt(static_cast<std::int32_t>(i), mapped[i]);
    }
  }
  if (last && group->IsPlainGroup()) *last = {group, result};
  return result;
}
