#pragma once

#include <string_view>

class GPathName;

// Lets hosts try how they cope with failures. It does nothing unless the preference "TestHook" of the section "Debug"
// is "true". Then a file named like the operation followed by "TestError3003" makes the call fail with that code, and
// one with "TestExit7" ends the process with that status.
void GPrRunTestHook(std::string_view operation, const GPathName& path);
