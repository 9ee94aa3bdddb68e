#pragma once

#include "LumarinLibrary/include/NLM.h"

// Null for none.
void GVLSetAssertCallback(NLM_AssertCallback callback, void* userData);
