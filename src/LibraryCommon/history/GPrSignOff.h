#pragma once

#include <cstdint>
#include <memory>

class GODocument;
class GString;
class GrReportDatabaseSet;

// Somebody accepts an error of a report, for one of its objects or, with a negative index, for all: it then no longer
// counts. The report keeps that beside its findings, and the document, which must have a history with a preflight, in
// its certification. Errors and sign-offs count as readers of the report count them.
// 3404 or 3412 when there is none with that index, 3410 for the object, 3414 for an error that nobody may accept.
void GPrSignOff(const std::shared_ptr<GrReportDatabaseSet>& report, GODocument& document, std::int32_t error,
                std::int32_t object, const GString& reason);
void GPrUnSignOff(const std::shared_ptr<GrReportDatabaseSet>& report, GODocument& document, std::int32_t signOff,
                  std::int32_t object);
