#pragma once

#include <functional>

#include "PDFObjectLayer/state/GOClippingObject.h"

struct GOVMappedClips {
  GOClipRef group, mapped;
};

// The same group with what the function makes of each member, or itself where all of them stay. For groups in a row
// that grow from one another, as where clips lie in each other by the thousand, pass on the last answer: for what the
// group has in common with that one, the function isn't asked again.
GOClipRef GOVMapClips(const GOClipRef& group, const std::function<GOClipRef(const GOClipRef&)>& map,
                      GOVMappedClips* last = nullptr);

// Whether the clip or one of its members is selected.
bool GOVHasSelectedClip(const GOClippingObject& clip);

// A copy of the clip and of all its members, moved by a matrix of its content.
GOClipRef GOVCopyClip(const GOClipRef& clip, const GMatrix& matrix);
