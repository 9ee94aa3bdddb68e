/*
 * Saves an ink coverage as a dictionary with one area and two parallel arrays, reads it back from
 * that form, and hashes it. An ink's name and its level share one index, so both arrays have to be
 * filled in step.
 */
#include "ReportDatabaseLayer/values/GrValueInkCoverage.h"

#include "ReportDatabaseLayer/values/GrStoredForm.h"
#include "ReportDatabaseLayer/values/GrValueVisitor.h"

void GrValueInkCoverage::ReadFrom(const GAObject& stored) {
  const GADict dict = GADict::FromObject(stored);
  data_ = {dict.GetNumber("Area"_name).GetDouble(), {}};
  const GAArray names = dict.GetArray("Names"_name), levels = dict.GetArray("Levels"_name);
  // The names set the count; the level is taken from the same index.
  for (std::int32_t i = 0; i < names.GetCount(); ++i) {
    data_.inks.Append({names.GetStringAt(i).GetText(), levels.GetNumberAt(i).GetDouble()});
  }
}

GAObject GrValueInkCoverage::WriteTo(const GADoc& doc) const {
  const GAArray names(doc), levels(doc);
  for (const GrInkCoverageEntry& ink : data_.inks) {
    names.Append(GAString(doc, ink.name));
    levels.Append(GANumber(doc, ink.level));
  }
  const GADict dict = GrStored::NewDict(doc, GrValueTypeName(kType), kGAIndirect);
  dict.Put("Area"_name, GANumber(doc, data_.area));
  dict.Put("Names"_name, names);
  dict.Put("Levels"_name, levels);
  return dict;
}

void GrValueInkCoverage::Accept(GrValueVisitor& visitor) const { visitor.VisitInkCoverage(*this); }

std::uint32_t GrValueInkCoverage::Hash() const {
  std::uint32_t hash = GrHashNumber(data_.area);
  // The sum makes the order of the inks irrelevant to the hash, while the XOR ties a level to the
  // name of its own ink.
  for (const GrInkCoverageEntry& ink : data_.inks) hash += GrHashNumber(ink.level) ^ ink.name.Hash();
  return hash;
}
