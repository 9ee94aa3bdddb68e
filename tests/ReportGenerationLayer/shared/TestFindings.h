/*
 * Stores made-up findings in a report database, so that tests have something to report on. The Log
 * calls open a database scope, put the object on the context chain and log an instance with its
 * value, while LogID writes both to the slice record itself.
 */
#pragma once

#include <memory>
#include <string>

#include "BasicFrameworkCoreLayer/text/GText.h"
#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "PDFObjectLayer/core/GOContextChain.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "ReportDatabaseLayer/GrDefaultLogging.h"
#include "ReportDatabaseLayer/records/GrRecord.h"
#include "ReportDatabaseLayer/storage/GrReportDatabaseSet.h"

inline const GText kNamedFinding{9900101, "Found %Name%"};
inline const GText kMeasuredFinding{9900102, "Lines of %[...]Width%"};

// Files findings of one kind in the databases of a report, as a visitor would.
class TestFindings final : public GrDefaultLogging {
 public:
  // Keeps only a reference to the database, which must outlive this object.
  TestFindings(GrReportDatabaseSet& set, GrCategory category, GrWarningLevel level = GrWarningLevel::kEnforce,
               std::int32_t message = kNamedFinding)
      : GrDefaultLogging(level), database_(*set.GetDatabase(true)), category_(category), message_(message) {}
  std::int32_t GetActionID() const override { return 77; }
  GrCategory GetCategory() const override { return category_; }

  // About a document, a page, or an object on it.
  void Log(GOObject& object, const GInternedName& key, std::unique_ptr<GrValue> value) {
    const GrReportDatabaseScope scope(database_);
    MakeConstants();
    // Lives to the end of the call, so both the instance and its value are logged with the object
    // on the chain.
    const GOContextChain context(&object);
    LogInstance();
    LogValue(key, std::move(value));
  }
  // The key Name matches the %Name% in kNamedFinding.
  void Log(GOObject& object, const std::string& name) {
    Log(object, "Name"_name, std::make_unique<GrValueString>(GString::FromUTF8(name)));
  }
  void LogAnnotation(GOPage& page, std::int32_t index, const std::string& name) {
    const GOContextChain context(&page);
    // Lies on top of the page's context and stays there while Log adds the page once more.
    const auto annotation = GOContextGuard::GOContextGuardAnnotation(page.GetAnnotation(index));
    Log(page, name);
  }
  void LogID(GOPage& page, std::unique_ptr<GrObjectID> id, const std::string& name) {
    const GrReportDatabaseScope scope(database_);
    MakeConstants();
    const GOContextChain context(&page);
    // Clones the id, which the next statement moves away; in the other order it would be null
    // here.
    GetSliceRecord()->AddValue("Name"_name, std::make_unique<GrValueString>(GString::FromUTF8(name)), id->Clone());
    GetSliceRecord()->AddInstance(std::move(id));
  }

 private:
  void CreateMessages() override { SetContextMessage(message_); }

  GrReportDatabase& database_;
  GrCategory category_;
  std::int32_t message_;
};
