/*
 * Opens the guards that surround an object, by recursion outwards to the first thing that is
 * already current, or to the document. A guard is made on the way back, so the outer ones come
 * first: for an element in a page's content with nothing open they are document, page, content,
 * element. They must go in reverse, since a guard's destructor pops the top of its stacks,
 * whatever lies there.
 */
#include "PDFObjectLayer/core/GOContextChain.h"

#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/core/GOException.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/elements/GOForm.h"

GOContextChain::GOContextChain(GOObject* object) {
  try {
    AppendContextOf(object);
  } catch (...) {
    // The destructor does not run when the constructor throws, and vector's own cleanup promises
    // no back-to-front order.
    Release();
    throw;
  }
}

GOContextChain::~GOContextChain() { Release(); }

void GOContextChain::Release() {
  while (!guards_.empty()) guards_.pop_back();
}

void GOContextChain::AppendContextOf(GOObject* object) {
  if (!object) return;
  std::unique_ptr<GOContextGuard> guard;
  if (auto* form = dynamic_cast<GOForm*>(object)) {
    if (form == GOContextStack::GetCurrentForm()) return;
    AppendContextOf(form->GetParent());
    // The factory's result is built directly in the heap object, so no temporary guard pops the
    // stack again.
    guard.reset(new GOContextGuard(GOContextGuard::GOContextGuardForm(*form)));
  } else if (auto* element = dynamic_cast<GOContentObject*>(object)) {
    AppendContextOf(element->GetParent());
    guard.reset(new GOContextGuard(GOContextGuard::GOContextGuardElement(*element)));
  } else if (auto* content = dynamic_cast<GOContent*>(object)) {
    if (content == GOContextStack::GetCurrentContent()) return;
    GOObject* owner = dynamic_cast<GOForm*>(content->GetOwner());
    if (!owner) owner = dynamic_cast<GOPage*>(content->GetOwner());
    if (!owner) throw GOSimpleException(GOCode::kNoContextForObject);
    AppendContextOf(owner);
    guard.reset(new GOContextGuard(GOContextGuard::GOContextGuardContent(*content)));
  } else if (auto* page = dynamic_cast<GOPage*>(object)) {
    if (page == GOContextStack::GetCurrentPage()) return;
    AppendContextOf(&page->GetDocument());
    guard.reset(new GOContextGuard(GOContextGuard::GOContextGuardPage(page)));
  } else if (auto* document = dynamic_cast<GODocument*>(object)) {
    if (document == GOContextStack::GetCurrentDocument()) return;
    guard.reset(new GOContextGuard(GOContextGuard::GOContextGuardDocument(*document)));
  } else {
    throw GOSimpleException(GOCode::kNoContextForObject);
  }
  guards_.push_back(std::move(guard));
}
