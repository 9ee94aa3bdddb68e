#pragma once

class GANativeObjectFactory;
class GAObjectNativeImp;
class GASaveInfo;

// Which objects may be merged at all.
class GANativeOptiMergeStrategy {
 public:
  // False for dictionaries whose identity counts: pages and their tree, annotations, layers.
  static bool Accepts(GAObjectNativeImp& object);
};

// Has a save write one of several objects that are equal with all they refer to: the others are skipped in the plan and
// lead to the one that stays. The document itself keeps them all. Pages, annotations and layers stay apart however
// equal they are, and so does what refers to different ones of them; objects on a cycle of references are left alone.
// The costs grow with the number of objects, not with that of pairs. An update may also refer to what the file has.
void GAMergeEquivalentObjects(GANativeObjectFactory& factory, GASaveInfo& plan, bool incremental);
