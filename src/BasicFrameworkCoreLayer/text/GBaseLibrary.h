#pragma once

// What this layer keeps for the process: progress, preferences, diagnosis, idle work, the answer to memory shortage.
// Every module that relies on it starts it and stops it again, in any order; the last stop ends it. A start that fails
// throws and leaves nothing running. Encodings, texts and plain types need no start.
bool GBaseLibraryInitialize();
void GBaseLibraryTerminate();
