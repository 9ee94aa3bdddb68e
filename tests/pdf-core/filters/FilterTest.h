/*
 * Turns PDF text into live objects and live objects back into text, so that filter tests can state
 * what they expect as strings. The fixture installs the native factory before a test runs and
 * clears the instance after the document is closed. Parse goes through OpenWith, which writes a
 * small file and opens it, so each call replaces the document that doc_ held before.
 */
#pragma once

#include <gtest/gtest.h>

#include <map>
#include <memory>
#include <string>

#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "pdf-core/filters/GADocFactory.h"
#include "pdf-core/native/GADocNativeFactory.h"
#include "pdf-core/objects/GAExceptions.h"
#include "pdf-core/objects/GAStream.h"
#include "tests/TestFolder.h"

// PDF syntax, keys in alphabetical order; indirect objects stand in braces.
inline std::string ToText(const GAObject& object) {
  // Stays empty when no branch below matches, so a type without a branch, such as a string, reads
  // as null too. The recursion follows indirect objects, so the object must not lead back to
  // itself.
  std::string text;
  if (object.Is(kGABool)) text = GABool::FromObject(object).GetValue() ? "true" : "false";
  if (object.Is(kGANumber)) {
    char number[32];
    std::snprintf(number, sizeof(number), "%g", GANumber::FromObject(object).GetDouble());
    text = number;
  }
  if (object.Is(kGAName)) text = "/" + std::string(GAName::FromObject(object).GetName().View());
  if (object.Is(kGAArray)) {
    GAArrayIterator values(GAArray::FromObject(object));
    for (GAObject value; values.Next(value);) text += (text.empty() ? "" : " ") + ToText(value);
    text = "[" + text + "]";
  }
  if (object.Is(kGADict)) {
    std::map<std::string, std::string> entries;
    GADictIterator values(GADict::FromObject(object));
    GInternedName key;
    for (GAObject value; values.Next(key, value);) entries[std::string(key.View())] = ToText(value);
    for (const auto& [name, value] : entries) text += (text.empty() ? "/" : " /") + name + " " + value;
    text = "<<" + text + ">>";
  }
  if (object.Is(kGAStream)) text = "stream";
  if (text.empty()) text = "null";
  return object.IsIndirect() ? "{" + text + "}" : text;
}

inline std::string ReadAll(GInStream& stream) {
  GBuffer all;
  ReadFully(stream, all, 1 << 30);
  return all.ToStdString();
}

class FilterTest : public testing::Test {
 protected:
  FilterTest() { GADocNativeFactory::Install(); }
  ~FilterTest() override {
    if (doc_.IsValid()) doc_.Close();
    doc_ = GADoc();
    GADocFactory::SetInstance(nullptr);
  }
  static GADocFactory& Factory() { return *GADocFactory::GetInstance(); }

  // Opens a document that holds these objects beside its catalog, object 1.
  void OpenWith(const std::string& objects) {
    WriteTestFile(folder_ / "objects.pdf",
                  "%PDF-1.7\n1 0 obj << /Type /Catalog >> endobj\n" + objects + "\ntrailer << /Root 1 0 R >>\n");
    doc_ = GADoc(folder_ / "objects.pdf");
  }
  // The object of the document that this text describes.
  GADict Parse(const std::string& text, bool isInline = false) {
    // The array around the text keeps the described dictionary direct. Number 9 is taken by it, so
    // the text may refer to other numbers only if nothing needs them to exist.
    OpenWith("9 0 obj [ " + text + " ] endobj");
    GAObject value = GAArray::FromObject(doc_.GetObject(9)).GetAt(0);
    if (isInline) value.CopyIntoDoc(doc_, true);
    return GADict::FromObject(value);
  }

  TestFolder folder_;
  GADoc doc_;
};
