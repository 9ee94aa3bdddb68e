#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GOObjectTypeSet.h"
#include "BasicFrameworkCoreLayer/core/GRefCount.h"

class GOObject;
class GOSelectable;

// The selection and the flags of an object, or of all that lies in a page, a pattern or a glyph, for what stands in its
// place: the same content, read again or written by a fix. The objects are known by their order.
class GOSelectionMarks {
 public:
  static GOSelectionMarks Of(const GOObject& object);
  // `kinds`: what to look at.
  static GOSelectionMarks OfContents(GOObject& holder, const GOObjectTypeSet& kinds);
  // What stands in the place of a pattern or a font on this page, whose selectors have judged the old one. That takes
  // reading both, so it isn't done for the last action that looks at the page.
  static void HandOver(GOObject& old, GOObject& heir);
  class LastAction : GNonCopyable {
   public:
    explicit LastAction(bool isLast);
    ~LastAction();

   private:
    const bool before_;
  };

  void GiveTo(GOObject& object) const;
  // The objects of a content that has become another get the selection of `others`, or keep what they have.
  void GiveToContents(GOObject& holder, const GOObjectTypeSet& kinds, const GOSelectable* others = nullptr) const;

 private:
  struct Run {
    std::uint32_t count, selection, flags;
  };
  // Of objects that follow each other in one content.
  struct List {
    std::size_t count = 0, classes = 0;
    std::vector<Run> runs;
  };
  using Objects = std::vector<GOObject*>;
  static List Read(const Objects& objects);
  static bool Write(const List& list, const Objects& objects);

  std::vector<List> lists_;
};
