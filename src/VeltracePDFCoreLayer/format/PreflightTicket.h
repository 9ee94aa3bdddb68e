#pragma once

#include <optional>
#include <string>

#include "VeltracePDFCoreLayer/format/Root.h"

namespace VT2 {

// The Ghent Workgroup's proof of preflight: what a document was checked with, when and with which result. It stands at
// the top of the metadata, where other tools see it, and mirrors the newest certificate that says the same.
struct PreflightTicket {
  std::string profileName, profileCreator, profileCreatorVersion, profileFormatVersion;
  CertificateState results = CertificateState::kUnknown;
  std::string resultsDescription;  // the only one that may be empty
  Time executedDate;
  std::string profileFingerprint;
  bool operator==(const PreflightTicket&) const = default;
};

// An incomplete or invalid one counts as none.
std::optional<PreflightTicket> ReadPreflightTicket(const TXMPMeta& xmp);
// Takes the ticket away when the record has no proof that still holds.
void WritePreflightTicket(Root& record, TXMPMeta& xmp);
void CopyTicketProperties(const TXMPMeta& source, TXMPMeta& target);

bool IsValidProofOfPreflight(const Certificate& certificate);
// To be added to the record, in place of those that earlier tickets gave; null when its newest one says the same.
GSharedObject<Certificate> CertificateForTicket(const PreflightTicket& ticket, Root& record);
void RemoveTicketCertificates(Root& record);

}  // namespace VT2
