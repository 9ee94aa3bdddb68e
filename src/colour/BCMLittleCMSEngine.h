#pragma once

#include <map>
#include <string>

#include "colour/BCMBaseEngine.h"

// Little CMS. It works in a context of its own, apart from what the host does with the same library.
class BCMLittleCMSEngine final : public BCMBaseEngine {
 public:
  static BCMLittleCMSEngine& Instance();

  std::shared_ptr<BCMTransform> GetTransform(const Request& request) override;
  void Reset() override { transforms_.clear(); }

 private:
  std::map<std::string, std::shared_ptr<BCMTransform>> transforms_;
};
