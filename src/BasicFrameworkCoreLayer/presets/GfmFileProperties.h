#pragma once

#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "BasicFrameworkCoreLayer/core/GString.h"

class GDateTime;
class GfmInfoDictionary;
struct GFileTypeRecord;

// What is known of the content of any stored file: a profile, an action list, a preset. One that is not valid has empty
// texts.
class GfmFileProperties : GNonCopyable {
 public:
  virtual ~GfmFileProperties() = default;

  virtual const GFileTypeRecord* GetFileType() const = 0;
  virtual bool IsValid() const = 0;
  // Since it was loaded or last saved.
  virtual bool IsModified() const = 0;
  virtual GString GetName() const = 0;
  virtual void SetName(const GString& name) = 0;
  virtual GString GetAuthor() const = 0;
  virtual GString GetCompany() const = 0;
  virtual GString GetDescription() const = 0;
  virtual void SetDescription(const GString& description) = 0;
  // False, and the date untouched, when there is none.
  virtual bool GetLastChanged(GDateTime& date) const = 0;
  // Adds what else a list of files should show.
  virtual void FillOtherData(GfmInfoDictionary&) const {}
};
