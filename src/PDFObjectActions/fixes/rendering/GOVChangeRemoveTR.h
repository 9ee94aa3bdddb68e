#pragma once

#include "PDFObjectActions/support/state/GOVRemoveStateEntry.h"

// Takes transfer functions off elements; for the last two purposes also out of the resources of all pages, unless some
// were left out, which may share them.
class GOVChangeRemoveTR final : public GOVClass<GOVChangeRemoveTR, GOVRemoveStateEntry> {
 public:
  explicit GOVChangeRemoveTR(GOVPurpose purpose);
  Result ChangeElement(GOElement& element) override;
  void BeforePage() override { ++*pagesSeen_; }
  Result ChangeEndVisitDocument(GODocument& document) override;

 private:
  static inline const GOVPurposeVariant kVariants[] = {
      {1022,
       {4301133, "Removed custom transfer function"},
       {301133, "Removed custom transfer function"},
       {410050, "Remove custom transfer function"}},
      {1023,
       {4301100, "Removed custom transfer function for %ObjectType%"},
       {301100, "Custom transfer function removed for text or line art"},
       {410051, "Remove custom transfer function for text or line art"}},
      {1024,
       {4301100, "Removed custom transfer function for %ObjectType%"},
       {301101, "Custom transfer function removed for image"},
       {410052, "Remove custom transfer function for images"}},
      {4787, {4309957, "Removed all transfer functions"}, {}, {410053, "Remove all transfer functions"}},
      {4788,
       {4309958, "Removed non-default transfer functions"},
       {},
       {410054, "Remove all non-default transfer functions"}}};

  GOVWork<std::int32_t> pagesSeen_;
};
