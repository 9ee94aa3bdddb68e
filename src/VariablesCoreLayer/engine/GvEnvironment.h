#pragma once

#include <memory>

#include "BasicFrameworkCoreLayer/core/GDict.h"
#include "BasicFrameworkCoreLayer/core/GInternedName.h"
#include "BasicFrameworkCoreLayer/core/GRefCount.h"

// What an operator needs beyond its arguments. An engine has one of each kind, which all its operators share.
class GvEnvironment : GNonCopyable {
 public:
  virtual ~GvEnvironment() = default;
  virtual GInternedName GetIdentifier() const = 0;
  // Without what it has gathered.
  virtual std::unique_ptr<GvEnvironment> Clone() const = 0;
  // Around each operator, also one that fails.
  virtual void BeginOperator() {}
  virtual void EndOperator() noexcept {}
};

// For an environment that is made from nothing, whose class has a `kIdentifier`.
template <class Self>
class GvPlainEnvironment : public GvEnvironment {
 public:
  GInternedName GetIdentifier() const override { return GInternedName(Self::kIdentifier); }
  std::unique_ptr<GvEnvironment> Clone() const override { return std::make_unique<Self>(); }
};

class GvEnvironmentDefault final : public GvPlainEnvironment<GvEnvironmentDefault> {
 public:
  static constexpr const char* kIdentifier = "com.norvane.environment.default";
};

// Owns a prototype of each environment, while the module runs.
class GvEnvironmentRegistry {
 public:
  static void Create();
  static void Destroy();
  static GvEnvironmentRegistry* GetInstance();

  // Replaces one with the same identifier.
  void Register(std::unique_ptr<GvEnvironment> prototype);
  // Null for an unknown identifier.
  std::unique_ptr<GvEnvironment> CreateEnvironment(const GInternedName& identifier) const;

 private:
  GDict<GInternedName, std::unique_ptr<GvEnvironment>> prototypes_;
};
