#pragma once

#include <memory>

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/platform/GPathName.h"

// How the next save is to sign the document.
class GODocSignParams {
 public:
  // Gets the text of each failure.
  class ErrorLogger {
   public:
    virtual ~ErrorLogger() = default;
    virtual void LogError(const GString& text) = 0;
  };

  // A PKCS#12 file.
  void SetCredential(const GPathName& file, const GBuffer& passPhrase) { file_ = file, passPhrase_ = passPhrase; }
  void GetCredential(GPathName& file, GBuffer& passPhrase) const { file = file_, passPhrase = passPhrase_; }
  // The full name of the signature field.
  void SetFieldName(const GString& name) { fieldName_ = name; }
  const GString& GetFieldName() const { return fieldName_; }
  // The save fails when the document can't be signed. Otherwise it is then saved without.
  void SetRequired(bool required) { isRequired_ = required; }
  bool IsRequired() const { return isRequired_; }
  void SetErrorLogger(std::shared_ptr<ErrorLogger> logger) { logger_ = std::move(logger); }
  // Without a logger the text is dropped.
  void LogError(const GString& text) const {
    if (logger_) logger_->LogError(text);
  }

 private:
  GPathName file_;
  GBuffer passPhrase_;
  GString fieldName_;
  bool isRequired_ = false;
  std::shared_ptr<ErrorLogger> logger_;
};
