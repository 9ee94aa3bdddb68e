#pragma once

// Whether the exception now being handled speaks of damaged data. Everything else is the system's fault, or the user's
// will, and nothing to hold against a document.
bool GvwIsDamageInHand();
