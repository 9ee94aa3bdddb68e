#include "VisitorFrameworkLayer/frame/GOVFinding.h"

#include <cstdio>
#include <cstdlib>
#include <exception>

#include "ReportDatabaseLayer/records/GrRecordConfiguration.h"
#include "ReportDatabaseLayer/values/GrValueComparator.h"
#include "ReportDatabaseLayer/values/GrValueGeometry.h"
#include "ReportDatabaseLayer/values/GrValueStringID.h"
#include "ReportDatabaseLayer/values/GrValueTable.h"

GOVValue::GOVValue(const GText& text) : value_(std::make_unique<GrValueStringID>(text)) {}
GOVValue::GOVValue(const GString& text) : value_(std::make_unique<GrValueString>(text)) {}
GOVValue::GOVValue(const GBuffer& bytes) : value_(std::make_unique<GrValueBuffer>(bytes)) {}
GOVValue::GOVValue(bool yes) : value_(std::make_unique<GrValueBool>(yes)) {}
GOVValue::GOVValue(double number) : value_(std::make_unique<GrValueNumber>(number)) {}
GOVValue::GOVValue(const GRect& rect) : value_(std::make_unique<GrValueRect>(rect)) {}
GOVValue::GOVValue(const GSize& size) : value_(std::make_unique<GrValueSize>(size)) {}

GOVValue GOVValue::Length(GOVValue points) { return std::make_unique<GrValueWithUnit>(points.Take()); }

GOVValue GOVValue::Comparator(std::int32_t code) {
  return std::make_unique<GrValueComparator>(static_cast<GrValueComparator::Code>(code));
}

GOVValue GOVValue::EmptyList() { return std::make_unique<GrValueTable>(); }
void GOVValue::Append(GOVValue element) { static_cast<GrValueTable&>(*value_).Append(element.Take()); }

const GOVMessage& GOVMessage::Constant(const char* key, GOVValue value) const {
  GrDefaultLogging::SetRecordConstant(record_, GInternedName(key), value.Take());
  return *this;
}

GOVFinding::GOVFinding(GrDefaultLogging& logger, GrRecordConfiguration* record, bool separate)
    : logger_(logger),
      record_(record),
      mode_(logger, record),
      scope_(logger, record),
      recording_(logger.IsRecordingTo(record)),
      separate_(separate && recording_) {
  if (!recording_) return;
  if (logger_.IsRemovedContentMode()) logger_.AssignRemovedNumber();
  if (separate_) logger_.AssignUniqueNumber();
  logger_.LogInstance();
#ifdef LUMARIN_CHECK_BUILD
  missing_ = record_->GetInstanceKeys();
  missing_.RemoveValue("Instances"_name);
#endif
}

GOVFinding::~GOVFinding() {
  if (separate_) logger_.ClearUniqueNumber();
#ifdef LUMARIN_CHECK_BUILD
  if (!missing_.IsEmpty() && std::uncaught_exceptions() == 0) {
    std::fprintf(stderr, "A finding of message %d lacks its value \"%s\" and would vanish from the report\n",
                 record_->GetContext().GetMessageNumber(), missing_[0].GetText().CStr());
    std::abort();
  }
#endif
}

bool GOVFinding::Shows(const char* key) const { return recording_ && logger_.RecordContains(GInternedName(key)); }

GOVFinding& GOVFinding::Value(const char* key, GOVValue value) {
  if (!recording_) return *this;
  const GInternedName name(key);
  if (logger_.RecordContains(name)) logger_.LogValue(name, value.Take());
#ifdef LUMARIN_CHECK_BUILD
  missing_.RemoveValue(name);
#endif
  return *this;
}

GOVFinding& GOVFinding::ObjectInfo() {
  if (recording_) logger_.LogObjectInfo();
#ifdef LUMARIN_CHECK_BUILD
  missing_.RemoveValue("ObjectInfo"_name);
#endif
  return *this;
}
