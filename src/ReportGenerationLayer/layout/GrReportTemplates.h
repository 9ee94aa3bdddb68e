#pragma once

class GPathName;
class GString;

// Whether a file is a template for that kind of report. The name is the one that the template gives itself; it is
// empty for any other file, also one that is missing or cannot be read.
bool GrIsPDFReportTemplate(const GPathName& path, GString& name);
bool GrIsAnnotatedReportTemplate(const GPathName& path, GString& name);
