#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "VisitorFrameworkLayer/base/GOVCertify.h"

class GADict;
class GADoc;
class GRangeSet;

// The text of a record in one language ("enUS").
struct GvwEditLogDescription {
  GString language, text;
};

// Where on a page something changed; without rectangles the whole page.
class GvwEditLogRegion {
 public:
  explicit GvwEditLogRegion(std::int32_t page = -1) : page_(page) {}
  std::int32_t GetPage() const { return page_; }
  GTable<GRect>& GetRects() { return rects_; }
  const GTable<GRect>& GetRects() const { return rects_; }

 private:
  std::int32_t page_;
  GTable<GRect> rects_;
};

// What was changed in a document: a text in some languages, the places, and what kind of content it concerns.
class GvwEditLogRecord {
 public:
  GvwEditLogRecord() = default;
  explicit GvwEditLogRecord(const GTable<GvwEditLogDescription>& descriptions) : descriptions_(descriptions) {}
  // The message in every language that has it.
  explicit GvwEditLogRecord(std::uint32_t message);

  void AppendEntry(const GvwEditLogRegion& region) { entries_.Append(region); }
  const GTable<GvwEditLogDescription>& GetDescriptions() const { return descriptions_; }
  GTable<GvwEditLogDescription>& GetDescriptions() { return descriptions_; }
  const GTable<GvwEditLogRegion>& GetEntries() const { return entries_; }
  GTable<GvwEditLogRegion>& GetEntries() { return entries_; }
  // In that language, else in English, else in any.
  void GetDescriptionText(const GString& language, GString& text) const;
  void CollectPages(GRangeSet& pages) const;

  // A quiet record invalidates no certificate.
  bool IsQuiet() const { return quiet_; }
  void SetQuiet(bool quiet) { quiet_ = quiet; }
  // A mask of GOVCertify.
  std::uint32_t GetCategories() const { return categories_; }
  void SetCategories(std::uint32_t categories) { categories_ = categories; }

 private:
  GTable<GvwEditLogDescription> descriptions_;
  GTable<GvwEditLogRegion> entries_;
  bool quiet_ = false;
  std::uint32_t categories_ = GOVCertify::kAll;
};

// As they are stored; reading throws 1000000 for what is no such dictionary.
GADict WriteEditLogDescription(const GvwEditLogDescription& description, const GADoc& doc);
GvwEditLogDescription ReadEditLogDescription(const GADict& dict);
GADict WriteEditLogRegion(const GvwEditLogRegion& region, const GADoc& doc);
GvwEditLogRegion ReadEditLogRegion(const GADict& dict);
