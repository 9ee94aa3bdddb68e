#pragma once

#include <cstdint>
#include <memory>

#include "VisitorFrameworkLayer/base/GOVisitorBase.h"

// Makes visitors by the IDs under which action lists and reports name them, as clones of prototypes. Units enter with a
// GOVRegistration; the prototypes are made at the first question and go when the visitor module stops.
class GOVisitorRegistry {
 public:
  // Null for an unknown ID.
  static std::unique_ptr<GOVisitorBase> CreateByID(std::int32_t id);
  static bool IsRegistered(std::int32_t id) { return FindPrototype(id) != nullptr; }
  static const GOVisitorBase* FindPrototype(std::int32_t id);
  // Ordered by ID; those without one come first.
  static const GOVisitorList& GetPrototypes();
  static void Clear();
};

// What GOVRegistration stands on.
class GOVPrototypeMaker {
 public:
  virtual void MakePrototypes(GOVisitorList& prototypes) const = 0;

 protected:
  GOVPrototypeMaker();
  ~GOVPrototypeMaker() = default;

 private:
  friend class GOVisitorRegistry;
  const GOVPrototypeMaker* next_;
};

// A constant at the end of a unit, which registers its class; each ID needs a prototype.
//   const GOVRegistration<GOVCheckBinding> kRegisterCheckBinding;                 // one, by the default constructor
//   const GOVRegistration<GOVCheckFontType> kRegisterCheckFontType([](auto add) {  // one for each list of arguments
//     add(kType1);
//     add(kType3, true);
//   });
// A class without an ID registers too, so that the tests find it.
template <class Visitor>
class GOVRegistration final : GOVPrototypeMaker {
 public:
  struct Add {
    GOVisitorList& prototypes;
    template <class... Arguments>
    void operator()(Arguments&&... arguments) const {
      prototypes.Append(std::unique_ptr<GOVisitorBase>(new Visitor(std::forward<Arguments>(arguments)...)));
    }
  };
  GOVRegistration() : make_([](Add add) { add(); }) {}
  explicit GOVRegistration(void (*make)(Add)) : make_(make) {}

 private:
  void MakePrototypes(GOVisitorList& prototypes) const override { make_({prototypes}); }

  void (*make_)(Add);
};
