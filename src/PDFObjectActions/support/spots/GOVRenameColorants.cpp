#include "PDFObjectActions/support/spots/GOVRenameColorants.h"

#include <algorithm>

#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectLayer/colourspaces/GOSpecialColorSpace.h"

void GOVRenameColorants::EndRun() {
  GOVSpotSpaceChange::EndRun();
  names_.Reset();
}

const std::optional<GBuffer>& GOVRenameColorants::FindNewName(const GBuffer& name) {
  const auto known = names_->find(name);
  if (known != names_->end()) return known->second;
  std::optional<GBuffer> found = MakeNewName(name);
  if (found == name) found.reset();
  return names_->emplace(name, std::move(found)).first->second;
}

GOVSpotSpaceChange::Replacement GOVRenameColorants::ReplaceSpace(const GSharedObject<GOSpecialColorSpace>& space,
                                                                 GOColorUse) {
  const bool isDeviceN = space->GetFamily() == GOColorSpaceResource::kDeviceN;
  GOColorantRenames renames;
  GTable<GBuffer> names;
  for (const GBuffer& old : space->GetColorantNames()) {
    const std::optional<GBuffer>& found = FindNewName(old);
    if (found) renames[old] = *found;
    const GBuffer& name = found ? *found : old;
    const GOColorantKinds kind = GOColorantKind(name);
    if (isDeviceN && found && kind == kGOAllColorant) return {.refusal = &GOVColorantTexts::kAllInDeviceN};
    if (found && kind == kGONoneColorant && space->IsNChannel()) return {.refusal = &GOVColorantTexts::kNoneInNChannel};
    if (kind != kGONoneColorant && std::ranges::count(names, name) > 0) {
      // A space that is wrong already is not this fix's business.
      return renames.IsEmpty() ? Replacement() : Replacement{.refusal = &GOVColorantTexts::kDuplicateInDeviceN};
    }
    names.Append(name);
  }
  if (renames.IsEmpty()) return {};
  const GSharedObject<GOSpecialColorSpace> copy = CopySpace(*space);
  copy->RenameColorants(renames);
  return {GOColorSpaceRef(copy)};
}
