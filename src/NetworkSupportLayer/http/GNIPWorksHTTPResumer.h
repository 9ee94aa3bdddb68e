#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

#include "BasicFrameworkCoreLayer/platform/GPathName.h"
#include "BasicFrameworkCoreLayer/streams/GFileStream.h"

// The part of a download that is there already: a data file "HTTPDownload_12345" in a folder, and beside it a text file
// with the address and the whole length. Both outlast a download that breaks off, so that the next one goes on.
class GNIPWorksHTTPResumer {
 public:
  // Looks for what was begun, and begins anew otherwise.
  GNIPWorksHTTPResumer(const GPathName& folder, const std::string& url);
  GNIPWorksHTTPResumer(const GNIPWorksHTTPResumer&) = delete;
  GNIPWorksHTTPResumer& operator=(const GNIPWorksHTTPResumer&) = delete;
  ~GNIPWorksHTTPResumer();

  bool IsResuming() const { return isResuming_; }
  std::int32_t GetStartPercent() const;
  // With what the server says of the file now; -1 and 0 where it says nothing. False when nothing is missing.
  bool PrepareRange(std::int64_t length, std::int64_t modified);
  // "400-", or nothing for the whole.
  std::string GetRange() const { return isResuming_ ? std::to_string(size_) + "-" : ""; }
  // Before the first bytes: where they stand, and how long the whole is (-1 when nobody knows). False when they don't
  // belong here.
  bool Begin(std::int64_t position, std::int64_t length);
  void Write(std::string_view data);
  // Puts the complete file in the target's place.
  void Finish(const GPathName& target);

 private:
  void StartAnew();
  void Discard();

  GPathName folder_, data_, info_;
  std::string url_;
  std::unique_ptr<GFileOutStream> stream_;
  bool isResuming_ = false;
  std::int64_t size_ = 0, length_ = 0;
};
