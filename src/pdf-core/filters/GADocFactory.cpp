#include "pdf-core/filters/GADocFactory.h"

namespace {

// Not destroyed at exit: whoever installed a factory takes it away while everything that it needs still stands.
GADocFactory* installed = nullptr;

}  // namespace

GADocFactory::~GADocFactory() = default;

GADocFactory* GADocFactory::GetInstance() { return installed; }

void GADocFactory::SetInstance(std::unique_ptr<GADocFactory> factory) {
  // The old one closes its documents, and they may still ask for it.
  delete installed;
  installed = factory.release();
}
