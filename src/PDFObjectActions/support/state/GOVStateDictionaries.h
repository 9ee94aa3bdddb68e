#pragma once

#include <functional>

#include "PDFObjectActions/support/state/GOVPurpose.h"

class GADict;
class GODocument;

// Walks over graphics states as dictionaries of the file, also those that nothing paints with. Every one is put to
// the function, which may change it; the answer is whether any call answered true.
using GOVStateDictionaryFunction = std::function<bool(const GADict&)>;

// All that can be reached from the page tree.
bool GOVWalkAllStateDictionaries(GODocument& document, const GOVStateDictionaryFunction& function);
// Those in the resources of pages, trap networks and printer's marks.
bool GOVWalkPrintedStateDictionaries(GODocument& document, const GOVStateDictionaryFunction& function);

// Whether the dictionary has a "TR2" that counts for the purpose.
bool GOVHasSecondTransfer(const GADict& state, GOVPurpose purpose);
