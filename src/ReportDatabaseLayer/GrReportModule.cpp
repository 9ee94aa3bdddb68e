#include "ReportDatabaseLayer/GrReportModule.h"

#include "PDFObjectLayer/GOModule.h"

// The texts of this layer enter themselves, and the object model counts its starts and undoes one that failed.
bool GrReportModule::Initialize() { return GOModule::Initialize(); }
void GrReportModule::Terminate() { GOModule::Terminate(); }
