/*
 * Turns a kind of failure and an optional detail into the message of an exception. The kind is
 * kept beside the text because all kinds share the one code kCode, which leaves GetKind as the way
 * to tell them apart without parsing the message.
 */
#include "VeltracePDFCoreLayer/format/Exception.h"

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/text/GText.h"

namespace {

const GText kSigningFailedSomehow{1201151, "Signing the digital signature failed for unknown reasons"};
const GText kSigningFailed{1201152, "Signing the digital signature failed: %1"};

// The detail enters the text only for the kinds that name a property or say what went wrong; for
// the others it is dropped.
std::string MakeText(VT2::Exception::Kind kind, const std::string& detail) {
  using VT2::Exception;
  switch (kind) {
    case Exception::kUnknownState:
      return "A string could not be interpreted into a certificate state.";
    case Exception::kNoActiveSession:
      return "There is no active session.";
    case Exception::kSessionIsActive:
      return "You cannot start a session when there is already an active session.";
    case Exception::kNoPrivateData:
      return "The Root object was not configured to read and/or write referenced private data.";
    case Exception::kUnknownCertificateClass:
      return "You cannot read or write Certificates for which no CertificateClass was registered.";
    case Exception::kIncompleteOrder:
      return "Sorting can only be done on all existing Certificates.";
    case Exception::kAbsentProperty:
      return "A required property is absent or empty : " + detail;
    case Exception::kWrongPropertyType:
      return "A property is of the wrong type or is incomplete : " + detail;
    case Exception::kDuplicateUser:
      return "A duplicate user_id was found in a user : " + detail;
    case Exception::kInvalidUserReference:
      return "An invalid user_id_ref was found in a session : " + detail;
    case Exception::kInvalidSession:
      return "An invalid session_id was found in a session : " + detail;
    case Exception::kInvalidSessionReference:
      return "An invalid session_id_ref was found in a certificate : " + detail;
    case Exception::kToolkit:
      return "An error occurred while reading or writing the XMP metadata (" + detail + ")";
    case Exception::kSigning:
      // An empty detail selects the text without a placeholder, so that the message doesn't end in
      // a bare colon.
      return (detail.empty() ? kSigningFailedSomehow.ToString() : kSigningFailed.Format(GString::FromUTF8(detail)))
          .ToUTF8();
    case Exception::kNoPlaceForStamp:
      return "The saved file has no place for the stamp of its session.";
  }
  return {};
}

}  // namespace

// The base class is built before kind_, so the text must come from the parameter and not from the
// member.
VT2::Exception::Exception(Kind kind, const std::string& detail)
    : GCustomException(kCode, GString::FromUTF8(MakeText(kind, detail))), kind_(kind) {}
