#pragma once

#include <algorithm>
#include <span>

#include "PDFObjectActions/support/state/GOVPurpose.h"
#include "PDFObjectActions/support/state/GOVStateTexts.h"
#include "VisitorFrameworkLayer/frame/GOVAction.h"
#include "VisitorFrameworkLayer/frame/GOVFields.h"

// One ID of a check or a fix that has an ID for each GOVPurpose; its table is in the order of those.
struct GOVPurposeVariant {
  std::int32_t id;
  GText finding;
  GText readout = {};
  GText name = {};  // else the card's
};

// The base of such a class. It has no settings: the ID tells the purpose.
template <class Base>
class GOVPurposeVariants : public Base {
 public:
  GOVPurpose GetPurpose() const { return purpose_; }

 protected:
  GOVPurposeVariants(const GOVIdentity& card, std::span<const GOVPurposeVariant> variants, GOVPurpose purpose)
      : Base(card),
        variants_(variants),
        purpose_(purpose >= 0 && purpose < std::ssize(variants) ? purpose : kGOVForAll) {}

  void Fields(GOVFields& f) override {
    const auto stored = std::ranges::find(variants_, this->GetVisitorID(), &GOVPurposeVariant::id);
    if (f.IsReading() && stored != variants_.end()) purpose_ = static_cast<GOVPurpose>(stored - variants_.begin());
  }
  std::int32_t VariantID() const override { return variants_[purpose_].id; }
  void FieldsChanged() override {
    const GOVPurposeVariant& variant = variants_[purpose_];
    this->SetFinding(variant.finding);
    this->SetReadout(variant.readout);
    if (variant.name) this->SetName(variant.name);
  }
  void CreateMessages() override {
    this->Constant("ObjectType", purpose_ == kGOVForImages ? GOVStateText::kImage : GOVStateText::kTextOrLineArt);
  }

 private:
  std::span<const GOVPurposeVariant> variants_;
  GOVPurpose purpose_;
};
