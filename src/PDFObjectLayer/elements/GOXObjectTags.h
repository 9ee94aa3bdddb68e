#pragma once

#include <functional>
#include <map>

#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "pdf-core/objects/GAStream.h"

class GOContentObject;
class GOElement;
class GOForm;
class GOMarkedContentState;
class GOPage;

// The structure tree of a tagged document names the forms that hold tagged content, and the XObjects that are tagged as
// a whole. This lets it name the stream that takes the place of another on the current page; without one, on any.
void GOMoveXObjectTags(const GAStream& from, const GAStream& to);
// The same for objects of the page that now stand in a new form on it: their marked content is looked for there.
void GOMoveTagsIntoForm(GOPage& page, GOForm& form);
// The same for what a copy of the page shows in its place: the elements that are picked, and annotations that went
// there.
void GOMoveTagsToCopy(GOPage& page, GOPage& copy, const std::function<bool(GOElement&)>& moves);
// An object that takes the place of an annotation on the page takes its place in the structure, too.
void GOTagAsAnnotation(GOPage& page, GOElement& element, const GADict& annotation);
// At the end of a run: what was read of the structure may change behind it.
void GOForgetXObjectTags();

// What is removed from a page also stands in the structure, where tags say for their content what it reads or shows.
class GORemovedTags {
 public:
  // Of an object that is about to leave the page, or a form on it.
  void Note(const GOContentObject& object);
  // Takes out the texts that stood for what has gone: a replacement text with the first word or picture of its content,
  // a description when nothing is left of it.
  void Forget(GOPage& page);

 private:
  std::map<std::int32_t, bool> numbers_;  // of marked content, and whether more than paths went
  GSharedObject<GOMarkedContentState> last_[2];
};
