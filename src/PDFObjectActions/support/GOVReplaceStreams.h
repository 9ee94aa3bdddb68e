#pragma once

#include <functional>

#include "VisitorFrameworkLayer/base/GOVisitorBase.h"
#include "pdf-core/objects/GAStream.h"

class GExceptionHandler;
class GODocument;

namespace GOVFacts {
constexpr std::uint32_t kFilters = 1 << 3;  // those that streams get when all pages are done
}

// Offers each stream that the catalog and the Info dictionary lead to, metadata only when they are wanted, and puts
// what comes back in its place, wherever the document refers to it; resources that are in use go on with the new one.
// An empty handle leaves the stream as it is, and so does a failure, which the handler gets. Answers how many were
// replaced.
std::int32_t GOVReplaceStreams(GODocument& document, GExceptionHandler& handler,
                               const std::function<GAStream(const GAStream&)>& replace, bool withMetadata = false);

// A stream with these bytes, already encoded by the filters (in decoding order), and else as the old one.
GAStream GOVStreamWithData(const GAStream& old, GInStream& encoded, const GTable<GAFilter>& filters);
