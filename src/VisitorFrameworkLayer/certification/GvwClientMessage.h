#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "pdf-core/objects/GADoc.h"

struct GvwCertificateID;

// What certification tells those who keep a state of their own about certificates. A message lives as long as its
// delivery.
class GvwClientMessage {
 public:
  enum Kind : std::int32_t {
    kAddedCertificate,
    kModifiedCertificate,
    kRemovedCertificate,
    kWillStoreSession,  // a save is about to write the history
    kDocumentChanged = 5,
  };

  virtual ~GvwClientMessage() = default;
  virtual std::int32_t GetKind() const = 0;
};

// About a whole document.
class GvwClientMessageCertDoc final : public GvwClientMessage {
 public:
  GvwClientMessageCertDoc(const GADoc& doc, Kind kind) : doc_(doc), kind_(kind) {}
  std::int32_t GetKind() const override { return kind_; }
  const GADoc& GetDoc() const { return doc_; }

 private:
  GADoc doc_;
  Kind kind_;
};

// About one certificate, named by its instance identifier.
class GvwClientMessageAboutSingleCertificate : public GvwClientMessage {
 public:
  GvwClientMessageAboutSingleCertificate(const GADoc& doc, const GBuffer& instance)
      : doc_(doc), instance_(instance.View()) {}
  const GADoc& GetDoc() const { return doc_; }
  const GBuffer& GetInstanceID() const { return instance_; }

 private:
  GADoc doc_;
  GBuffer instance_;
};

class GvwClientMessageAddedCertificate final : public GvwClientMessageAboutSingleCertificate {
 public:
  using GvwClientMessageAboutSingleCertificate::GvwClientMessageAboutSingleCertificate;
  std::int32_t GetKind() const override { return kAddedCertificate; }
};

class GvwClientMessageModifiedCertificate final : public GvwClientMessageAboutSingleCertificate {
 public:
  using GvwClientMessageAboutSingleCertificate::GvwClientMessageAboutSingleCertificate;
  std::int32_t GetKind() const override { return kModifiedCertificate; }
};

class GvwClientMessageRemovedCertificate final : public GvwClientMessageAboutSingleCertificate {
 public:
  using GvwClientMessageAboutSingleCertificate::GvwClientMessageAboutSingleCertificate;
  std::int32_t GetKind() const override { return kRemovedCertificate; }
};

// Hears the messages about certificates of the types that it subscribes to, and all about documents.
class GvwClientObserver {
 public:
  GvwClientObserver() = default;
  GvwClientObserver(const GvwClientObserver&) = delete;
  GvwClientObserver& operator=(const GvwClientObserver&) = delete;
  virtual ~GvwClientObserver();

  void Subscribe(const GBuffer& type);
  virtual void Update(const GvwClientMessage& message) = 0;

 private:
  GTable<GBuffer> types_;
};

// Whoever implements a type of certificate.
class GvwClientInterface {
 public:
  GvwClientInterface() = default;
  GvwClientInterface(const GvwClientInterface&) = delete;
  GvwClientInterface& operator=(const GvwClientInterface&) = delete;
  virtual ~GvwClientInterface() = default;

  virtual void GetCertificateID(GvwCertificateID& id) const = 0;
  // Whether the document may get this new certificate.
  virtual bool AcceptCertificate(const GADoc& doc, const GBuffer& instance) = 0;
};
