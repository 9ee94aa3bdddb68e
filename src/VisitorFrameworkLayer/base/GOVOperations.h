/*
 * Lists the visit operations once, so that classes which need all of them can generate their
 * members and can't miss one. A user passes the name of a macro with four parameters as X, and the
 * table expands it for each row. Each row of the closing table has a partner of the same class and
 * gate in the opening table; the document is the exception, as both its visits stand in the
 * opening one. A new row needs a virtual function of the same signature in the base class, and a
 * backslash behind each row but the last.
 */
#pragma once

// The operations of GOVDefault as tables, from which the kinds of visitors and the block make their own. A row is
// X(visit operation, what a kind calls it behind "Check", "Change", ..., class of the object, gate). The gate names the
// kinds of which a visitor must want one for the model to call the operation; see GOVisitorBlock.

// The first or only visit of an object.
#define GOV_OPENING_OPERATIONS(X)                                                       \
  X(VisitObject, Object, GOObject, Open)                                                \
  X(VisitDocument, Document, GODocument, Plain)                                         \
  X(EndVisitDocument, EndVisitDocument, GODocument, Plain)                              \
  X(VisitOCGroup, OCGroup, GOOCGroup, Plain)                                            \
  X(BeginPage, BeginPage, GOPage, Plain)                                                \
  X(VisitAnnotation, Annotation, GOAnnotation, Open)                                    \
  X(BeginContent, BeginContent, GOContent, Open)                                        \
  X(BeginPageContent, BeginPageContent, GOPageContent, Open)                            \
  X(BeginFormContent, BeginFormContent, GOFormContent, Open)                            \
  X(BeginType3GlyphContent, BeginType3GlyphContent, GOType3GlyphContent, Open)          \
  X(BeginTilingPatternContent, BeginTilingPatternContent, GOTilingPatternContent, Open) \
  X(VisitContentElement, ContentElement, GOContentObject, Open)                         \
  X(VisitMark, Mark, GOMark, Open)                                                      \
  X(VisitInlinePS, InlinePS, GOInlinePS, Open)                                          \
  X(VisitUnknownObject, UnknownObject, GOUnknownObject, Open)                           \
  X(VisitSubPath, SubPath, GOSubPath, SubPath)                                          \
  X(VisitElement, Element, GOElement, Open)                                             \
  X(VisitPath, Path, GOPath, Open)                                                      \
  X(VisitText, Text, GOText, Open)                                                      \
  X(VisitShading, Shading, GOShading, Open)                                             \
  X(VisitInlineImage, InlineImage, GOInlineImage, Open)                                 \
  X(VisitXObject, XObject, GOXObject, Open)                                             \
  X(VisitImage, Image, GOImage, Open)                                                   \
  X(VisitPSXObject, PSXObject, GOPSXObject, Open)                                       \
  X(BeginForm, BeginForm, GOForm, Open)                                                 \
  X(VisitClippingObject, ClippingObject, GOClippingObject, Clip)                        \
  X(VisitClipPath, ClipPath, GOClipPath, Clip)                                          \
  X(VisitClipText, ClipText, GOClipText, Clip)                                          \
  X(VisitClippingGroup, ClippingGroup, GOClippingGroup, Clip)                           \
  X(VisitTextClippingGroup, TextClippingGroup, GOTextClippingGroup, Clip)               \
  X(VisitResource, Resource, GOResource, Resource)                                      \
  X(VisitColorSpace, ColorSpace, GOColorSpaceResource, ColorSpace)                      \
  X(VisitExtGState, ExtGState, GOExtGStateResource, ExtGState)                          \
  X(VisitProperties, Properties, GOPropertiesResource, Properties)                      \
  X(VisitShadingResource, ShadingResource, GOShadingResource, ShadingResource)          \
  X(VisitXObjectResource, XObjectResource, GOXObjectResource, XObjectResource)          \
  X(VisitFormResource, FormResource, GOFormResource, FormResource)                      \
  X(VisitImageResource, ImageResource, GOImageResource, ImageResource)                  \
  X(VisitFont, Font, GOFontResource, Font)                                              \
  X(VisitMMFont, MMFont, GOMMFontResource, Font)                                        \
  X(VisitTrueTypeFont, TrueTypeFont, GOTrueTypeFontResource, Font)                      \
  X(VisitType0Font, Type0Font, GOType0FontResource, Font)                               \
  X(VisitType1Font, Type1Font, GOType1FontResource, Font)                               \
  X(BeginType3Font, BeginType3Font, GOType3FontResource, Font)

// The visit behind the members of an object.
#define GOV_CLOSING_OPERATIONS(X)                                                   \
  X(EndPage, EndPage, GOPage, Plain)                                                \
  X(EndContent, EndContent, GOContent, Open)                                        \
  X(EndPageContent, EndPageContent, GOPageContent, Open)                            \
  X(EndFormContent, EndFormContent, GOFormContent, Open)                            \
  X(EndType3GlyphContent, EndType3GlyphContent, GOType3GlyphContent, Open)          \
  X(EndTilingPatternContent, EndTilingPatternContent, GOTilingPatternContent, Open) \
  X(EndForm, EndForm, GOForm, Open)                                                 \
  X(EndClippingGroup, EndClippingGroup, GOClippingGroup, Clip)                      \
  X(EndTextClippingGroup, EndTextClippingGroup, GOTextClippingGroup, Clip)          \
  X(EndType3Font, EndType3Font, GOType3FontResource, Font)

// Makes the bare declaration of one operation, so the class has to define every function of the
// table that it is used with. GOV_CLOSING_OPERATIONS(GOV_OVERRIDE_VISIT) begins with void
// EndPage(GOPage& object) override; and goes on in the same way down to EndType3Font. The
// semicolon belongs to the macro because the tables put nothing between their rows. The name and
// the gate go unused here, but must stay as parameters, since each row passes four arguments.
#define GOV_OVERRIDE_VISIT(visit, name, Type, gate) void visit(Type& object) override;
// Makes an operation that does nothing, for a class that has to cut off what its base would do on
// a visit. The body is part of the class, so no definition is needed elsewhere, and the parameter
// has no name because nothing reads it. One class can't apply this and GOV_OVERRIDE_VISIT to the
// same table, as each function would then be declared twice. The override makes the compiler
// reject a row whose class doesn't match the base function.
#define GOV_IGNORE_VISIT(visit, name, Type, gate) \
  void visit(Type&) override {}
