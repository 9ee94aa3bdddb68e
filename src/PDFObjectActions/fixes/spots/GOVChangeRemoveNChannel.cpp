/*
 * Strips the NChannel information from DeviceN spaces and hands back a changed copy of each, which
 * then takes the place of the old one. A mask of three bits says which types of space are meant.
 * The same choice can be read from and written to three versions of the settings, and the lowest
 * version that can hold it is written.
 */
#include "PDFObjectActions/fixes/spots/GOVChangeRemoveNChannel.h"

#include "PDFObjectLayer/colourspaces/GODeviceNSpace.h"

GOVChangeRemoveNChannel::GOVChangeRemoveNChannel(std::int32_t spaces)
    : GOVClass({.id = 3303,
                .name = kName,
                .finding = kFinding,
                .readout = kReadout,
                .certify = GOVCertify::kColor,
                .kinds = GOVKinds::kAllContents - GOVKinds::kSoftMaskContent,
                .version = 3}),
      spaces_(spaces) {
  Ready();
}

std::int32_t GOVChangeRemoveNChannel::WriteVersion(std::int32_t) const {
  // Both NChannel bits (2 | 4 = 6) are what version 1 means without a field, and 4 alone is the
  // flag of version 2. Other masks, such as 1 or 7, need version 3.
  return spaces_ == (kPlainNChannel | kNChannelWithProcess) ? 1 : spaces_ == kNChannelWithProcess ? 2 : 3;
}

void GOVChangeRemoveNChannel::Fields(GOVFields& f) {
  f("DeviceNTypes", spaces_);
  if (!f.IsReading() && !f.IsWriting()) return;
  if (f.GetVersion() > 2) return f(3, spaces_);
  bool onlyWithProcess = f.IsWriting() && spaces_ == kNChannelWithProcess;
  if (f.GetVersion() == 2) f(1, onlyWithProcess);
  // In version 1 no flag is read, so it is still false here and gives both NChannel types.
  if (f.IsReading()) spaces_ = onlyWithProcess ? kNChannelWithProcess : kPlainNChannel | kNChannelWithProcess;
}

bool GOVChangeRemoveNChannel::CheckSettings(GString& message) const {
  if (spaces_ > 0 && spaces_ <= (kDeviceN | kPlainNChannel | kNChannelWithProcess)) return true;
  message = kNoSpaces.ToString();
  return false;
}

GOVSpotSpaceChange::Replacement GOVChangeRemoveNChannel::ReplaceSpace(const GSharedObject<GOSpecialColorSpace>& space,
                                                                      GOColorUse) {
  const auto* const old = space->As<GODeviceNSpace>();
  if (!old) return {};
  const Spaces kind = !old->IsNChannel()            ? kDeviceN
                      : old->HasNonTrivialProcess() ? kNChannelWithProcess
                                                    : kPlainNChannel;
  if (!(spaces_ & kind)) return {};
  // The removal works in place, so it gets a copy, and a refusal leaves the old space as it was.
  const GSharedObject<GOSpecialColorSpace> copy = CopySpace(*space);
  switch (copy->As<GODeviceNSpace>()->RemoveNChannelInfo()) {
    case GODeviceNSpace::kRemoved:
      return {GOColorSpaceRef(copy)};
    case GODeviceNSpace::kNotCMYK:
      return {.refusal = &kCannotRemap};
    default:
      return {};
  }
}

const GOVRegistration<GOVChangeRemoveNChannel> kRegisterChangeRemoveNChannel;
