/*
 * Builds and reads the small parts that stored reports share, such as typed dictionaries,
 * rectangles and unique numbers. Nesting guards recursive reading with a depth and a set of
 * objects that all living guards share.
 */
#include "ReportDatabaseLayer/values/GrStoredForm.h"

#include <unordered_set>

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "BasicFrameworkCoreLayer/text/GUUID.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace GrStored {
namespace {
std::int32_t nestingDepth = 0;
std::unordered_set<GAObject> nestedObjects;
}  // namespace

GADict NewDict(const GADoc& doc, std::string_view type, std::int32_t kind) {
  const GADict dict(doc, kind);
  dict.Put("Type"_name, GAName(doc, GInternedName(type)));
  return dict;
}

GBuffer GetTypeName(const GAObject& stored) {
  if (!stored.Is(kGADict)) return GBuffer();
  const GAObject type = GADict::FromObject(stored).Get("Type"_name);
  return type.Is(kGAName) ? GAName::FromObject(type).GetName().GetText() : GBuffer();
}

GAArray NewRect(const GADoc& doc, const GRect& rect) {
  const GAArray array(doc);
  GAWriteRectToArray(rect, array);
  return array;
}

GRect ReadRect(const GAArray& stored) {
  GRect rect;
  GAReadRectFromArray(stored, rect);
  return rect;
}

std::uint32_t ReadUniqueNumber(const GANumber& stored) {
  const auto number = static_cast<std::uint32_t>(stored.GetInt64());
  GUniqueNumber::SkipPast(number);
  return number;
}

Nesting::Nesting(const GAObject& stored)
    : isRefused_(nestingDepth >= kMaxDepth || !nestedObjects.insert(stored).second) {
  // Refused guards count too, because the destructor always counts down.
  ++nestingDepth;
}

Nesting::~Nesting() {
  // Objects are forgotten only when the outermost guard ends, so a repeated sibling is refused as
  // well.
  if (--nestingDepth == 0) nestedObjects = {};
}

}  // namespace GrStored
