#pragma once

#include "BasicFrameworkCoreLayer/core/GValue.h"
#include "PDFObjectLayer/colourspaces/GOICCSpace.h"
#include "PDFObjectLayer/colourspaces/GOUniformColorSpace.h"

// Colour spaces as the parameters of visitors.
using GOICCSpaceRef = GSharedObject<GOICCSpace>;
using GOUniformSpaceRef = GSharedObject<GOUniformColorSpace>;

template <>
struct GValueType<GOICCSpaceRef> : GValueTypeCode<1016> {};
template <>
struct GValueType<GOUniformSpaceRef> : GValueTypeCode<1018> {};

// The space as one of that class, or null.
template <class Space>
GSharedObject<Space> GOSpaceAs(const GOColorSpaceRef& space) {
  return GSharedObject<Space>(space ? space->As<Space>() : nullptr);
}
