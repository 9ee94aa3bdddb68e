/*
 * Holds the destructors of the object interfaces and the one null object that the whole process
 * shares. That object answers cloning and conversion with itself, so neither makes a second one.
 * GetShared builds it at the first call.
 */
#include "pdf-core/objects/GAObjectImp.h"

#include "pdf-core/graph/GAEquivalence.h"
#include "pdf-core/graph/GAVisitor.h"
#include "pdf-core/objects/GADoc.h"
#include "pdf-core/objects/GAScalarValues.h"
#include "pdf-core/objects/GAScalars.h"

GAObjectImp::~GAObjectImp() = default;
GAArrayIteratorImp::~GAArrayIteratorImp() = default;
GAArrayImp::~GAArrayImp() = default;
GADictIteratorImp::~GADictIteratorImp() = default;
GADictImp::~GADictImp() = default;
GABoolImp::~GABoolImp() = default;
GANumberImp::~GANumberImp() = default;
GANameImp::~GANameImp() = default;
GAStringImp::~GAStringImp() = default;
GAStreamImp::~GAStreamImp() = default;
GANullImp::~GANullImp() = default;

namespace {

// Belongs to no document and is never copied.
class NullObject final : public GANullImp, public GAObjectImp {
 public:
  GAObjectImp* AsObjectImp() override { return this; }
  GANullImp* AsNull() override { return this; }
  // The count lives in the object, so a new handle made from this only adds a reference.
  GAObject Clone(GACloneStrategy&, const GADoc&) override { return GAObject(this); }
  GAObject ConvertKind(std::int32_t, const GADoc&, GAConversionMap&) override { return GAObject(this); }
  std::uint32_t GetType() const override { return kGANull; }
  std::int32_t GetKind() const override { return kGADirect; }
  // The document handle is empty, so callers that go on from GetDoc must deal with null first, as
  // GAObject::CopyIntoDoc does.
  GADoc GetDoc() const override { return GADoc(); }
  bool IsEquivalent(const GAObject& other, GAEquivalenceStrategy& strategy) override {
    return strategy.CompareNull(GANull(), other);
  }
  std::uint32_t Hash(GAHashingStrategy&) override { return kGAHashOfNull; }
  void PushChildren(GATraversalStack& stack) override {
    // Null has no children but pushes itself as a leaf, so that a traversal still meets it; None()
    // marks it as direct.
    stack.Append({kGANullLeaf, 0, {}, GAObject(this), GAObjRef::None()});
  }
};

}  // namespace

GAObjectImp* GANullImp::GetShared() {
  // Never destroyed: handles in other statics may go later.
  static GAObjectImp* const null = [] {
    GAObjectImp* made = new NullObject;
    // This extra reference keeps the count above 0 when the last handle goes; Release would delete
    // the object otherwise.
    made->AddRef();
    return made;
  }();
  return null;
}
