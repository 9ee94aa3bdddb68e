#pragma once

#include <cstdint>
#include <unordered_map>
#include <vector>

#include "FontLayer/fonts/GFParsedStream.h"
#include "pdf-core/objects/GAObject.h"

class GOFontResource;
class GOObject;

// The fifty fonts that read something last; one that drops out forgets what it read. The list keeps no font alive: a
// font leaves it when it goes.
class GORecentFontList : public GNonCopyable {
 public:
  ~GORecentFontList();

  void Touch(GOFontResource& font);
  bool Contains(const GOObject& object) const;
  // A font forgets what it read, listed or not, and leaves; other objects are left alone.
  void Release(GOObject& object);
  void ReleaseAll();
  void ForgetDocument(const GADoc& doc);
  // Without more ado.
  void Remove(const GOFontResource& font);

 private:
  std::vector<GOFontResource*> fonts_;  // the latest last
};

// Font programs or CMaps by the streams that they were parsed from. It keeps all that others hold too, and of the idle
// ones the ten that were used last.
class GOFontEngineCache {
 public:
  bool Lookup(const GAObject& key, GFParsedStream& parsed);
  void Insert(const GAObject& key, const GFParsedStream& parsed);
  // Whether anything went.
  bool Remove(const GAObject& key) { return entries_.erase(key) > 0; }
  bool ForgetDocument(const GADoc& doc);
  bool ForgetIdleOfDocument(const GADoc& doc);

 private:
  struct Entry {
    GFParsedStream parsed;
    std::uint64_t lastUse;
    bool IsIdle() const { return parsed.GetUseCount() <= 1; }
  };

  std::unordered_map<GAObject, Entry> entries_;
  std::uint64_t uses_ = 0;
};

// What the object factory keeps for fonts.
struct GOFontCaches {
  void ForgetDocument(const GADoc& doc);

  GORecentFontList recent;
  GOFontEngineCache programs, cmaps;
  std::vector<GAObject> cmapsBeingRead;
};
