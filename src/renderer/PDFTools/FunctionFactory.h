#pragma once

#include <cstdint>
#include <unordered_map>
#include <vector>

#include "renderer/GraphicsTools/functions/Function.h"
#include "pdf-core/objects/GAContainers.h"

namespace PDFTools {

// Reads PDF functions into those of the rasteriser. It keeps each indirect one that it has made, and with it the
// object.
class FunctionFactory {
 public:
  // Empty for the identity and for what is no function. Throws for one that is damaged, too large, or contains itself.
  GraphicsTools::FunctionRef CreateFunction(const GAObject& object);

 private:
  struct Known {
    GAObject object;
    GraphicsTools::FunctionRef function;
    std::int32_t height;  // of the functions nested in it
  };
  GraphicsTools::FunctionRef BuildFunction(const GAObject& object);
  GraphicsTools::FunctionRef BuildType3(const GADict& dict);

  std::unordered_map<const GAObjectImp*, Known> known_;
  std::int32_t depth_ = 0, deepest_ = 0;
};

// Empty when the key is absent.
std::vector<double> ReadNumberArray(const GADict& dict, const GInternedName& key);
std::int32_t ReadInteger(const GADict& dict, const GInternedName& key, std::int32_t absent = 0);

}  // namespace PDFTools
