#pragma once

#include <cstdint>

#include "PDFObjectLayer/content/GOMarkable.h"
#include "PDFObjectLayer/resources/GOPropertiesResource.h"

class GOContentObject;

// The operands of BMC, BDC, MP and DP: a tag, perhaps with a property list, which is either a resource or a dictionary
// that stands in the content itself.
class GOMarkOperands {
 public:
  const GInternedName& GetTag() const { return tag_; }
  bool HasProperties() const { return resource_ || inline_.IsValid(); }
  // The dictionary of either kind; the null object without one.
  GAObject GetProperties() const;
  // ActualText, Alt or E: two sequences with the same one say it twice.
  bool GivesTextForContent() const;
  // Empty for a dictionary in the content.
  const GSharedObject<GOPropertiesResource>& GetPropertiesResource() const { return resource_; }
  // A dictionary of the document becomes a resource; what is no dictionary removes the list.
  void SetProperties(const GAObject& properties);
  void SetPropertiesResource(const GSharedObject<GOPropertiesResource>& resource);

 protected:
  explicit GOMarkOperands(const GInternedName& tag) : tag_(tag) {}
  GOMarkOperands(const GOMarkOperands& source, GOCloneStrategy& strategy);
  ~GOMarkOperands() = default;

 private:
  GInternedName tag_;
  GSharedObject<GOPropertiesResource> resource_;
  GAObject inline_;
};

// One marked-content sequence, shared by the states of all objects inside it.
class GOMarkedContentProperty final : public GRefCount, public GOMarkOperands {
 public:
  explicit GOMarkedContentProperty(const GInternedName& tag);
  GOMarkedContentProperty(const GInternedName& tag, const GSharedObject<GOPropertiesResource>& resource);
  GOMarkedContentProperty(const GInternedName& tag, const GAObject& properties);
  GOMarkedContentProperty(const GOMarkedContentProperty& source, GOCloneStrategy& strategy);
  GSharedObject<GOMarkedContentProperty> Clone(GOCloneStrategy& strategy) const;

  // Whether it begins inside a text object, where it also ends.
  bool IsInText() const { return isInText_; }
  void SetInText(bool isInText) { isInText_ = isInText; }

  // Whether neighbours may be written as one sequence: the same tag and equal properties. Where these give a text for
  // what they enclose, only one sequence and its clones are equal.
  static bool IsEqual(const GOMarkedContentProperty& a, const GOMarkedContentProperty& b);

 private:
  std::uint64_t origin_;  // the same in clones
  bool isInText_ = false;
};

// Whether it belongs to an element of the document's structure.
bool GOIsTagged(const GOContentObject& object);
// Where the document has tags, programs that read it aloud pass over an object of a page that has none.
void GOMarkAsArtifact(GOContentObject& object, const GADoc& doc);
