#pragma once

#include <array>
#include <cstdint>
#include <memory>

#include "BasicFrameworkCoreLayer/text/GLngMessage.h"

class GODocument;
class GPathName;
class GString;
struct GrCreateReportInfo;

// Makes reports for people, of one kind.
class GrReportTool {
 public:
  enum Status : std::int32_t { kMade = 0, kNotMade = 1 };  // a tool may have further reasons
  virtual ~GrReportTool() = default;
  // The report, which is saved when there is an output path; null unless the status is kMade.
  virtual std::unique_ptr<GODocument> CreateReport(const GrCreateReportInfo& info, std::int32_t& status) = 0;
  // Why the last one was not made; empty where the tool can't tell.
  const GLngMessage& GetReason() const { return reason_; }

 protected:
  GLngMessage reason_;
};

enum class GrReportKind : std::int32_t { kPDFReport = 0, kAnnotatedReport = 1, kNone = 2 };

// The tools by the kinds of their templates. It lives from its first use until the report module stops.
class GrReportToolManager {
 public:
  // A tool's unit says how it is made, and may take over from another, or from none, later on:
  //   const bool kHasTool = (GrReportToolManager::Register(GrReportKind::kPDFReport, MakeTool), true);
  using Maker = std::unique_ptr<GrReportTool> (*)();
  static Maker Register(GrReportKind kind, Maker maker);  // answers the one from before

  static GrReportToolManager& Instance();
  static void Release();

  // The name is the one that the template gives itself.
  static GrReportKind ReportKindOf(const GPathName& templatePath, GString& name);
  GrReportTool* ToolFor(GrReportKind kind);  // null when there is none

 private:
  static constexpr std::size_t kKindCount = 3;
  static std::array<Maker, kKindCount> makers_;
  std::array<std::unique_ptr<GrReportTool>, kKindCount> tools_;
};
