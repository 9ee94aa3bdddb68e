/*
 * Holds the texts that several annotation items share, so that their number and wording stand in
 * one place.
 */
#pragma once

#include "BasicFrameworkCoreLayer/text/GText.h"

// What several items for annotations say.
inline const GText kGpetAnnotationDescription{203841, "Annotations may cover what lies under them, or be printed."};
inline const GText kGpetAnnotationIsUsedLine{202610, "Annotation is used"};
inline const GText kGpetRemoveAnnotationLine{202650, "Remove the annotation"};
