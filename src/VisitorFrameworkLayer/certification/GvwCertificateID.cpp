#include "VisitorFrameworkLayer/certification/GvwCertificateID.h"

namespace {

std::int32_t GetMajorVersion(const GBuffer& version) {
  return version.SubBuffer(0, version.FindByte('.')).ToLong();  // all of it when there is no point
}

}  // namespace

bool GvwCertificateID::Matches(const GvwCertificateID& other) const {
  return type == other.type && GetMajorVersion(version) == GetMajorVersion(other.version);
}
