#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "PDFObjectLayer/core/GOProcessingStrategyDefault.h"
#include "VisitorFrameworkLayer/base/GOVKinds.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "VisitorFrameworkLayer/frame/GOPartialPDFXCheck.h"
#include "VisitorFrameworkLayer/frame/GOVFields.h"
#include "VisitorFrameworkLayer/frame/GOVFinding.h"
#include "VisitorFrameworkLayer/frame/GOVOldEntry.h"

class GOVisitorExHandler;

// The card of a visitor, written with designators in this order; what is left out is as given here.
struct GOVIdentity {
  std::int32_t id = GOVisitorBase::kNoID;
  GText name = {};
  GText description = {};  // else the name; one with "%1" needs GetDescription
  GText finding = {};      // the message of Finding() and Changed()
  GText readout = {};      // that of its entries in old reports, when it has no "%1"
  std::uint32_t certify = GOVCertify::kAll;
  // All that it wants, see GOVKinds; else the kDefaultKinds of its base.
  std::optional<GOObjectTypeSet> kinds = {};
  GOVBarrier barrier = GOVBarrier::kAlone;
  std::int32_t version = 0;                       // of its settings, when the fields' `since` does not tell
  std::optional<std::uint32_t> permissions = {};  // of one that changes; else kGOMayModify
  GrCategory category = GrCategory::kNone;        // of an inform
  std::uint32_t needs = 0, changes = 0;           // bits of GOVFacts
};

// What all kinds of visitors stand on: it answers from the card, serves settings and parameters from the fields, files
// findings, and owns strategy and exception handler. A unit derives from its kind through GOVClass, and writes only
// what is its own; docs/adding-a-visitor.md shows how.
class GOVAction : public GOVisitorBase {
 public:
  ~GOVAction() override;

  GString GetName() const override;
  GString GetDescription() const override;
  GrCategory GetVisitorKind() const override { return card_.category; }
  GOProcessingStrategyDefault& GetProcessingStrategy() final { return strategy_; }
  GExceptionHandler& GetExceptionHandler() final;
  // Off, for a visitor that runs inside another: its failures are that one's. A clone reports again.
  void SetReportExceptions(bool report);
  // Its failures are filed under that visitor, of which it is a part.
  void ReportFailuresAs(std::shared_ptr<GOVisitorBase> principal);
  // Null unless it is one.
  virtual GOPDFXSupport::GOPartialPDFXCheck* AsPartialCheck() { return nullptr; }

  std::int32_t GetSettingsVersion() const override { return version_; }
  void WriteSettings(GSettingsStore& store, GSettingsRepository* repository) const final;
  void ReadSettings(const GSettingsStore& store, GSettingsRepository* repository) final;
  void StoreParameters() final;
  void LoadParameters() final;
  void MakeConstants() override;

 protected:
  GOVAction(const GOVIdentity& card, const GOObjectTypeSet& defaultKinds);
  GOVAction(const GOVAction& other);
  const GOVIdentity& GetCard() const { return card_; }

  // Settings.
  virtual void Fields(GOVFields&) {}
  // After construction, reading and loading: the place to make the selector and whatever else follows from the fields.
  virtual void FieldsChanged() {}
  // At the same moments, for a class with several IDs.
  virtual std::int32_t VariantID() const { return GetVisitorID(); }
  // For a version that hangs on a value. `needed` is the card's version, or else what the fields' `since` asks for.
  virtual std::int32_t WriteVersion(std::int32_t needed) const { return needed; }
  // Ends the constructor of a class with fields, and every setter: calls the above, and makes the parameters.
  void Ready();
  // For FieldsChanged, where the card differs by variant; SetCertifyFlags and SetGroupBarrier are the others.
  void SetName(const GText& name) { card_.name = name; }
  void SetFinding(const GText& finding) { card_.finding = finding; }
  void SetReadout(const GText& readout) { card_.readout = readout; }
  void SetKinds(const GOObjectTypeSet& kinds);

  // Kinds of findings. Each is made when it is first asked for, and they stand in the report in that order;
  // CreateMessages is the place to give them their constants. `variant` tells apart kinds with one text and different
  // constants.
  GOVMessage Message();  // the card's
  GOVMessage Message(const GText& text, std::int32_t variant = 0);
  // What a visitor files when it can't do something that it foresaw; it has the failure mode as its severity.
  GOVMessage FailureMessage(const GText& text, std::int32_t variant = 0);
  void Constant(const char* key, GOVValue value) { Message().Constant(key, std::move(value)); }

  // Findings on the current object. Two of one kind on one object count as one, unless they are separate.
  GOVFinding Finding() { return File(Message(), false); }
  GOVFinding Finding(const GText& text, std::int32_t variant = 0) { return File(Message(text, variant), false); }
  GOVFinding SeparateFinding() { return File(Message(), true); }
  GOVFinding SeparateFinding(const GText& text, std::int32_t variant = 0) { return File(Message(text, variant), true); }
  GOVFinding Failure(const GText& text, std::int32_t variant = 0) { return File(FailureMessage(text, variant), true); }
  GOVFinding File(const GOVMessage& message, bool separate);
  // At each of them, also when nothing can be filed.
  virtual void OnFinding() {}
  // What a check looks for, its settings unless it says otherwise: who has accepted one has not accepted another. It is
  // stored in the clear with what it finds, so it must hold no secret.
  virtual GString GetSought() const;

 private:
  friend class GOVFields;
  struct KnownMessage {
    std::int32_t number, variant;
    GrCategory category;
    GrWarningLevel level;
    GrRecordConfiguration* record;
  };
  struct Messages {
    std::uint64_t epoch = 0;
    std::vector<KnownMessage> known;
  };
  GOVMessage FindMessage(KnownMessage wanted);
  void KeepSought(GrRecordConstants& constants) const;
  GOVFields FindVersions();
  GOVisitorExHandler& GetHandler();

  GOVIdentity card_;
  std::int32_t version_;
  GOProcessingStrategyDefault strategy_;
  std::unique_ptr<GOVisitorExHandler> handler_;  // made when it is first needed
  GOVWork<Messages> messages_;
};

// Stands between a unit's class and its kind, and gives it Clone.
template <class Self, class Base>
class GOVClass : public Base {
 public:
  std::unique_ptr<GOVisitorBase> Clone() const override {
    return std::unique_ptr<GOVisitorBase>(new Self(static_cast<const Self&>(*this)));
  }
  GOPDFXSupport::GOPartialPDFXCheck* AsPartialCheck() override {
    if constexpr (std::is_base_of_v<GOPDFXSupport::GOPartialPDFXCheck, Self>) return static_cast<Self*>(this);
    return nullptr;
  }

 protected:
  GOVClass() = default;
  // With what else the base's constructor takes.
  template <class... Arguments>
  explicit GOVClass(const GOVIdentity& card, Arguments&&... arguments)
      : Base(card, std::forward<Arguments>(arguments)...) {}
};
