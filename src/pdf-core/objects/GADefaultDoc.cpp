/*
 * Keeps one shared document, counted by its users: the first acquire creates it, the last release
 * closes it.
 */
#include "pdf-core/objects/GADefaultDoc.h"

namespace {

struct DefaultDoc {
  GADoc doc;
  std::int32_t users = 0;
};
DefaultDoc& Get() {
  static auto& instance = *new DefaultDoc;
  return instance;
}

}  // namespace

void GAAcquireDefaultDoc() {
  DefaultDoc& state = Get();
  if (state.users == 0) state.doc.Open();
  ++state.users;
}

void GAReleaseDefaultDoc() {
  DefaultDoc& state = Get();
  if (state.users == 0 || --state.users > 0) return;
  // The shared handle is emptied before Close, so GAGetDefaultDoc returns none while closing runs;
  // the local one keeps the document alive.
  const GADoc doc = state.doc;
  state.doc = GADoc();
  doc.Close();
}

GADoc GAGetDefaultDoc() { return Get().doc; }
