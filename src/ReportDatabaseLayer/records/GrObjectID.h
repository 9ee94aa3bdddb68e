#pragma once

#include <cstdint>
#include <memory>
#include <unordered_map>
#include <utility>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"

class GADoc;
class GAObject;
class GBuffer;
class GOAnnotation;
class GOObject;
class GOPage;
class GOPageSignature;

enum class GrObjectIDKind : std::int32_t {
  kEmpty = 0,
  kAnyObject = 1,
  kContentObject = 2,
  kAnnotation = 3,
  kPage = 4,
  kDocument = 5,
  kRemovedContent = 6,
  kUnique = 7,
  kReport = 8,
  kArea = 9,
};
GrObjectIDKind GrObjectIDKindByName(const GBuffer& name);  // kEmpty for an unknown one

// Where the objects of a page are at the moment when identifiers let go of them.
class GrPagePlaces {
 public:
  // -1 for identifiers on no page. The signature has its objects; without one they are gone.
  explicit GrPagePlaces(std::int32_t index = -1, const GOPageSignature* signature = nullptr)
      : pageIndex(index), signature_(signature) {}
  // The first position of the object with this creation number, or -1.
  std::int32_t FindObject(std::uint32_t creationNumber);

  std::int32_t pageIndex;
  std::unordered_map<std::uint32_t, std::int32_t> annotations;  // indices by creation number
  std::int32_t removedAnnotations = 0;                          // counted while resolving

 private:
  const GOPageSignature* signature_;
  std::vector<std::pair<std::uint32_t, std::int32_t>> positions_;  // sorted; made on first use
};

// Names what a finding is about. Values logged under equal identifiers make one instance. During a run an identifier
// names a living object, without keeping it; Resolve turns that into the numbers that are stored. It has one owner
// until a record takes it, and is counted from then on.
class GrObjectID : public GRefCount {
 public:
  // A GrAnyObjectID of 0 for what is of no known kind. A known kind with damaged entries throws 1000000.
  static std::unique_ptr<GrObjectID> CreateFromObject(const GAObject& stored);

  virtual GrObjectIDKind GetKind() const = 0;
  // This identifier when it is of that class, else null.
  template <class Kind>
  const Kind* As() const {
    return GetKind() == Kind::kKind ? static_cast<const Kind*>(this) : nullptr;
  }
  // The identifier inside all GrUniqueObjectIDs: the one that tells where the finding is.
  virtual const GrObjectID& GetSubject() const { return *this; }
  GrObjectID& GetSubject() { return const_cast<GrObjectID&>(std::as_const(*this).GetSubject()); }

  virtual std::unique_ptr<GrObjectID> Clone() const = 0;
  virtual std::uint32_t Hash() const = 0;
  virtual bool IsEqual(const GrObjectID& other) const = 0;

  // False when its object is no longer on the page.
  virtual bool Resolve(GrPagePlaces&) { return true; }
  virtual void ReadFrom(const GAObject& stored) = 0;
  // The null object for one that names nothing.
  virtual GAObject WriteTo(const GADoc& doc) const = 0;

 protected:
  GrObjectID() = default;
  GrObjectID(const GrObjectID&) = default;
  GrObjectID& operator=(const GrObjectID&) = default;
};

// What all kinds do alike. A kind compares its fields in `NamesSameAs`.
template <class Kind, GrObjectIDKind kOwnKind>
class GrObjectIDOf : public GrObjectID {
 public:
  static constexpr GrObjectIDKind kKind = kOwnKind;
  GrObjectIDKind GetKind() const final { return kKind; }
  std::unique_ptr<GrObjectID> Clone() const final { return std::make_unique<Kind>(static_cast<const Kind&>(*this)); }
  bool IsEqual(const GrObjectID& other) const final {
    const Kind* same = other.As<Kind>();
    return same && static_cast<const Kind&>(*this).NamesSameAs(*same);
  }
};

// Something that has no place.
class GrAnyObjectID final : public GrObjectIDOf<GrAnyObjectID, GrObjectIDKind::kAnyObject> {
 public:
  explicit GrAnyObjectID(std::uint32_t number = 0) : number_(number) {}
  // One that equals no other.
  static std::unique_ptr<GrAnyObjectID> CreateNext();
  std::uint32_t GetNumber() const { return number_; }

  bool NamesSameAs(const GrAnyObjectID& other) const { return number_ == other.number_; }
  std::uint32_t Hash() const override { return number_; }
  void ReadFrom(const GAObject& stored) override;
  GAObject WriteTo(const GADoc& doc) const override;

 private:
  std::uint32_t number_;
};

// An object of a page's content; once resolved, its position in the signature of the page's slice.
class GrContentObjectID final : public GrObjectIDOf<GrContentObjectID, GrObjectIDKind::kContentObject> {
 public:
  explicit GrContentObjectID(const GOObject& object);
  explicit GrContentObjectID(std::int32_t position = -1) : position_(position) {}
  std::int32_t GetPosition() const { return position_; }  // -1 until it is resolved

  bool NamesSameAs(const GrContentObjectID& other) const {
    return creationNumber_ == other.creationNumber_ && position_ == other.position_;
  }
  std::uint32_t Hash() const override {
    return creationNumber_ ? creationNumber_ : static_cast<std::uint32_t>(position_);
  }
  bool Resolve(GrPagePlaces& places) override;
  void ReadFrom(const GAObject& stored) override;
  GAObject WriteTo(const GADoc& doc) const override;

 private:
  std::uint32_t creationNumber_ = 0;  // 0 once it is resolved
  std::int32_t position_ = -1;
};

