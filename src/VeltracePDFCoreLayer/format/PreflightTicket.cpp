/*
 * Converts between the proof-of-preflight properties at the top of the metadata, a ticket in
 * memory and a certificate of the record. One table of properties drives reading, writing, copying
 * and deleting, so these agree on what belongs to a ticket. Writing goes from the record's latest
 * valid proof to the metadata; in the other direction, a ticket is read, compared with the newest
 * certificate and turned into a new one if they differ. The caller then changes the record.
 */
#include "VeltracePDFCoreLayer/format/PreflightTicket.h"

#include "PDFObjectLayer/metadata/TXMPUtils.h"
#include "VeltracePDFCoreLayer/format/Exception.h"
#include "VeltracePDFCoreLayer/format/Store.h"
#include "VeltracePDFCoreLayer/format/XMPFields.h"

namespace {

using VT2::PreflightTicket;

constexpr char kTicketID[] = "org.gwg.proof-of-preflight";
// These names are compared by address further down, not by content, so the table and the
// comparisons must use the same constants. A literal with the same letters in either place might
// not match.
constexpr char kResults[] = "preflight_results";
constexpr char kExecutedDate[] = "preflight_executed_date";
constexpr char kResultsDescription[] = "preflight_results_description";

constexpr struct {
  const char* name;
  std::string PreflightTicket::*text;  // null for what is none in memory
} kProperties[] = {{"profile_name", &PreflightTicket::profileName},
                   {"profile_creator", &PreflightTicket::profileCreator},
                   {"profile_creator_version", &PreflightTicket::profileCreatorVersion},
                   {"profile_format_version", &PreflightTicket::profileFormatVersion},
                   {kResults, nullptr},
                   {kResultsDescription, &PreflightTicket::resultsDescription},
                   {kExecutedDate, nullptr},
                   {"profile_fingerprint", &PreflightTicket::profileFingerprint}};

// Texts in several languages shrink to their default text here, so tickets compare equal even if
// other translations differ.
PreflightTicket MakeTicket(const VT2::Certificate& certificate) {
  return {.profileName = VT2::GetDefaultLangAltText(certificate.dataDesc),
          .profileCreator = VT2::GetDefaultLangAltText(certificate.implDesc),
          .profileCreatorVersion = certificate.implVersion,
          .profileFormatVersion = certificate.typeVersion,
          .results = certificate.GetState(),
          .resultsDescription = VT2::GetDefaultLangAltText(certificate.stateDesc),
          .executedDate = certificate.time,
          .profileFingerprint = certificate.fingerprint};
}

GSharedObject<VT2::Certificate> MakeCertificate(const PreflightTicket& ticket) {
  GSharedObject<VT2::Certificate> certificate(new VT2::PreflightCertificate);
  certificate->dataDesc = VT2::LangAltFromText(ticket.profileName);
  certificate->implDesc = VT2::LangAltFromText(ticket.profileCreator);
  certificate->implVersion = ticket.profileCreatorVersion;
  certificate->typeVersion = ticket.profileFormatVersion;
  certificate->SetState(ticket.results);
  certificate->stateDesc = VT2::LangAltFromText(ticket.resultsDescription);
  certificate->time = ticket.executedDate;
  certificate->fingerprint = ticket.profileFingerprint;
  // IsTicketCertificate later recognizes the certificate by this identifier in both fields.
  certificate->typeID = certificate->implID = kTicketID;
  certificate->typeDesc = VT2::LangAltFromText("GWG Universal Proof of Preflight ticket");
  certificate->statementDesc = VT2::LangAltFromText("Conforms to the " + ticket.profileName + " preflight profile");
  return certificate;
}

// All these conditions must hold, so that a proof which came about in another way, covers only
// some zones or carries data of its own isn't taken for a mere copy of a ticket.
bool IsTicketCertificate(const VT2::Certificate& certificate) {
  const auto* preflight = dynamic_cast<const VT2::PreflightCertificate*>(&certificate);
  return preflight && preflight->isProofOfPreflight && certificate.classVersion == "1" &&
         certificate.typeID == kTicketID && certificate.implID == kTicketID &&
         certificate.zones == VT2::Zones{VT2::kAllZones} && certificate.data.empty();
}

}  // namespace

