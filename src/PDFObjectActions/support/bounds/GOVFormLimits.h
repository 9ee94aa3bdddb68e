#pragma once

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"

// The forms around the current content hide what lies beyond their boxes and their clips.
namespace GOVFormLimits {

// What they let through, in the page's user space.
GRect GetRoom();

// Opens them for a place in the page's user space, to which an object of the current content is about to move. What
// they hid elsewhere stays hidden by clips of its own; that of a selected object is selected, so that it moves along.
void MakeRoom(const GRect& place);

}  // namespace GOVFormLimits
