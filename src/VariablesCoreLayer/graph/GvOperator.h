#pragma once

#include <cstdint>
#include <memory>

#include "BasicFrameworkCoreLayer/core/GInternedName.h"
#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "BasicFrameworkCoreLayer/presets/GxfXmlTree.h"
#include "VariablesCoreLayer/values/GvValue.h"

class GvEnvironment;
struct _xmlTextWriter;

// The values of an operator's children. Each is evaluated when it is first asked for, so one that is not read can't
// fail.
class GvArguments : GNonCopyable {
 public:
  virtual ~GvArguments() = default;
  virtual std::int32_t Count() const = 0;
  // No value for an index out of range and for an empty slot.
  virtual GvValue At(std::int32_t index) = 0;
};

// One step in working out a variable. The base keeps the data that the operator was read with, so that what it does not
// understand is written back as it was.
class GvOperator : public GRefCount {
 public:
  virtual GInternedName GetIdentifier() const = 0;
  // Evaluate is handed an environment of that identifier.
  virtual GInternedName GetEnvironmentIdentifier() const;
  virtual GvValue Evaluate(GvEnvironment& environment, GvArguments& arguments) const = 0;
  // Without the data that were read.
  virtual GSharedObject<GvOperator> Clone() const = 0;

  // The element may be null.
  void SetData(const _xmlNode* element, std::int32_t version);
  bool IsDataSupported() const { return isSupported_; }
  bool NeedsDataElement() const { return heldData_ || HasData(); }
  // Into the element that is open. Answers the version of the data; may leave the writer's indentation changed.
  std::int32_t WriteDataElementContent(_xmlTextWriter* writer) const;

 protected:
  virtual bool HasData() const { return false; }
  virtual std::int32_t WriteData(_xmlTextWriter*) const { return 1; }
  // Whether they were understood.
  virtual bool ReadData(const _xmlNode*, std::int32_t version) { return version == 1; }
  // From now on WriteData says them.
  void AdoptData();
  // Throws 4380112 for the negative result of a writer's function.
  void CheckWriteResult(int result) const;

 private:
  void WriteHeld(_xmlTextWriter* writer, const _xmlNode* element) const;

  GxfDocument heldData_;
  std::int32_t dataVersion_ = 1;
  bool isSupported_ = true;
};
using GvOperatorRef = GSharedObject<GvOperator>;

// For an operator without state, whose class has a `kIdentifier`.
template <class Self>
class GvPlainOperator : public GvOperator {
 public:
  GInternedName GetIdentifier() const override { return GInternedName(Self::kIdentifier); }
  GvOperatorRef Clone() const override { return GvOperatorRef(new Self); }
};
