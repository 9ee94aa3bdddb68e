/*
 * Checks the life of the PDF layer and the sorting of its exceptions. Starts and stops are
 * counted: the factory, the cache registry and the default document exist from the first start to
 * the last stop, and a new start makes a new document. The handler test throws one exception of
 * each kind and reads from a log which method took it.
 */
#include "pdf-core/GAModule.h"

#include <gtest/gtest.h>

#include "BasicFrameworkCoreLayer/text/GMessageTable.h"
#include "pdf-core/filters/GADocFactory.h"
#include "pdf-core/objects/GADefaultDoc.h"
#include "pdf-core/objects/GAExceptions.h"
#include "pdf-core/objects/GAObjectCache.h"

namespace {

TEST(GAModule, RunsFromTheFirstStartToTheLastStop) {
  // Holds the document of the round before, so that the second round can tell a new default
  // document from the old one.
  GADoc earlier;
  for (int round = 0; round < 2; ++round) {
    EXPECT_TRUE(GAModuleInitialize());
    const GADoc doc = GAGetDefaultDoc();
    EXPECT_TRUE(GAModuleInitialize());
    GAModuleTerminate();
    // Two starts and one stop leave the layer running with the same default document.
    EXPECT_TRUE(GADocFactory::GetInstance() && GAObjectCacheRegistry::GetInstance());
    EXPECT_TRUE(doc.IsValid() && doc == GAGetDefaultDoc() && doc != earlier);
    const std::pair<std::uint32_t, const char*> texts[] = {{1000000, "Wrong Object Type"},
                                                           {1000123, "Unknown Encryption password"},
                                                           {1000501 + kGAFlateFilter, "ZIP"},
                                                           {1000510, "Unknown"},
                                                           {1001028, "Array contains more than 8191 elements"}};
    for (const auto& [number, text] : texts) EXPECT_EQ(LookupMessage(number).ToUTF8(), text);
    GAModuleTerminate();
    EXPECT_FALSE(GADocFactory::GetInstance() || GAObjectCacheRegistry::GetInstance() || GAGetDefaultDoc().IsValid());
    earlier = doc;
  }
}

TEST(GAExceptionHandler, SortsByClassAndLetsOthersPass) {
  struct Handler final : GAExceptionHandler {
    void HandleGAException(const GAException&) override { log += "any "; }
    void HandleWrongObjectType(const GAExWrongObjectType&) override { log += "type "; }
    void HandleLowLevel(const GAExLowLevel&) override { log += "low "; }
    void HandleSimple(const GASimpleException&) override { log += "simple "; }
    std::string log;
  } handler;
  const auto handle = [&](const auto& exception) {
    try {
      throw exception;
    } catch (...) {
      handler.HandleCurrentException();
    }
  };
  // Subclasses go to their own methods; the plain GAException has none and falls to the general
  // one. Each leaves one word in the log, so a second call for the same exception would show.
  handle(GAExLowLevelNative(GACode::kNoDocument));
  handle(GAExWrongObjectType());
  handle(GASimpleException(GACode::kParser));
  handle(GAException(1000001));
  // Not a GAException, so it passes through and adds nothing to the log.
  EXPECT_THROW(handle(GSimpleException(GErrorCode::kInvalidData)), GSimpleException);
  EXPECT_EQ(handler.log, "low type simple any ");
}

}  // namespace
