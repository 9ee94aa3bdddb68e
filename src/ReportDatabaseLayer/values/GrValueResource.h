#pragma once

#include <cstdint>
#include <unordered_map>

#include "PDFObjectLayer/resources/GOResource.h"
#include "ReportDatabaseLayer/values/GrValue.h"
#include "ReportDatabaseLayer/values/GrValueStringID.h"
#include "pdf-core/graph/GAClone.h"
#include "pdf-core/objects/GADoc.h"

class GOColorSpaceResource;

// Copies the resources of values into a document that lives as long as they do, each resource once.
class GrResourceKeeper {
 public:
  explicit GrResourceKeeper(const GADoc& home) : home_(home) {}
  // A resource that can't be copied is lost: the handle is then empty.
  void Keep(GSharedObject<GOResource>& resource);

 private:
  GADoc home_;
  GADeepCloneStrategy strategy_;
  std::unordered_map<std::uint32_t, GSharedObject<GOResource>> copies_;  // by creation number
};

// A colour space, shown by the name of its family. The report keeps a copy of the space itself.
class GrValueColorSpace final : public GrValueOf<GrValueColorSpace, GrValueType::kColorSpace> {
 public:
  GrValueColorSpace();
  explicit GrValueColorSpace(GOColorSpaceResource& space) { SetColorSpace(space); }
  // Names a pattern or palette without keeping it: what a fix does to thousands of them reads alike, and is one line.
  static std::unique_ptr<GrValueColorSpace> OfKind(GOColorSpaceResource& space);
  void SetColorSpace(GOColorSpaceResource& space);
  GOColorSpaceResource* GetColorSpace() const;  // null when it was damaged
  GString GetText() const { return familyName_.GetText(); }

  bool HasContentOf(const GrValueColorSpace& other) const;
  void ReadFrom(const GAObject& stored) override;
  GAObject WriteTo(const GADoc& doc) const override;
  void Accept(GrValueVisitor& visitor) const override;
  void KeepResources(GrResourceKeeper& keeper) override { keeper.Keep(space_); }
  std::uint32_t Hash() const override;
  bool Equals(const GrValue& other) const override;

 private:
  GSharedObject<GOResource> space_;
  GrValueStringID familyName_;
};

// An XObject that pictures a finding. It has no text.
class GrValueViewingMode final : public GrValueOf<GrValueViewingMode, GrValueType::kViewingMode> {
 public:
  explicit GrValueViewingMode(GSharedObject<GOResource> xobject = nullptr) : xobject_(std::move(xobject)) {}
  GOResource* GetResource() const { return xobject_.Get(); }  // null when it was damaged

  bool HasContentOf(const GrValueViewingMode& other) const { return xobject_ == other.xobject_; }
  void ReadFrom(const GAObject& stored) override;
  GAObject WriteTo(const GADoc& doc) const override;
  void Accept(GrValueVisitor& visitor) const override;
  void KeepResources(GrResourceKeeper& keeper) override { keeper.Keep(xobject_); }
  std::uint32_t Hash() const override { return xobject_ ? xobject_->GetCreationNumber() : 0; }
  bool Equals(const GrValue& other) const override;
  bool IsLess(const GrValue& other) const override { return other.GetType() == kType && Hash() < other.Hash(); }

 private:
  GSharedObject<GOResource> xobject_;
};
