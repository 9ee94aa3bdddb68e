/*
 * Joins the two generations of a running session, passing comment and times to both parts and
 * presenting one list of certificates. The list is built on first use and has the same order as
 * the second part's record, so that an index means the same certificate in both; adding, removing
 * and moving therefore change both lists alike. The first generation's preflight data appear in it
 * as a composite over their counterpart. Before a save, that composite is attached to the
 * preflight certificate or detached from the first generation, and a reset afterwards makes the
 * next access build the list anew.
 */
#include "VeltracePDFCoreLayer/sessions/GvwActiveSession.h"

#include <algorithm>

#include "VeltracePDFCoreLayer/certificates/GvwCertificateLegacyPreflight.h"
#include "VeltracePDFCoreLayer/format/Root.h"
#include "VeltracePDFCoreLayer/manager/GvwCoreLayer.h"
#include "VeltracePDFCoreLayer/manager/GvwSessionManager.h"

namespace {

GvwCertificateID GetPreflightID() { return GvwCertificateLegacyPreflight::GetPreflightCertificateID(); }

// Whether it stands for preflight data of the first generation.
bool IsLegacyCertificate(const GvwCertificate& certificate) {
  if (!certificate.GetCertificateID().Matches(GetPreflightID())) return false;
  GBuffer mark;
  GvwDataStorage storage = GvwDataStorage::kText;
  certificate.GetData("Legacy"_name, mark, storage);
  // The mark stays empty where the certificate has no such entry, which counts as not legacy.
  return mark == "true";
}

// Copies result, texts, data, fingerprint and zones. An invalidated source passes on
// kNotPreflighted instead of its old result. Without `clear`, data that the target already has
// stay beside the copied ones; AttachLegacyCertificate needs this to keep the "Legacy" mark of a
// certificate it has just created.
void CopyCertificate(const GvwCertificate& source, GvwCertificate& target, bool clear) {
  target.SetResult(source.IsInvalidated() ? GvwCertificateResult::kNotPreflighted : source.GetResult());
  GString text;
  source.GetStateDescription(text);
  target.SetStateDescription(text);
  if (clear) target.ClearData();
  source.CopyDataTo(target);
  source.GetDataDescription(text);
  target.SetDataDescription(text);
  GBuffer fingerprint;
  source.GetFingerprint(fingerprint);
  target.SetFingerprint(fingerprint);
  std::uint32_t zones = 0;
  source.GetZones(zones);
  target.SetZones(zones);
  source.GetStatementDescription(text);
  target.SetStatementDescription(text);
}

}  // namespace

GvwActiveSession::GvwActiveSession(GvwSessionManager& manager, GvwSessionCertify1* previous)
    : manager_(manager), part1_(manager, previous), part2_(manager), logger_(manager.GetDoc(), *part1_.GetEditLog()) {
  SetStartTime(GDateTime::Now());
}

GvwActiveSession::~GvwActiveSession() = default;

void GvwActiveSession::SetComment(const GString& text) {
  // Converted once, so that both generations store the same text.
  const GString comment = GvwToStorable(text);
  part1_.SetComment(comment);
  part2_.SetComment(comment);
}

void GvwActiveSession::SetStartTime(const GDateTime& time) {
  part1_.SetStartTime(time);
  part2_.SetStartTime(time);
}

void GvwActiveSession::SetEndTime(const GDateTime& time) {
  part1_.SetEndTime(time);
  part2_.SetEndTime(time);
}

// Creates the first generation's preflight data if there are none yet. The composite gets a
// pointer to `current`, which must stay alive as long as legacy_ does.
GvwCertificate* GvwActiveSession::JoinLegacy(GvwCertificate& current) {
  legacy_ = std::make_unique<GvwCertificateComposite>(part1_.GetLegacyPreflight(true), &current);
  return legacy_.get();
}

std::unique_ptr<GvwCertificateInSession> GvwActiveSession::CreateLegacyCertificate() {
  auto certificate = std::make_unique<GvwCertificateInSession>(manager_, GetPreflightID());
  // By this mark a later build recognises the certificate as the counterpart and joins it again
  // instead of adding another.
  certificate->SetData("Legacy"_name, GBuffer("true"), GvwDataStorage::kText);
  return certificate;
}

