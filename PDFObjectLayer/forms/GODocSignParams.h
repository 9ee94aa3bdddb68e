#pragma once

#include <memory>

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/platform/GPathName.h"

// How the next save is to sign the document.
struct GODocSignParams {
  // Gets the text of each failure.
  class ErrorLogger {
   public:
    virtual ~ErrorLogger() = default;
    virtual void LogError(const GString& text) = 0;
  };

  GPathName credential;  // a PKCS#12 file
  GBuffer passPhrase;
  GString fieldName;  // full name of the signature field
  std::shared_ptr<ErrorLogger> errorLogger;
};
