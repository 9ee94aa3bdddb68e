#pragma once

#include <cstdint>
#include <functional>

#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "BasicFrameworkCoreLayer/core/GString.h"
#include "PDFObjectLayer/core/GOObject.h"
#include "PDFObjectLayer/forms/GOCachedFieldDict.h"

class GACloneStrategy;

// A field of a document's interactive form. The form's manager makes one for each dictionary that the form lists and
// keeps it; it outlives saves.
class GOInteractiveFormField : public GOObject, public GRefCount {
 public:
  static constexpr GOObjectTypeSet kTypes = GOObject::kTypes | GOObjectTypeSet::Of(GOObjectKind::kInteractiveFormField);

  GOInteractiveFormField(const GADict& dict, const GSharedObject<GOInteractiveFormField>& parent);
  // A new field, which the form lists.
  GOInteractiveFormField(const GADoc& doc, const GSharedObject<GOInteractiveFormField>& parent,
                         const GInternedName& type, const GString& partialName);
  ~GOInteractiveFormField() override;

  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
  void Accept(GOVisitor& visitor) override;
  // The field of a copy of this one's dictionary; empty when the target's form does not list that.
  GSharedObject<GOInteractiveFormField> Clone(GACloneStrategy& strategy, const GADoc& target);

  // An empty handle when the form no longer lists it.
  GADict GetDict() const { return dict_.GetFieldDict(); }
  const GInternedName& GetFieldType() const { return type_; }  // "Tx", "Sig", "Btn", "Ch"
  const GString& GetPartialName() const { return partialName_; }
  // With the names of the fields above it: "address.street".
  GString GetQualifiedName() const;
  // Whether it has no other fields below it.
  bool IsTerminal() const;
  bool IsTerminal(const std::function<bool(const GAObject&)>& isListed) const;

 private:
  friend class GOInteractiveFormManager;

  mutable GOCachedFieldDict dict_;
  GSharedObject<GOInteractiveFormField> parent_;
  GInternedName type_;
  GString partialName_;
};

class GOTextField final : public GOInteractiveFormField {
 public:
  static constexpr GOObjectTypeSet kTypes =
      GOInteractiveFormField::kTypes | GOObjectTypeSet::Of(GOObjectKind::kTextField);
  using GOInteractiveFormField::GOInteractiveFormField;
  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
};

class GOSignatureField final : public GOInteractiveFormField {
 public:
  static constexpr GOObjectTypeSet kTypes =
      GOInteractiveFormField::kTypes | GOObjectTypeSet::Of(GOObjectKind::kSignatureField);

  using GOInteractiveFormField::GOInteractiveFormField;
  // A new one; the form then tells that the document has signatures.
  GOSignatureField(const GADoc& doc, const GSharedObject<GOInteractiveFormField>& parent, const GString& partialName);
  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }

  static const GInternedName& GetFieldTypeName();  // "Sig"

  enum State : std::int32_t {
    kInvalid,  // or not signed
    kValid,    // for the whole file
    kChangedSince,
  };
  // What the file says, without changes that are not saved yet.
  State GetSignatureState() const;
  // Whether the signature is one over all bytes of a revision of the file but its own. Whom it belongs to, and whether
  // that one is to be trusted, is not asked.
  bool VerifySignature() const { return CheckSignature() != kInvalid; }

 private:
  State CheckSignature() const;
};