void GvwActiveSession::BuildCertificates() {
  if (built_) return;
  // Adding a missing counterpart below marks the record as modified, though the caller merely
  // wanted to see the list.
  const GAKeepModifiedScope keep(manager_.GetDoc());
  certificates_.clear();
  for (GvwCertificateInSession* certificate : part2_.GetCertificates()) {
    // The first marked certificate is joined; any further ones are listed as they are, since there
    // is one composite at most.
    const bool isLegacy = !legacy_ && IsLegacyCertificate(*certificate);
    certificates_.push_back(isLegacy ? JoinLegacy(*certificate) : certificate);
  }
  // First generation data without a marked counterpart get one here, at the end of the list, with
  // the result and texts they have.
  if (const GvwCertificate* data = legacy_ ? nullptr : part1_.GetLegacyPreflight(false)) {
    std::unique_ptr<GvwCertificateInSession> added = CreateLegacyCertificate();
    added->SetResult(data->GetResult());
    GString text;
    data->GetStatementDescription(text);
    added->SetStatementDescription(text);
    data->GetStateDescription(text);
    added->SetStateDescription(text);
    data->GetDataDescription(text);
    added->SetDataDescription(text);
    certificates_.push_back(JoinLegacy(part2_.InsertCertificate(part2_.GetCertificateCount(), std::move(added))));
  }
  built_ = true;
}

void GvwActiveSession::ResetCertificates() {
  if (!built_) return;
  // The list points to the composite and the wrappers, and the composite to a wrapper, so they go
  // in this order and nothing is left pointing to a deleted object.
  certificates_.clear();
  legacy_.reset();
  part2_.ClearWrappers();
  built_ = false;
}

const std::vector<GvwCertificate*>& GvwActiveSession::GetCertificates() {
  BuildCertificates();
  return certificates_;
}

// Gives the size of the list when the composite isn't in it, so callers check legacy_ first and
// ask before they reset it.
std::int32_t GvwActiveSession::GetLegacyIndex() const {
  const auto at = std::find(certificates_.begin(), certificates_.end(), legacy_.get());
  return static_cast<std::int32_t>(at - certificates_.begin());
}

void GvwActiveSession::AddCertificate(std::unique_ptr<GvwCertificateInSession> certificate) {
  BuildCertificates();
  certificates_.push_back(&part2_.InsertCertificate(part2_.GetCertificateCount(), std::move(certificate)));
}

void GvwActiveSession::RemoveCertificate(std::int32_t index) {
  BuildCertificates();
  if (legacy_ && certificates_[index] == legacy_.get()) {
    // Without this the first generation would still have its data, and the next build would bring
    // the certificate back.
    part1_.CloseLegacyPreflight();
    legacy_.reset();
  }
  certificates_.erase(certificates_.begin() + index);
  part2_.RemoveCertificate(index);
}

std::int32_t GvwActiveSession::MoveCertificate(std::int32_t index, std::int32_t distance) {
  BuildCertificates();
  const std::int32_t target = part2_.MoveCertificate(index, distance);
  // Repeats on this list what the second part did to its own, with the wrapped target it returned.
  GvwCertificate* moved = certificates_[index];
  certificates_.erase(certificates_.begin() + index);
  certificates_.insert(certificates_.begin() + target, moved);
  return target;
}

std::int32_t GvwActiveSession::FindCertificate(const GvwCertificateID& id) {
  BuildCertificates();
  for (std::size_t i = 0; i < certificates_.size(); ++i) {
    if (certificates_[i]->GetCertificateID().Matches(id)) return static_cast<std::int32_t>(i);
  }
  return -1;
}

// The record knows its own certificate objects but not the composite, so the proof is translated
// by its position. If it is the counterpart of the first generation's data, the caller gets the
// composite.
GvwCertificate* GvwActiveSession::GetCurrentCertificate() {
  BuildCertificates();
  const VT2::Certificate* proof = manager_.GetRecord().GetLatestProofOfPreflight();
  const std::vector<VT2::Certificate*> all = manager_.GetRecord().GetCertificates();
  const auto at = std::find(all.begin(), all.end(), proof);
  const auto index = static_cast<std::size_t>(at - all.begin());
  return at != all.end() && index < certificates_.size() ? certificates_[index] : nullptr;
}

