#pragma once

#include <cstdint>
#include <functional>
#include <unordered_map>
#include <vector>

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "PDFObjectLayer/state/GOClippingObject.h"

class GOElement;

struct GOVMappedClips {
  GOClipRef group, mapped;
};

// The same group with what the function makes of each member, or itself where all of them stay. For groups in a row
// that grow from one another, as where clips lie in each other by the thousand, pass on the last answer: for what the
// group has in common with that one, the function isn't asked again.
GOClipRef GOVMapClips(const GOClipRef& group, const std::function<GOClipRef(const GOClipRef&)>& map,
                      GOVMappedClips* last = nullptr);

// The members of a plain group; the clip itself, if there is one, where it is none or needn't be taken apart.
std::vector<GOClipRef> GOVGetClips(const GOClipRef& clip, bool apart = true);

// Whether the clip or one of its members is selected.
bool GOVHasSelectedClip(const GOClippingObject& clip);

// Whether the clip, or those in it that count, let through all of a box that lies in its bounds. The long outline of a
// coast counts as its bounds: where objects took that along, it would be written anew for each of them. So do clips
// that lie in each other by the hundred.
bool GOVShowsAllOf(const GOClippingObject& clip, const GRect& box,
                   const std::function<bool(const GOClippingObject&)>& counts = {});

// A copy of the clip and of all its members, moved by a matrix of its content.
GOClipRef GOVCopyClip(const GOClipRef& clip, const GMatrix& matrix);

// Such copies for many objects, which go on sharing them: a clip may be as long as a coast line.
class GOVSharedClipCopies {
 public:
  GOClipRef Copy(const GOClipRef& clip, const GMatrix& matrix);

 private:
  GMatrix matrix_;                                       // of all copies
  std::unordered_map<std::uint32_t, GOClipRef> copies_;  // by creation number of the original
};

// Puts a limit around the clips of objects in a row: as the first one it is written once for all of them. Clips that
// lie in each other by the thousand go on sharing their groups.
class GOVSurroundClips {
 public:
  explicit GOVSurroundClips(const GOClipRef& limit);
  void operator()(GOElement& element);

 private:
  GOClipRef limit_;
  GSharedObject<GOClippingGroup> alone_ = GMakeShared<GOClippingGroup>();
  GSharedObject<const GOClippingGroup> last_;
  GSharedObject<GOClippingGroup> surrounded_;
};
