#pragma once

// Start and stop of the renderer and of the tools that it stands on. Starts are counted; one that fails counts for
// nothing.
bool GprModuleInitialize();
void GprModuleTerminate();
