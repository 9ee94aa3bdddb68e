#pragma once

#include <string>

#include "PDFObjectLayer/document/GODocument.h"
#include "VisitorFrameworkLayer/base/GOVChangeLogger.h"
#include "benchmarks/ProcessCost.h"
#include "pdf-core/security/GADocSaveParams.h"
#include "tests/PDFObjectToolsLayer/shared/ManagedColors.h"
#include "tests/VisitorFrameworkLayer/shared/VisitorBench.h"

inline const std::string kContentsAnew = "10000:";

// Fixes and the save after them. It fails when they change nothing, or not all that they should; only the fix that
// writes contents anew tells nothing of it.
inline Cost RunList(const GPathName& from, const GPathName& to, const std::string& list) {
  return Measure([&] {
    const VisitorBench bench;
    const ManagedColors managed;
    const GOVUnloggedScope unlogged;  // as in a document without a history
    GODocument document(from);
    const RunResult result = VisitorBench::RunVisitors(document, VisitorBench::MakeVisitors(list));
    document.Save(GADocSaveParams(0, to));
    return (result.findings.empty() && list != kContentsAnew) || result.failures > 0;
  });
}
