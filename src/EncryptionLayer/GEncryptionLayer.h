#pragma once

// Start and stop of this layer, counted: the first start starts the base library and registers the texts of this
// layer's failures. OpenSSL itself needs neither.
class GEncryptionLayer {
 public:
  static bool Initialize();
  static void Terminate();

 private:
  static void RegisterMessages();
};
