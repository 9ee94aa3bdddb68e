/*
 * Reads, writes, validates and copies the certificates kept in XMP metadata, and decides when a
 * change to the document makes one invalid. Shared lists of fields are run by a reader or by a
 * writer, so both directions use the same property names. CertificateClass handles what all
 * certificates have in common, and the preflight class calls it first and then treats its own
 * mark. The registry picks the class by its identifier. The session must be in the record before a
 * certificate is read, and set before one is written.
 */
#include "VeltracePDFCoreLayer/format/Certificate.h"

#include <algorithm>

#include "PDFObjectLayer/metadata/TXMPMeta.h"
#include "PDFObjectLayer/metadata/TXMPUtils.h"
#include "VeltracePDFCoreLayer/format/Exception.h"
#include "VeltracePDFCoreLayer/format/Root.h"
#include "VeltracePDFCoreLayer/format/Store.h"
#include "VeltracePDFCoreLayer/format/XMPFields.h"

namespace {

// Reading gets a certificate that it may change, writing a constant one.
template <class Fields, class Certificate>
void ListFirstFields(const Fields& fields, Certificate& certificate) {
  using enum VT2::Need;
  fields("type_id", certificate.typeID, kRequired);
  fields("type_version", certificate.typeVersion, kRequired);
  fields("type_desc", certificate.typeDesc, kRequired);
  fields("impl_id", certificate.implID, kRequired);
  fields("impl_version", certificate.implVersion, kRequired);
  fields("impl_desc", certificate.implDesc);
}

// Apart from the first list because the session, the statement and the state are handled between
// the two, by code that differs for reading and writing.
template <class Fields, class Certificate>
void ListLastFields(const Fields& fields, Certificate& certificate) {
  fields("state_desc", certificate.stateDesc);
  fields("zones", certificate.zones);
  fields("data", certificate.data);
  fields("data_desc", certificate.dataDesc);
  fields("fingerprint", certificate.fingerprint);
  fields("time", certificate.time);
}

// Certificates of preflights that say more than whether the document passes.
class PreflightCertificateClass final : public VT2::CertificateClass {
 public:
  std::string GetClassID() const override { return VT2::PreflightCertificate::kClassID; }
  GSharedObject<VT2::Certificate> CreateCertificate() const override {
    return GSharedObject<VT2::Certificate>(new VT2::PreflightCertificate);
  }
  void Read(const TXMPMeta& xmp, const std::string& path, VT2::Root& record,
            VT2::Certificate& certificate) const override {
    CertificateClass::Read(xmp, path, record, certificate);
    // The mark is stored in the negative, so a certificate without it counts as proof.
    bool isNoProof = false;
    xmp.GetProperty_Bool(VT2::kCertificationSchema, GetMarkPath(path), isNoProof);
    // A cast to a reference throws for any other type, so the certificate has to be one that
    // CreateCertificate of this class made.
    dynamic_cast<VT2::PreflightCertificate&>(certificate).isProofOfPreflight = !isNoProof;
  }
  void Write(TXMPMeta& xmp, const std::string& path, const VT2::Certificate& certificate) const override {
    CertificateClass::Write(xmp, path, certificate);
    // Only the exception is written; the absence of the mark already says that it is a proof.
    if (dynamic_cast<const VT2::PreflightCertificate&>(certificate).isProofOfPreflight) return;
    xmp.SetProperty_Bool(VT2::kCertificationSchema, GetMarkPath(path), true);
  }

 private:
  static std::string GetMarkPath(const std::string& path) {
    return TXMPUtils::ComposeStructFieldPath(path, VT2::kPreflightSchema, "no_pop");
  }
};

}  // namespace

// "/All" overlaps "/All/PDF/Metadata" in either order, while "/All/PDF" and "/All/Fonts" don't
// overlap. An empty set overlaps nothing.
bool VT2::ZonesOverlap(const Zones& a, const Zones& b) {
  return std::any_of(a.begin(), a.end(), [&](const std::string& one) {
    return std::any_of(b.begin(), b.end(),
                       [&](const std::string& other) { return one.starts_with(other) || other.starts_with(one); });
  });
}

// Members that aren't listed take their initializers from the class, so the time is read anew, and
// the reference count starts afresh instead of counting the owners of the original. A member added
// to the class reaches clones only when it is listed here.
VT2::Certificate::Certificate(const Certificate& other)
    : GRefCount(),
      classVersion(other.classVersion),
      typeID(other.typeID),
      typeVersion(other.typeVersion),
      typeDesc(other.typeDesc),
      statementDesc(other.statementDesc),
      stateDesc(other.stateDesc),
      zones(other.zones),
      data(other.data),
      dataDesc(other.dataDesc),
      fingerprint(other.fingerprint),
      classID_(other.classID_) {}

