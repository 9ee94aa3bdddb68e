#pragma once

#include <limits>
#include <memory>
#include <optional>

#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "PDFObjectLayer/shadings/GOShadingResource.h"
#include "pdf-core/objects/GAContainers.h"

class GOFunction;
class GShadingFunctionAdapter;

// What the types of shadings share: colour space, functions, background and box. Entries are read when they are first
// needed and kept until a setter writes; a malformed one throws 1000000 each time. Its GOShadingResource owns it and
// tells what the operations of the same names do. The types are in GOShadingImpTypes.h and GOShadingMesh.h.
class GOShadingImp : private GNonCopyable {
 public:
  using Functions = GTable<GSharedObject<GOFunction>>;
  static constexpr double kInfinity = std::numeric_limits<double>::infinity();
  static constexpr GRect kEverywhere{-kInfinity, -kInfinity, kInfinity, kInfinity};

  virtual ~GOShadingImp();

  virtual GOShadingType GetShadingType() const = 0;
  const GAObject& GetObject() const { return object_; }
  GADict GetDict() const;
  // For those who wrote into the dictionary themselves.
  virtual void ForgetEntries();

  GSharedObject<GOColorSpaceResource> GetColorSpace() const;
  std::int32_t GetComponentCount() const;
  // Functions that have to give another number of outputs are copied first: other shadings may use them.
  bool SetColorSpace(const GSharedObject<GOColorSpaceResource>& space);
  // The entry itself; the functions stay as they are.
  GAObject GetColorSpaceObject() const;
  void SetColorSpaceObject(const GAObject& space);

  GRect GetBBox() const;
  // The entry "BBox" alone, which limits the background, too.
  GRect GetGivenBox() const;
  // Where the geometry of the type can paint; false when that has no limit.
  virtual bool GetShapeBounds(GRect& bounds) const = 0;
  const GTable<double>& GetBackground() const;
  virtual bool GetColorAt(const GPoint& point, GTable<double>& color, bool forceExtend) const = 0;
  virtual void GetEndColors(GTable<double>& first, GTable<double>& second) const;
  // For each component, whether it may differ from "no ink" somewhere.
  virtual GTable<bool> GetUsedComponents(bool withBackground) const;

  // With the default of the type; meshes have none.
  virtual GTable<double> GetDomain() const;
  // One for all components, or one for each. Empty when there are none, or when one of them is unusable.
  const Functions& GetFunctions() const;
  // All of them as one, for as long as they are not set; null without functions.
  std::unique_ptr<GShadingFunctionAdapter> CreateFunctionAdapter() const;
  void SetFunction(const GOFunction& function);
  // The same when it has the inputs, outputs and domain that the old ones have.
  bool ReplaceFunction(const GSharedObject<GOFunction>& function);
  void Evaluate(const GTable<double>& inputs, GTable<double>& outputs) const;
  void EvaluateAt(double t, GTable<double>& outputs) const { Evaluate({t}, outputs); }

 protected:
  GOShadingImp(const GAObject& shading, std::uint32_t typeMask);

  // Whether a function over that domain can stand in for one over the old.
  virtual bool AcceptsDomain(const GTable<double>& domain, const GTable<double>& old) const { return domain == old; }
  // What each component is where no ink is; none where one alone can't tell.
  std::optional<double> FindNoInk() const;
  // GetUsedComponents where functions give all colours.
  GTable<bool> FindUsedComponents(bool withBackground) const;
  // The answers of GetColorAt where functions give the colour, and where the geometry paints nothing.
  bool EvaluateColor(const GTable<double>& inputs, GTable<double>& color) const;
  bool GetBackgroundColor(GTable<double>& color) const;
  bool IsOutsideBox(const GPoint& point) const;

 private:
  GAObject CopyFunctionsFor(std::int32_t outputs) const;

  GAObject object_;
  mutable GSharedObject<GOColorSpaceResource> colorSpace_;
  mutable std::optional<Functions> functions_;
  mutable std::optional<GTable<double>> background_;
  mutable std::optional<GRect> box_;
};
