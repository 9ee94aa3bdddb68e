/*
 * Holds a table of device-link profiles and the choice whether strokes are converted along with
 * fills, stores both as settings, and expands into the rules that apply them.
 */
#pragma once

#include "PDFObjectActions/fixes/colour/GOVManagedRemap.h"
#include "PDFObjectActions/support/colour/GOVSideMode.h"
#include "colour/GCObjectInfo.h"
#include "pdf-core/objects/GAObject.h"

// Converts device colours through the device-link profiles that it is given.
class GOVChangeApplyDeviceLink final : public GOVClass<GOVChangeApplyDeviceLink, GOVManagedRemap> {
 public:
  // Without links the fix can still be created and filled from stored settings; CheckSettings
  // refuses it while the table is empty.
  explicit GOVChangeApplyDeviceLink(const GCDeviceLinkMapping& links = {}, GOVSideMode mode = kGOVFillsAndStrokes);

  bool CheckSettings(GString& message) const override;
  void ExpandInto(GOVisitorList& list) const override;

 private:
  void Fields(GOVFields& f) override;
  GAObject WriteLinks(const GADoc& doc) const;
  void ReadLinks(const GAObject& stored);

  static inline const GText kName{433400, "Apply DeviceLink"};
  static inline const GText kNoLink{433403, "Line %1: No DeviceLink profile selected"};

  GCDeviceLinkMapping links_;
  GOVSideMode mode_;
};
