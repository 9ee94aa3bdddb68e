/*
 * Two checks judge the OPI dictionaries of images and forms, and each sends both kinds of object
 * through one private method. The first reads the 1.3 and 2.0 references and asks the host
 * callback, or the disk when no callback is set, whether a file is missing. The second works out
 * which version keys are present, looking to the forms around an object that has no dictionary of
 * its own, and compares them with the wanted kind. InterpretEntry of either check turns an entry
 * stored earlier into text.
 */
#include "PDFObjectActions/checks/images/GOVCheckOPI.h"

#include <algorithm>
#include <optional>
#include <span>

#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "PDFObjectActions/selectors/images/GOVSelectObjectsWithOPI.h"
#include "PDFObjectActions/support/images/GOVOPIReference.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/core/GOHostCallbacks.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "VisitorFrameworkLayer/frame/GOVOldEntry.h"

namespace {

// Without its folders.
GString GetOPIFileName(const GOOPIFileNames& names) {
  // The first name that is not empty wins, so the order of this list sets the priority.
  for (const GBuffer* path : {&names.file, &names.dos, &names.mac, &names.unixName}) {
    if (path->IsEmpty()) continue;
    const GString text = GString::FromBytesDetectEncoding(*path);
    // Separators are tried by kind, not by position: "C:\ads\car.tif" gives "car.tif", but
    // "Disk:ads/car.tif" gives "ads/car.tif", as the colon is tried before the slash.
    for (const char separator : {'\\', ':', '/'}) {
      if (const std::int32_t at = text.FindLastChar(separator); at >= 0) return text.Mid(at + 1);
    }
    return text;
  }
  // Reached when all four names are empty, as for the default GOOPIFileNames that stands in when
  // there is no reference.
  return GString("?");
}

// Guards the use of a kind as an index into kKinds and kReadoutKinds, since a stored value can be
// out of range.
bool IsOPIKind(std::int32_t kind) { return kind >= GOOpiInfo::kNone && kind <= GOOpiInfo::kBothVersions; }

}  // namespace

GOVCheckCallbackOPI::GOVCheckCallbackOPI()
    : GOVClass({.id = 1205,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kRenderingContent,
                .kinds = GOVKinds::kAllContents,
                .barrier = GOVBarrier::kShares}) {
  SetSelector(std::make_unique<GOVSelectObjectsWithOPI>());
}

void GOVCheckCallbackOPI::CheckImage(GOImage& image) { CheckOPIDictionary(image.GetOPI()); }
void GOVCheckCallbackOPI::CheckBeginForm(GOForm& form) { CheckOPIDictionary(form.GetOPI()); }

void GOVCheckCallbackOPI::CheckOPIDictionary(const GAObject& opi) {
  if (!opi.Is(kGADict)) return;
  const GADict versions = GADict::FromObject(opi);
  const std::optional<GOVOPIReference> old = GOVReadOPIReference(versions, "1.3"_name),
                                       recent = GOVReadOPIReference(versions, "2.0"_name);
  // A version without a reference does not count as missing. The folder of the document is passed
  // along for resolving the file specification.
  const auto isMissing = [&](const std::optional<GOVOPIReference>& reference) {
    const GPathName folder = versions.GetDoc().GetPathName().GetParent();
    return reference && !GFileSystem::FileExistsNoThrow(GOOpiInfo::FileSpecToPath(reference->fileSpec, folder));
  };
  // A host replaces the disk test entirely and gets null for a version that is absent. Without a
  // host, one missing file of either version is enough for a finding.
  GOCallbackCheckOPI* host = GOCallbackCheckOPI::Current();
  if (host ? host->CheckOPI(old ? &old->names : nullptr, recent ? &recent->names : nullptr)
           : isMissing(old) || isMissing(recent))
    Finding().Value("OPIPath", GetOPIFileName(old ? old->names : recent ? recent->names : GOOPIFileNames()));
}

void GOVCheckCallbackOPI::InterpretEntry(GOVOldEntry& entry) {
  constexpr std::int32_t kPathTag = 17;
  entry.PutAtObject(kReadout.Format(entry.GetText(kPathTag)), 1);
}

GOVCheckOPIType::GOVCheckOPIType(GOOpiInfo::Kind wanted)
    : GOVClass({.id = 1190,
                .name = kName,
                .finding = kOther,
                .certify = GOVCertify::kMetadata,
                .kinds = GOVKinds::kAllContents,
                .barrier = GOVBarrier::kShares}),
      wanted_(wanted) {
  SetSelector(std::make_unique<GOVSelectObjectsWithOPI>());
  Ready();
}

void GOVCheckOPIType::CreateMessages() {
  if (IsOPIKind(wanted_)) Constant("ReferenceOPIType", kKinds[wanted_]);
}

void GOVCheckOPIType::CheckImage(GOImage& image) { CheckVersion(image.GetOPI()); }
void GOVCheckOPIType::CheckBeginForm(GOForm& form) { CheckVersion(form.GetOPI()); }

void GOVCheckOPIType::CheckVersion(GAObject opi) {
  const std::span<GOForm* const> forms = GOContextStack::GetForms();
  // The walk starts at the end of the stack and the first dictionary met is kept, so the object's
  // own comes before that of a form around it.
  for (auto form = forms.rbegin(); form != forms.rend(); ++form) {
    if (!opi.Is(kGADict)) opi = (*form)->GetOPI();
  }
  if (!opi.Is(kGADict) || !IsOPIKind(wanted_)) return;
  const GADict versions = GADict::FromObject(opi);
  const std::int32_t found = (versions.Get("1.3"_name).Is(kGADict) ? GOOpiInfo::kVersion13 : 0) |
                             (versions.Get("2.0"_name).Is(kGADict) ? GOOpiInfo::kVersion20 : 0);
  // Wanting both versions is met by either one. Any other kind must match exactly: with 1.3
  // wanted, an object that has 1.3 and 2.0 is reported too.
  if (wanted_ == GOOpiInfo::kBothVersions ? found == GOOpiInfo::kNone : found != wanted_) Finding();
}

void GOVCheckOPIType::InterpretEntry(GOVOldEntry& entry) {
  constexpr std::int32_t kWantedTag = 16;
  const std::int32_t wanted = entry.GetInteger(kWantedTag);
  entry.PutAtObject(wanted == GOOpiInfo::kNone
                        ? kUsedReadout.ToString()
                        : kOtherReadout.Format(IsOPIKind(wanted) ? kReadoutKinds[wanted].ToString() : GString()));
}

const GOVRegistration<GOVCheckCallbackOPI> kRegisterCheckCallbackOPI;
const GOVRegistration<GOVCheckOPIType> kRegisterCheckOPIType;
