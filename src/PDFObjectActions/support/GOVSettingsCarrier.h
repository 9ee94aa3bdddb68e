#pragma once

#include <cstdint>
#include <memory>

#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "VisitorFrameworkLayer/base/GSettingsRepository.h"
#include "VisitorFrameworkLayer/frame/GOVFields.h"

class GOColor;
class GOColorSpaceResource;
class GOFontResource;
class GOPath;

// Settings that are model objects. They lie in the repository, on a path or a text that carries them, and the settings
// keep the name of that entry under one of the tags from GOVisitorBase::kDataTag on: `slot` counts from there. It is
// made in Fields, and like a line there each call serves for writing and for reading:
//   const GOVSettingsCarrier carrier(f, GetVisitorID());
//   carrier.FillColor(0, color_);
//   carrier.Font(2, font_);
// A member without a value leaves its tag out, and an absent tag or entry reads as no value. What is read lies in the
// default document: clone it into the one that is changed. Without a repository nothing happens at all.
class GOVSettingsCarrier {
 public:
  GOVSettingsCarrier(GOVFields& fields, std::int32_t visitorID) : fields_(fields), visitorID_(visitorID) {}

  void FillColor(std::int32_t slot, GOColor& color) const;
  void StrokeColor(std::int32_t slot, GOColor& color) const;
  void Space(std::int32_t slot, GSharedObject<GOColorSpaceResource>& space) const;
  void Font(std::int32_t slot, GSharedObject<GOFontResource>& font) const;

  // For other things, such as the functions of a graphics state or whole objects.
  bool IsWriting() const { return fields_.IsWriting() && fields_.GetRepository(); }
  bool IsReading() const { return fields_.IsReading() && fields_.GetRepository(); }
  static std::unique_ptr<GOPath> MakePath();  // a filled square
  // Only while writing.
  void Write(std::int32_t slot, const GOContentObject& carrier) const;
  void Write(std::int32_t slot, const GSettingsRepository::Objects& objects) const;
  void Remove(std::int32_t slot) const;
  // Only while reading. The second answers the first object when it is of that class, else null.
  GSettingsRepository::Objects ReadAll(std::int32_t slot) const;
  template <class Carrier>
  std::unique_ptr<Carrier> Read(std::int32_t slot) const {
    GSettingsRepository::Objects objects = ReadAll(slot);
    if (objects.IsEmpty() || !dynamic_cast<Carrier*>(objects[0].get())) return nullptr;
    return std::unique_ptr<Carrier>(static_cast<Carrier*>(objects[0].release()));
  }

 private:
  GBuffer NameEntry(std::int32_t slot) const;

  GOVFields& fields_;
  std::int32_t visitorID_;
};
