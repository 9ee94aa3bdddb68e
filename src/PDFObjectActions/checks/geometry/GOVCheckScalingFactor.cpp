/*
 * Compares the UserUnit of each page with what the check was set up to report, and words old
 * report entries. One Reported value is spread over three flags, and FromFlags turns them back
 * into it.
 */
#include "PDFObjectActions/checks/geometry/GOVCheckScalingFactor.h"

#include "PDFObjectLayer/page/GOPage.h"

GOVCheckScalingFactor::GOVCheckScalingFactor(Reported reported, std::int32_t factor)
    : GOVClass({.id = 3306,
                .name = kName,
                .certify = GOVCertify::kScalingFactor,
                .kinds = GOVKinds::kPage,
                .barrier = GOVBarrier::kShares}),
      factor_(factor),
      checkEqual_(reported == kEqual),
      checkIsUsed_(reported != kNotUsed),
      checkFactor_(reported == kEqual || reported == kNotEqual) {
  Ready();
}

GOVCheckScalingFactor::Reported GOVCheckScalingFactor::FromFlags(bool isUsed, bool factor, bool equal) {
  // The earlier flag wins: equal has no effect unless factor is set, nor factor unless isUsed is.
  if (!isUsed) return kNotUsed;
  if (!factor) return kUsed;
  return equal ? kEqual : kNotEqual;
}

void GOVCheckScalingFactor::CheckBeginPage(GOPage& page) {
  double unit = 1;
  const bool isUsed = page.ReadUserUnit(unit);
  if (isUsed != checkIsUsed_) return;
  // With factor 2 and kNotEqual, a unit of 1.5 gives false == false and is reported, while 2 gives
  // true == false and is not.
  if (!isUsed || !checkFactor_ || (unit == factor_) == checkEqual_) Finding();
}

void GOVCheckScalingFactor::InterpretEntry(GOVOldEntry& entry) {
  constexpr std::int32_t kFactorTag = 17, kCheckEqualTag = 20, kCheckIsUsedTag = 23, kCheckFactorTag = 24;
  const Reported reported =
      FromFlags(entry.GetBool(kCheckIsUsedTag), entry.GetBool(kCheckFactorTag), entry.GetBool(kCheckEqualTag));
  entry.PutCounted(kOldFindings[reported].Format(entry.GetInteger(kFactorTag)));
}

const GOVRegistration<GOVCheckScalingFactor> kRegisterCheckScalingFactor;
