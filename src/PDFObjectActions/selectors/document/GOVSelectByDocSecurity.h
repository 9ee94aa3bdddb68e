#pragma once

#include "VisitorFrameworkLayer/frame/GOVAnswers.h"

// Selects a document, and all that it holds, whose encryption is of a type, or is not.
class GOVSelectByDocEncryption final : public GOVClass<GOVSelectByDocEncryption, GOVDocumentAnswer> {
 public:
  // The numbers are those of viewers that brought a form of encryption.
  enum Type : std::int32_t {
    kNone,
    kAcrobat4,  // RC4 with 40 bits
    kAcrobat5,  // RC4 with up to 128 bits
    kOtherHandler,
    kNoneOrAcrobat4,
    kNoneOrAcrobat5,
    kNoneOrStandard,  // any of those with a name
    kUnknownStandard,
    kAcrobat6,  // RC4 as crypt filter
    kNoneOrAcrobat6,
    kAcrobat7,  // AES
    kNoneOrAcrobat7,
  };

  // The name is that of the other handler; an empty one stands for any.
  GOVSelectByDocEncryption(Type type, const GBuffer& handler, bool mustBe)
      : GOVClass({.id = 4232, .certify = GOVCertify::kSecurity, .barrier = GOVBarrier::kShares}),
        type_(type),
        handler_(handler),
        mustBe_(mustBe) {}
  bool Judge(GODocument& document) override;

 private:
  Type type_;
  GBuffer handler_;
  bool mustBe_;
};

// Selects a document, and all that it holds, in which a permission is not in the expected state.
class GOVSelectByDocPermissions final : public GOVClass<GOVSelectByDocPermissions, GOVDocumentAnswer> {
 public:
  enum Permission : std::int32_t {
    kPrint = 1,  // in whatever quality
    kPrintHighQuality,
    kPrintLowQuality,
    kEdit,
    kCopy,
    kAnnotate,
    kFillForms,
    kAccessibility,
    kAssemble,
  };

  GOVSelectByDocPermissions(Permission permission, bool expected)
      : GOVClass({.id = 4231, .certify = GOVCertify::kSecurity, .barrier = GOVBarrier::kShares}),
        permission_(permission),
        expected_(expected) {}
  bool Judge(GODocument& document) override;

 private:
  Permission permission_;
  bool expected_;
};
