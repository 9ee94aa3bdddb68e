#pragma once

#include "PDFObjectToolsLayer/colour/GOICC2GCICCSpaceMap.h"

// Whether it is ICC-based without a usable profile. The converters take it for a device space, but it is none yet.
inline bool GOIsTakenForDevice(const GOColorSpaceResource& space) {
  if (space.GetFamily() != GOColorSpaceResource::kICCBased) return false;
  const std::unique_ptr<GCICCBased> described = GOICC2GCICCSpaceMap::Instance().GetICCSpace(space);
  return !described || described->GetComponentCount() != space.GetComponentCount();
}
