/*
 * Files a finding for each element handed to it and falls back to the document when there was
 * none. The two paths share hasFound_: BeginRun clears it, CheckElement raises it, and
 * CheckEndVisitDocument reads it after the elements, so the calls have to come in that order.
 */
#pragma once

#include "PDFObjectActions/support/state/GOVPurposeVariants.h"
#include "VisitorFrameworkLayer/frame/GOPartialPDFXCheck.h"
#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports elements that have transfer functions. For the last two purposes, where there is no such element, it reports
// a document that has one in its page resources.
class GOVCheckTransfer final : public GOVClass<GOVCheckTransfer, GOVPurposeVariants<GOVDefaultCheck>>,
                               public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  explicit GOVCheckTransfer(GOVPurpose purpose);
  void BeginRun() override { *hasFound_ = false; }
  void CheckElement(GOElement&) override {
    Finding();
    *hasFound_ = true;
  }
  // Once an element has been reported, a finding for the document would add nothing.
  void CheckEndVisitDocument(GODocument&) override {
    if (!*hasFound_) Finding();
  }

 private:
  void FieldsChanged() override;

  // The rows for text or line art and for images share text 4301098, which leaves the object type
  // to a placeholder, while their second texts, 301098 and 301099, spell it out.
  static inline const GOVPurposeVariant kVariants[] = {
      {1168,
       {4301132, "Custom transfer function is used"},
       {301132, "Custom transfer function is used"},
       {410470, "Check for custom transfer function"}},
      {1169,
       {4301098, "Custom transfer function is used for %ObjectType%"},
       {301098, "Custom transfer function is used for text or line art"},
       {410471, "Check for custom transfer function for text or line art"}},
      {1170,
       {4301098, "Custom transfer function is used for %ObjectType%"},
       {301099, "Custom transfer function is used for image"},
       {410472, "Check for custom transfer function for images"}},
      {4329, {4309955, "Transfer functions are used"}, {}, {410473, "Check for all transfer functions"}},
      {4415,
       {4309956, "Non-default transfer functions are used"},
       {},
       {410474, "Check for all non-default transfer functions"}}};

  GOVWork<bool> hasFound_;
};
