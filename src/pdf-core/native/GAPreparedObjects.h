#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "pdf-core/native/GANativeWriter.h"
#include "pdf-core/native/GAStreamNativeImp.h"

class GANativeObjectFactory;

// What the plan of a save has to know of an object, apart from its references.
struct GASaveTraits {
  explicit GASaveTraits(GAObjectNativeImp& object);

  // Streams can't lie in object streams. Old readers must find the catalog, the page tree and number trees without
  // them, and so must whoever writes a signature's value into the finished file.
  bool isCompressible = true;
  bool isStream = false;
  GAObjRef length;  // of a stream; number 0 when it stands in the dictionary
};

// The objects of a file that a save only carries over, each in its written form with gaps for the references. So they
// are read once, whatever the orders of planning and writing, and never fill the cache: the text takes a fraction of
// the memory that objects do. For saves without any encryption.
class GAPreparedObjects {
 public:
  // Followed in memory by its gaps, for a stream the place of its data, and its bytes.
  struct Text {
    GASaveTraits traits;
    std::uint32_t gapCount;
    std::uint32_t length;

    std::span<const GANativeWriter::Gap> GetGaps() const {
      return {reinterpret_cast<const GANativeWriter::Gap*>(this + 1), gapCount};
    }
  };

  explicit GAPreparedObjects(GANativeObjectFactory& factory);

  // Null for what has to be asked of the factory: objects that are in memory, changed or missing, and all that come
  // when the room for texts is used up.
  const Text* Prepare(const GAObjRef& ref);
  const Text* Find(const GAObjRef& ref) const {
    return ref.generation == 0 && ref.GetNumber() < texts_.size() ? texts_[ref.GetNumber()] : nullptr;
  }
  // The same bytes as from the object's own WriteBody.
  void WriteBody(const Text& text, GANativeWriter& writer) const;

 private:
  void Add(GAObjectNativeImp& object);
  char* Allocate(std::size_t size);

  GANativeObjectFactory& factory_;
  std::vector<const Text*> texts_;  // by number
  std::vector<std::unique_ptr<char[]>> blocks_;
  std::span<char> free_;  // of the last block
  std::size_t used_ = 0;
  // For the object at hand.
  GBuffer bytes_;
  GMemoryOutStream out_{bytes_};
  std::vector<GANativeWriter::Gap> gaps_;
  GANativeWriter writer_{out_};
};
