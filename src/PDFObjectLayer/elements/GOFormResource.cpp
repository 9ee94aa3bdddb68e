/*
 * Reads and writes the entries of a form XObject's dictionary: box, matrix, dates and transparency
 * group. Setters change that dictionary directly, so everything that draws the same stream sees
 * the change; GOForm calls them on a copy to keep it to one placement. What is read here is
 * fetched anew at each call, except the group's colour space, which is kept in groupColorSpace_
 * and must follow the dictionary. Code that needs a group goes through EnsureTransparencyGroup,
 * while plain reads use GetGroup and cope with an invalid result.
 */
#include "PDFObjectLayer/elements/GOFormResource.h"

#include "PDFObjectLayer/core/GOVisitor.h"
#include "PDFObjectLayer/elements/GOXObjectErrors.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "pdf-core/objects/GAObjectUtilities.h"

GSharedObject<GOFormResource> GOFormResource::GOFormResourceNew(const GADoc& doc, const GRect& box) {
  const GAStream stream = NewStream(doc);
  const GADict dict = stream.GetDict();
  dict.Put("Subtype"_name, GAName(doc, "Form"_name));
  dict.Put("FormType"_name, GANumber(doc, 1));
  // Present though empty, so the form has resources of its own from the start.
  dict.Put("Resources"_name, GADict(doc));
  const GSharedObject<GOFormResource> form = GOObjectFactory::GetInstance()->GetFormResource(stream);
  form->SetBBox(box);
  return form;
}

GOFormResource::GOFormResource(const GAObject& stream) : GOXObjectResource(stream) {}
GOFormResource::~GOFormResource() = default;

void GOFormResource::Accept(GOVisitor& visitor) {
  visitor.Guard([&] { visitor.VisitFormResource(*this); });
}

GSharedObject<GOResource> GOFormResource::CreateFromObject(const GAObject& object) const {
  return GOObjectFactory::GetInstance()->GetFormResource(GAStream::FromObject(object));
}

GRect GOFormResource::GetBBox() const {
  return GOFailingAs(GOCode::kGetFormBBox, [&] {
    GRect box;
    GAReadRectFromArray(GetDictionary().GetArray("BBox"_name), box);
    return box;
  });
}

void GOFormResource::SetBBox(const GRect& box) {
  GOFailingAs(GOCode::kSetFormBBox, [&] {
    // A new array replaces the old one, so another holder of the old array keeps its numbers.
    // SetMatrix works the other way.
    const GAArray array(GetObject().GetDoc());
    GAWriteRectToArray(box, array);
    GetDictionary().Put("BBox"_name, array);
  });
}

GMatrix GOFormResource::GetMatrix() const {
  return GOFailingAs(GOCode::kGetFormMatrix, [&] {
    // Stays at its default when the entry is missing or is no array.
    GMatrix matrix;
    const GAObject entry = GetDictionary().Get("Matrix"_name);
    if (entry.Is(kGAArray)) GAReadMatrixFromArray(GAArray::FromObject(entry), matrix);
    return matrix;
  });
}

void GOFormResource::SetMatrix(const GMatrix& matrix) {
  GOFailingAs(GOCode::kSetFormMatrix, [&] {
    const GADict dict = GetDictionary();
    if (!dict.Get("Matrix"_name).Is(kGAArray)) dict.Put("Matrix"_name, GAArray(dict.GetDoc()));
    // Writes into the array that is already there. If another dictionary shares that array, its
    // matrix changes too, so a copy of the form needs a Matrix of its own first.
    GAWriteMatrixToArray(matrix, dict.GetArray("Matrix"_name));
  });
}

bool GOFormResource::HasResources() const { return !GetDictionary().Get("Resources"_name).IsNull(); }

std::int32_t GOFormResource::GetStructParent() const {
  return GOFailingAs(GOCode::kGetStructParent, [&] {
    const GAObject entry = GetDictionary().Get("StructParent"_name);
    // 0 is a valid key in the structure tree, so a missing entry is told by -1.
    return entry.Is(kGANumber) ? GANumber::FromObject(entry).GetInteger() : -1;
  });
}

