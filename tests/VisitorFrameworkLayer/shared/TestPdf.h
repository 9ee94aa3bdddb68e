#pragma once

#include <map>
#include <string>
#include <vector>

class GAObject;
class GODocument;

// The pieces of a text between separators, without blanks around them.
std::vector<std::string> SplitTrimmed(const std::string& text, const std::string& separator);

// A PDF file from a short description, written as text and without the library's writer. The sections of a description
// stand between " & "; docs/adding-a-visitor.md lists them.
//   TestPdf("/Fm0 Do & form 0 0 9 9 re f & annot /Subtype/Link & next & BT /F1 9 Tf (Two) Tj ET")
class TestPdf {
 public:
  TestPdf(const std::string& description = "");
  TestPdf(const char* description) : TestPdf(std::string(description)) {}
  // The same file with other contents and forms, as far as the description names them.
  TestPdf WithContents(const std::string& description) const;
  std::string GetBytes() const;

 private:
  struct Page {
    std::string content, entries;
    std::vector<std::string> annotations;
  };
  void Add(const std::string& description);

  std::vector<Page> pages_;
  std::vector<std::string> forms_, patterns_;
  std::map<std::string, std::string> resources_;
  std::map<int, std::string> objects_;
  std::string root_, info_, trailer_, head_, tail_, file_, version_ = "1.7";
};

// An object in PDF syntax with all that it refers to: keys in order, one blank between tokens, streams decoded and
// without Length, and no way up through Parent or P.
std::string DescribeObject(const GAObject& object);
// What the pages paint, as the library writes it, with resources in the place of their names. Changes the document.
std::string DescribeContents(GODocument& document);
