#pragma once

// Starts and stops what reports are made with; calls come in pairs. False, with nothing started, when a part of it
// can't start.
bool StartReportModule();
void StopReportModule();
