#pragma once

#include "PDFObjectLayer/layers/GOOCGroup.h"

class GOAnnotation;
class GOContentObject;
class GODocument;
class GOMark;
class GOMarkedContentProperty;
class GOXObjectResource;

// The layers and membership dictionaries on which something hangs; the document owns them. One may come twice.
class GOOCGroupList : public GTable<GOOCGroupBase*> {
 public:
  void AppendNonNull(GOOCGroupBase* condition) {
    if (condition) Append(condition);
  }
  bool RefersToGroup(const GOOCGroup& group) const;
  // Whether all of them show what hangs on them.
  bool AreVisible(const GOOCGroupStateMap& states) const;
};

// What the entry "OC" names, or a mark of that tag. Null without one, and in a document without layers.
GOOCGroupBase* GOGetAnnotationOC(const GOAnnotation& annotation, GODocument& document);
GOOCGroupBase* GOGetXObjectResourceOC(const GOXObjectResource& resource, GODocument& document);
GOOCGroupBase* GOGetMarkOC(const GOMark& mark, GODocument& document);
GOOCGroupBase* GOGetMarkedContentPropertyOC(const GOMarkedContentProperty& property, GODocument& document);
// Whether it is optional content that encloses nothing.
bool GOIsOCMarkedSequence(const GOMark& mark);

// These append. What the object itself carries: its marked content, then its own entry.
void GOCollectObjectOC(GODocument& document, const GOContentObject& object, GOOCGroupList& list);
// In the current document.
void GOCollectAnnotationOC(const GOAnnotation& annotation, GOOCGroupList& list);
// All that governs an object being visited: the annotation, the forms around it from the outside in, then its own.
void GOCollectEffectiveOC(const GOContentObject& object, GOOCGroupList& list);
