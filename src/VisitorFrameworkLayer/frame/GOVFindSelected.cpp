#include "VisitorFrameworkLayer/frame/GOVFindSelected.h"

#define GOV_FIND_AT(place, name, Type)                                      \
  void GOVFindSelectedBase::Check##name(Type& object) {                     \
    places_& GOVAt::place ? Found() : GOVDefaultCheck::Check##name(object); \
  }
GOV_FIND_AT(kDocument, Document, GODocument)
GOV_FIND_AT(kDocumentEnd, EndVisitDocument, GODocument)
GOV_FIND_AT(kLayer, OCGroup, GOOCGroup)
GOV_FIND_AT(kPage, BeginPage, GOPage)
GOV_FIND_AT(kAnnotation, Annotation, GOAnnotation)
GOV_FIND_AT(kContent, BeginContent, GOContent)
GOV_FIND_AT(kContentElement, ContentElement, GOContentObject)
GOV_FIND_AT(kElement, Element, GOElement)
GOV_FIND_AT(kPath, Path, GOPath)
GOV_FIND_AT(kPathBase, PathBase, GOPathBase)
GOV_FIND_AT(kSubPath, SubPath, GOSubPath)
GOV_FIND_AT(kText, Text, GOText)
GOV_FIND_AT(kTextBase, TextBase, GOTextBase)
GOV_FIND_AT(kImage, ImageInterface, GOImageInterface)
GOV_FIND_AT(kImageXObject, Image, GOImage)
GOV_FIND_AT(kShading, Shading, GOShading)
GOV_FIND_AT(kForm, BeginForm, GOForm)
GOV_FIND_AT(kClip, ClippingObject, GOClippingObject)
GOV_FIND_AT(kResource, Resource, GOResource)
#undef GOV_FIND_AT
