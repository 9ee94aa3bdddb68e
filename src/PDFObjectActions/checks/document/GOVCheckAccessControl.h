/*
 * Sets out, as bits of one mask, what a permissions dictionary may hold, and declares the check
 * that compares a document with it.
 */
#pragma once

#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports what a document's permissions dictionary holds beyond the allowed.
class GOVCheckAccessControl final : public GOVClass<GOVCheckAccessControl, GOVDefaultCheck>,
                                    public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  // Fields handles the mask as one number, so a bit that changes its meaning would change what
  // stored checks allow.
  enum Allowed : std::uint32_t {
    kPermissions = 1 << 0,  // the dictionary itself
    kDocMDP = 1 << 1,
    kUR = 1 << 2,
    kUR3 = 1 << 3,
    // In the signature references of DocMDP.
    kDigestLocation = 1 << 4,
    kDigestMethod = 1 << 5,
    kDigestValue = 1 << 6,
  };
  // Comes to 1 + 4 + 8 = 13. kPermissions has to be in it, as without that bit the other ones are
  // not looked at.
  static constexpr std::uint32_t kUsageRights = kPermissions | kUR | kUR3;

  explicit GOVCheckAccessControl(std::uint32_t allowed = kUsageRights);
  void CheckDocument(GODocument& document) override;

 private:
  void Fields(GOVFields& f) override { f(1, allowed_, 2, kUsageRights); }
  void CheckSignature(const GADict& signature);

  static inline const GText kName{494456, "Check access control"};
  static inline const GText kNoPermissions{4310186, "A document's permission dictionary is not allowed"};
  static inline const GText kNoKey{4310185, "%Key% key is not allowed in the document's permission dictionary"};
  static inline const GText kNoDigest{4310187,
                                      "The signature reference dictionary of a DocMDP (Document modification "
                                      "prevention) signature contains key %Key%"};

  std::uint32_t allowed_;
};
