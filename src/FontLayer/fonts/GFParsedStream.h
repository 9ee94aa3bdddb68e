#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GInternedName.h"
#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "BasicFrameworkCoreLayer/platform/GPathName.h"

class GInStream;

// What a font file or a CMap file was parsed into. Handles share it; classes of handles accept some kinds only.
class GFParsedStreamImp : public GRefCount {
 public:
  // Whether another object holds the same data.
  virtual bool IsEqual(const GFParsedStreamImp& other) const;
  // The name of the class: "CMapCID", "FontTrueType".
  virtual const GInternedName& GetTypeTag() const;
  // Its own tag or that of a class it belongs to.
  virtual bool IsKindOf(const GInternedName& tag) const;

  // Empty when it was not read from a file of its own.
  const GPathName& GetPathName() const { return path_; }
  void SetPathName(const GPathName& path) { path_ = path; }

 private:
  GPathName path_;
};

// Handle on a font or a CMap, or on nothing. Copies share the parsed data. Asking an empty handle raises 700010.
class GFParsedStream {
 public:
  GFParsedStream() = default;
  // Parses a font or a CMap; data that are neither give a handle that no other class accepts.
  explicit GFParsedStream(GInStream& data);
  static GFParsedStream GFParsedStreamFromStream(GInStream& data) { return GFParsedStream(data); }
  explicit GFParsedStream(GSharedObject<GFParsedStreamImp> imp) : imp_(std::move(imp)) {}

  bool IsEmpty() const { return !imp_; }
  bool IsKindOf(const GInternedName& tag) const { return imp_ && imp_->IsKindOf(tag); }
  // The number of handles on the data; 0 when empty.
  std::int32_t GetUseCount() const { return imp_ ? imp_->GetRefCount() : 0; }
  const GPathName& GetPathName() const { return GetCheckedImp().GetPathName(); }

  // Whether both share one object; == also accepts equal data.
  bool IsSame(const GFParsedStream& other) const { return imp_ == other.imp_; }
  bool operator==(const GFParsedStream& other) const;

  const GSharedObject<GFParsedStreamImp>& GetImp() const { return imp_; }

 protected:
  GFParsedStreamImp& GetCheckedImp() const {
    if (!imp_) ThrowEmpty();
    return *imp_;
  }
  // Throws `error` when the handle is neither empty nor of that kind.
  void CheckKind(const GInternedName& tag, std::int32_t error) const;

 private:
  [[noreturn]] static void ThrowEmpty();

  GSharedObject<GFParsedStreamImp> imp_;
};
