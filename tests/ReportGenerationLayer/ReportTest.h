/*
 * Runs a report generator over findings that a test has stored. A test files findings in set_ and
 * then calls Generate, which flushes the database before a fresh generator reads it.
 */
#pragma once

#include "BasicFrameworkCoreLayer/preferences/GPrefModule.h"
#include "BasicFrameworkCoreLayer/preferences/GPrefRegistry.h"
#include "ReportGenerationLayer/generator/GrReportGenerator.h"
#include "ReportGenerationLayer/generator/GrReportModule.h"
#include "tests/PDFObjectLayer/shared/ContentTest.h"
#include "tests/ReportGenerationLayer/shared/TestFindings.h"

class SortingGenerator final : public GrReportGenerator {
 public:
  using GrReportGenerator::GrReportGenerator;

 private:
  void WriteReport() override { SortItems(); }
};

// Starts the report module, with preferences and databases of the test's own.
class ReportTest : public ContentTest {
 protected:
  ReportTest() {
    GPrefRegistry::Register(kPrefLibraryModule, std::make_unique<GPrefMemoryModule>());
    EXPECT_TRUE(StartReportModule());
  }
  ~ReportTest() override {
    // Stops in the reverse order of the start, so the preferences are still there while the module
    // shuts down.
    StopReportModule();
    GPrefRegistry::Stop();
  }
  static void SetPreference(const char* key, const char* value) {
    GPrefRegistry::SetValue(kPrefLibraryModule, "LumarinReport", key, GString(value));
  }
  GrReportGenerator& Generate() {
    // Without a database yet, the flush is left out and the generator still runs.
    if (GrReportDatabase* database = set_.GetDatabase(false)) database->Flush();
    // Destroys the generator of an earlier call, so a reference returned by that call dangles.
    generator_.emplace(set_).Generate();
    return *generator_;
  }

  GrReportDatabaseSet set_;
  std::optional<SortingGenerator> generator_;
};
