#pragma once

#include <memory>
#include <string_view>
#include <type_traits>

#include <lcms2.h>

// The context in which Little CMS works here, apart from what the host does with the same library. Transforms hold it:
// the last ones may go when static objects do.
using BCMLittleCMSContext = std::shared_ptr<std::remove_pointer_t<cmsContext>>;
const BCMLittleCMSContext& BCMGetLittleCMSContext();

// Little CMS gets this much for the next transform and then fails: profiles may ask for any amount. Called before each.
void BCMGrantLittleCMSMemory();
// Whether it has failed since because the system had no more, and not the profile asked for too much.
bool BCMWasSystemShortOfMemory();

// False for a profile whose multi-process elements are more, or have more curve segments, than any colour needs. They
// cost time for each pixel, and a small file can name the same ones over and over.
bool BCMHasReasonableElements(std::string_view profile);
