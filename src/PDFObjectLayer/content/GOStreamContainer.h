#pragma once

#include <cstdint>
#include <memory>

#include "PDFObjectLayer/content/GOContainer.h"
#include "pdf-core/objects/GAStream.h"

// What tiling patterns and appearances share: a content in one stream with its resources. It owns content and resource
// manager, which it makes on first use. A changed content goes into a new stream, since others may draw the old one.
class GOStreamContainer : public GOContainer {
 public:
  virtual GAStream GetStream() const = 0;
  GOContent* ReadContent() override;
  GOResourceManager* GetResourceManager() override;
  // Parsed, complete and changed: to be written.
  bool IsModified() const;

 protected:
  GOStreamContainer();
  ~GOStreamContainer();

  virtual std::unique_ptr<GOContent> CreateContent() = 0;
  virtual std::unique_ptr<GOResourceManager> CreateResourceManager() = 0;

  // When the visitor wants contents of that kind. Failures go to its handler.
  void VisitContent(GOVisitor& visitor, GOObjectKind kind);
  bool IsContentBeingWalked() const;
  // The content in a copy of the stream, with resources of its own; the manager goes on with these. The current
  // document must give the permission. A failure changes nothing.
  GAStream WriteNewStream(std::uint32_t permission, bool compress);
  // Content and resources are read again on next use.
  void Unload();
  // The same, but they go on in the container of a stream that was written from them: what is selected there stays so.
  void HandOver(GOStreamContainer& heir);

 private:
  std::unique_ptr<GOResourceManager> resources_;
  std::unique_ptr<GOContent> content_;
};
