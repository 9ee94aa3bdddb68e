/*
 * Picks the class that stands for an XObject by the entries of its dictionary, and gives all of
 * these classes the access to their stream that they share. Register puts the makers into the
 * object factory, and it has to run before the factory can make XObjects through them. New objects
 * and those made from existing ones both go through the factory, so the same choice applies to
 * them. The rest reads and changes the dictionary of the stream directly and keeps no state beside
 * it.
 */
#include "PDFObjectLayer/elements/GOXObjectResource.h"

#include "BasicFrameworkCoreLayer/streams/GInStream.h"
#include "PDFObjectLayer/core/GOVisitor.h"
#include "PDFObjectLayer/elements/GOFormResource.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/images/GOImageResource.h"
#include "pdf-core/filters/GAFilter.h"
#include "pdf-core/objects/GAObjectUtilities.h"

void GOXObjectResource::Register() {
  GOObjectCreators& creators = GOObjectFactory::GetCreators();
  creators.xObject = [](const GAObject& object) -> GSharedObject<GOResource> {
    const GADict dict = GAStream::FromObject(object).GetDict();
    const GAObject subtype = dict.Get("Subtype"_name);
    if (GAIsName(subtype, "Image"_name)) return GMakeShared<GOImageResource>(object);
    const bool isForm = GAIsName(subtype, "Form"_name);
    // PostScript is marked in two ways, by the subtype PS or by a form whose Subtype2 is PS. This
    // has to be asked before the plain form, which would otherwise take the second kind.
    if (GAIsName(isForm ? dict.Get("Subtype2"_name) : subtype, "PS"_name)) {
      return GMakeShared<GOPSXObjectResource>(object);
    }
    if (isForm) return GMakeShared<GOFormResource>(object);
    return GMakeShared<GOXObjectResource>(object);
  };
  creators.form = [](const GAObject& object) -> GSharedObject<GOResource> {
    return GMakeShared<GOFormResource>(object);
  };
}

GAStream GOXObjectResource::NewStream(const GADoc& doc) {
  const GADict dict(doc);
  dict.Put("Type"_name, GAName(doc, "XObject"_name));
  return GAStream(doc, dict, GBuffer(), {});
}

GSharedObject<GOXObjectResource> GOXObjectResource::GOXObjectResourceNew(const GADoc& doc) {
  return GOObjectFactory::GetInstance()->CreateXObjectResource(NewStream(doc));
}

void GOXObjectResource::Accept(GOVisitor& visitor) {
  visitor.Guard([&] { visitor.VisitXObjectResource(*this); });
}

GSharedObject<GOResource> GOXObjectResource::CreateFromObject(const GAObject& object) const {
  return GOObjectFactory::GetInstance()->CreateXObjectResource(GAStream::FromObject(object));
}

std::int64_t GOXObjectResource::GetLength() const { return GetDictionary().GetNumber("Length"_name).GetInt64(); }

std::unique_ptr<GInStream> GOXObjectResource::GetDecodedStream() const { return GetStream().GetInStream(true); }

GAObject GOXObjectResource::GetOPI() const { return GetDictionary().Get("OPI"_name); }
void GOXObjectResource::SetOPI(const GAObject& opi) { PutUsable(GetDictionary(), "OPI"_name, opi); }
void GOXObjectResource::RemoveOPI() { GetDictionary().Remove("OPI"_name); }

void GOXObjectResource::PutUsable(const GADict& dict, const GInternedName& key, GAObject value) {
  // The value is adapted to the document of the dictionary before it is stored there.
  value.CopyIntoDoc(dict.GetDoc());
  dict.Put(key, value);
}

void GOXObjectResource::RemoveDataEntries(const GADict& dict) {
  // Filter and DecodeParms stay, so whoever stores other bytes has to set these to match.
  for (const GInternedName& key : {"Length"_name, "DL"_name, "F"_name, "FFilter"_name, "FDecodeParms"_name}) {
    dict.Remove(key);
  }
}
