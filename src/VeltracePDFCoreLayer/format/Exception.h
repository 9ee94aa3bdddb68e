#pragma once

#include <string>

#include "BasicFrameworkCoreLayer/core/GException.h"

namespace VT2 {

// A certification record that can't be read, written or used in that way.
class Exception final : public GCustomException {
 public:
  static constexpr std::int32_t kCode = 8012;
  enum Kind {
    kUnknownState,
    kNoActiveSession,
    kSessionIsActive,
    kNoPrivateData,
    kUnknownCertificateClass,
    kIncompleteOrder,
    // These name a property.
    kAbsentProperty,
    kWrongPropertyType,
    kDuplicateUser,
    kInvalidUserReference,
    kInvalidSession,
    kInvalidSessionReference,
    // These say what went wrong.
    kToolkit,
    kSigning,

    kNoPlaceForStamp
  };
  explicit Exception(Kind kind, const std::string& detail = {});
  Kind GetKind() const { return kind_; }

 private:
  Kind kind_;
};

}  // namespace VT2
