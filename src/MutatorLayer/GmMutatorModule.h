#pragma once

#include <cstdint>

// What reading and writing profiles and action lists needs. Starts and stops are counted; the first start says which
// version new profiles get.
void GmStartMutatorModule(std::int32_t major, std::int32_t minor);
// With the version from before.
void GmRestartMutatorModule();
void GmStopMutatorModule();
void GmGetCurrentProfileVersion(std::int32_t& major, std::int32_t& minor);
