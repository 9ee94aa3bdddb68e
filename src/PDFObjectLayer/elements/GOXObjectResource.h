#pragma once

#include <cstdint>
#include <memory>

#include "PDFObjectLayer/resources/GOResource.h"
#include "pdf-core/objects/GAStream.h"

class GInStream;

// The stream of an XObject, which all its placements share. Images and forms have classes of their own; this one stands
// for subtypes that nobody knows.
class GOXObjectResource : public GOResource {
 public:
  static constexpr GOObjectTypeSet kTypes = GOResource::kTypes | GOObjectTypeSet::Of(GOObjectKind::kXObjectResource);

  // Lets the object factory make all kinds of them.
  static void Register();
  // A new XObject of no subtype, without data.
  static GSharedObject<GOXObjectResource> GOXObjectResourceNew(const GADoc& doc);
  explicit GOXObjectResource(const GAObject& stream) : GOResource(stream, kGAStream) {}

  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
  void Accept(GOVisitor& visitor) override;
  GSharedObject<GOResource> CreateFromObject(const GAObject& object) const override;

  GAStream GetStream() const { return GAStream::FromObject(GetObject()); }
  GADict GetDictionary() const { return GetStream().GetDict(); }
  // Of the stored bytes, as the dictionary says.
  std::int64_t GetLength() const;
  // The data with their filters undone. For the samples of an image see GOImageResource::GetDataStream.
  std::unique_ptr<GInStream> GetDecodedStream() const;

  // Of images and forms; the null object when there is none.
  GAObject GetOPI() const;
  void SetOPI(const GAObject& opi);
  void RemoveOPI();
  // Takes what describes the stored bytes out of the copy of a dictionary, which is to be that of other bytes.
  static void RemoveDataEntries(const GADict& dict);

 protected:
  static GAStream NewStream(const GADoc& doc);
  // Stores the value, or a copy where it lies in another document or container.
  static void PutUsable(const GADict& dict, const GInternedName& key, GAObject value);
};

// PostScript code, which is kept and never run.
class GOPSXObjectResource final : public GOXObjectResource {
 public:
  static constexpr GOObjectTypeSet kTypes =
      GOXObjectResource::kTypes | GOObjectTypeSet::Of(GOObjectKind::kPSXObjectResource);

  using GOXObjectResource::GOXObjectResource;
  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
};
