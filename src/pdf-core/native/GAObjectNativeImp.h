#pragma once

#include <cstdint>
#include <vector>

#include "pdf-core/native/GANativeValue.h"
#include "pdf-core/objects/GAObject.h"

class GANativeWriter;
class GAStandardSecurity;

// What the objects of a file-backed document have in common. An indirect object has a number; a direct one carries the
// number of the indirect object around it, or 0 while it belongs to none.
class GAObjectNativeImp : public GAObjectImp {
 public:
  bool IsLoaded() const override;
  std::int32_t GetKind() const override { return ref_.IsDirect() ? kGADirect : kGAIndirect; }
  bool IsInObjectStream() const override;
  bool IsInXRefStream() const override;
  void SetCompressed(bool compressed) override;
  std::uint32_t GetObjectNumber() const override;
  std::uint32_t GetGeneration() const override;
  GADoc GetDoc() const override;
  std::int32_t GetKeyCount() const override;
  std::uint64_t GetByteOffset() const override;
  GAObjectNativeImp* AsNative() override { return this; }

  const GAObjRef& GetRef() const { return ref_; }
  bool IsChanged() const { return (ref_.word & GAObjRef::kChanged) != 0; }
  void ClearChanged() { ref_.word &= ~GAObjRef::kChanged; }
  const GADocLinkRef& GetLink() const { return link_; }
  GANativeObjectFactory& GetFactory() const;  // throws 1000102

  // Takes the whole word, flags included.
  virtual void SetRawRef(const GAObjRef& ref) { ref_ = ref; }
  // Number and generation only; containers pass it on to their direct members.
  virtual void SetObjectRef(const GAObjRef& ref);
  virtual void SetLink(const GADocLinkRef& link) { link_ = link; }
  // Marks the indirect object around this one, and the document.
  void MarkChanged();
  // Whether nobody outside holds a part of the object, so that it may leave memory.
  virtual bool IsExclusive() const { return !ref_.IsDirect() || GetRefCount() < 2; }
  // Drops the members of an object that is being deleted.
  virtual void ReleaseChildren() {}
  virtual void Decrypt(const GAStandardSecurity& security) { static_cast<void>(security); }
  // Every reference below this object, each as often as it stands there.
  virtual void CollectReferences(std::vector<GAObjRef>& references) const { static_cast<void>(references); }
  // The value with its own leading separator.
  virtual void WriteBody(GANativeWriter& writer) = 0;
  // With the "obj" frame for an indirect object.
  void Write(GANativeWriter& writer);
  // As an indirect object under the given reference.
  void WriteAs(const GAObjRef& written, GANativeWriter& writer);

 protected:
  GAObjectNativeImp() = default;
  explicit GAObjectNativeImp(const GAObjRef& ref) : ref_(ref) {}
  // Of what is no container: PDF/A wants an end of line between "obj" and any object.
  char GetSeparator() const { return ref_.IsDirect() ? ' ' : '\r'; }

  GAObjRef ref_{GAObjRef::kDirect, 0};
  GADocLinkRef link_;
};
