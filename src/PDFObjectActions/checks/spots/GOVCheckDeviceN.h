/*
 * Declares four checks that report elements by the DeviceN spaces they paint with.
 * GOVCheckDeviceNAttr and GOVCheckDeviceNColorants rest on GOVFindSelected, so what they report is
 * decided in their selectors. GOVCheckDeviceNProcessCS and GOVCheckNChannel decide it in their own
 * CheckElement.
 */
#pragma once

#include "PDFObjectActions/selectors/spots/GOVSelectDeviceN.h"
#include "VisitorFrameworkLayer/frame/GOPartialPDFXCheck.h"
#include "VisitorFrameworkLayer/frame/GOVFindSelected.h"

// Reports what is painted in DeviceN or NChannel spaces that have an attribute.
class GOVCheckDeviceNAttr final : public GOVClass<GOVCheckDeviceNAttr, GOVFindSelected<GOVAt::kElement>>,
                                  public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  using Type = GOVSelectDeviceNWithAttr::Type;
  using Attribute = GOVSelectDeviceNWithAttr::Attribute;

  explicit GOVCheckDeviceNAttr(Type type = GOVSelectDeviceNWithAttr::kNChannel,
                               Attribute attribute = GOVSelectDeviceNWithAttr::kDotGain);
  // Put together from the current settings; the defaults give "Check if NChannel has dot gain".
  GString GetDescription() const override;

 private:
  void Fields(GOVFields& f) override;
  void FieldsChanged() override;
  void CreateMessages() override;

  Attribute attribute_;
  Type type_;
};

// Reports what is painted in colorants that a DeviceN space does not describe.
class GOVCheckDeviceNColorants final : public GOVClass<GOVCheckDeviceNColorants, GOVFindSelected<GOVAt::kElement>>,
                                       public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  GOVCheckDeviceNColorants();

 private:
  static inline const GText kName{494220, "Check DeviceN colorants"};
  static inline const GText kFinding{
      4310120, "DeviceN color space contains spot colors that are not defined in its Colorants dictionary"};
};

// Reports DeviceN spaces whose process colours are not those of the output intent.
class GOVCheckDeviceNProcessCS final : public GOVClass<GOVCheckDeviceNProcessCS, GOVDefaultCheck>,
                                       public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  GOVCheckDeviceNProcessCS();
  // Drops the colour space kept from the run before; otherwise a new run would be measured against
  // an old output intent.
  void BeginRun() override { outputSpace_.Reset(); }
  void CheckElement(GOElement& element) override;

 private:
  void CreateMessages() override;

  static inline const GText kName{494230, "Check DeviceN for process color spaces"};
  // One text for each fault that GOFindProcessFault can return, apart from kNone.
  static inline const GText kMismatch{4310125,
                                      "DeviceN process color space does not match PDF/X Output Intent color space"};
  static inline const GText kInvalid{4310126, "DeviceN color space is invalid"};
  static inline const GText kMissing{4310127, "Invalid NChannel color space: process color dictionary is missing"};

  // Empty until the first element of a run is checked. Empty means not looked up yet, while
  // kNoOutput means looked up without a result, so the two must stay distinct.
  GOVWork<std::optional<GOPDFXSupport::OutputColorSpace>> outputSpace_;
};

// Reports NChannel spaces whose process colours are not simply those of DeviceCMYK.
class GOVCheckNChannel final : public GOVClass<GOVCheckNChannel, GOVDefaultCheck>,
                               public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  GOVCheckNChannel();
  void CheckElement(GOElement& element) override;

 private:
  static inline const GText kName{433205, "Check for NChannel colors with non-trivial process dictionary"};
  static inline const GText kFinding{4309585, "NChannel with non-trivial process dictionary found"};
};