// PDF requires LastModified beside this entry, which is why GOForm renews the date when it writes
// such a form.
bool GOFormResource::HasPieceInfo() const { return GetDictionary().Contains("PieceInfo"_name); }

GDateTime GOFormResource::GetLastModified() const {
  return GOFailingAs(GOCode::kGetLastModified, [&] {
    // Without an entry the result is the present time, so two calls can differ.
    GDateTime date = GDateTime::Now();
    if (GBuffer text; GADictGetBytes(GetDictionary(), "LastModified"_name, text)) date.FromPDFString(text);
    return date;
  });
}

void GOFormResource::SetLastModifiedNow() {
  GBuffer text;
  GDateTime::Now().ToPDFString(text);
  GetDictionary().Put("LastModified"_name, GAString(GetObject().GetDoc(), text));
}

// The transparency group.

GADict GOFormResource::GetGroup() const {
  const GAObject group = GetDictionary().Get("Group"_name);
  // A missing entry or one of another type gives an invalid dictionary, which callers test before
  // they read from it.
  return group.Is(kGADict) ? GADict::FromObject(group) : GADict();
}

bool GOFormResource::HasTransparencyGroup() const {
  const GADict group = GetGroup();
  return group.IsValid() && GAIsName(group.Get("S"_name), "Transparency"_name);
}

void GOFormResource::RemoveTransparencyGroup() {
  // A group of another kind is left where it is.
  if (!HasTransparencyGroup()) return;
  GetDictionary().Remove("Group"_name);
  groupColorSpace_.Reset();
}

GADict GOFormResource::EnsureTransparencyGroup() {
  const GADoc doc = GetObject().GetDoc();
  // Also replaces an entry that is no dictionary. One that is a dictionary stays, with its colour
  // space and flags, and at most gets its S entry set.
  if (!GetGroup().IsValid()) GetDictionary().Put("Group"_name, GADict(doc, kGAIndirect));
  const GADict group = GetGroup();
  if (!HasTransparencyGroup()) group.Put("S"_name, GAName(doc, "Transparency"_name));
  return group;
}

GSharedObject<GOColorSpaceResource> GOFormResource::GetGroupColorSpace() {
  if (groupColorSpace_) return groupColorSpace_;
  const GADict group = GetGroup();
  const GAObject entry = group.IsValid() ? group.Get("CS"_name) : GANull();
  if (entry.IsNull()) return {};
  const GSharedObject<GOColorSpaceResource> space = GOObjectFactory::GetInstance()->CreateColorSpace(entry);
  // A group can't blend in a pattern space, so such an entry isn't kept and the result is empty;
  // the next call reads it again.
  if (space && space->IsNonPattern()) groupColorSpace_ = space;
  return groupColorSpace_;
}

void GOFormResource::SetGroupColorSpace(const GSharedObject<GOColorSpaceResource>& space) {
  GOFailingAs(GOCode::kSetFormGroupColorSpace, [&] {
    if (space) {
      // Setting a space creates the group if need be, while clearing it only removes CS from one
      // that exists.
      PutUsable(EnsureTransparencyGroup(), "CS"_name, space->GetObject());
    } else if (const GADict group = GetGroup(); group.IsValid()) {
      group.Remove("CS"_name);
    }
  });
  // Set after the write, so if that throws, the kept space still matches what was there before.
  groupColorSpace_ = space;
}

bool GOFormResource::GetGroupFlag(const GInternedName& key) const {
  const GADict group = GetGroup();
  bool value = false;
  // No group, no entry or one that is no boolean all give false, which is also the PDF default.
  return group.IsValid() && GADictGetBool(group, key, value) && value;
}

bool GOFormResource::IsKnockout() const { return GetGroupFlag("K"_name); }
// Makes the group even for false: on a plain form, SetKnockout(false) leaves a transparency group
// with K set to false.
void GOFormResource::SetKnockout(bool knockout) { GADictSetBool(EnsureTransparencyGroup(), "K"_name, knockout); }
bool GOFormResource::IsIsolated() const { return GetGroupFlag("I"_name); }
void GOFormResource::SetIsolated(bool isolated) { GADictSetBool(EnsureTransparencyGroup(), "I"_name, isolated); }
