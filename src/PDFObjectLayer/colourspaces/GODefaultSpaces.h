#pragma once

#include "BasicFrameworkCoreLayer/core/GRefCount.h"

class GOColor;
class GOColorSpaceResource;
class GOContainer;
class GOContent;

// DefaultCMYK, DefaultRGB and DefaultGray of a content's resources stand for the device spaces in that content. In the
// model the objects hold the Default space itself; in the stream they name the device space.

// Which of the three families an operation concerns.
struct GODeviceFamilies {
  bool cmyk = false;
  bool rgb = false;
  bool gray = false;

  bool Any() const { return cmyk || rgb || gray; }
};

// Gives the objects of the content its owner's Default spaces in the place of the device spaces, also where those lie
// inside other spaces. The document stays as it is, and the contents of forms and patterns are not entered. Costs
// nothing without an owner or without Default spaces. The parser calls it at the end, before changes are tracked.
void GOApplyDefaultSpaces(GOContent& content);

// The reverse, for these families. What names a space that equals the Default space itself stays in it.
void GORestoreDeviceSpaces(GOContent& content, GODeviceFamilies families);

// Whether the stream names the colour in a device space, or in one that is built on it.
bool GOStandsForDeviceSpace(const GOColor& color);

// Whether both are tints of the same spot colour, or gradients of these. A new one stands for a device space as the old
// one did, so that the colorant keeps one definition.
bool GOAreOfSameInk(const GSharedObject<GOColorSpaceResource>& was, const GSharedObject<GOColorSpaceResource>& now);

// What stands for the space in the contents of this owner: the space itself, unless it is a device space with a
// Default.
GSharedObject<GOColorSpaceResource> GOFindDefaultSpace(GOContainer& owner,
                                                       const GSharedObject<GOColorSpaceResource>& space);

// The reverse: the device space for which this space stands there, or else the space itself.
GSharedObject<GOColorSpaceResource> GOFindDeviceSpace(GOContainer& owner,
                                                      const GSharedObject<GOColorSpaceResource>& space);

// Whether an object is in a device space itself, as after a conversion, for which its owner has a Default space.
bool GOMeetsDefaultSpaces(GOContent& content);
// Before the owner gives up its Default spaces: images and groups that go by them name them from then on.
void GONameDefaultSpaces(GOContent& content);

// For the generator: while it lives, the objects of a content hold the spaces that its stream has to name. A Default
// space stays, and its users name the device space, unless nothing needs it or an object is meant to be in the device
// space itself. Those in it then name the Default space, and the caller removes it from the resources.
class GODeviceSpacesScope {
 public:
  GODeviceSpacesScope(GOContent& content, bool keepAll);
  GODeviceSpacesScope(const GODeviceSpacesScope&) = delete;
  GODeviceSpacesScope& operator=(const GODeviceSpacesScope&) = delete;
  ~GODeviceSpacesScope();

  GODeviceFamilies GetNeedless() const { return needless_; }
  // Of those the ones whose device space itself is used, which a Default space from above must not change.
  GODeviceFamilies GetUnshielded() const { return unshielded_; }

 private:
  void Undo() noexcept;

  GOContent& content_;
  GODeviceFamilies kept_;
  GODeviceFamilies needless_;
  GODeviceFamilies unshielded_;
};
