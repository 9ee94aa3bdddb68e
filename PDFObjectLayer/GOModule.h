#pragma once

// Starts the object model and everything below it, and stops it: calls come in pairs, the first start and the last stop
// count. False, with nothing started, when a part of it can't start. Model objects must be gone before the last stop.
bool GOModuleInitialize();
void GOModuleTerminate();

// The English texts of the object model's failures and of the names of what it finds.
void GORegisterTexts();
