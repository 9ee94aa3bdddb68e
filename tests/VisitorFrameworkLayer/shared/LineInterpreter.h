/*
 * Collects what a report would show as plain text lines that a test can compare. While an object
 * lives it is the current interpreter, so code that reports through the current one ends up here.
 * The overrides turn message numbers into text and pass through Row, messages by way of Line,
 * which appends to the public lines in the order of the calls. Grouping calls and message modes
 * leave no trace.
 */
#pragma once

#include <string>
#include <vector>

#include "BasicFrameworkCoreLayer/text/GMessageTable.h"
#include "ReportDatabaseLayer/version1/GODBInterpreter.h"

// The current interpreter while it lives. It keeps each message and row as a line: "Warning: text (2x on page 1)".
class LineInterpreter final : public GODBInterpreter {
 public:
  // SwapCurrent hands back the interpreter that was current, and the destructor puts it back.
  // Nested objects must therefore end in the reverse order of their creation, as local variables
  // do.
  LineInterpreter() : before_(SwapCurrent(this)) {}
  ~LineInterpreter() override { SwapCurrent(before_); }
  std::vector<std::string> lines;

 private:
  using Number = std::int32_t;
  static std::string Text(Number message) { return LookupMessage(message).ToUTF8(); }
  // The tail depends on count and page: count 3 without a page gives "(3x)", count 1 without a
  // page gives nothing, and count 1 on page 3 gives "(1x on page 3)". With a page the count is
  // written even when it is 1.
  void Row(const std::string& label, const std::string& value, Number count = 1, const Place& place = {}) {
    std::string tail = count != 1 ? std::to_string(count) + 'x' : "";
    if (place.page > 0) tail = std::to_string(count) + "x on page " + std::to_string(place.page);
    lines.push_back(label + ": " + value + (tail.empty() ? "" : " (" + tail + ')'));
  }
  void Line(Kind kind, const GString& text, Number count = 1, const Place& place = {}) {
    // A kind other than kFixed and kWarning is labelled "Error".
    Row(kind == Kind::kFixed ? "Fixed" : kind == Kind::kWarning ? "Warning" : "Error", text.ToUTF8(), count, place);
  }

  void SetEntryIndex(Number) override {}
  void AddInfoItem(Number label, Number value) override { Row(Text(label), Text(value)); }
  void AddInfoNumber(const GString& label, Number number) override { Row(label.ToUTF8(), std::to_string(number)); }
  void AddInfoPages(const GString& label, const GRangeSet& pages) override {
    GString text;
    // Pages are joined with a comma and ranges with a dash.
    pages.ToString(text, 0, GString(","), GString("-"));
    Row(label.ToUTF8(), text.ToUTF8());
  }
  void AddFontRow(const GString& name, Number type, Number encoding, Number embedded, Number subset,
                  const Place& place) override {
    // Only the encoding differs between the two font methods, as a number here and as text below,
    // so it is looked up first and both give the same line.
    AddFontRowText(name, type, LookupMessage(encoding), embedded, subset, place);
  }
  void AddFontRowText(const GString& name, Number type, const GString& encoding, Number embedded, Number subset,
                      const Place& place) override {
    Row(name.ToUTF8(), Text(type) + ", " + encoding.ToUTF8() + ", " + Text(embedded) + ", " + Text(subset), 1, place);
  }
  void BeginColorEntry(Number label, Number value, const Place& place) override {
    // The heading is a line of its own. Items that follow are further lines without indentation,
    // and EndColorEntry adds none.
    Row(Text(label), Text(value), 1, place);
  }
  void AddColorItem(Number label, Number value) override { AddInfoItem(label, value); }
  void AddColorText(Number label, const GString& text) override { Row(Text(label), text.ToUTF8()); }
  // The braces make a table of one number, so a single value is formatted like a list.
  void AddColorNumber(Number label, double number, Number digits) override { AddColorNumbers(label, {number}, digits); }
  void AddColorNumbers(Number label, const GTable<double>& numbers, Number digits) override {
    std::string text;
    for (const double number : numbers)
      text += (text.empty() ? "" : " ") + GString::GStringFromDouble(number, digits).ToUTF8();
    Row(Text(label), text);
  }
  void EndColorEntry() override {}
  void AddImageRow(const GODBImageRow& image, const Place& place) override {
    // The color space is counted from a base, and the sum of the two is the message number to look
    // up.
    Row(Text(image.type), Text(image.colorSpaceBase + image.colorSpace), 1, place);
  }
  // The details of the entry are not looked at; the line just proves that one began, and on which
  // page.
  void BeginOPIEntry(const GOOpiInfo&, const Place& place) override { Row("OPI", "entry", 1, place); }
  void AddOPIItem(Number label, Number value) override { AddInfoItem(label, value); }
  void EndOPIEntry() override {}

  void PutMessage(Kind kind, const GString& text, Number count, Mode) override { Line(kind, text, count); }
  // Without a count Line assumes 1, so the line has no tail.
  void PutMessageUncounted(Kind kind, const GString& text, Mode) override { Line(kind, text); }
  void PutPlacedMessage(Kind kind, const GString& text, const Place& place, Mode) override {
    Line(kind, text, 1, place);
  }
  void PutObjectMessage(Kind kind, const GString& text, Number count, const Place& place, Mode) override {
    Line(kind, text, count, place);
  }
  void PutFreeMessage(Kind kind, const GString& text, Number count, Mode) override { Line(kind, text, count); }
  void PutFreeObjectMessage(Kind kind, const GString& text, Number count, const Place& place, Mode) override {
    Line(kind, text, count, place);
  }

  // Not owned, and must outlive this object because the destructor makes it current again.
  GODBInterpreter* before_;
};
