#pragma once

// Starts and stops are counted. The module holds the operators, the environments and the applied set.
void GvSetUpVariablesModule();
void GvTearDownVariablesModule();

// The same, with the operator that reads XML files.
void GvxStartModule();
void GvxStopModule();
