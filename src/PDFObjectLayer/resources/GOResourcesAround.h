#pragma once

class GOContainer;
class GOResourceManager;

// Where a container looks for what its own resources lack, as viewers do: in those of the innermost open content that
// draws it, else in the current page's. Null when there is neither.
GOResourceManager* GOFindResourcesAround(const GOContainer& container);
