/*
 * Extends the base class's message with the detail, read as UTF-8, unless that is empty.
 */
#include "EncryptionLayer/GCryptException.h"

GLngMessage GCryptException::GetFullMessage() const {
  GLngMessage message = GException::GetFullMessage();
  if (!detail_.IsEmpty()) message.Append(GLngMessage(GString::FromUTF8(" (" + detail_.ToStdString() + ")")));
  return message;
}
