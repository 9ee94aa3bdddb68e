/*
 * Declares five image checks in two designs. Some derive from GOVFindSelected and report what
 * their selector picks, and the others override CheckImageInterface and decide for themselves.
 * Message constants come from the current settings, and old report entries are worded with
 * separate readout texts that use numbered placeholders.
 */
#pragma once

#include "PDFObjectActions/selectors/images/GOVSelectBitsPerChannel.h"
#include "PDFObjectActions/selectors/images/GOVSelectImages.h"
#include "PDFObjectActions/support/GOVForwardToSelector.h"
#include "VisitorFrameworkLayer/frame/GOPartialPDFXCheck.h"
#include "VisitorFrameworkLayer/frame/GOVFindSelected.h"

// Reports images that use the filter and whose compression ratio is not as required.
class GOVCheckImageCompression final : public GOVClass<GOVCheckImageCompression, GOVFindSelected<GOVAt::kImage>> {
 public:
  // By default, images with kGADCTFilter are reported when their ratio is below 1.
  explicit GOVCheckImageCompression(std::int32_t filterType = kGADCTFilter,
                                    GComparatorBase::Operator required = GComparatorBase::GreaterOrEqual,
                                    double ratio = 1);

 private:
  void Fields(GOVFields& f) override;
  void FieldsChanged() override;
  void CreateMessages() override;
  void InterpretEntry(GOVOldEntry& entry) override;

  // The two texts below are filled differently: the finding by named constants, the readout by
  // position with an optional "not", the comparison word and the ratio.
  static inline const GText kName{405250, "Check image compression ratio"};
  static inline const GText kFinding{4308441, "Compression ratio of image is %Comparator% %ReferenceCompression%"};
  static inline const GText kReadout{308441, "Compression ratio of image is %1 %2 %3"}, kNot{405267, " not"};

  std::int32_t filterType_;
  // The relation that a good image meets; selector and message use its negation.
  GComparatorBase::Operator required_;
  // A ratio, not a percentage: 4 stands for 25 percent in the old numbered field.
  double ratio_;
};

// Reports each unwanted filter of an image; with an empty set, images without any.
class GOVCheckImageFilters final : public GOVClass<GOVCheckImageFilters, GOVDefaultCheck>,
                                   public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  // Bits 2 to 8, which by kFilterNames run from CCITT to JPEG2000. The two ASCII filters at bits 0
  // and 1 are left out.
  static constexpr std::uint32_t kAllCompression = 0x1FC;
  explicit GOVCheckImageFilters(std::uint32_t filters = kAllCompression, bool withSoftMasks = false);
  void CheckImageInterface(GOImageInterface& image) override;

 private:
  void Fields(GOVFields& f) override { set_.Fields(f, "Type", "CheckSoftMasks"); }
  // Has to run after each change of the set, since both the finding text and the needed facts
  // depend on it.
  void FieldsChanged() override;
  // Used by kWithout only; the filter name in kWith is added to each finding as it is made.
  void CreateMessages() override { Constant("RequiredFilterName", kAnyFilter); }
  void InterpretEntry(GOVOldEntry& entry) override;

  static inline const GText kName{472160, "Check image compression"};
  static inline const GText kWith{4301163, "Color or grayscale image with %UnwantedFilterName% filter has been found"};
  static inline const GText kWithout{4301164, "Color or grayscale image without %RequiredFilterName% has been found"};
  static inline const GText kAnyFilter{4309405, "filter"};
  static inline const GText kWithReadout{301163, "Color or grayscale image with %1 has been found"};
  static inline const GText kWithoutReadout{301164, "Color or grayscale image without %1 has been found"};
  // Indexed by filter type, so the order must follow the filter type values, with ASCII hex at 0
  // and JPEG2000 at 8.
  static inline const GText kFilterNames[] = {{472165, "ASCII hex"}, {472166, "ASCII 85"}, {472167, "CCITT"},
                                              {472168, "JPEG"},      {472169, "ZIP"},      {472170, "LZW"},
                                              {472171, "RunLength"}, {472175, "JBIG2"},    {472176, "JPEG2000"}};
  static inline const GText kUnknownFilter{472172, "Unknown"};

  // Holds the wanted filters as bits together with the soft mask setting; no bits means that
  // images without filters are sought.
  GOVFilterSet set_;
};

// Reports images whose interpolation is not as required. Where none is wanted, that holds for their masks, too.
class GOVCheckImageInterpolate final : public GOVClass<GOVCheckImageInterpolate, GOVDefaultCheck>,
                                       public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  // By default interpolation is unwanted, which is the setting that also brings the masks in.
  explicit GOVCheckImageInterpolate(bool required = false);
  void CheckImageInterface(GOImageInterface& image) override;

 private:
  void Fields(GOVFields& f) override { f("InterpolateMustBe", 1, required_); }
  // Names the required state, because the finding says what the interpolation is not: with false
  // it reads "is not Off".
  void CreateMessages() override { Constant("OnOff", required_ ? kOn : kOff); }

  static inline const GText kName{473590, "Check image interpolation"};
  static inline const GText kFinding{4310690, "Image interpolation is not %OnOff%"};
  static inline const GText kOff{4310691, "Off"}, kOn{4310692, "On"};

  bool required_;
};

// Reports what GOVSelectImageAlternates selects.
class GOVCheckImageAlternates final : public GOVClass<GOVCheckImageAlternates, GOVFindSelected<GOVAt::kImageXObject>>,
                                      public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  // With true, the finding speaks of an alternate that is the default for printing, not of
  // alternates in general.
  explicit GOVCheckImageAlternates(bool defaultForPrintOnly = false);
  // Must agree with the version given in the identity card in the constructor.
  std::int32_t GetReportDataVersion() const override { return 2; }

 private:
  void Fields(GOVFields& f) override { f("DefaultForPrintOnly", 1, defaultForPrintOnly_); }
  // Passes the flag on to a new selector and picks kForPrinting or kAny to go with it.
  void FieldsChanged() override;

  static inline const GText kName{492320, "Check for alternate images"};
  static inline const GText kAny{4308424, "Image has alternates defined"};
  static inline const GText kForPrinting{4310945, "Image has an alternate defined that is default for printing"};
  static inline const GText kReadout{308424, "Image has alternates defined"};

  bool defaultForPrintOnly_;
};

// Reports images with this many bits for each component.
class GOVCheckBitsPerChannel final
    : public GOVClass<GOVCheckBitsPerChannel,
                      GOVForwardToSelector<GOVSelectBitsPerChannel, GOVFindSelected<GOVAt::kImage>>>,
      public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  // The count goes straight into the selector, which is why this class declares no field of its
  // own.
  explicit GOVCheckBitsPerChannel(std::int32_t bits = 16);
  // One line for all entries.
  bool InterpretRecord(GrReportDataV1& data) override;

 private:
  // Asks the selector for the count, so the message shows the number that the search used.
  void CreateMessages() override { Constant("BitsPerChannel", GetOwnSelector().GetBits()); }

  static inline const GText kName{492980, "Check for images with 16 bits per channel"};
  static inline const GText kFinding{4309107, "Image uses %BitsPerChannel% bits per channel"};
  static inline const GText kReadout{309107, "Image uses %1 bits per channel"};
};
