/*
 * Shifts selection entries as bits of one word, and routes a visit's failure to the visitor's
 * handler.
 */
#include "PDFObjectLayer/core/GOObject.h"

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "PDFObjectLayer/core/GOProcessingStrategy.h"
#include "PDFObjectLayer/core/GOVisitor.h"

void GOSelectable::RotateSelection(std::uint8_t count, std::uint8_t shift) {
  if (count == 0 || count > 31 || shift == 0 || shift >= count) return;
  // With count 3 and shift 1, low bits 110 become 011: entry 1 is now on top, the old top lies
  // deepest.
  const std::uint32_t mask = (1u << count) - 1;
  const std::uint32_t low = selection_ & mask;
  selection_ = (selection_ & ~mask) | low >> shift | (low << (count - shift) & mask);
}

GOObject::~GOObject() = default;

GOVisitor::~GOVisitor() = default;

// Needs a current exception to rethrow.
void GOVisitor::HandleException() {
  try {
    throw;
  } catch (const GException&) {
    GetExceptionHandler().HandleCurrent();
  }
}

GOProcessingStrategy::~GOProcessingStrategy() = default;
