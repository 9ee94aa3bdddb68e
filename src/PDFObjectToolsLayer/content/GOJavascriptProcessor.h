#pragma once

#include "pdf-core/objects/GAContainers.h"

class GOAnnotation;
class GODocument;
class GOPage;

// Is shown every place where a document runs JavaScript. It may remove the entry that it is shown.
class GOJavascriptProcessor {
 public:
  // The action is JavaScript, or leads to some through "Next".
  virtual void ProcessActionEntry(const GADict& container, const GInternedName& key, const GADict& action) = 0;
  // The scripts of the whole document, in the catalogue's "Names".
  virtual void ProcessJavascriptTree(const GADict& names, const GInternedName& key, const GADict& tree) = 0;

 protected:
  ~GOJavascriptProcessor() = default;
};

// The action itself: one of JavaScript, or one that plays media and has a script besides.
bool GOHasJavascript(const GADict& action);
// The same, or one of those that follow it.
bool GOIsJavascriptAction(const GAObject& action);
// Whether the name tree of the document's scripts has any.
bool GOHoldsJavascript(const GAObject& tree);
// One entry of a dictionary, or all of them; other objects have none.
void GOProcessJavascriptActionEntry(const GAObject& container, const GInternedName& key,
                                    GOJavascriptProcessor& processor);
void GOProcessJavascriptActionDict(const GAObject& actions, GOJavascriptProcessor& processor);

// Without its annotations.
void GOProcessJavascriptInPage(const GOPage& page, GOJavascriptProcessor& processor);
void GOProcessJavascriptInAnnotation(const GOAnnotation& annotation, GOJavascriptProcessor& processor);
// An item's children come before it.
void GOProcessJavascriptInOutlines(const GAObject& item, GOJavascriptProcessor& processor);
// The catalogue, the bookmarks, and the form fields that are no annotations; not the pages.
void GOProcessJavascriptInDocument(const GODocument& document, GOJavascriptProcessor& processor);
