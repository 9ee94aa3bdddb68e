/*
 * Declares the change that crops images to their clip, to a page box or to both. The two flags
 * choose the limits as well as the texts, and the memo of treated images lives for one run, until
 * EndRun empties it.
 */
#pragma once

#include <optional>

#include "PDFObjectActions/support/images/GOVImageMemo.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Cuts from images what their clip or a page box hides, see GOVCropImage.
class GOVChangeCropImageToClip final : public GOVClass<GOVChangeCropImageToClip, GOVDefaultChange> {
 public:
  explicit GOVChangeCropImageToClip(bool toClip = true, bool toPageBox = false,
                                    GOPage::PageBoxType box = GOPage::kMediaBox);
  GString GetDescription() const override;
  void EndRun() override { images_.Reset(); }
  Result ChangeImageInterface(GOImageInterface& image) override;

 private:
  void Fields(GOVFields& f) override;
  // The finding's text depends on both flags, so it is chosen again here and not fixed in the
  // constructor.
  void FieldsChanged() override;
  void CreateMessages() override;
  // In the coordinates of the content; nothing when all is visible.
  std::optional<GRect> GetClip(const GOElement& element) const;
  // Nothing when the page box is not asked for, or when there is no current page.
  std::optional<GRect> GetPageBox() const;

  static inline const GText kName{473520, "Crop images"};
  // GetDescription fills in %1, while %PageBox% in the findings gets its word from CreateMessages.
  static inline const GText kCropTo{473521, "Crop images to the %1"};
  static inline const GText kCropToBoth{473522, "Crop images to the clip mask and the %1"};
  static inline const GText kClipMask{473523, "clip mask"};
  static inline const GText kToClip{4310625, "Cropped image to its clip mask"};
  static inline const GText kToBoth{4310626, "Cropped image to its clip mask and the %PageBox%"};
  static inline const GText kToPageBox{4310627, "Cropped image to the %PageBox%"};
  static inline const GText kNotCropped{4380443, "Image with a mask or alternate images was not cropped"};

  bool toClip_, toPageBox_;
  GOPage::PageBoxType box_;
  GOVWork<GOVImageMemo> images_;
};
