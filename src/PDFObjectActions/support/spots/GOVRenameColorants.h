#pragma once

#include <optional>

#include "PDFObjectActions/support/spots/GOVInksOfPages.h"
#include "PDFObjectActions/support/spots/GOVSpotSpaceChange.h"

class GODeviceNSpace;

// The base of fixes that give colorants other names, so that they print on other plates. A DeviceN space that can't
// take its new names keeps all the old ones. Separation spaces that get one name share one definition. Pages that are
// one plate of another tell the new name of their ink.
class GOVRenameColorants : public GOVSpotSpaceChange {
 public:
  void EndRun() override;
  Result ChangeBeginPage(GOPage& page) override;

 protected:
  using GOVSpotSpaceChange::GOVSpotSpaceChange;

  // Asked once a run for each name; nothing where it stays.
  virtual std::optional<GBuffer> MakeNewName(const GBuffer& name) = 0;
  const std::optional<GBuffer>& FindNewName(const GBuffer& name);
  const GOVInksOfPages& GetInksBefore();
  Replacement ReplaceSpace(const GSharedObject<GOSpecialColorSpace>& space, GOColorUse) override;

 private:
  GOColorSpaceRef& FindInk(const GBuffer& name);
  // Of a mixture that describes the ink by itself.
  void DescribeInk(GODeviceNSpace& space, const GBuffer& name);

  GOVWork<std::unordered_map<GBuffer, std::optional<GBuffer>>> names_;
  GOVWork<std::unordered_map<GBuffer, GOColorSpaceRef>> inks_;  // by their new names
  GOVWork<std::optional<GOVInksOfPages>> inksBefore_;
};
