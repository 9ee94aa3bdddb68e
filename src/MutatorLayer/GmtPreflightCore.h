#pragma once

#include "BasicFrameworkCoreLayer/core/GSubject.h"
#include "BasicFrameworkCoreLayer/text/GText.h"

// Starts and stops are counted. A start that fails throws, and leaves nothing behind.

// All that action lists need: visitors, variables, report databases.
void GmtPreflightCoreStart();
void GmtPreflightCoreStop();
// The same, and profiles.
void GpetStartProfileItemModule();
void GpetStopProfileItemModule();

// What editors of action lists attach to.
class GmtActionListEditorToolMgr final : public GSubject {
 public:
  // Null while the core does not run.
  static GmtActionListEditorToolMgr* Get();
};

// For editors of profiles and action lists.
namespace GmtTexts {
inline const GText kUntitled{11022000, "Untitled"};
inline const GText kCopyOf{11022005, "Copy of %1"};
inline const GText kCopy{11022006, "copy"};
inline const GText kNoICCProfiles{11022010, "(No ICC profiles available)"};
inline const GText kNone{11022015, "(None)"};
inline const GText kDefault{11022016, "(Default)"};
inline const GText kListHasErrors{11022020, "Action List %1 contains configuration errors"};
inline const GText kICCBasedRGBUsed{11022025, "ICC based RGB is used"};
inline const GText kNoChecksInChanges{11022030,
                                      "You cannot add Action Lists containing checks into the 'Changes' section."};
inline const GText kNoInformsInChanges{11022031,
                                       "You cannot add Action Lists containing informs to the 'Changes' section."};
inline const GText kNoChangesInChecks{11022032,
                                      "You cannot add Action Lists containing changes to the 'Checks' section."};
inline const GText kNoRemovalOfCertification{
    11022033, "You cannot add Action Lists that remove the certification workflow information."};
inline const GText kListTooRecent{
    11022034, "The selected Action List has been created with a more recent application and cannot be used."};
inline const GText kProfileTooRecent{11022900, "The version of the Preflight Profile is too recent."};
}  // namespace GmtTexts
