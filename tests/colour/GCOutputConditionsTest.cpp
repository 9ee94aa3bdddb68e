/*
 * Checks that the registered output conditions agree between index, identifier, registry and
 * message text, that the colour layer counts its starts, and that its exception handler takes
 * colour exceptions alone. The first two tests work on state the whole process shares, so both end
 * with the layer stopped.
 */
#include <gtest/gtest.h>

#include "BasicFrameworkCoreLayer/text/GMessageTable.h"
#include "colour/GCConverterFactory.h"
#include "colour/GCException.h"
#include "colour/GCOutputConditions.h"
#include "colour/GColorConverters.h"

namespace {

TEST(GCOutputConditions, AreFoundByTheirTexts) {
  ASSERT_TRUE(GColorConvertersInitialize());
  const GString other("other");
  const GString registry = GCGetRegisteredRegistryName(0, other);
  EXPECT_EQ(GCCountNeutralTextsFrom500000(), 71);
  // The index is also the offset into the message table: 56 gives the identifier as message
  // 500256, "FOGRA39", and "CMYK" as 500456.
  const std::pair<int, const char*> rows[] = {{0, "CGATS TR 001"}, {9, "SC-GC2-CO-F30"}, {11, "FOGRA1"},
                                              {19, "FOGRA9"},      {20, "FOGRA11"},      {47, "FOGRA38"},
                                              {48, "IFRA22"},      {56, "FOGRA39"},      {60, "CGATS TR 006"},
                                              {64, "FOGRA41"},     {70, "FOGRA47"}};
  for (const auto& [index, identifier] : rows) {
    EXPECT_EQ(GCGetRegisteredIdentifier(index, other), GString(identifier));
    EXPECT_EQ(GCFindOutputCondition(GString(identifier), registry), index);
    EXPECT_EQ(LookupMessage(500200 + index), GString(identifier));
    EXPECT_EQ(LookupMessage(500400 + index), GString("CMYK"));
  }
  EXPECT_EQ(LookupMessage(500300), GString("CGATS TR 001 \rSWOP (Publication) printing in USA"));
  EXPECT_EQ(LookupMessage(500309), GString("SC-GC2-CO-F30 \r"));
  // Identifier and registry must both match, and case counts.
  EXPECT_EQ(GCFindOutputCondition(GString("FOGRA39"), GString("elsewhere")), -1);
  EXPECT_EQ(GCFindOutputCondition(GString("fogra39"), registry), -1);
  // With 71 conditions the valid indices run from 0 to 70. A negative index gives an empty text,
  // while 71 is the first past the end and gives back the caller's fallback.
  EXPECT_TRUE(GCGetRegisteredIdentifier(-1, other).IsEmpty());
  EXPECT_EQ(GCGetRegisteredIdentifier(71, other), other);
  EXPECT_EQ(GCGetRegisteredRegistryName(100, other), other);
  GColorConvertersTerminate();
}

TEST(GColorConverters, StartIsCounted) {
  GColorConvertersInitialize();
  GColorConvertersInitialize();
  GCConverterFactory::Select(3);
  GColorConvertersTerminate();
  // One of two starts is still open, so the selection of 3 has to survive; the next stop is the
  // last one and resets the kind to 0.
  EXPECT_EQ(GCConverterFactory::Instance()->GetKind(), 3);
  GColorConvertersTerminate();
  EXPECT_EQ(GCConverterFactory::Instance()->GetKind(), 0);
  GColorConvertersTerminate();  // one too many
  // After a surplus stop, a start must still load the message texts.
  GColorConvertersInitialize();
  EXPECT_EQ(GCSimpleException(1200002, 1200012).GetMessageText(),
            GString("Color conversion was not possible because the requested CMM engine was not available."));
  GColorConvertersTerminate();
}

struct Handler : GCExceptionHandler {
  void HandleColorSimpleException(const GCSimpleException& exception) override { simple = exception.GetCode(); }
  void HandleColorException(const GCException& exception) override { other = exception.GetCode(); }
  int simple = 0;
  int other = 0;
};

TEST(GCExceptionHandler, TakesColourExceptionsOnly) {
  Handler handler;
  const auto handle = [&](const auto& exception) {
    try {
      throw exception;
    } catch (...) {
      // HandleCurrent gets no argument and works on the exception in flight, so it has to be
      // called inside the catch block.
      handler.HandleCurrent();
    }
  };
  handle(GCSimpleException(1200002, 1200012));
  handle(GCException(5));
  EXPECT_EQ(handler.simple, 1200002);
  EXPECT_EQ(handler.other, 5);
  EXPECT_THROW(handle(GSimpleException(7)), GSimpleException);
}

}  // namespace
