#pragma once

#include "BasicFrameworkCoreLayer/core/GInternedName.h"
#include "ReportDatabaseLayer/values/GrValueGroup.h"

// Gets the pieces of a message in their order.
class GrContextParserClient {
 public:
  virtual void AddPlaceholder(const GInternedName& key, GrGroupKind kind) = 0;
  virtual void AddText(const GString& text) = 0;

 protected:
  ~GrContextParserClient() = default;
};

// Cuts a message into literal texts and placeholders: "%Name%", "%[]Name%", "%[...]Name%". "%%" is one percent sign.
class GrContextParser {
 public:
  static void Parse(const GString& message, GrContextParserClient& client);
  // The same with two functions in the place of a client.
  template <class OnPlaceholder, class OnText>
  static void Parse(const GString& message, OnPlaceholder onPlaceholder, OnText onText) {
    struct Client final : GrContextParserClient {
      Client(OnPlaceholder& placeholder, OnText& text) : onPlaceholder(placeholder), onText(text) {}
      void AddPlaceholder(const GInternedName& key, GrGroupKind kind) override { onPlaceholder(key, kind); }
      void AddText(const GString& text) override { onText(text); }
      OnPlaceholder& onPlaceholder;
      OnText& onText;
    } client(onPlaceholder, onText);
    Parse(message, client);
  }
};
