/*
 * Declares the exception classes of the object layer, their codes and a handler that dispatches on
 * the class. All the classes derive from GAException, so one catch of it takes them all. A caller
 * derives from GAExceptionHandler, implements the four methods and calls HandleCurrentException
 * from a catch block.
 */
#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GException.h"

// Failures of the PDF object layer; the codes are the numbers of their messages.
class GAException : public GException {
 public:
  using GException::GException;
};

class GAExWrongObjectType : public GAException {
 public:
  // The code is fixed, so the class itself says what went wrong; the other classes take theirs
  // from the thrower.
  static constexpr std::int32_t kCode = 1000000;
  GAExWrongObjectType() : GAException(kCode) {}
};

class GAExLowLevel : public GAException {
 public:
  using GAException::GAException;
};

// Has no handler method of its own and arrives at HandleLowLevel as a GAExLowLevel.
class GAExLowLevelNative : public GAExLowLevel {
 public:
  using GAExLowLevel::GAExLowLevel;
};

class GASimpleException : public GAException {
 public:
  using GAException::GAException;
};

namespace GACode {
// Each code in this namespace has its text in the low-level message table, so a new code needs a
// row there too.
constexpr std::int32_t kDirectHasNoID = 1000101;
constexpr std::int32_t kNoDocument = 1000102;
constexpr std::int32_t kHasParent = 1000103;
constexpr std::int32_t kReadOnlyCreate = 1000104;
constexpr std::int32_t kReadOnlyDelete = 1000105;
constexpr std::int32_t kNoOffsetDirect = 1000106;
constexpr std::int32_t kNoOffsetNew = 1000107;
constexpr std::int32_t kNoXRef = 1000108;
constexpr std::int32_t kBadXRefCount = 1000109;
constexpr std::int32_t kParser = 1000110;
constexpr std::int32_t kIncrementalReadOnly = 1000111;
constexpr std::int32_t kNotWritable = 1000112;
constexpr std::int32_t kNoTrailer = 1000113;
constexpr std::int32_t kCorruptXRef = 1000114;
constexpr std::int32_t kNoVersion = 1000115;
constexpr std::int32_t kExternalFile = 1000116;
constexpr std::int32_t kURLFile = 1000117;
constexpr std::int32_t kEmbeddedFile = 1000118;
constexpr std::int32_t kUnknownHandler = 1000119;
constexpr std::int32_t kNoHeader = 1000120;
constexpr std::int32_t kEncryptionVersion = 1000121;
constexpr std::int32_t kEncryptionRevision = 1000122;
constexpr std::int32_t kPassword = 1000123;
constexpr std::int32_t kEncryptionTrailer = 1000124;
constexpr std::int32_t kEncryptionChange = 1000125;
constexpr std::int32_t kPasswordRights = 1000126;
constexpr std::int32_t kCannotOpen = 1000127;
constexpr std::int32_t kFileChanged = 1000180;
constexpr std::int32_t kPagesUnreadable = 1000181;
// Its text has a place for one value, the stream.
constexpr std::int32_t kExternalFileOutside = 1000182;
constexpr std::int32_t kAES256 = 1000183;
constexpr std::int32_t kMetadataUnreadable = 1000184;
// The context values fill %1, %2 and %3 of the text in this order.
constexpr std::int32_t kInvalidObjectAt = 1000300;   // context: object, generation, offset
constexpr std::int32_t kInvalidTrailerAt = 1000301;  // context: offset
}  // namespace GACode

// Deals with the exception now being handled, by its class; others pass on.
class GAExceptionHandler {
 public:
  virtual ~GAExceptionHandler();
  // An exception that is no GAException matches no catch and leaves this method unchanged. So does
  // one thrown by a handler method.
  void HandleCurrentException();
  // Gets what is left once the three more specific classes have been taken out.
  virtual void HandleGAException(const GAException& exception) = 0;
  virtual void HandleWrongObjectType(const GAExWrongObjectType& exception) = 0;
  virtual void HandleLowLevel(const GAExLowLevel& exception) = 0;
  virtual void HandleSimple(const GASimpleException& exception) = 0;
};
