#pragma once

#include <cstdint>
#include <memory>
#include <iterator>

#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/text/GText.h"
#include "ReportDatabaseLayer/GrDefaultLogging.h"
#include "ReportDatabaseLayer/values/GrValue.h"

struct GSize;

// What fills a placeholder of a message. A GText is shown in the reader's language; a table, vector or array of any of
// these is a list.
class GOVValue {
 public:
  GOVValue(const GText& text);
  GOVValue(const GString& text);
  GOVValue(const GBuffer& bytes);
  GOVValue(const GInternedName& name) : GOVValue(name.GetText()) {}
  GOVValue(bool yes);
  GOVValue(double number);
  GOVValue(std::int32_t number) : GOVValue(static_cast<double>(number)) {}
  GOVValue(const GRect& rect);
  GOVValue(const GSize& size);
  GOVValue(const void*) = delete;
  template <class Kind>
  GOVValue(std::unique_ptr<Kind> value) : value_(std::move(value)) {}
  template <class List>
  requires requires(const List& list) { std::begin(list); }
  GOVValue(const List& list) : GOVValue(EmptyList()) {
    for (const auto& element : list) Append(element);
  }
  // Points, one or many, that are shown in the user's unit.
  static GOVValue Length(GOVValue points);
  // "less than", "equal to", for an operator of GComparatorBase or a code of GrValueComparator.
  static GOVValue Comparator(std::int32_t code);

  std::unique_ptr<GrValue> Take() { return std::move(value_); }

 private:
  static GOVValue EmptyList();
  void Append(GOVValue element);

  std::unique_ptr<GrValue> value_;
};

// One kind of finding of a visitor, for the moment: don't keep it. Without a database it is none, and does nothing.
class GOVMessage {
 public:
  explicit GOVMessage(GrRecordConfiguration* record) : record_(record) {}
  // A value that all findings of the kind share, such as the limit. Kept only when the message has the placeholder.
  const GOVMessage& Constant(const char* key, GOVValue value) const;
  GrRecordConfiguration* GetRecord() const { return record_; }

 private:
  GrRecordConfiguration* record_;
};

// One finding on the current object, filed when it is made; GOVAction::Finding makes it.
//   Finding().Value("Width", GOVValue::Length(width)).Value("Font", name);
// It needs a value for every placeholder of its message that is no constant, which the check build asserts.
class GOVFinding : GNonCopyable {
 public:
  GOVFinding(GrDefaultLogging& logger, GrRecordConfiguration* record, bool separate);
  ~GOVFinding();

  // Kept only when the message has the placeholder.
  GOVFinding& Value(const char* key, GOVValue value);
  // The box of the current object, for "%ObjectInfo%".
  GOVFinding& ObjectInfo();
  // For values that are costly to find: whether it is filed at all, and whether it would keep this one.
  explicit operator bool() const { return recording_; }
  bool Shows(const char* key) const;

 private:
  GrDefaultLogging& logger_;
  GrRecordConfiguration* record_;
  GrLoggingModeGuard mode_;
  GrDefaultLogging::ScopeRecord scope_;
  bool recording_;
  bool separate_;
#ifdef LUMARIN_CHECK_BUILD
  GTable<GInternedName> missing_;
#endif
};
