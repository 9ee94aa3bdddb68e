/*
 * Brings in the complete types that routing needs and tells which objects have a box and how to
 * get it. GOVRemove uses the two helpers together: kGOVHasArea decides at compile time whether the
 * area branch exists, and GOVAreaOf then reads the box. A type added to the flag therefore needs
 * an overload that accepts it, or the routing will not compile.
 */
#pragma once

// Every class that a visitor meets, for the few units that route all operations. Others include what they use.

#include <type_traits>

#include "PDFObjectLayer/annotations/GOAnnotationAppearance.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectLayer/content/GOContents.h"
#include "PDFObjectLayer/content/GOMark.h"
#include "PDFObjectLayer/content/GOUnknownObject.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOFormResource.h"
#include "PDFObjectLayer/elements/GOInlinePS.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOSubPath.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/fonts/GOMMFontResource.h"
#include "PDFObjectLayer/fonts/GOTrueTypeFontResource.h"
#include "PDFObjectLayer/fonts/GOType0FontResource.h"
#include "PDFObjectLayer/fonts/GOType1FontResource.h"
#include "PDFObjectLayer/fonts/GOType3FontResource.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectLayer/images/GOImageResource.h"
#include "PDFObjectLayer/images/GOInlineImage.h"
#include "PDFObjectLayer/layers/GOOCGroup.h"
#include "PDFObjectLayer/resources/GOPropertiesResource.h"
#include "PDFObjectLayer/shadings/GOShading.h"
#include "PDFObjectLayer/shadings/GOShadingResource.h"
#include "PDFObjectLayer/state/GOClipPath.h"
#include "PDFObjectLayer/state/GOClipText.h"
#include "PDFObjectLayer/state/GOExtGStateResource.h"

// Whether a change to such an object is reported with its box.
template <class Object>
constexpr bool kGOVHasArea = std::is_base_of_v<GOElement, Object> || std::is_same_v<Object, GOSubPath> ||
                             std::is_same_v<Object, GOClipPath> || std::is_same_v<Object, GOClipText>;

// The overloads agree on user space, so boxes of different kinds can be compared. A GOPath or
// GOImage comes here through its base class.
inline GRect GOVAreaOf(const GOElement& element) { return element.GetBoundingBox(kGOUserSpace); }
inline GRect GOVAreaOf(const GOSubPath& path) { return path.GetBoundingBox(kGOUserSpace); }
// Takes any clipping object, though kGOVHasArea names just the path and text clips.
inline GRect GOVAreaOf(const GOClippingObject& clip) { return clip.GetBounds(kGOUserSpace); }
