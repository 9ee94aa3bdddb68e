/*
 * Counts starts and stops so that only the outermost pair starts and stops the base library. The
 * first start also registers the message texts that this layer's exceptions look up by number.
 */
#include "EncryptionLayer/GEncryptionLayer.h"

#include <iterator>

#include "BasicFrameworkCoreLayer/text/GBaseLibrary.h"
#include "BasicFrameworkCoreLayer/text/GMessageTable.h"

namespace {

int useCount = 0;

// The numbers must agree with the constants in GCryptException and GPKCS12.cpp; the latter fills
// in %1 and %2.
const GMessageRecord kTexts[] = {
    {10000, "An error occured while encrypting/decrypting"},
    {10001, "Unsupported PKCS#7 object"},
    {10002, "Unsupported private key"},
    {10003, "Unsupported algorithm"},
    {10004, "Decoding error"},
    {10005, "Data contains unknown ASN.1 Object ID"},
    {10006, "Invalid argument"},
    {10007, "Encoding error"},
    {10050, "%1 : %2"},
    {10051, "could not open %1"},
    {10052, "%1 did not contain a valid pkcs12 structure"},
    {10053, "error while parsing %1"},
    {10054, "error while parsing private key from %1"},
    {10055, "%1 did not contain a private key"},
    {10056, "error while parsing public key certificate from %1"},
    {10057, "%1 did not contain a public key certificate"},
};

}  // namespace

bool GEncryptionLayer::Initialize() {
  bool started = true;
  if (useCount == 0) {
    started = GBaseLibraryInitialize();
    RegisterMessages();
  }
  // Counted even when the base library failed to start, so a false result still needs its
  // Terminate.
  ++useCount;
  return started;
}

void GEncryptionLayer::Terminate() {
  // A surplus call does nothing, and the count never goes below zero.
  if (useCount > 0 && --useCount == 0) GBaseLibraryTerminate();
}

void GEncryptionLayer::RegisterMessages() {
  RegisterMessageTable("enUS", "WinAnsiEncoding", kTexts, std::size(kTexts));
}
