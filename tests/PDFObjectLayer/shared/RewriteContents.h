/*
 * Visits a document page by page with the visitor itself as the tool. Every object of a content is
 * selected as the content opens, and the content is marked as modified as it closes, so that the
 * page's UpdateContent has all of it to write. The counts and failure texts stay in the object for
 * the caller to read.
 */
#pragma once

#include <string>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/core/GOVCollector.h"
#include "PDFObjectLayer/document/GODocument.h"

// Has every content of a document written anew: those of pages, forms, patterns, glyphs, masks and appearances.
class ContentRewriter final : public GOVCollector {
 public:
  ContentRewriter() : GOVCollector(GOObjectTypeSet::FromPreset(GOObjectTypeSet::kEverything)) {
    GetProcessingStrategy().RemoveObjectTypes(GOObjectTypeSet::Of(GOObjectKind::kSubPath));
  }

  void Rewrite(GODocument& document, bool compress = true) {
    const auto documentGuard = GOContextGuard::GOContextGuardDocument(document);
    // The loop counts in the member, so a second call on the same object goes on where the first
    // ended, not at page 0.
    for (; pages < document.GetPageCount(); ++pages) {
      Guard([&] {
        const GSharedObject<GOPage> page = document.GetPage(pages);
        const auto pageGuard = GOContextGuard::GOContextGuardPage(page.Get());
        page->Accept(*this);
        page->UpdateContent(compress);
        page->ReleaseCaches();
      });
    }
  }

  // Only what is selected takes a pattern that was written anew.
  void BeginContent(GOContent& content) override {
    for (std::int32_t i = 0; i < content.GetObjectCount(); ++i) content.GetObjectAt(i).PushSelection(true);
  }
  void EndContent(GOContent& content) override {
    // An incomplete content is counted as refused, but marked like the others.
    ++(content.IsComplete() ? rewritten : refused);
    content.SetModified();
  }
  GExceptionHandler& GetExceptionHandler() override { return failures; }

  struct Failures : GODefaultExHandler {
    void Report(const GException& exception) override { texts.push_back(exception.GetText().ToUTF8()); }
    std::vector<std::string> texts;
  } failures;
  std::int32_t pages = 0, rewritten = 0, refused = 0;
};
