#pragma once

#include <optional>
#include <unordered_map>

#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectLayer/colourspaces/GODeviceNSpace.h"
#include "PDFObjectToolsLayer/standards/GOOutputIntentRules.h"
#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

// The DeviceN space beneath palettes and patterns, or null.
GSharedObject<GODeviceNSpace> GODeviceNBeneath(GOColorSpaceResource& space);
// Of a DeviceN space: what its attributes say about how the inks mix, such as "Solidities"; else the null object.
GAObject GOMixingHint(const GODeviceNSpace& space, const GInternedName& key);

// The names of its spot colours that its attributes don't describe.
GTable<GBuffer> GOFindUndescribedColorants(const GODeviceNSpace& space, GOPDFXSupport::OutputColorSpace intent);

// What is wrong with the process colours that a DeviceN space declares.
enum class GOProcessFault { kNone, kMismatch, kInvalid, kMissing };
GOProcessFault GOFindProcessFault(const GODeviceNSpace& space, GOPDFXSupport::OutputColorSpace intent);

// The base of selectors that judge DeviceN spaces: each once a run.
class GOVDeviceNSelect : public GOVDefaultSelect {
 public:
  void BeginRun() override { work_.Reset(); }
  void EndRun() override { work_.Reset(); }
  bool SelectElement(GOElement& element) override;

 protected:
  using GOVDefaultSelect::GOVDefaultSelect;

  virtual bool Judge(const GODeviceNSpace& space) = 0;
  // Of paths and texts; images and shadings are always judged.
  virtual GOVSide GetSides() const { return kGOVBothSides; }
  // Of the current document.
  GOPDFXSupport::OutputColorSpace GetOutputSpace();

 private:
  struct Work {
    std::unordered_map<GOColorSpaceRef, bool> answers;
    std::optional<GOPDFXSupport::OutputColorSpace> outputSpace;
  };
  GOVWork<Work> work_;
};

// Selects what is painted in colorants that are neither process colours nor described.
class GOVSelectDeviceNColorants final : public GOVClass<GOVSelectDeviceNColorants, GOVDeviceNSelect> {
 public:
  GOVSelectDeviceNColorants();

 private:
  bool Judge(const GODeviceNSpace& space) override;

  static inline const GText kName{494225, "Select undefined DeviceN colorants"};
  static inline const GText kDescription{494226,
                                         "Select all objects which use a DeviceN color space (including NChannel) that "
                                         "contains spot colors not defined in its Colorants dictionary."};
};

// Selects what declares other process colours than the output intent has.
class GOVSelectDeviceNProcessCS final : public GOVClass<GOVSelectDeviceNProcessCS, GOVDeviceNSelect> {
 public:
  GOVSelectDeviceNProcessCS();

 private:
  bool Judge(const GODeviceNSpace& space) override;

  static inline const GText kName{494240, "Select incorrectly defined process color spaces in DeviceN"};
  static inline const GText kDescription{494241,
                                         "Select objects that use a DeviceN color space containing a process color "
                                         "space which does not match the PDF/X Output Intent"};
};

// Selects what is painted in DeviceN spaces that have all of these attributes.
class GOVSelectDeviceNWithAttr final : public GOVClass<GOVSelectDeviceNWithAttr, GOVDeviceNSelect> {
 public:
  enum Type : std::int32_t { kNoSpaces = 0, kDeviceN = 1, kNChannel = 2, kBoth = 3 };
  // To be joined with |.
  enum Attribute : std::int32_t {
    kColorants = 1,
    kProcess = 2,
    kMixingHints = 4,
    kSolidities = 8,
    kPrintingOrder = 16,
    kDotGain = 32,
  };

  GOVSelectDeviceNWithAttr() : GOVSelectDeviceNWithAttr(kGOVBothSides, kDeviceN, kProcess | kMixingHints) {}
  GOVSelectDeviceNWithAttr(GOVSide sides, Type type, std::int32_t attributes);
  bool CheckSettings(GString& message) const override;

 private:
  void Fields(GOVFields& f) override;
  bool Judge(const GODeviceNSpace& space) override;
  GOVSide GetSides() const override { return GOVSidesOf(fill_, stroke_); }

  static inline const GText kName{494305, "Select DeviceN with attributes"};
  static inline const GText kNoSide{494330, "Line %1: No fill or stroke selected"};

  std::int32_t attributes_;
  Type type_;
  bool fill_, stroke_;
};
