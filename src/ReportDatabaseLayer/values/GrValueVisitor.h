/*
 * Lets code act on a value by its concrete kind without casts: the value's Accept picks the method
 * to call. The classes are only declared here, so a visitor's source needs the headers of just the
 * kinds it looks into. Table elements arrive as ordinary visits between the opening and the
 * closing call, and tables can nest, so a visitor that tracks its place needs a depth or a stack,
 * not a flag.
 */
#pragma once

#include "BasicFrameworkCoreLayer/core/GRefCount.h"

class GrValueBool;
class GrValueBuffer;
class GrValueColorSpace;
class GrValueComparator;
class GrValueEmpty;
class GrValueFileInfo;
class GrValueInkCoverage;
class GrValueNumber;
class GrValueObjectInfo;
class GrValueRect;
class GrValueReportItemString;
class GrValueSize;
class GrValueString;
class GrValueStringID;
class GrValueTable;
class GrValueViewingMode;
class GrValueWithUnit;

// Gets a value by its kind. What a table or a value with unit holds comes between its two calls.
class GrValueVisitor : public GNonCopyable {
 public:
  virtual ~GrValueVisitor() = default;
  // The bodies are empty so that a visitor overrides only the kinds it cares about; the others
  // pass in silence.
  virtual void VisitEmpty(const GrValueEmpty&) {}
  virtual void VisitNumber(const GrValueNumber&) {}
  virtual void VisitString(const GrValueString&) {}
  virtual void VisitStringID(const GrValueStringID&) {}
  virtual void VisitBool(const GrValueBool&) {}
  virtual void VisitBuffer(const GrValueBuffer&) {}
  virtual void VisitRect(const GrValueRect&) {}
  virtual void VisitComparator(const GrValueComparator&) {}
  virtual void VisitTable(const GrValueTable&) {}
  virtual void EndTable(const GrValueTable&) {}
  virtual void VisitSize(const GrValueSize&) {}
  virtual void VisitColorSpace(const GrValueColorSpace&) {}
  virtual void VisitFileInfo(const GrValueFileInfo&) {}
  virtual void VisitInkCoverage(const GrValueInkCoverage&) {}
  virtual void VisitObjectInfo(const GrValueObjectInfo&) {}
  virtual void VisitWithUnit(const GrValueWithUnit&) {}
  virtual void EndWithUnit(const GrValueWithUnit&) {}
  virtual void VisitReportItemString(const GrValueReportItemString&) {}
  virtual void VisitViewingMode(const GrValueViewingMode&) {}
};
