#pragma once

#include <cstdint>
#include <optional>

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "pdf-core/objects/GADoc.h"

class GOPage;
class GPathName;
class GString;

// The clickable parts of reports: annotations without a border, and what they and bookmarks do.

// Not on a page yet.
GADict GrMakeLinkAnnotation(const GADoc& doc, const GInternedName& subtype, const GRect& rect);
// One for viewers, which leads somewhere.
GADict GrMakeLink(const GADict& action, const GRect& rect);
// One for host programs, which viewers mostly don't show. Its subtype is that of the action.
GADict GrMakeHostLink(const GADict& action, const GRect& rect, bool isInvisible = true);
void GrAddAnnotation(GOPage& page, const GADict& annotation);

GADict GrMakeAction(const GADoc& doc, const GInternedName& type);
// To the top left of a page of the same document; the zoom stays.
GADict GrMakeGoToAction(GOPage& page);
// Into another file, in a new window; a box that can be shown fills that. An index below 0 stands for the first page.
GADict GrMakeGoToFileAction(const GADoc& doc, const GPathName& path, std::int32_t pageIndex,
                            const std::optional<GRect>& box);
GADict GrMakeURIAction(const GADoc& doc, const GString& address);

// The file that an action leads to, as viewers want it: with slashes.
void SetReportLinkFile(const GADict& action, const GPathName& path);
