#pragma once

class GmtOldKeys;
struct GmtOldVisitors;

// What old profiles ask for as a whole. Each answers through GmtOldKeys::SetLossy when it can't be had.

// All of a profile of version 1, but what gathers information.
void GmtConvertVersion1(GmtOldKeys& keys, GmtOldVisitors& visitors);
// The item for all that PDF/X asks for, and that for PDF/A, of a profile of version 2 that has them on.
void GmtBuildPDFXChecks(GmtOldKeys& keys, GmtOldVisitors& visitors);
void GmtBuildPDFAChecks(GmtOldKeys& keys, GmtOldVisitors& visitors);
