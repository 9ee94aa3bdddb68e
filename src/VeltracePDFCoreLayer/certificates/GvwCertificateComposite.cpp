/*
 * Presents two certificates, legacy_ and current_, as a single one. Most properties live in
 * current_; the descriptive texts and the time fall back to legacy_ when current_ has none. The
 * result is written to both and read from legacy_, which also supplies the session. Named data
 * items are divided between the two by GetKeeper.
 */
#include "VeltracePDFCoreLayer/certificates/GvwCertificateComposite.h"

#include "pdf-core/objects/GADoc.h"

// This list decides where an item is stored and looked up. Once a name is added or removed, items
// saved under it before are sought in the other certificate and not found.
bool IsPreflightDataName(const GInternedName& name) {
  return name == "PDFProfile"_name || name == "ReportDatabase1"_name || name == "ReportDatabase2"_name ||
         name == "SignOffDatabase2"_name;
}

// Checking, writing, reading and removing all pass through here, so an item is found again where
// it was put: "PDFProfile" in legacy_, a name outside the list in current_.
GvwCertificate& GvwCertificateComposite::GetKeeper(const GInternedName& name) const {
  return IsPreflightDataName(name) ? *legacy_ : *current_;
}

const GBuffer& GvwCertificateComposite::GetInstanceID() const { return current_->GetInstanceID(); }
GADoc GvwCertificateComposite::GetDocument() const { return current_->GetDocument(); }
const GvwCertificateID& GvwCertificateComposite::GetCertificateID() const { return current_->GetCertificateID(); }
void GvwCertificateComposite::SetTypeVersion(const GBuffer& version) { current_->SetTypeVersion(version); }
void GvwCertificateComposite::SetTypeDescription(const GString& text) { current_->SetTypeDescription(text); }
GvwSession* GvwCertificateComposite::GetSession() const { return legacy_->GetSession(); }

void GvwCertificateComposite::GetImplementationDescription(GString& text) const {
  current_->GetImplementationDescription(text);
  // The test sees whatever the first call left in the text, so the fallback relies on current_
  // emptying it when it has no description. The other descriptions work the same way.
  if (text.IsEmpty()) legacy_->GetImplementationDescription(text);
}

// Both must get the result: GetResult asks only legacy_, and current_ would otherwise keep an
// outdated one.
void GvwCertificateComposite::SetResult(GvwCertificateResult result) {
  legacy_->SetResult(result);
  current_->SetResult(result);
}

GvwCertificateResult GvwCertificateComposite::GetResult() const { return legacy_->GetResult(); }

void GvwCertificateComposite::GetStateDescription(GString& text) const {
  current_->GetStateDescription(text);
  if (text.IsEmpty()) legacy_->GetStateDescription(text);
}

// Only current_ is written, yet the getter prefers it, so the new text hides the legacy one. An
// empty text lets the legacy one show again.
void GvwCertificateComposite::SetStateDescription(const GString& text) { current_->SetStateDescription(text); }

bool GvwCertificateComposite::HasData(const GInternedName& name) const { return GetKeeper(name).HasData(name); }

void GvwCertificateComposite::SetData(const GInternedName& name, const GBuffer& bytes, GvwDataStorage storage) {
  GetKeeper(name).SetData(name, bytes, storage);
}

void GvwCertificateComposite::GetData(const GInternedName& name, GBuffer& bytes, GvwDataStorage& storage) const {
  GetKeeper(name).GetData(name, bytes, storage);
}

void GvwCertificateComposite::RemoveData(const GInternedName& name) { GetKeeper(name).RemoveData(name); }

// The items are spread over both certificates, so clearing one would leave the others behind.
void GvwCertificateComposite::ClearData() {
  current_->ClearData();
  legacy_->ClearData();
}

void GvwCertificateComposite::SetDataDescription(const GString& text) { current_->SetDataDescription(text); }

void GvwCertificateComposite::GetDataDescription(GString& text) const {
  current_->GetDataDescription(text);
  if (text.IsEmpty()) legacy_->GetDataDescription(text);
}

// The fingerprint has no fallback: what legacy_ may hold is not consulted. The same goes for the
// zones below.
void GvwCertificateComposite::SetFingerprint(const GBuffer& bytes) { current_->SetFingerprint(bytes); }
void GvwCertificateComposite::GetFingerprint(GBuffer& bytes) const { current_->GetFingerprint(bytes); }

// Both parts are needed for a complete copy, with current_ written last.
void GvwCertificateComposite::CopyDataTo(GvwCertificate& target) const {
  legacy_->CopyDataTo(target);
  current_->CopyDataTo(target);
}

void GvwCertificateComposite::SetZones(std::uint32_t zones) { current_->SetZones(zones); }
void GvwCertificateComposite::GetZones(std::uint32_t& zones) const { current_->GetZones(zones); }

void GvwCertificateComposite::GetStatementDescription(GString& text) const {
  current_->GetStatementDescription(text);
  if (text.IsEmpty()) legacy_->GetStatementDescription(text);
}

void GvwCertificateComposite::SetStatementDescription(const GString& text) { current_->SetStatementDescription(text); }

bool GvwCertificateComposite::GetTime(GDateTime& time) const {
  // legacy_ is asked only when current_ has no time, and the answer is false only when neither has
  // one.
  return current_->GetTime(time) || legacy_->GetTime(time);
}
