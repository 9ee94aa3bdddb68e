#pragma once

#include <string>
#include <vector>

#include "PDFObjectLayer/page/GOPage.h"
#include "tests/PDFObjectLayer/ObjectModelTest.h"

// "10 0 obj << entries /Length .. >> stream ... endobj"
std::string StreamObject(int number, const std::string& entries, const std::string& data);
// A form XObject with the box [0 0 100 100], unless the entries name one.
std::string FormObject(int number, const std::string& content, const std::string& entries = "");

// A page of 200 by 200 points, unless its entries name a media box.
struct TestPage {
  std::string content;
  std::string resources = "";  // what stands between << and >>, or a reference
  std::string entries = "";
};
// The objects of a document with these pages. The numbers 3 to 999 are free for `objects`.
std::string PagesAsObjects(const std::vector<TestPage>& pages, const std::string& objects = "",
                           const std::string& catalogEntries = "");

// For tests that start from the content of a page:
//   GOPage& page = Load("/X Do", "/XObject << /X 10 0 R >>", FormObject(10, "0 0 9 9 re f"));
class ContentTest : public ObjectModelTest {
 protected:
  // Each replaces the document before; the answer is the first page.
  GOPage& Load(const std::string& content, const std::string& resources = "", const std::string& objects = "",
               const std::string& pageEntries = "");
  GOPage& LoadPages(const std::vector<TestPage>& pages, const std::string& objects = "",
                    const std::string& catalogEntries = "");

  // A save ends the pages that were taken before it.
  void ReloadPages();

  GOPage& Page(int index = 0) { return *pages_.at(index); }
  const GADoc& Doc() const { return document_->GetGADocRefConst(); }
  // An object of a page's content.
  template <class T = GOContentObject>
  T& ObjectAt(int index, int page = 0) {
    GOContent& content = *Page(page).GetContent();
    if (index >= content.GetObjectCount()) throw std::out_of_range("no such object");
    return dynamic_cast<T&>(content.GetObjectAt(index));
  }
  // The decoded streams of a page, as the document has them now.
  std::string StoredContent(int page = 0);
  // The same after the content was written anew.
  std::string Rewrite(int page = 0);

  std::unique_ptr<GODocument> document_;

 private:
  std::vector<GSharedObject<GOPage>> pages_;
};
