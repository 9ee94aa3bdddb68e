#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string_view>

#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "pdf-core/objects/GADoc.h"

struct GRect;

// What the readers and writers of a stored report database share.
namespace GrStored {

// A dictionary with this name under "Type".
GADict NewDict(const GADoc& doc, std::string_view type, std::int32_t kind = kGADirect);
// Empty for what is no dictionary or has no name there.
GBuffer GetTypeName(const GAObject& stored);
GAArray NewRect(const GADoc& doc, const GRect& rect);
GRect ReadRect(const GAArray& stored);  // corners in order
// A number that GUniqueNumber gave out, maybe in another process; it will not give it out again.
std::uint32_t ReadUniqueNumber(const GANumber& stored);

// Tables of names by code, where 0 stands for all that is unknown.
template <class Code>
Code FindCode(std::span<const char* const> names, const GBuffer& name) {
  for (std::size_t code = 0; code < names.size(); ++code) {
    if (name == std::string_view(names[code])) return static_cast<Code>(code);
  }
  return Code{};
}
template <class Code>
const char* GetName(std::span<const char* const> names, Code code) {
  const auto index = static_cast<std::size_t>(code);
  return names[index < names.size() ? index : 0];
}

// Lives while a stored object that holds others is read. A file may nest them without end, or name one so often that
// the copies fill the memory: what lies too deep, or comes again inside the same outermost object, is refused.
class Nesting : public GNonCopyable {
 public:
  static constexpr std::int32_t kMaxDepth = 32;
  explicit Nesting(const GAObject& stored);
  ~Nesting();
  bool IsRefused() const { return isRefused_; }

 private:
  bool isRefused_;
};

}  // namespace GrStored
