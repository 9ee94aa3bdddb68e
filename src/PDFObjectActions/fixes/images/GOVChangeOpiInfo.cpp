/*
 * Writes other file names into the OPI dictionaries of images and forms. ChangeXObject works out
 * one new dictionary for each XObject, with the names from FindNames, and keeps it in work_ until
 * the run ends. Where the same XObject comes up again, the stored result is used.
 */
#include "PDFObjectActions/fixes/images/GOVChangeOpiInfo.h"

#include "PDFObjectActions/support/images/GOVOPIReference.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "pdf-core/graph/GAClone.h"

namespace {

// A host may answer with the names that are there, or name a version that is not.
bool HaveSameFilePaths(const GADict& a, const GADict& b) {
  GOOpiInfo ofA, ofB;
  ofA.ReadFromDict(a);
  ofB.ReadFromDict(b);
  return ofA.filePath == ofB.filePath && ofA.filePath20 == ofB.filePath20;
}

}  // namespace

GOVChangeOpiInfo::GOVChangeOpiInfo()
    : GOVClass({.id = 2061,
                .name = kName,
                .finding = kFinding,
                .readout = kReadout,
                .certify = GOVCertify::kMetadata | GOVCertify::kRenderingContent,
                .kinds = GOVKinds::kAllContents}) {}

GOVChangeOpiInfo::GOVChangeOpiInfo(const GOOpiInfo& info) : GOVChangeOpiInfo() {
  askHost_ = false;
  info_ = info;
}

GOOpiInfo GOVChangeOpiInfo::FindNames(const GADict& opi) const {
  GOCallbackChangeOPI* const host = GOCallbackChangeOPI::Current();
  if (!askHost_ || !host) return info_;
  const std::optional<GOVOPIReference> old = GOVReadOPIReference(opi, "1.3"_name),
                                       recent = GOVReadOPIReference(opi, "2.0"_name);
  GOOpiInfo info;
  // When the host returns true, whatever names it has filled in are dropped.
  if (host->ChangeOPI(old ? &old->names : nullptr, recent ? &recent->names : nullptr, info.filePath, info.filePath20)) {
    return {};
  }
  // The kind is put together from the names that came back: with filePath empty and filePath20
  // filled it is kVersion20 alone.
  info.kind = static_cast<GOOpiInfo::Kind>((info.filePath.IsEmpty() ? GOOpiInfo::kNone : GOOpiInfo::kVersion13) |
                                           (info.filePath20.IsEmpty() ? GOOpiInfo::kNone : GOOpiInfo::kVersion20));
  return info;
}

GOVEdit::Result GOVChangeOpiInfo::ChangeXObject(GOXObject& object) {
  if (!object.GetOPI().Is(kGADict)) return kUnchanged;
  // The new entry starts as the null object and stays so when there is no new name or the names
  // are the same as before. Later visits then end at the null test below.
  const auto inserted = work_->dictionaries.try_emplace(object.GetXObjectResource()->GetObject());
  GAObject& known = inserted.first->second;
  if (inserted.second) {
    GAObject copy = object.GetOPI();
    const GADict old = GADict::FromObject(copy);
    const GOOpiInfo info = FindNames(old);
    if (info.kind != GOOpiInfo::kNone) {
      GAShallowCloneStrategy strategy;
      // The names go into a copy, since the comparison below still needs the old ones and other
      // objects may share the dictionary.
      copy.ReplaceWithCopy(strategy, copy.GetDoc());
      const GADict renamed = GADict::FromObject(copy);
      info.WriteFilePaths(renamed);
      if (!HaveSameFilePaths(old, renamed)) known = copy;
    }
  }
  if (known.IsNull()) return kUnchanged;
  const auto change = [&] { return object.SetOPI(known), true; };
  auto* const image = dynamic_cast<GOImage*>(&object);
  // The memo takes images only, so a form is changed directly.
  return Changed(image ? work_->images.Change(*image, change, GOVImageMemo::kSamples) : change());
}

const GOVRegistration<GOVChangeOpiInfo> kRegisterChangeOpiInfo;
