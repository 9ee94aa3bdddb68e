/*
 * Gives names to compile-time sets of object kinds, so that a visitor can state its wishes as a
 * short expression. The first group wraps one kind of GOObjectKind each, the last group takes its
 * sets from the presets of GOObjectTypeSet. The constants are constexpr at namespace scope, so
 * each source file that includes them has its own copy and the linker sees no clash.
 */
#pragma once

#include "BasicFrameworkCoreLayer/core/GOObjectTypeSet.h"

// Sets of kinds of objects by name, to be joined with | and cut with -. A visitor's kinds decide which contents its
// walk enters and which parts of an element it meets (sub-paths, clips, resources); the elements of a content that is
// entered all reach it, and so do the document, its layers, its pages and their annotations.
namespace GOVKinds {
constexpr GOObjectTypeSet kNone;
constexpr GOObjectTypeSet kDocument = GOObjectTypeSet::Of(GOObjectKind::kDocument);
constexpr GOObjectTypeSet kPage = GOObjectTypeSet::Of(GOObjectKind::kPage);
constexpr GOObjectTypeSet kContent = GOObjectTypeSet::Of(GOObjectKind::kContent);
constexpr GOObjectTypeSet kPageContent = GOObjectTypeSet::Of(GOObjectKind::kPageContent);
// A form has three kinds: this one for its content, kForm for the element that paints it, and
// kFormResource for the entry among the resources. They are separate enumerators, so choose by
// what the visitor has to meet.
constexpr GOObjectTypeSet kFormContent = GOObjectTypeSet::Of(GOObjectKind::kFormContent);
// In PDF the glyphs of a Type 3 font are content streams of their own, unlike those of other font
// types, which lie in a font program.
constexpr GOObjectTypeSet kType3GlyphContent = GOObjectTypeSet::Of(GOObjectKind::kType3GlyphContent);
constexpr GOObjectTypeSet kTilingPatternContent = GOObjectTypeSet::Of(GOObjectKind::kTilingPatternContent);
constexpr GOObjectTypeSet kSoftMaskContent = GOObjectTypeSet::Of(GOObjectKind::kSoftMaskContent);
constexpr GOObjectTypeSet kAppearanceContent = GOObjectTypeSet::Of(GOObjectKind::kAppearanceContent);
constexpr GOObjectTypeSet kContentObject = GOObjectTypeSet::Of(GOObjectKind::kContentObject);
constexpr GOObjectTypeSet kInlinePS = GOObjectTypeSet::Of(GOObjectKind::kInlinePS);
constexpr GOObjectTypeSet kMark = GOObjectTypeSet::Of(GOObjectKind::kMark);
constexpr GOObjectTypeSet kSubPath = GOObjectTypeSet::Of(GOObjectKind::kSubPath);
constexpr GOObjectTypeSet kElement = GOObjectTypeSet::Of(GOObjectKind::kElement);
constexpr GOObjectTypeSet kInlineImage = GOObjectTypeSet::Of(GOObjectKind::kInlineImage);
constexpr GOObjectTypeSet kPathBase = GOObjectTypeSet::Of(GOObjectKind::kPathBase);
constexpr GOObjectTypeSet kPath = GOObjectTypeSet::Of(GOObjectKind::kPath);
constexpr GOObjectTypeSet kClipPath = GOObjectTypeSet::Of(GOObjectKind::kClipPath);
// The element that paints a shading directly; kShadingResource below is for the shading among the
// resources.
constexpr GOObjectTypeSet kShading = GOObjectTypeSet::Of(GOObjectKind::kShading);
constexpr GOObjectTypeSet kTextBase = GOObjectTypeSet::Of(GOObjectKind::kTextBase);
constexpr GOObjectTypeSet kText = GOObjectTypeSet::Of(GOObjectKind::kText);
// PDF text can add its outlines to the clip, which is why clipping has a text kind beside
// kClipPath.
constexpr GOObjectTypeSet kClipText = GOObjectTypeSet::Of(GOObjectKind::kClipText);
constexpr GOObjectTypeSet kXObject = GOObjectTypeSet::Of(GOObjectKind::kXObject);
constexpr GOObjectTypeSet kForm = GOObjectTypeSet::Of(GOObjectKind::kForm);
constexpr GOObjectTypeSet kImage = GOObjectTypeSet::Of(GOObjectKind::kImage);
constexpr GOObjectTypeSet kPSXObject = GOObjectTypeSet::Of(GOObjectKind::kPSXObject);
constexpr GOObjectTypeSet kImageInterface = GOObjectTypeSet::Of(GOObjectKind::kImageInterface);
constexpr GOObjectTypeSet kClippingObject = GOObjectTypeSet::Of(GOObjectKind::kClippingObject);
constexpr GOObjectTypeSet kAnnotation = GOObjectTypeSet::Of(GOObjectKind::kAnnotation);
constexpr GOObjectTypeSet kOCGroup = GOObjectTypeSet::Of(GOObjectKind::kOCGroup);
constexpr GOObjectTypeSet kResource = GOObjectTypeSet::Of(GOObjectKind::kResource);
constexpr GOObjectTypeSet kColorSpaceResource = GOObjectTypeSet::Of(GOObjectKind::kColorSpaceResource);
constexpr GOObjectTypeSet kExtGStateResource = GOObjectTypeSet::Of(GOObjectKind::kExtGStateResource);
// Among the fonts only Type 3 has a further constant here. For a TrueType or Type 0 font this is
// the closest name, and the visitor has to tell them apart itself.
constexpr GOObjectTypeSet kFontResource = GOObjectTypeSet::Of(GOObjectKind::kFontResource);
constexpr GOObjectTypeSet kType3FontResource = GOObjectTypeSet::Of(GOObjectKind::kType3FontResource);
constexpr GOObjectTypeSet kPropertiesResource = GOObjectTypeSet::Of(GOObjectKind::kPropertiesResource);
constexpr GOObjectTypeSet kShadingResource = GOObjectTypeSet::Of(GOObjectKind::kShadingResource);
constexpr GOObjectTypeSet kXObjectResource = GOObjectTypeSet::Of(GOObjectKind::kXObjectResource);
constexpr GOObjectTypeSet kFormResource = GOObjectTypeSet::Of(GOObjectKind::kFormResource);
constexpr GOObjectTypeSet kImageResource = GOObjectTypeSet::Of(GOObjectKind::kImageResource);

// The qualified name on the right is needed: a bare kEverything would mean the constant that is
// just being declared. What a preset holds is decided in GOObjectTypeSet, so a change there
// reaches every visitor that uses these names.
constexpr GOObjectTypeSet kEverything = GOObjectTypeSet::FromPreset(GOObjectTypeSet::kEverything);
constexpr GOObjectTypeSet kAllContents = GOObjectTypeSet::FromPreset(GOObjectTypeSet::kAllContents);
constexpr GOObjectTypeSet kPageAndFormContents = GOObjectTypeSet::FromPreset(GOObjectTypeSet::kPageAndFormContents);
constexpr GOObjectTypeSet kSubordinateContents = GOObjectTypeSet::FromPreset(GOObjectTypeSet::kSubordinateContents);
constexpr GOObjectTypeSet kResources = GOObjectTypeSet::FromPreset(GOObjectTypeSet::kResources);
constexpr GOObjectTypeSet kColorSpaces = GOObjectTypeSet::FromPreset(GOObjectTypeSet::kColorSpaces);
// Differs from kContentObject by one letter, as kResources does from kResource and
// kClippingObjects from kClippingObject. Both forms have the same type, so a mix-up compiles
// without a word.
constexpr GOObjectTypeSet kContentObjects = GOObjectTypeSet::FromPreset(GOObjectTypeSet::kContentObjects);
constexpr GOObjectTypeSet kDrawableElements = GOObjectTypeSet::FromPreset(GOObjectTypeSet::kDrawableElements);
constexpr GOObjectTypeSet kClippingObjects = GOObjectTypeSet::FromPreset(GOObjectTypeSet::kClippingObjects);
}  // namespace GOVKinds
