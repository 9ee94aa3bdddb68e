/*
 * An operator that yields a fixed value and carries what an editor needs to offer a choice of
 * values. Evaluate ignores the environment and the arguments, and the editor's fields play no part
 * in it. After construction the fields change through ReadData alone, which the base calls from
 * SetData. The free functions translate between values and the type names in the stored data.
 */
#pragma once

#include <string_view>
#include <vector>

#include "VariablesCoreLayer/graph/GvOperator.h"

// Each item's value has its own type, so one list can mix numbers and texts.
struct GvPredefinedItem {
  GvValue value;
  GString label;
};

// A fixed value, with what an editor offers when it asks for it.
class GvOperatorConstant final : public GvOperator {
 public:
  // The defaults stand for a constant without editor data and must match those that ReadData sets.
  explicit GvOperatorConstant(GvValue value = GvValue(), bool allowKeyboardInput = true, bool allowPredefined = false,
                              std::vector<GvPredefinedItem> items = {})
      : value_(std::move(value)),
        allowKeyboardInput_(allowKeyboardInput),
        allowPredefined_(allowPredefined),
        predefined_(std::move(items)) {}

  GInternedName GetIdentifier() const override { return "com.norvane.operator.constant"_name; }
  GvValue Evaluate(GvEnvironment&, GvArguments&) const override { return value_; }
  // Only the value.
  GvOperatorRef Clone() const override { return GvOperatorRef(new GvOperatorConstant(value_)); }

 protected:
  bool HasData() const override { return !value_.IsNull() || HasEditorData(); }
  std::int32_t WriteData(_xmlTextWriter* writer) const override;
  bool ReadData(const _xmlNode* element, std::int32_t version) override;

 private:
  // True for any departure from the defaults. A new editor field needs its test here, or WriteData
  // would return before writing it.
  bool HasEditorData() const { return !allowKeyboardInput_ || allowPredefined_ || !predefined_.empty(); }
  void WriteUnlessEmpty(_xmlTextWriter* writer, const char* name, std::string_view text) const;
  void WriteValue(_xmlTextWriter* writer, const GvValue& value) const;
  void WritePredefined(_xmlTextWriter* writer) const;
  void ReadPredefined(const _xmlNode* element);

  GvValue value_;
  bool allowKeyboardInput_;
  bool allowPredefined_;
  std::vector<GvPredefinedItem> predefined_;
};

// "Boolean", "Number" or "String"; empty for no value.
std::string_view GvValueTypeName(const GvValue& value);
// Without a type the text decides.
GvValue GvParseTypedValue(const GString& text, std::string_view type);
