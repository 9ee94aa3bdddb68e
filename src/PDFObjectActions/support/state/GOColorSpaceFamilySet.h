#pragma once

#include "PDFObjectActions/support/GOColorSpaceKinds.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"

// Kinds of blending colour spaces, and whether a group without one belongs to them.
struct GOColorSpaceFamilySet {
  bool notDefined = true;
  GOColorSpaceKinds kinds = {};

  bool operator==(const GOColorSpaceFamilySet&) const = default;
  bool Contains(const GOColorSpaceRef& space) const {
    return space ? GOColorSpaceMatchesKinds(kinds, *space) : notDefined;
  }
  // Lab spaces are in neither: nothing blends in them.
  GOColorSpaceFamilySet GetComplement() const { return {!notDefined, GOListColorSpaceKinds(kinds, false)}; }
  bool IsEmpty() const { return !notDefined && kinds.IsEmpty(); }
  bool IsNotDefinedOnly() const { return notDefined && kinds.IsEmpty(); }
  bool IsAllExceptLab() const { return GetComplement().IsNotDefinedOnly(); }
};

// The fields of a set for page and form groups and one for luminosity masks. Settings of version 1 mean `oldest` for
// both, those of version 2 have one set for both.
void GODeclareBlendingSets(GOVFields& f, GOColorSpaceFamilySet& groups, GOColorSpaceFamilySet& masks,
                           const GOColorSpaceFamilySet& oldest);
