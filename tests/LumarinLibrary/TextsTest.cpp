/*
 * Runs the shared check of the wordings as a test of this library.
 */
#include "tests/VisitorFrameworkLayer/shared/OneWording.h"

TEST(LibraryTexts, HaveOneWordingForEachNumber) { ExpectOneWordingForEachNumber(); }
