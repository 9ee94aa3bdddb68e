#pragma once

#include <cstdint>
#include <memory>

#include "PDFObjectLayer/content/GOMarkable.h"
#include "PDFObjectLayer/core/GOObject.h"

// The coordinates of a bounding box. The last two hold for the content that is current, see GOContextStack.
enum GOBoundsMode : std::int32_t {
  kGOContentSpace = 0,  // of the content that the object stands in: its own matrix is applied
  kGOUserSpace = 1,     // of the page
  kGODisplaySpace = 2,  // of the page as displayed
};

// The way from objects to their content. Clips may outlive it, with a copy of an element: they then find none.
class GOContentLink {
 public:
  GOContentLink() = default;
  explicit GOContentLink(GOContent& content) : target_(new Target{&content, 1}) {}
  GOContentLink(const GOContentLink& other) : target_(other.target_) {
    if (target_) ++target_->holders;
  }
  GOContentLink& operator=(GOContentLink other) noexcept {
    std::swap(target_, other.target_);
    return *this;
  }
  ~GOContentLink() {
    if (target_ && --target_->holders == 0) Free();
  }

  GOContent* Get() const { return target_ ? target_->content : nullptr; }
  void Cut() { target_->content = nullptr; }

 private:
  struct Target {
    GOContent* content;
    std::size_t holders;
  };
  void Free();

  Target* target_ = nullptr;
};

// Base of all that stands in a content: elements, marks, clips, sub-paths. The one content that lists an object owns
// it; outside any content an object works all the same, and its setters tell nobody.
class GOContentObject : public GOObject, public GOMarkable {
 public:
  static constexpr GOObjectTypeSet kTypes = GOObject::kTypes | GOObjectTypeSet::Of(GOObjectKind::kContentObject);

  ~GOContentObject() override;
  GOContentObject& operator=(const GOContentObject&) = delete;
  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
  // With the same selection and flags, in no content. GOClone keeps the caller's type.
  virtual std::unique_ptr<GOContentObject> Clone(GOCloneStrategy& strategy) const = 0;

  GOContent* GetParent() const { return parent_.Get(); }
  // Called by the content; classes with parts pass it on to them.
  virtual void SetParent(GOContent* parent);
  // Every setter ends with it.
  virtual void MarkContentModified();
  GOContent* GetMarkableOwner() const final { return GetParent(); }

 protected:
  GOContentObject() = default;
  // Neither copy has a parent. The first shares the marked content, the second clones it.
  GOContentObject(const GOContentObject& source) : GOObject(source), GOMarkable(source) {}
  GOContentObject(const GOContentObject& source, GOCloneStrategy& strategy)
      : GOObject(source), GOMarkable(source, strategy) {}

 private:
  GOContentLink parent_;
};

// The clone of a content object or a content, with the type of the original.
template <class T>
std::unique_ptr<T> GOClone(const T& original, GOCloneStrategy& strategy) {
  return std::unique_ptr<T>(static_cast<T*>(original.Clone(strategy).release()));
}

// The same for clips, which are counted.
template <class T>
GSharedObject<T> GOCloneShared(const T& original, GOCloneStrategy& strategy) {
  return GSharedObject<T>(GOClone(original, strategy).release());
}
