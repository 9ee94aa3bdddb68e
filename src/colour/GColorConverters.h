#pragma once

// Start and stop of colour management, counted: the first start registers its texts, the last stop forgets all
// settings, profiles and transforms. Nothing else is loaded before it is asked for.
bool GColorConvertersInitialize();
void GColorConvertersTerminate();
