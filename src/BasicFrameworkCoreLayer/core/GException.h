#pragma once

#include <cstdint>
#include <memory>
#include <new>

#include "BasicFrameworkCoreLayer/text/GLngMessage.h"

// Names the operation under way while it lives: every GException made meanwhile takes the message of the innermost
// context along, and its full text reads "what was being done: what went wrong". Contexts hold pointers, so what they
// name must outlive them; the text is made only when an exception is.
class GExceptionContext {
 public:
  GExceptionContext(const GExceptionContext&) = delete;
  GExceptionContext& operator=(const GExceptionContext&) = delete;
  virtual GLngMessage GetMessage() const = 0;

  static const GExceptionContext* GetInnermost();

 protected:
  GExceptionContext();
  ~GExceptionContext();

 private:
  GExceptionContext* outer_;
};

// The usual context: a path, a text, or a numbered message about two paths.
class GExceptionLocation final : public GExceptionContext {
 public:
  explicit GExceptionLocation(const GPathName& path) : first_(&path) {}
  explicit GExceptionLocation(const GString& text) : text_(&text) {}
  GExceptionLocation(std::int32_t number, const GPathName& first, const GPathName& second)
      : number_(number), first_(&first), second_(&second) {}
  explicit GExceptionLocation(const GPathName&&) = delete;
  explicit GExceptionLocation(const GString&&) = delete;
  GLngMessage GetMessage() const override;

 private:
  std::int32_t number_ = 0;
  const GString* text_ = nullptr;
  const GPathName* first_ = nullptr;
  const GPathName* second_ = nullptr;
};

// Base of all failures inside the library. The code is also the number of the message that describes it.
class GException {
 public:
  static constexpr std::int32_t kGeneral = 2450;

  explicit GException(std::int32_t code = kGeneral);
  virtual ~GException();

  virtual GLngMessage GetMessage() const;
  // With the context, where there was one.
  virtual GLngMessage GetFullMessage() const;
  virtual std::int32_t GetCode() const { return code_; }
  GString GetMessageText() const { return GetMessage().ToString(); }
  GString GetText() const { return GetFullMessage().ToString(); }

 private:
  std::int32_t code_;
  std::shared_ptr<const GLngMessage> context_;  // shared: copies of an exception cost nothing and cannot fail
};

// A failure that one numbered message describes.
class GSimpleException : public GException {
 public:
  using GException::GException;
};

// A failure with a text of its own.
class GCustomException : public GException {
 public:
  GCustomException(std::int32_t code, const GString& text);
  GLngMessage GetMessage() const override;

 private:
  std::shared_ptr<const GString> text_;
};

// A failure described by a message with arguments.
class GLngException : public GException {
 public:
  GLngException(std::int32_t code, const GString& argument);
  explicit GLngException(const GLngMessage& message);
  static GLngException GLngExceptionFromMessage(const GLngMessage& message) { return GLngException(message); }
  GLngMessage GetMessage() const override;

 private:
  std::shared_ptr<const GLngMessage> message_;
};

class GMemoryException : public GException, public std::bad_alloc {
 public:
  static constexpr std::int32_t kCode = 2451;
  GMemoryException() : GException(kCode) {}
};

// The user cancelled.
class GAbortException : public GException {
 public:
  static constexpr std::int32_t kCode = 2459;
  GAbortException() : GException(kCode) {}
};

// Deals with the exception now being handled, by its class. User aborts and foreign exceptions pass on.
class GExceptionHandler {
 public:
  virtual ~GExceptionHandler();
  // Only inside a catch block. A plain std::bad_alloc counts as GMemoryException.
  virtual void HandleCurrent();
  virtual void HandleException(const GException& exception) = 0;
  virtual void HandleMemoryException(const GMemoryException& exception) = 0;
  virtual void HandleSimpleException(const GSimpleException& exception) = 0;
};

// Codes of the core and the platform layer that others test or raise.
namespace GErrorCode {
constexpr std::int32_t kInvalidData = 2452;    // "Invalid data to decode"
constexpr std::int32_t kUnexpectedEnd = 2453;  // "Unexpected end of data"
constexpr std::int32_t kReadFailed = 2454;     // "Could not read data from file"
constexpr std::int32_t kZlib = 2455;           // "Problem using the ZLib compression library"
constexpr std::int32_t kJPEG = 2456;           // "A critical failure occurred in the JPEG library"
constexpr std::int32_t kPNGTag = 2457;         // "Wrong or unknown PNG filter tag during decoding of an image"
constexpr std::int32_t kTIFF = 2458;           // "A critical failure occurred in the TIFF library"
constexpr std::int32_t kOpenFailed = 2460;     // "Could not open file to stream to"
constexpr std::int32_t kInvalidDataToEncode = 2462;
constexpr std::int32_t kAESKeyLength = 2463;
constexpr std::int32_t kWriteFailed = 2464;  // "Could not write data to file"
constexpr std::int32_t kDiskFull = 40001;
constexpr std::int32_t kFileNotFound = 40010;
constexpr std::int32_t kFileExists = 40015;
constexpr std::int32_t kIsFolder = 40032;
constexpr std::int32_t kFileTooLarge = 40037;
constexpr std::int32_t kNotFolder = 40044;
constexpr std::int32_t kNoUniqueName = 40063;
constexpr std::int32_t kNoAccess = 40064;
constexpr std::int32_t kDestinationExists = 40065;
constexpr std::int32_t kNotRelative = 40066;
constexpr std::int32_t kNotAbsolute = 40067;
constexpr std::int32_t kInvalidPath = 40068;
constexpr std::int32_t kUnixError = 40074;
}  // namespace GErrorCode
