#pragma once

#include "BasicFrameworkCoreLayer/core/GDict.h"
#include "BasicFrameworkCoreLayer/core/GInternedName.h"
#include "BasicFrameworkCoreLayer/core/GString.h"

class GADoc;
class GAObject;

// Parameters that take their value from a variable when a profile or an action list runs: the variable's name by the
// parameter's key.
using GOVariableBindings = GDict<GInternedName, GString>;

// A new indirect "VariableData" dictionary of the document.
GAObject WriteVariableData(const GOVariableBindings& bindings, const GADoc& doc);
// Adds to the bindings. Throws 17000 for another type or version, 17001 for a damaged dictionary.
void ReadVariableData(GOVariableBindings& bindings, const GAObject& object);
