/*
 * Writes small documents as text and opens them for the content tests. StreamObject and FormObject
 * make single objects, PagesAsObjects joins them with a catalog, a page tree and the pages, and
 * LoadPages opens the result and keeps the pages in the fixture. StoredContent and Rewrite then
 * show the content as it stands in the streams, the latter after having it written anew.
 */
#include "tests/PDFObjectLayer/shared/ContentTest.h"

#include "pdf-core/objects/GAStream.h"

std::string StreamObject(int number, const std::string& entries, const std::string& data) {
  // The length counts the data alone, not the line break before endstream.
  return std::to_string(number) + " 0 obj << " + entries + " /Length " + std::to_string(data.size()) + " >>\nstream\n" +
         data + "\nendstream endobj\n";
}

std::string FormObject(int number, const std::string& content, const std::string& entries) {
  // A form needs a box, so one is supplied unless the entries bring their own.
  const char* box = entries.find("/BBox") == std::string::npos ? "/BBox [0 0 100 100] " : "";
  return StreamObject(number, std::string("/Type /XObject /Subtype /Form ") + box + entries, content);
}

std::string PagesAsObjects(const std::vector<TestPage>& pages, const std::string& objects,
                           const std::string& catalogEntries) {
  std::string kids, text;
  // The first page is object 1000 with content 1001, the next 1002 with 1003. Objects passed in
  // must keep clear of these and of 1 and 2.
  int number = 1000;
  for (const TestPage& page : pages) {
    // Resources that begin with a digit are a reference such as 9 0 R and go in as they are;
    // others are wrapped as a dictionary. The test for empty text comes first because it has no
    // first character.
    const bool isReference = !page.resources.empty() && std::isdigit(page.resources[0]);
    kids += std::to_string(number) + " 0 R ";
    text += std::to_string(number) + " 0 obj << /Type /Page /Parent 2 0 R /Contents " + std::to_string(number + 1) +
            " 0 R /Resources " + (isReference ? page.resources : "<< " + page.resources + " >>") + " " + page.entries +
            " >> endobj\n" + StreamObject(number + 1, "", page.content);
    number += 2;
  }
  return "1 0 obj << /Type /Catalog /Pages 2 0 R " + catalogEntries +
         " >> endobj\n2 0 obj << /Type /Pages /MediaBox [0 0 200 200] /Count " + std::to_string(pages.size()) +
         " /Kids [" + kids + "] >> endobj\n" + objects + "\n" + text;
}

GOPage& ContentTest::Load(const std::string& content, const std::string& resources, const std::string& objects,
                          const std::string& pageEntries) {
  return LoadPages({{content, resources, pageEntries}}, objects);
}

GOPage& ContentTest::LoadPages(const std::vector<TestPage>& pages, const std::string& objects,
                               const std::string& catalogEntries) {
  // The old pages are let go before the document they came from is replaced.
  pages_.clear();
  document_ = Open(PagesAsObjects(pages, objects, catalogEntries));
  for (std::size_t i = 0; i < pages.size(); ++i) pages_.push_back(document_->GetPage(static_cast<std::int32_t>(i)));
  return Page();
}

void ContentTest::ReloadPages() {
  // Counted first, because clearing loses the number. The document stays the same and just the
  // pages are fetched again.
  const auto count = static_cast<std::int32_t>(pages_.size());
  pages_.clear();
  for (std::int32_t i = 0; i < count; ++i) pages_.push_back(document_->GetPage(i));
}

std::string ContentTest::StoredContent(int page) {
  GTable<GAStream> streams;
  Page(page).CollectContentStreams(streams);
  std::string text;
  for (const GAStream& stream : streams) {
    GBuffer bytes;
    stream.GetDecodedData(bytes);
    // Streams are joined without a separator, so the text shows exactly what each one holds.
    text += bytes.View();
  }
  return text;
}

std::string ContentTest::Rewrite(int page) {
  // Marked as changed by hand, so that the update writes the content although nothing in it was
  // altered.
  Page(page).ReadContent()->SetModified();
  Page(page).UpdateContent(false);
  return StoredContent(page);
}