// Of an unknown class it has what all have in common, and so becomes one of none.
GSharedObject<VT2::Certificate> VT2::Certificate::Clone() const {
  GSharedObject<Certificate> copy(new Certificate(*this));
  copy->classID_.clear();
  return copy;
}

// The implicit copy constructor runs the one above and also copies isProofOfPreflight; the class
// identifier stays. A derived class without its own Clone would be cut down to a plain
// certificate.
GSharedObject<VT2::Certificate> VT2::PreflightCertificate::Clone() const {
  return GSharedObject<Certificate>(new PreflightCertificate(*this));
}

void VT2::Certificate::SetState(CertificateState state) {
  state_ = state;
  isInvalidated_ = false;
}

bool VT2::Certificate::InvalidateForZones(const Zones& changed) {
  // True is returned only for the change that invalidates, so a caller hears of it once, until
  // SetState makes the certificate valid again.
  if (isInvalidated_) return false;
  return isInvalidated_ = ZonesOverlap(zones, changed);
}

GSharedObject<VT2::Certificate> VT2::CertificateClass::CreateCertificate() const {
  return GSharedObject<Certificate>(new Certificate);
}

// The order decides which property is named. A fresh clone with its type filled in fails at
// "impl_id", since clones carry no implementation.
void VT2::CertificateClass::Validate(const Certificate& certificate) const {
  const auto require = [](bool isThere, const char* name) {
    if (!isThere) throw Exception(Exception::kAbsentProperty, name);
  };
  require(!certificate.typeID.empty(), "type_id");
  require(!certificate.typeVersion.empty(), "type_version");
  require(!IsLangAltEmpty(certificate.typeDesc), "type_desc");
  require(!certificate.implID.empty(), "impl_id");
  require(!certificate.implVersion.empty(), "impl_version");
  require(certificate.GetSession(), "session_id_ref");
  require(!IsLangAltEmpty(certificate.statementDesc), "statement_desc");
}

void VT2::CertificateClass::Read(const TXMPMeta& xmp, const std::string& path, Root& record,
                                 Certificate& certificate) const {
  const FieldReader fields(xmp, path, record.GetPrivateDataReaderWriter());
  fields("class_id", certificate.classID_);
  // Version "1" stands for an absent property, and Write leaves it out accordingly.
  if (!fields("class_version", certificate.classVersion)) certificate.classVersion = "1";
  ListFirstFields(fields, certificate);
  std::int32_t session = 0;
  fields("session_id_ref", session);
  certificate.session_ = record.FindSession(session);
  // A certificate that is read to its end therefore has a session, which Write relies on.
  if (!certificate.session_) throw Exception(Exception::kInvalidSessionReference, path);
  fields("statement_desc", certificate.statementDesc, Need::kRequired);
  fields("state", certificate.state_);
  ListLastFields(fields, certificate);
}

void VT2::CertificateClass::Write(TXMPMeta& xmp, const std::string& path, const Certificate& certificate) const {
  const FieldWriter fields(xmp, path);
  fields("class_id", certificate.classID_);
  if (certificate.classVersion != "1") fields("class_version", certificate.classVersion, Need::kRequired);
  ListFirstFields(fields, certificate);
  // The session is used without a test, so the certificate must belong to one; Validate asks for
  // that.
  fields("session_id_ref", certificate.session_->GetID());
  fields("statement_desc", certificate.statementDesc, Need::kRequired);
  fields("state", certificate.state_);
  ListLastFields(fields, certificate);
}

VT2::CertificateClassRegistry::CertificateClassRegistry() {
  // Goes in under the empty identifier, where GetClass looks for its fallback.
  Register(std::make_unique<CertificateClass>());
  Register(std::make_unique<PreflightCertificateClass>());
}

void VT2::CertificateClassRegistry::Register(std::unique_ptr<CertificateClass> certificateClass) {
  const std::string id = certificateClass->GetClassID();
  // An earlier class of that identifier is destroyed here, so references that GetClass gave out
  // for it end with it.
  classes_[id] = std::move(certificateClass);
}

const VT2::CertificateClass& VT2::CertificateClassRegistry::GetClass(const std::string& classID) const {
  const auto found = classes_.find(classID);
  // Unknown identifiers get the common class, so their certificates can still be handled. at()
  // would throw if the constructor hadn't registered it.
  return found != classes_.end() ? *found->second : *classes_.at({});
}