void GvwActiveSession::CompleteCertificates() {
  for (GvwCertificate* certificate : GetCertificates()) {
    const GvwCertificateID& id = certificate->GetCertificateID();
    if (id.description.IsEmpty()) certificate->SetTypeDescription(GString::FromUTF8(id.type.View()));
    GString statement;
    certificate->GetStatementDescription(statement);
    // A statement that is there is written back unchanged; an empty one is replaced by the
    // description of the type.
    certificate->SetStatementDescription(statement.IsEmpty() ? id.description : statement);
  }
}

bool GvwActiveSession::InvalidateCertificates(std::uint32_t categories) {
  BuildCertificates();
  const bool changed = manager_.GetRecord().RegisterChanges(GvwCoreLayer::MaskToZones(categories));
  std::uint32_t zones = 0;
  if (legacy_) legacy_->GetZones(zones);
  // The first generation has one state for the whole document, so it falls back as soon as one
  // zone is concerned: zones 6 and categories 4 share a bit, zones 6 and categories 1 don't. The
  // return value tells of the second generation alone.
  if ((zones & categories) != 0) part1_.SetState(GvwDocumentState::kNotPreflighted);
  return changed;
}

bool GvwActiveSession::DetachLegacyCertificate() {
  BuildCertificates();
  if (!legacy_) return false;
  const GAKeepModifiedScope keep(manager_.GetDoc());
  auto plain = std::make_unique<GvwCertificateInSession>(manager_, legacy_->GetCertificateID());
  CopyCertificate(*legacy_, *plain, true);
  // The copy brought the mark along; with it, the next build would join this certificate to the
  // first generation again.
  plain->RemoveData("Legacy"_name);
  // Index and contents are taken while the composite still exists. The replacement then goes to
  // the same place, so the list needs no more than a new pointer there.
  const std::int32_t index = GetLegacyIndex();
  legacy_.reset();
  part1_.CloseLegacyPreflight();
  part2_.RemoveCertificate(index);
  certificates_[index] = &part2_.InsertCertificate(index, std::move(plain));
  return true;
}

bool GvwActiveSession::AttachLegacyCertificate() {
  const std::int32_t index = FindCertificate(GetPreflightID());
  // Without a preflight certificate there is nothing to attach to, so remaining first generation
  // data, if any, are detached.
  if (index < 0) return DetachLegacyCertificate();
  GvwCertificate* found = certificates_[index];
  if (found == legacy_.get()) return false;
  const GAKeepModifiedScope keep(manager_.GetDoc());
  if (!legacy_) {
    std::unique_ptr<GvwCertificateInSession> current = CreateLegacyCertificate();
    // The new certificate is joined before it is in the record, so that a copy that fails leaves
    // both lists as they were.
    JoinLegacy(*current);
    try {
      CopyCertificate(*found, *legacy_, false);
    } catch (...) {  // such as without room for temporary files; the session goes on
      // The composite goes first, as it points to both the first generation's certificate and
      // `current`, which is destroyed when the exception leaves this block.
      legacy_.reset();
      part1_.CloseLegacyPreflight();
      throw;
    }
    part2_.RemoveCertificate(index);
    part2_.InsertCertificate(index, std::move(current));
    certificates_[index] = legacy_.get();
    return true;
  }
  // The two change contents and places.
  GvwCertificateInSession parked(manager_, GetPreflightID());
  // Exchanges the contents by way of a third certificate, which must not carry the mark over to
  // the plain one.
  CopyCertificate(*legacy_, parked, true);
  parked.RemoveData("Legacy"_name);
  CopyCertificate(*found, *legacy_, true);
  CopyCertificate(parked, *found, true);
  // Contents have changed sides, so the places do too, and the list reads as before. With A F B L,
  // index is 1 and place 3: moving L by -2 gives A L F B, which pushes F to index + 1, and moving
  // F from 2 by 1 gives A L B F.
  const std::int32_t place = GetLegacyIndex();
  MoveCertificate(place, index - place);
  MoveCertificate(index + 1, place - (index + 1));
  return true;
}
