#pragma once

#include <cstdint>
#include <functional>

#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "PDFObjectLayer/core/GOObject.h"
#include "pdf-core/objects/GADoc.h"

class GOCloneStrategy;

// An item of a document's outline, or its root, over the dictionary. The object factory keeps one for each dictionary,
// so bookmarks are compared by address. Every change of the outline puts the counts above it right. An item that is put
// somewhere must be new or have been removed from where it was.
class GOBookmark final : public GOObject, public GRefCount {
 public:
  static constexpr GOObjectTypeSet kTypes = GOObject::kTypes | GOObjectTypeSet::Of(GOObjectKind::kBookmark);

  // Lets the object factory make them.
  static void Register();
  explicit GOBookmark(const GADict& dictionary) : dictionary_(dictionary) {}
  // That of a copy of the dictionary in the strategy's document.
  GSharedObject<GOBookmark> Clone(GOCloneStrategy& strategy) const;

  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
  void Accept(GOVisitor& visitor) override;

  const GADict& GetDictionary() const { return dictionary_; }
  // Empty when there is none.
  GSharedObject<GOBookmark> GetParent() const { return GetRelated("Parent"_name); }
  GSharedObject<GOBookmark> GetFirst() const { return GetRelated("First"_name); }
  GSharedObject<GOBookmark> GetLast() const { return GetRelated("Last"_name); }
  GSharedObject<GOBookmark> GetNext() const { return GetRelated("Next"_name); }
  GSharedObject<GOBookmark> GetPrevious() const { return GetRelated("Prev"_name); }

  // Items below it that are visible while it is open; negative for a closed one.
  std::int32_t GetCount() const;
  bool IsOpen() const { return GetCount() > 0; }
  void SetOpen(bool open);  // nothing without items below it

  void AppendChild(const GOBookmark& item);
  void PrependChild(const GOBookmark& item);
  // Throw 1000000 when this one has no parent.
  void InsertBefore(const GOBookmark& item);
  void InsertAfter(const GOBookmark& item);
  void RemoveNext();
  void RemovePrevious();
  void RemoveFirstChild();
  void RemoveLastChild();
  void RemoveAllChildren();
  // Behind those that the target has. False, and nothing is moved, when the target is this one or below it.
  bool MoveChildrenTo(GOBookmark& target);

  void SetAction(const GAObject& action);  // in the place of a destination
  void SetFlags(std::int32_t flags);
  void SetColor(double red, double green, double blue);

 private:
  GSharedObject<GOBookmark> GetRelated(const GInternedName& key) const;

  GADict dictionary_;
};

// Visits all items of an outline. Those that led somewhere before their visit and no longer do go, and headings that
// lose all beneath them; whoever has items left beneath it stays. Whether this took the last item.
bool GOPruneOutline(const GADict& root, const std::function<void(const GADict& item)>& visit);
