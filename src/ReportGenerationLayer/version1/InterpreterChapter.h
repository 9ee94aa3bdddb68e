#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <variant>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "ReportDatabaseLayer/version1/GODBInterpreter.h"

// What a row of a chapter leads to. Each gives an annotation, and a mark before the text of its column.

// An area of a page of the document that was checked.
struct InterpreterAreaLink {
  GODBPlace place;
};
// For programs that know the subtype: an entry of the report's findings, or three numbers.
struct InterpreterActionLink {
  std::string subtype;
  std::int32_t actionID, actionSub;  // the second may be -1
};
struct InterpreterDataLink {
  std::string subtype;
  std::array<std::int32_t, 3> data;
};
// A web address; with a subtype, also for such programs.
struct InterpreterWebLink {
  std::string address;
  std::string subtype = {}, actionName = {};
};

struct InterpreterLink {
  std::int32_t column;  // from 1
  std::variant<InterpreterAreaLink, InterpreterActionLink, InterpreterDataLink, InterpreterWebLink> target;
};

// Without cells it is an empty line.
struct InterpreterRow {
  std::vector<GString> cells = {};
  std::vector<InterpreterLink> links = {};
};

struct InterpreterColumn {
  GString header;  // one that begins with "!" is slanted
  std::int32_t x;  // in points from the margin
};

// One table of an old report, as the interpreter hands it to the writer of pages.
struct InterpreterChapter {
  GString title;
  std::vector<InterpreterColumn> columns;
  std::vector<InterpreterRow> rows = {};
};
