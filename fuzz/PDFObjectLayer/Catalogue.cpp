// Objects that refer to each other in any way, as the trees and lists of a document's catalogue: all are read and
// changed, and what was changed reads back.

#include <cstdlib>
#include <iterator>
#include <vector>

#include "PDFObjectLayer/GOModule.h"
#include "PDFObjectLayer/annotations/GOBookmark.h"
#include "PDFObjectLayer/document/GODPartTree.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/document/GOOutputIntent.h"
#include "PDFObjectLayer/document/GOPageLabel.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/layers/GOOCProperties.h"
#include "pdf-core/objects/GAExceptions.h"

namespace {

// Entries of the catalogue, each of which is given one of the shared objects as its value.
constexpr const char* kRoots[] = {"Outlines",  "PageLabels",    "Names", "OCProperties",
                                  "DPartRoot", "OutputIntents", "Dests", "OpenAction"};
constexpr const char* kKeys[] = {"Kids",        "Nums",
                                 "Names",       "Limits",
                                 "Count",       "First",
                                 "Last",        "Next",
                                 "Prev",        "Parent",
                                 "OCGs",        "D",
                                 "Order",       "ON",
                                 "OFF",         "AS",
                                 "VE",          "P",
                                 "Configs",     "Type",
                                 "Name",        "Dests",
                                 "DParts",      "BaseState",
                                 "DPM",         "DPartRootNode",
                                 "S",           "St",
                                 "GTS_Managed", "NodeNameList",
                                 "Another"};
// Used as names and as strings in the objects, and asked for as named destinations later.
constexpr const char* kNames[] = {"And", "Or", "Not", "OCG", "OCMD", "OFF", "AllOff", "D", "r", "A", "GoTo", "XYZ"};

class Input {
 public:
  Input(const std::uint8_t* data, std::size_t size) : at_(data), end_(data + size) {}
  bool IsAtEnd() const { return at_ == end_; }
  std::uint8_t Next() { return IsAtEnd() ? 0 : *at_++; }

