#pragma once

#include <cstdint>
#include <memory>

class GAObject;
class GBuffer;
class GFileBase;

// The file that a save has written, before it takes its place. The document still has its old numbers and its old key;
// this tells what became of its objects there.
class GASavedFile {
 public:
  virtual ~GASavedFile() = default;
  // It may be written over, but its length must stay.
  virtual const std::shared_ptr<GFileBase>& GetFile() const = 0;
  // Where an indirect object begins; -1 for one that was not written, or only within an object stream.
  virtual std::int64_t GetByteOffset(const GAObject& object) const = 0;
  // In place, as a string of that object.
  virtual void EncryptString(GBuffer& bytes, const GAObject& object) const = 0;
};
