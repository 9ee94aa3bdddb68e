#pragma once

#include "BasicFrameworkCoreLayer/core/GBuffer.h"
#include "BasicFrameworkCoreLayer/core/GDict.h"
#include "PDFObjectLayer/content/GOMarkedContent.h"

class GOContentObject;
class GOMarkable;

// Objects form a group when they stand in marked content "NVRL:Group" with the same "GroupID", wherever they lie.

// From an old GroupID to the mark that takes its place; one serves for all objects that are added together.
using GOGroupMap = GDict<GBuffer, GSharedObject<GOMarkedContentProperty>>;

bool GOHasGroupMark(const GOMarkable& object);
// For copies: those of one group become a new one, also inside forms. Both leave groups of clips alone.
void GORenewGroupIDs(GOContentObject& object, GOGroupMap& map);
// Takes it out of all other marked content.
void GOKeepOnlyGroupMarks(GOContentObject& object);
