/*
 * Gives inks their new names in the colour spaces of elements and in the separation info of pages.
 * Both ways ask FindNewName, which keeps each answer of MakeNewName for the run, so that a page
 * and its elements agree. A renamed Separation space is looked up by its new name in inks_: the
 * first one leaves its definition there and later ones take it over, while mixtures read and fill
 * the same table. The tables are dropped in EndRun.
 */
#include "PDFObjectActions/support/spots/GOVRenameColorants.h"

#include <algorithm>

#include "PDFObjectActions/support/colour/GOVSpaceParameters.h"
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectLayer/colourspaces/GODeviceNSpace.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/core/GODictCopy.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "PDFObjectToolsLayer/colour/GOConversionSettings.h"
#include "pdf-core/objects/GAFind.h"

void GOVRenameColorants::EndRun() {
  GOVSpotSpaceChange::EndRun();
  names_.Reset();
  inks_.Reset();
  inksBefore_.Reset();
}

GOVEdit::Result GOVRenameColorants::ChangeBeginPage(GOPage& page) {
  const auto plate = GAFind<GADict>(page.GetGAObject(), "SeparationInfo"_name);
  const GAObject ink = plate ? plate->Get("DeviceColorant"_name) : GAObject();
  if (!ink.Is(kGAName | kGAString)) return kUnchanged;
  // DeviceColorant may be a name or a string, and the new value is written back in the type that
  // was found.
  const bool isName = ink.Is(kGAName);
  const std::optional<GBuffer>& name =
      FindNewName(isName ? GAName::FromObject(ink).GetName().GetText() : GAString::FromObject(ink).GetBytes());
  if (!name) return kUnchanged;
  const GADoc doc = plate->GetDoc();
  const GADict renamed = GOCopyDict(*plate, kGADirect);  // other pages may share the old one
  renamed.Put("DeviceColorant"_name, isName ? GAObject(GAName(doc, *name)) : GAObject(GAString(doc, *name)));
  if (const GAObject space = plate->Get("ColorSpace"_name); space.Is(kGAArray)) {
    const auto described = GOSpaceAs<GOSpecialColorSpace>(GOObjectFactory::GetInstance()->CreateColorSpace(space));
    // ReplaceSpace is called directly here, so a refusal is not filed; the copied dictionary then
    // keeps the ColorSpace entry it had.
    const GOColorSpaceRef replaced = described ? ReplaceSpace(described, GOColorUse::kPath).space : nullptr;
    if (replaced) {
      GAObject object = replaced->GetObject();
      object.CopyIntoDoc(doc);  // it may lie among the resources of a page
      renamed.Put("ColorSpace"_name, object);
    }
  }
  page.GetGAObject().Put("SeparationInfo"_name, renamed);
  return Changed();
}

// The reference stays good while further names are added, since unordered_map does not move its
// elements. ChangeBeginPage relies on this: it holds the new name while ReplaceSpace may ask for
// others. A name that would become itself is stored as nothing, so a value means a real change.
const std::optional<GBuffer>& GOVRenameColorants::FindNewName(const GBuffer& name) {
  const auto known = names_->find(name);
  if (known != names_->end()) return known->second;
  std::optional<GBuffer> found = MakeNewName(name);
  if (found == name || (found && found->IsEmpty())) found.reset();  // an ink without a name gets no plate
  return names_->emplace(name, std::move(found)).first->second;
}

const GOVInksOfPages& GOVRenameColorants::GetInksBefore() {
  if (!*inksBefore_) inksBefore_->emplace(GOContextStack::GetCurrentDocument()->GetGADocRef());
  return **inksBefore_;
}

// Null where the document has no ink of this name yet.
GOColorSpaceRef& GOVRenameColorants::FindInk(const GBuffer& name) {
  // The empty entry is made before the search, so the pages are searched once for each name even
  // when nothing is found.
  const auto [known, isNew] = inks_->try_emplace(name);
  if (isNew) {
    // A space that gets another name itself can't define this ink. With "A" to "B" and "B" to "C",
    // the old space of "B" will be "C", so it must not become the definition of the new "B".
    const auto stays = [&](const GOSeparationSpace& space) { return !FindNewName(space.GetColorantName()); };
    known->second = GetInksBefore().Find(name, stays);
  }
  return known->second;
}

void GOVRenameColorants::DescribeInk(GODeviceNSpace& space, const GBuffer& name) {
  const GOColorSpaceRef own = space.GetColorantSpace(name);
  if (!own) return;
  // The description in the mixture gives way to the shared definition, or becomes it when there is
  // none yet.
  GOColorSpaceRef& ink = FindInk(name);
  if (ink) {
    space.AddColorant(*ink->As<GOSeparationSpace>());
  } else {
    ink = own;
  }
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
    // If "Blue" becomes "Red" beside a "Red" that stays, the second "Red" is found in names and
    // the whole space is refused. Only None may stand there more than once.
    if (kind != kGONoneColorant && std::ranges::count(names, name) > 0) {
      // A space that is wrong already is not this fix's business.
      return renames.IsEmpty() ? Replacement() : Replacement{.refusal = &GOVColorantTexts::kDuplicateInDeviceN};
    }
    names.Append(name);
  }
  if (renames.IsEmpty()) return {};
  // A Separation space has one colorant, so names[0] is its new name. The pointer into inks_ is
  // still good when the copy is stored below, as elements of an unordered_map stay in place.
  GOColorSpaceRef* const ink = isDeviceN ? nullptr : &FindInk(names[0]);
  if (ink && *ink) return {*ink};
  const GSharedObject<GOSpecialColorSpace> copy = CopySpace(*space);
  copy->RenameColorants(renames);
  if (ink) *ink = copy;
  if (auto* const mixed = copy->As<GODeviceNSpace>()) {
    for (const auto& rename : renames) DescribeInk(*mixed, rename.value);
  }
  return {GOColorSpaceRef(copy)};
}
