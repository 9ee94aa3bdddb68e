#pragma once

// Starts what the layer keeps for the process: its texts, the document factory, the object caches and the default
// document. Every user of the layer starts it and stops it again; the last stop ends it. A start that fails throws and
// leaves nothing running.
bool GAModuleInitialize();
void GAModuleTerminate();
