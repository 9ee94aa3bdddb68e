/*
 * Turns a table of variable bindings into a PDF dictionary and back. Writing nests one small
 * dictionary for each binding under "Attributes"; reading checks type and version first and then
 * walks the same nesting.
 */
#include "VisitorFrameworkLayer/base/GOVariableBindings.h"

#include "BasicFrameworkCoreLayer/text/GText.h"
#include "pdf-core/objects/GADoc.h"
#include "pdf-core/objects/GAExceptions.h"

namespace {

const GText kBadVariableData{17000, "Bad variable data file format"};
const GText kBadVariableDataBecause{17001, "Bad variable data file format: %1"};

}  // namespace

GAObject WriteVariableData(const GOVariableBindings& bindings, const GADoc& doc) {
  const GADict data(doc, kGAIndirect), attributes(doc);
  data.Put("Type"_name, GAName(doc, "VariableData"_name));
  data.Put("Version"_name, GAName(doc, "1"_name));
  for (const auto& binding : bindings) {
    const GADict entry(doc);
    entry.Put("VariableName"_name, GAString(doc, binding.value));
    attributes.Put(binding.key, entry);
  }
  data.Put("Attributes"_name, attributes);
  return data;
}

void ReadVariableData(GOVariableBindings& bindings, const GAObject& object) {
  try {
    const GADict data = GADict::FromObject(object);
    // The version was written as a name, not as a number, so it is read as a name and its text
    // converted.
    if (!data.GetName("Type"_name).Equals("VariableData"_name) ||
        data.GetName("Version"_name).GetName().GetText().ToLong() != 1) {
      throw GSimpleException(kBadVariableData);
    }
    GInternedName key;
    GAObject entry;
    for (GADictIterator i(data.GetDict("Attributes"_name)); i.Next(key, entry);) {
      // Entries go in one by one: when a later one throws, those before it are already in the
      // bindings.
      bindings.Put(key, GADict::FromObject(entry).GetString("VariableName"_name).GetText());
    }
  } catch (const GAException& exception) {
    throw GCustomException(kBadVariableDataBecause, kBadVariableDataBecause.Format(exception.GetMessageText()));
  }
}
