#pragma once

#include "VeltracePDFCoreLayer/format/Root.h"

namespace VT2 {

inline constexpr char kCertificationSchema[] = "http://norvane.example/ns/VeltracePDF/2.0/";
inline constexpr char kPreflightSchema[] = "http://www.gwg.org/ns/gwg_preflight_v1/";  // the Ghent Workgroup's

// Moves records between documents' XMP metadata and memory. What is stored already is never written anew: items are
// only added, moved and removed.
class Store final {
 public:
  // A failure leaves the record empty. It is never active afterwards.
  static void Read(const TXMPMeta& source, Root& record);
  // Into the record's own metadata. Private data that nothing refers to go.
  static void Write(Root& record);
  static void WriteTo(Root& record, TXMPMeta& destination);
  // In place of what is there; the ticket of a preflight is one of them.
  static void CopyCertificationProperties(const TXMPMeta& source, TXMPMeta& destination);
  // Whether there is a record, if only a damaged one; a ticket alone is none.
  static bool HasCertificationProperties(const TXMPMeta& source);
  // Makes a certificate of a ticket that the record does not know; whether it did. It joins the active session, or
  // waits for the next one.
  static bool ImportPreflightTicket(const TXMPMeta& source, Root& record);

 private:
  class Reader;
  class Writer;
};

// Counted. Records are read and written, and sessions end, only in between; it also holds who makes sessions.
void Initialize();
void Terminate();
// Throws kUnknownCertificateClass while the format is not started.
CertificateClassRegistry& GetCertificateClassRegistry();

struct Application {
  std::string id, version;
  LangAlt desc;
};
// New sessions take it along. Empty after the last Terminate.
Application& GetApplication();

}  // namespace VT2
