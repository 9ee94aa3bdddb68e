#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/text/GText.h"

class GOColorSpaceResource;
class GOVFields;

// The kinds of colour spaces that a user ticks, such as those allowed for blending. An ICC-based space goes by its
// alternate.
enum GOColorSpaceKind : std::int32_t {
  kGOKindDeviceCMYK,
  kGOKindDeviceGray,
  kGOKindDeviceRGB,
  kGOKindICCGray,
  kGOKindICCRGB,
  kGOKindICCCMYK,
  kGOKindICCLab,
  kGOKindCalGray,
  kGOKindCalRGB,
  kGOKindLab,
};
// Other numbers in it mean nothing. It is a field like any table of numbers: `f(1, kinds_)`.
using GOColorSpaceKinds = GTable<std::int32_t>;

bool GOColorSpaceMatchesKinds(const GOColorSpaceKinds& kinds, const GOColorSpaceResource& space);
// All that are not in the list; the two of Lab only on request.
GOColorSpaceKinds GOListColorSpaceKinds(const GOColorSpaceKinds& excluded, bool withLab);
// For users; the four ICC kinds together have one word.
GTable<GText> GOColorSpaceKindMessages(const GOColorSpaceKinds& kinds);

// The key of a kind's parameter: "DeviceCMYK", "LabSpace_Luminosity".
std::string GOColorSpaceKindName(std::int32_t kind, std::string_view suffix = {});
// For Fields: one boolean parameter for each kind. The stored form needs a line of its own.
void GODeclareColorSpaceKinds(GOVFields& f, GOColorSpaceKinds& kinds, std::string_view suffix = {});
