#pragma once

#include <memory>

#include "pdf-core/objects/GADoc.h"

struct GvwOperatorInfo;

// Whom a job is for, as sessions of the first generation keep it: a dictionary of eleven texts. Null unless all are
// there.
std::unique_ptr<GvwOperatorInfo> GvwReadJobInfo(const GAObject& object);
GADict GvwWriteJobInfo(const GvwOperatorInfo& info, const GADoc& doc);
