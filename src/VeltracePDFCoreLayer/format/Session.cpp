/*
 * Keeps a session's certificates and their pointers back to it in step, and checks that its
 * identifier and start byte were set.
 */
#include "VeltracePDFCoreLayer/format/Session.h"

#include <algorithm>

#include "VeltracePDFCoreLayer/format/Exception.h"

VT2::Session::~Session() {
  // Certificates are shared and may outlive the session; Root::Synchronize drops those without
  // one.
  for (const auto& certificate : certificates_) certificate->session_ = nullptr;
}

void VT2::Session::Validate() const {
  if (id_ < 0) throw Exception(Exception::kAbsentProperty, "session_id");
  if (startByte < 0) throw Exception(Exception::kAbsentProperty, "start_byte");
}

void VT2::Session::AddCertificate(GSharedObject<Certificate> certificate) {
  certificate->session_ = this;
  certificates_.push_back(std::move(certificate));
}

void VT2::Session::RemoveCertificate(Certificate& certificate) {
  // Comes first, because erasing may release the last reference.
  certificate.session_ = nullptr;
  std::erase_if(certificates_, [&](const auto& held) { return held.Get() == &certificate; });
}
