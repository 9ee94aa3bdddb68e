#pragma once

#include "pdf-core/objects/GAContainers.h"

class GAProcessingStrategy;
class GAVisitor;
class GODocument;

// For those who look at graphics states as PDF objects. Each page in turn shows the visitor its resources, inherited
// ones too, behind the key "Resources", and then the appearances of its trap networks and printer's marks.
void GOTraversePageTreeResources(GODocument& document, GAVisitor& visitor, GAProcessingStrategy& strategy);
void GOTraverseMarkAppearances(const GAArray& annotations, GAVisitor& visitor, GAProcessingStrategy& strategy);

// Whether it is the name "Default".
bool GOIsDefaultName(const GAObject& object);
