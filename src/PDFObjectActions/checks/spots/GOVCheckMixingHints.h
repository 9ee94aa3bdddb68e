#pragma once

#include <set>
#include <unordered_map>

#include "PDFObjectLayer/colourspaces/GODeviceNSpace.h"
#include "VisitorFrameworkLayer/frame/GOPartialPDFXCheck.h"
#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// The base of checks that compare what the DeviceN spaces of a document say about their inks. Each space is looked at
// once, when it first paints; what is wrong with it is filed for all that it paints.
class GOVCheckMixingHints : public GOVDefaultCheck, public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  void BeginRun() override { spaces_.Reset(); }
  void EndRun() override { spaces_.Reset(); }
  void CheckElement(GOElement& element) override;

 protected:
  using GOVDefaultCheck::GOVDefaultCheck;
  // False where something is wrong.
  virtual bool Learn(const GODeviceNSpace& space) = 0;

 private:
  GOVWork<std::unordered_map<GOColorSpaceRef, bool>> spaces_;
};

// How opaque each ink is.
class GOVCheckSolidities final : public GOVClass<GOVCheckSolidities, GOVCheckMixingHints> {
 public:
  GOVCheckSolidities();
  void BeginRun() override;

 private:
  bool Learn(const GODeviceNSpace& space) override;

  static inline const GText kName{494300, "Check if solidities of DeviceN colorants are consistent"};
  static inline const GText kFinding{
      4310135, "Solidities of DeviceN colorants do not match solidities of other DeviceN color spaces"};

  GOVWork<std::unordered_map<GBuffer, double>> solidities_;
};

// In which order the inks print; also that each space names all of its own.
class GOVCheckPrintingOrder final : public GOVClass<GOVCheckPrintingOrder, GOVCheckMixingHints> {
 public:
  GOVCheckPrintingOrder();
  void BeginRun() override;
  void CheckEndVisitDocument(GODocument&) override;

 private:
  bool Learn(const GODeviceNSpace& space) override;
  void CreateMessages() override;
  bool IsConsistent() const;

  static inline const GText kName{494451, "Check if DeviceN printing order is consistent"};
  static inline const GText kInconsistent{4310167, "DeviceN printing order is inconsistent"};
  static inline const GText kIncomplete{4310168, "Not all colorants are defined in DeviceN printing order"};

  GOVWork<std::unordered_map<GBuffer, std::set<GBuffer>>> successors_;
};
