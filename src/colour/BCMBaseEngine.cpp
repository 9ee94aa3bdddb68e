#include "colour/BCMBaseEngine.h"

#include "colour/BCMLittleCMSEngine.h"

// The platform has no engine of its own, so Little CMS serves its code too.
BCMBaseEngine& BCMBaseEngine::ForCode(std::int32_t) { return BCMLittleCMSEngine::Instance(); }
