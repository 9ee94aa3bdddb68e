#include "MutatorLayer/profiles/GmCanonicalText.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

class CanonicalWriter {
 public:
  CanonicalWriter(GBuffer& out, GmNumbers numbers) : out_(out), numbers_(numbers) {}

  void Write(const GAObject& object) {
    if (object.IsNull()) return out_.AppendView("null");
    switch (object.GetType()) {
      case kGABool:
        return out_.AppendView(GABool::FromObject(object).GetValue() ? "true" : "false");
      case kGANumber:
        return WriteNumber(GANumber::FromObject(object).GetDouble());
      case kGAName:
        return out_.AppendView(GAName::FromObject(object).GetName().View());
      case kGAString:
        return out_.AppendBuffer(GAString::FromObject(object).GetBytes());
      case kGAStream: {
        GBuffer data;
        GAStream::FromObject(object).GetDecodedData(data);
        return out_.AppendBuffer(data);
      }
      case kGAArray:
      case kGADict:
        return WriteContainer(object);
    }
  }

 private:
  // No profile comes near these; they end the walk through one that is made to last for ever.
  static constexpr std::size_t kMaxDepth = 64;
  static constexpr std::int32_t kMaxContainers = 1 << 20;

  static std::int64_t Truncate(double number) { return static_cast<std::int64_t>(std::clamp(number, -9e18, 9e18)); }

  void WriteNumber(double number) {
    constexpr double kParts = 10000;  // finer ones may change when a file is written anew
    out_.AppendBuffer(
        GBuffer::FromInt64(Truncate(numbers_ == GmNumbers::kWhole ? number : std::round(number * kParts))));
  }

  void WriteContainer(const GAObject& container) {
    if (path_.size() == kMaxDepth || containers_ == kMaxContainers || std::ranges::count(path_, container)) return;
    ++containers_;
    path_.push_back(container);
    if (container.Is(kGAArray)) {
      GAArrayIterator elements(GAArray::FromObject(container));
      for (GAObject element; elements.Next(element);) Write(element);
    } else {
      WriteDict(GADict::FromObject(container));
    }
    path_.pop_back();
  }

  void WriteDict(const GADict& dict) {
    std::vector<std::pair<GInternedName, GAObject>> entries;
    GADictIterator walk(dict);
    GInternedName key;
    for (GAObject value; walk.Next(key, value);) entries.emplace_back(key, value);
    std::sort(entries.begin(), entries.end(), [](auto& a, auto& b) { return a.first.View() < b.first.View(); });
    for (const auto& entry : entries) {
      out_.AppendView(entry.first.View());
      Write(entry.second);
    }
  }

  GBuffer& out_;
  const GmNumbers numbers_;
  std::vector<GAObject> path_;
  std::int32_t containers_ = 0;
};

}  // namespace

void GmWriteCanonicalText(const GAObject& object, GBuffer& out, GmNumbers numbers) {
  CanonicalWriter(out, numbers).Write(object);
}
