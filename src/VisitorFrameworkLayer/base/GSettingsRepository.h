#pragma once

#include <cstdint>
#include <memory>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "PDFObjectLayer/content/GOContentObject.h"
#include "PDFObjectLayer/core/GPtrTable.h"

class GADoc;
class GODocument;
class GPathName;
class GSettingsStore;

// Keeps model objects that belong to settings (a path that carries a colour, a text that carries a font) as the content
// of a document's second page, each marked with the name of its entry. What goes in is cloned and what comes out is a
// clone. Nothing is saved here: that is up to the owner of the document. Visitors use it through GOVSettingsCarrier.
class GSettingsRepository {
 public:
  using Objects = GPtrTable<GOContentObject>;
  static constexpr GRect kPageBox{0, 0, 500, 500};

  // In a new document of its own.
  GSettingsRepository();
  // In the caller's document, which outlives it and gets blank pages in front until it has two.
  explicit GSettingsRepository(GODocument& document, const GRect& pageBox = kPageBox);
  // In a file, which is made when it is missing. One that has not just two pages is left alone: the repository is then
  // an empty one in memory.
  explicit GSettingsRepository(const GPathName& path);
  ~GSettingsRepository();

  GODocument& GetDocument() const { return *document_; }

  // Each replaces what the entry held. The second puts the objects into marked content of that tag.
  void StoreEntry(const GBuffer& name, const Objects& objects) { Store(name, Borrow(objects), nullptr); }
  void StoreTaggedEntry(const GBuffer& name, const Objects& objects, const GBuffer& tag) {
    Store(name, Borrow(objects), &tag);
  }
  void StoreEntry(const GBuffer& name, const GOContentObject& object) { Store(name, {&object}, nullptr); }
  void RemoveEntry(const GBuffer& name) { Store(name, {}, nullptr); }

  // Empty for an unknown name. The resources of the objects lie in the target, or else in the default document.
  Objects GetEntryInto(const GBuffer& name, const GADoc& target) const;
  Objects GetEntry(const GBuffer& name) const;
  Objects GetTaggedEntry(const GBuffer& name) const;  // without the tag

  GTable<GBuffer> ListEntryNames() const;  // each once, in the order of the page
  bool HasEntry(const GBuffer& name) const { return ListEntryNames().Contains(name); }
  // "1234__20261219135501_1", which no entry has.
  GBuffer MakeUniqueName(const GBuffer& base) const;
  // The same for a name that may have its time already.
  GBuffer RenewUniqueName(const GBuffer& name) const;

  // The name that settings keep under a tag; a new one is made from the base and put there when they have none.
  GBuffer NameEntry(GSettingsStore& store, std::int32_t tag, const GBuffer& base) const;
  // The entry that settings name under a tag.
  Objects GetEntry(const GSettingsStore& store, std::int32_t tag) const;

 private:
  static GTable<const GOContentObject*> Borrow(const Objects& objects);
  void AddPages(const GRect& box);
  void Store(const GBuffer& name, const GTable<const GOContentObject*>& objects, const GBuffer* tag);
  GBuffer AppendFreeCounter(const GBuffer& stem) const;

  std::unique_ptr<GODocument> owned_;
  GODocument* document_;
};