std::optional<PreflightTicket> VT2::ReadPreflightTicket(const TXMPMeta& xmp) {
  PreflightTicket ticket;
  for (const auto& [name, member] : kProperties) {
    std::string text;
    xmp.GetProperty(kPreflightSchema, name, &text);
    // An absent property leaves the text empty, so absent and empty count the same. Only the
    // description of the results may be missing.
    if (text.empty() && name != kResultsDescription) return {};
    // A state or date that can't be interpreted makes the whole ticket count as none, instead of
    // passing the exception to the caller.
    try {
      if (member) ticket.*member = text;
      if (name == kResults) ticket.results = StateFromText(text);
      if (name == kExecutedDate) ticket.executedDate = TimeFromXMPDate(TXMPUtils::ConvertToDate(text));
    } catch (const Exception&) {
      return {};
    } catch (const XMP_Error&) {
      return {};
    }
  }
  // A state can be readable and still be unknown, which proves nothing.
  if (ticket.results == CertificateState::kUnknown) return {};
  return ticket;
}

void VT2::WritePreflightTicket(Root& record, TXMPMeta& xmp) {
  const Certificate* certificate = record.GetLatestProofOfPreflight();
  // Deleting comes before the check for a certificate, so that an outdated ticket goes even if
  // nothing replaces it, and an old description doesn't survive beside new results that have none.
  for (const auto& property : kProperties) xmp.DeleteProperty(kPreflightSchema, property.name);
  if (!certificate) return;
  const PreflightTicket ticket = MakeTicket(*certificate);
  for (const auto& [name, member] : kProperties) {
    if (name == kResults) {
      xmp.SetProperty(kPreflightSchema, name, StateToText(ticket.results));
    } else if (name == kExecutedDate) {
      // The date is present, because IsValidProofOfPreflight demands a time of the certificate
      // that was chosen.
      xmp.SetProperty_Date(kPreflightSchema, name, XMPDateFromTime(*ticket.executedDate));
    } else if (name != kResultsDescription || !(ticket.*member).empty()) {
      xmp.SetProperty(kPreflightSchema, name, ticket.*member);
    }
  }
}

void VT2::CopyTicketProperties(const TXMPMeta& source, TXMPMeta& target) {
  // Otherwise each property would be deleted before it is read, and the ticket would be lost.
  if (&source == &target) return;
  for (const auto& property : kProperties) {
    std::string text;
    target.DeleteProperty(kPreflightSchema, property.name);
    // A property that the source lacks stays deleted in the target. The texts are copied
    // unchecked, so an invalid ticket remains invalid.
    if (source.GetProperty(kPreflightSchema, property.name, &text)) {
      target.SetProperty(kPreflightSchema, property.name, text);
    }
  }
}

bool VT2::IsValidProofOfPreflight(const Certificate& certificate) {
  const auto* preflight = dynamic_cast<const PreflightCertificate*>(&certificate);
  return preflight && preflight->isProofOfPreflight && !certificate.dataDesc.empty() && !certificate.implDesc.empty() &&
         !certificate.implVersion.empty() && !certificate.typeVersion.empty() && !certificate.fingerprint.empty() &&
         certificate.GetState() != CertificateState::kUnknown && certificate.time && !certificate.IsInvalidated();
}

GSharedObject<VT2::Certificate> VT2::CertificateForTicket(const PreflightTicket& ticket, Root& record) {
  const Certificate* newest = nullptr;
  for (const Certificate* certificate : record.GetCertificates()) {
    // Certificates of every class compete here, and of equal times the later in the document's
    // order wins. If the newest is no valid proof, a new certificate is made even where an older
    // one matches the ticket.
    if (!newest || certificate->time >= newest->time) newest = certificate;
  }
  if (newest && IsValidProofOfPreflight(*newest) && MakeTicket(*newest) == ticket) return nullptr;
  return MakeCertificate(ticket);
}

void VT2::RemoveTicketCertificates(Root& record) {
  // GetCertificates returns a vector of its own, so removing doesn't disturb the loop. The
  // record's list still holds the removed objects until it is next synchronized.
  for (Certificate* certificate : record.GetCertificates()) {
    if (IsTicketCertificate(*certificate)) record.RemoveCertificate(*certificate);
  }
}
