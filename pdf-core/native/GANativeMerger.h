#pragma once

class GANativeObjectFactory;
class GASaveInfo;

// Has a save write one of several objects that are equal with all they refer to: the others are skipped in the plan and
// lead to the one that stays. The document itself keeps them all. Pages, annotations and layers stay apart however
// equal they are, and so does what refers to different ones of them; objects on a cycle of references are left alone.
// The costs grow with the number of objects, not with that of pairs. An update may also refer to what the file has.
void GAMergeEquivalentObjects(GANativeObjectFactory& factory, GASaveInfo& plan, bool incremental);