class GrAnnotationID final : public GrObjectIDOf<GrAnnotationID, GrObjectIDKind::kAnnotation> {
 public:
  GrAnnotationID() = default;
  explicit GrAnnotationID(const GOAnnotation& annotation);
  const GRect& GetRect() const { return rect_; }
  // Among those of its page. Negative until it is resolved, and for one that was removed.
  std::int32_t GetIndex() const { return index_; }
  void SetIndex(std::int32_t index) { index_ = index; }
  bool IsResolved() const { return creationNumber_ == 0; }
  std::uint32_t GetAnnotationKind() const { return annotationKind_; }  // a GOAnnotation::Kind

  bool NamesSameAs(const GrAnnotationID& other) const;
  std::uint32_t Hash() const override { return IsResolved() ? static_cast<std::uint32_t>(index_) : creationNumber_; }
  bool Resolve(GrPagePlaces& places) override;
  void ReadFrom(const GAObject& stored) override;
  GAObject WriteTo(const GADoc& doc) const override;

 private:
  std::uint32_t creationNumber_ = 0;
  GRect rect_;
  std::int32_t index_ = -1;
  std::uint32_t annotationKind_ = 0;
};

class GrPageID final : public GrObjectIDOf<GrPageID, GrObjectIDKind::kPage> {
 public:
  explicit GrPageID(const GOPage& page);
  explicit GrPageID(std::int32_t pageIndex = -1) : pageIndex_(pageIndex) {}
  std::int32_t GetPageIndex() const { return pageIndex_; }

  bool NamesSameAs(const GrPageID& other) const { return pageIndex_ == other.pageIndex_; }
  std::uint32_t Hash() const override { return static_cast<std::uint32_t>(pageIndex_); }
  bool Resolve(GrPagePlaces& places) override;
  void ReadFrom(const GAObject& stored) override;
  GAObject WriteTo(const GADoc& doc) const override;

 private:
  std::int32_t pageIndex_;
};

class GrDocumentID final : public GrObjectIDOf<GrDocumentID, GrObjectIDKind::kDocument> {
 public:
  bool NamesSameAs(const GrDocumentID&) const { return true; }
  std::uint32_t Hash() const override { return 0; }
  void ReadFrom(const GAObject&) override {}
  GAObject WriteTo(const GADoc& doc) const override;
};

// The report itself. It is read back as a GrAnyObjectID.
class GrReportID final : public GrObjectIDOf<GrReportID, GrObjectIDKind::kReport> {
 public:
  bool NamesSameAs(const GrReportID&) const { return true; }
  std::uint32_t Hash() const override { return 0; }
  void ReadFrom(const GAObject&) override {}
  GAObject WriteTo(const GADoc& doc) const override;
};

// An object that a fix took from its page, by the box it had. Without a number each identifier draws a new one.
class GrRemovedContentObjectID final : public GrObjectIDOf<GrRemovedContentObjectID, GrObjectIDKind::kRemovedContent> {
 public:
  explicit GrRemovedContentObjectID(const GRect& bounds = GRect());
  GrRemovedContentObjectID(const GRect& bounds, std::uint32_t number) : bounds_(bounds), number_(number) {}
  const GRect& GetBounds() const { return bounds_; }

  bool NamesSameAs(const GrRemovedContentObjectID& other) const;
  std::uint32_t Hash() const override { return number_; }
  void ReadFrom(const GAObject& stored) override;
  GAObject WriteTo(const GADoc& doc) const override;

 private:
  GRect bounds_;
  std::uint32_t number_;
};

// Parts of a page. Without a number each identifier draws a new one. Signing off the page signs off its areas.
class GrAreaID final : public GrObjectIDOf<GrAreaID, GrObjectIDKind::kArea> {
 public:
  GrAreaID() = default;
  explicit GrAreaID(const GRect& area);
  GrAreaID(GTable<GRect> areas, std::uint32_t number) : areas_(std::move(areas)), number_(number) {}
  const GTable<GRect>& GetAreas() const { return areas_; }

  bool NamesSameAs(const GrAreaID& other) const;
  std::uint32_t Hash() const override { return number_; }
  void ReadFrom(const GAObject& stored) override;
  GAObject WriteTo(const GADoc& doc) const override;

 private:
  GTable<GRect> areas_;
  std::uint32_t number_ = 0;
};

// One of several instances on the same object.
class GrUniqueObjectID final : public GrObjectIDOf<GrUniqueObjectID, GrObjectIDKind::kUnique> {
 public:
  explicit GrUniqueObjectID(std::unique_ptr<GrObjectID> inner = nullptr, std::uint32_t number = 0)
      : inner_(std::move(inner)), number_(number) {}
  GrUniqueObjectID(const GrUniqueObjectID& other)
      : GrObjectIDOf(other), inner_(other.inner_ ? other.inner_->Clone() : nullptr), number_(other.number_) {}
  const GrObjectID* GetInner() const { return inner_.get(); }
  std::uint32_t GetNumber() const { return number_; }

  using GrObjectID::GetSubject;
  const GrObjectID& GetSubject() const override { return inner_ ? std::as_const(*inner_).GetSubject() : *this; }
  bool NamesSameAs(const GrUniqueObjectID& other) const;
  std::uint32_t Hash() const override;
  bool Resolve(GrPagePlaces& places) override { return inner_ && inner_->Resolve(places); }
  void ReadFrom(const GAObject& stored) override;
  GAObject WriteTo(const GADoc& doc) const override;

 private:
  std::unique_ptr<GrObjectID> inner_;
  std::uint32_t number_;
};
