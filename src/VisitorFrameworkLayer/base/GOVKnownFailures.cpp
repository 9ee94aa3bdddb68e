/*
 * Remembers what has been filed, so that a repeated failure is answered with false. The living
 * scopes form a stack through outer_, and the static functions work on the innermost; without a
 * scope nothing is remembered and failures count as new.
 */
#include "VisitorFrameworkLayer/base/GOVKnownFailures.h"

#include <cstdint>
#include <utility>

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "PDFObjectLayer/content/GOContentFailure.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectLayer/page/GOPage.h"

namespace {

GOVKnownFailures* currentFailures = nullptr;
bool isDamageKnown = false;

}  // namespace

// Scopes must end in the reverse order of their making, or currentFailures would point to a dead
// one.
GOVKnownFailures::GOVKnownFailures() : outer_(std::exchange(currentFailures, this)) {}
GOVKnownFailures::~GOVKnownFailures() { currentFailures = outer_; }

void GOVKnownFailures::Forget() {
  exceptions_.clear();
  lines_.clear();
  refused_ = false;
}

bool GOVKnownFailures::AddRefusal() { return !currentFailures || !std::exchange(currentFailures->refused_, true); }

bool GOVKnownFailures::AddCurrent(const GException& exception, const GString& actionTitle) {
  // Comes first, so known damage is silenced even without a scope and leaves no trace in one.
  if (isDamageKnown && dynamic_cast<const GOContentFailure*>(&exception)) return false;
  if (!currentFailures) return true;
  if (!currentFailures->exceptions_.try_emplace(&exception, std::current_exception()).second) return false;
  const GOAnnotation* annotation = GOContextStack::GetCurrentAnnotation();
  const GOPage* page = GOContextStack::GetCurrentPage();
  const GOObject* element = GOContextStack::GetCurrentElement();
  std::string line = actionTitle.ToUTF8() + '\n' + exception.GetText().ToUTF8();
  for (const std::uint32_t place :
       {page ? page->GetCreationNumber() : 0, annotation ? annotation->GetCreationNumber() : 0,
        element ? element->GetCreationNumber() : 0}) {
    // A missing place counts as 0. The line breaks keep places apart: 1 and 23 don't read like 12
    // and 3.
    line += '\n' + std::to_string(place);
  }
  return currentFailures->lines_.insert(std::move(line)).second;
}

GOVKnownDamage::GOVKnownDamage() : before_(std::exchange(isDamageKnown, true)) {}
GOVKnownDamage::~GOVKnownDamage() { isDamageKnown = before_; }
