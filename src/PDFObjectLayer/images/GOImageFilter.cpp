/*
 * Hands the colour space question to the stage before, where the type is complete.
 */
#include "PDFObjectLayer/images/GOImageFilter.h"

#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"

GOImageFilter::~GOImageFilter() = default;

GSharedObject<GOColorSpaceResource> GOImageChainingFilter::GetColorSpace() const { return upstream_->GetColorSpace(); }
