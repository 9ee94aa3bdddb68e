#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "renderer/coverage/GIntRect.h"

class GprLayer;

// What large images look like at the size of a rendering, for the next one of the same page: most of the work is to
// read them. It lives with whoever renders twice, while an image changes only by getting another resource.
class GprSampledImages {
 public:
  // All that the pixels depend on.
  using Key = std::vector<double>;

  // Fills a layer, or answers false.
  bool Find(const Key& key, GprLayer& layer) const;
  void Keep(Key key, const GprLayer& layer);
  // Before the last rendering, which leaves nothing for others.
  void KeepNoMore() { keepsMore_ = false; }

 private:
  std::map<Key, std::vector<double>> known_;
  std::int64_t values_ = 0;
  bool keepsMore_ = true;
};
