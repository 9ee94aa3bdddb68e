/*
 * Declares the image report, which works on one image at a time and so has no members to reset
 * between runs.
 */
#pragma once

#include "PDFObjectActions/support/GOVInformLogWhenRun.h"

class GOVOldEntry;

// Tells of every image what it is, and how it is placed.
class GOVInformImages final : public GOVClass<GOVInformImages, GOVInformLogWhenRun> {
 public:
  GOVInformImages();
  void InformImageInterface(GOImageInterface& image) override;
  bool InterpretRecord(GrReportDataV1& data) override;

 private:
  static void InterpretEntry(const GOVOldEntry& entry);
  const GText& GetNothingFoundMessage() const override { return kNoImages; }

  static inline const GText kName{400215, "Gather image information"};
  // Each name between percent signs is filled by a Value call of the same name in
  // InformImageInterface, so the two have to change together.
  static inline const GText kFinding{
      4309906,
      "%ImageType% %MainColorSpace%  %PhysicalResolution% %EffectiveResolution% %BitsPerChannel% %Angle% %IsSkewed% "
      "%Skew% %IsFlipped% %HasCustomTransfer% %HasCustomHalftone% %HasCustomBlackGeneration% "
      "%HasCustomUnderColorRemoval%"};
  static inline const GText kNoImages{4309873, "No images"};
};