 private:
  const std::uint8_t* at_;
  const std::uint8_t* end_;
};

// The remainder makes any byte a valid index: with the 12 names, 190 leaves 10 and gives "GoTo".
template <class T, std::size_t N>
const T& Choose(const T (&table)[N], std::uint8_t byte) {
  return table[byte % N];
}

// The ranges set how often each type comes: up to 159 one of the shared objects, up to 189 a
// number from -15 to 14, up to 219 a name, up to 249 a string, then null.
GAObject MakeValue(const GADoc& doc, const std::vector<GAObject>& objects, Input& input) {
  const std::uint8_t byte = input.Next();
  // The object itself is handed out and not a copy of its content, so that lists and trees can
  // share parts, run in circles or contain themselves.
  if (byte < 160) return objects[byte % objects.size()];
  if (byte < 190) return GANumber(doc, byte - 175);
  if (byte < 220) return GAName(doc, GInternedName(Choose(kNames, byte)));
  if (byte < 250) return GAString(doc, GBuffer(Choose(kNames, byte)));
  return GANull();
}

// Ends a step at its first GException and lets the next one go on with the document as it was
// left. Other exceptions are not caught.
template <class Step>
void Try(Step&& step) {
  try {
    step();
  } catch (const GException&) {
  }
}

// Each part of the catalogue is read and changed in a step of its own, so that damage in one does
// not keep the others from being tried. The choice byte picks the variant of each change.
void ReadAndChange(GODocument& document, std::uint8_t choice) {
  const GADoc& doc = document.GetGADocRef();
  // From 0 to 3, one of the four pages that the caller has inserted.
  const std::int32_t page = choice % 4;
  Try([&] {
    GOPageLabel label;
    // The last round asks for a page that does not exist.
    for (std::int32_t i = 0; i < 5; ++i) document.GetPageLabel(i, label);
    const GOPageLabel wanted(GOPageLabel::kLowerRoman, GString("x"), choice);
    document.SetPageLabel(page, wanted);
    const GOPageLabel none(GOPageLabel::kDecimal, GString("none"), 1);  // as before the first range
    // The argument sets the label back to `none` before the call. If nothing is found, `none` is
    // still there, and what the loop above read cannot be taken for an answer.
    document.GetPageLabel(page, label = none);
    if (!(label == wanted) && !(label == none)) std::abort();
  });
  Try([&] {
    // A destination can be named by a string or by a name object, so both ways are tried.
    for (const char* name : kNames) {
      document.GetPageForDestination(GAString(doc, GBuffer(name)));
      document.GetPageForDestination(GAName(doc, GInternedName(name)));
    }
  });
  Try([&] {
    GString label;
    GODocument::OpenViewKind kind;
    double zoom;
    document.GetOpenDestination(label, kind, zoom);
    document.SetOpenDestination(label, GODocument::kFitPage, 100);
  });
  Try([&] {
    GTable<GOOutputIntent*> intents;
    document.GetOutputIntents(intents);
    // The index goes up to 3 however many intents there are.
    document.RemoveOutputIntent(page);
  });
  Try([&] { document.UpdateDocumentParts(); });
  Try([&] {
    GOOCProperties& layers = *document.GetOCPropertiesCreate(true);
    GOOCGroupStateMap states;
    layers.GetDefaultStates(states);
    layers.GetPrintedStates(states);
    // Goes through the objects by number, whether or not the layers refer to them. The inner Try
    // keeps one damaged group from ending the walk.
    for (std::uint32_t number = 1; number < 40; ++number) {
      Try([&] {
        GOOCGroupBase* base = layers.GetGroupBase(doc.GetObject(number));
        if (!base) return;
        base->IsVisible(states);
        base->GetDescription();
        // The cast holds only for member dictionaries, hence the question first.
        if (base->IsMemberDict()) static_cast<GOOCMemberDict*>(base)->Clone();
      });
    }
    GOOCGroup& group = layers.CreateGroup(GString("new"), true);
    layers.GetDefaultConfig().SetGroupState(group, choice & 1);
    // The mask leaves 0 or 1, which compares correctly with a bool. What was set must be read
    // back, however damaged the configuration was.
    if (layers.GetDefaultConfig().IsGroupOn(group) != (choice & 1)) std::abort();
    for (GOOCGroup* removed : layers.GetGroups()) layers.RemoveGroup(*removed);
  });
  Try([&] {
    const GSharedObject<GOBookmark> root = document.GetOutlines(true),
                                    item = GOObjectFactory::GetInstance()->CreateBookmark(doc, GString("new"));
    // One change for each input, made on whatever tree the outlines form.
    switch (choice % 5) {
      case 0:
        root->AppendChild(*item);
        break;
      case 1:
        root->PrependChild(*item);
        if (root->GetFirst() != item) std::abort();
        break;
      case 2:
        root->RemoveFirstChild();
        root->RemoveLastChild();
        break;
      case 3:
        // Damaged or empty outlines may have no first child.
        if (root->GetFirst()) root->GetFirst()->MoveChildrenTo(*root);
        break;
      default:
        // Bit 6 is independent enough of the remainder to give both states: 4 closes the root and
        // 64 opens it, and both leave 4 here.
        root->SetOpen(choice & 64);
    }
    document.RemoveOutlines();
  });
}

}  // namespace

// Builds a pool of objects, hangs some of them into the catalogue, and lets the rest of the input
// link them to each other before anything is read. The library is started once for the process.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  static const bool isStarted = GOModule::Initialize();
  if (!isStarted) std::abort();
  Input input(data, size);
  GODocument document;
  const GADoc& doc = document.GetGADocRef();
  for (int i = 0; i < 4; ++i) document.InsertBlankPage(0, GRect{0, 0, 9, 9});
  // The pool has a fixed order that the indices below rely on: a page at 0, dictionaries at 1 to 8
  // and arrays at 9 to 16.
  std::vector<GAObject> objects{document.GetPage(1)->GetGAObject()};
  for (int i = 0; i < 8; ++i) objects.push_back(GADict(doc, kGAIndirect));
  for (int i = 0; i < 8; ++i) objects.push_back(GAArray(doc, kGAIndirect));
  // Taken before the links, so that it stays the same when an input grows at its end.
  const std::uint8_t choice = input.Next();
  // Adding 1 passes over the page, which is only ever a value. Entries may get the wrong type: 7
  // picks the last dictionary and 8 the first array.
  for (const char* root : kRoots) doc.GetRoot().Put(GInternedName(root), objects[1 + input.Next() % 16]);
  while (!input.IsAtEnd()) {
    const GAObject& target = objects[1 + input.Next() % 16];
    if (target.Is(kGADict)) {
      // The key is read before the value, in a statement of its own, which fixes the order of the
      // bytes.
      const GInternedName key(Choose(kKeys, input.Next()));
      GADict::FromObject(target).Put(key, MakeValue(doc, objects, input));
    } else {
      // Arrays have no keys, so this takes no byte for one.
      GAArray::FromObject(target).Append(MakeValue(doc, objects, input));
    }
  }
  ReadAndChange(document, choice);
  return 0;
}
