#pragma once

#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "pdf-core/objects/GAContainers.h"

class GOFunction;

// The halftone of a graphics state, or of one colorant: a view of its dictionary or stream that keeps nothing. The
// object factory makes one for each PDF object (GetHalftone).
class GOHalftone final : public GRefCount {
 public:
  // The type that holds a halftone for each colorant.
  static constexpr std::int32_t kPerColorant = 5;

  explicit GOHalftone(const GAObject& object) : object_(object) {}

  const GAObject& GetObject() const { return object_; }
  GADict GetDict() const;
  std::int32_t GetHalftoneType() const;                   // throws 1000000 without one
  GString GetHalftoneName() const;                        // empty without one
  GSharedObject<GOFunction> GetTransferFunction() const;  // null without one
  // Of type 5: the keys of its colorants, "Default" among them.
  GTable<GBuffer> GetColorantNames() const;
  // Throws 1000000 where the entry is neither a dictionary nor a stream.
  GSharedObject<GOHalftone> GetComponentHalftone(const GBuffer& colorant) const;

 private:
  GAObject object_;
};
