#include "VariablesCoreLayer/sets/GvVariableSet.h"

#include <libxml/xmlwriter.h>

#include <unordered_map>
#include <unordered_set>
#include <utility>

#include "BasicFrameworkCoreLayer/codecs/GHexStream.h"
#include "BasicFrameworkCoreLayer/platform/GFileTypeRegistry.h"
#include "VariablesCoreLayer/GvException.h"
#include "VariablesCoreLayer/operators/GvOperatorRegistry.h"

namespace {

constexpr std::int32_t kPlainVersion = 1, kEncryptedVersion = 2;
constexpr std::int32_t kVariableSetFileType = 42;
constexpr std::int32_t kNoOperator = -1;

}  // namespace

struct GvVariableSet::Pending {
  struct Variable {
    std::unique_ptr<GvVariable> variable;
    std::int32_t root;
  };
  struct Operator {
    GvOperatorRef node;
    std::vector<std::int32_t> children;
  };
  void BuildOperatorGraph(std::int32_t root, GvOperatorGraph& graph) const;

  std::vector<Variable> variables;
  std::unordered_map<std::int32_t, Operator> operators;
  std::optional<GvPackage> package;
};

GvVariableSet::GvVariableSet()
    : GxfXmlPreset(GString("VariableSet"), GString("http://norvane.example/2012/NorvaneVariableSet"),
                   kEncryptedVersion) {}
GvVariableSet::~GvVariableSet() = default;

const GFileTypeRecord* GvVariableSet::GetFileType() const { return GFileTypeRegistry::FindByID(kVariableSetFileType); }

void GvVariableSet::SetModified(bool modified) {
  if (modified == IsModified()) return;
  GxfXmlPreset::SetModified(modified);
  if (HasChangedChanged) HasChangedChanged(modified);
}

void GvVariableSet::RequireVariable(const GString& name) const {
  if (!HasVariable(name)) throw GvException(GvText::kNoSuchVariable, GetName(), name);
}

const GvVariable& GvVariableSet::GetVariable(const GString& name) const {
  RequireVariable(name);
  return **byName_.Find(name);
}

void GvVariableSet::Add(std::unique_ptr<GvVariable> owned) {
  GvVariable* variable = variables_.emplace_back(std::move(owned)).get();
  byName_.Put(variable->name, variable);
  variable->graph.Changed = [this, variable] {
    if (VariableSourceChanged) VariableSourceChanged(variable->name, false);
    SetModified(true);
  };
}

// Reading.

void GvVariableSet::BeforeRead() {
  byName_.RemoveAll();
  variables_.clear();
  keys_.reset();
  pending_ = std::make_unique<Pending>();
}

void GvVariableSet::ReadElement(const xmlNode* element) {
  const std::string_view name = GxfGetElementName(element);
  if (name == "Encrypted") return ReadEncryptedElement(element);
  if (name != "Variables" && name != "Operators") return;
  for (const xmlNode* node = element->children; node; node = node->next) {
    if (node->type == XML_ELEMENT_NODE) name == "Variables" ? ReadVariable(node) : ReadOperator(node);
  }
}

void GvVariableSet::ReadVariable(const xmlNode* element) {
  auto variable = std::make_unique<GvVariable>();
  std::int32_t root = kNoOperator;
  for (const xmlNode* node = element->children; node; node = node->next) {
    const std::string_view name = GxfGetElementName(node);
    if (name.empty()) continue;
    const GString text = GxfGetElementText(node);
    if (name == "Name") variable->name = text;
    if (name == "UserReadableName") variable->userReadableName.ReadElement(node);
    if (name == "Description") variable->description.ReadElement(node);
    if (name == "ResultType") variable->resultType = GvVariableTypes::ParseResult(text.ToUTF8());
    if (name == "DefaultUnit") variable->defaultUnit = text.IsEmpty() ? GString(GvVariable::kPoints) : text;
    if (name == "SourceType") variable->sourceType.Assign(text.ToUTF8());
    if (name == "SourceVersion") variable->sourceVersion = text.ToLong();
    if (name == "OperatorID") root = text.ToLong();
  }
  if (!variable->name.IsEmpty()) pending_->variables.push_back({std::move(variable), root});
}

void GvVariableSet::ReadOperator(const xmlNode* element) {
  GInternedName type;
  std::int32_t id = kNoOperator, version = 1;
  const xmlNode* data = nullptr;
  std::vector<std::int32_t> children;
  for (const xmlNode* node = element->children; node; node = node->next) {
    const std::string_view name = GxfGetElementName(node);
    if (name == "OperatorType") type.Assign(GxfGetElementText(node).ToUTF8());
    if (name == "GUID") id = GxfGetElementText(node).ToLong();
    if (name == "Value" || name == "ValueType") data = element;
    if (name == "OperatorData") data = node;
    if (name == "OperatorVersion") version = GxfGetElementText(node).ToLong();
    for (const xmlNode* child = name == "Children" ? node->children : nullptr; child; child = child->next) {
      if (GxfGetElementName(child) == "OperatorID") children.push_back(GxfGetElementText(child).ToLong());
    }
  }
  if (id < 0) return;
  GvOperatorRef made = GvCreateSharedOperator(type);
  made->SetData(data, version);
  pending_->operators[id] = {std::move(made), std::move(children)};
}

void GvVariableSet::ReadEncryptedElement(const xmlNode* element) {
  GBuffer bytes;
  try {
    HexDecodeBuffer(GBuffer::FromStdString(GxfGetElementRawText(element).ToUTF8()), bytes);
  } catch (const GSimpleException&) {
    bytes.Clear();
  }
  // One inside another is nothing that a writer makes, and would recurse without a bound.
  pending_->package = isInner_ ? std::nullopt : GvUnwrapPackage(bytes);
  if (!pending_->package) return Invalidate();
  keys_ = pending_->package->keys;
}

void GvVariableSet::AfterRead() {
  const std::unique_ptr<Pending> pending = std::move(pending_);
  pending->package ? ReadEncryptedContent(*pending->package) : BuildVariables(*pending);
}

void GvVariableSet::ReadEncryptedContent(const GvPackage& package) {
  GvVariableSet inner;
  inner.isInner_ = true;
  try {
    inner.Read(GxfParseXml(GvDecrypt(package.payload, package.keys)).get());
  } catch (const GSimpleException&) {
    return Invalidate();
  }
  // Else it would pass for an empty set, and a save would put that in its place.
  if (!inner.IsValid()) return Invalidate();
  TakeTexts(inner);
  for (std::unique_ptr<GvVariable>& variable : inner.variables_) Add(std::move(variable));
}

void GvVariableSet::BuildVariables(Pending& pending) {
  for (Pending::Variable& entry : pending.variables) {
    if (HasVariable(entry.variable->name)) continue;
    pending.BuildOperatorGraph(entry.root, entry.variable->graph);
    Add(std::move(entry.variable));
  }
}

void GvVariableSet::Pending::BuildOperatorGraph(std::int32_t root, GvOperatorGraph& graph) const {
  std::unordered_set<std::int32_t> seen;
  for (std::vector<std::int32_t> stack = {root}; !stack.empty();) {
    const auto parent = operators.find(stack.back());
    stack.pop_back();
    if (parent == operators.end() || !seen.insert(parent->first).second) continue;
    const std::vector<std::int32_t>& children = parent->second.children;
    graph.AddNode(parent->second.node);
    for (std::int32_t position = 0; position < std::ssize(children); ++position) {
      const auto child = operators.find(children[position]);
      if (child != operators.end()) graph.SetChild(parent->second.node, position, child->second.node);
    }
    stack.insert(stack.end(), children.rbegin(), children.rend());
  }
}

// Writing.

void GvVariableSet::BeforeWrite() { SetVersion(keys_ ? kEncryptedVersion : kPlainVersion); }

void GvVariableSet::WriteContent(xmlTextWriter* writer) { keys_ ? WriteEncrypted(writer) : WritePlainBody(writer); }

void GvVariableSet::WritePlainBody(xmlTextWriter* writer) {
  if (variables_.empty()) return;
  std::vector<Pending::Operator> operators;  // the first has the number 1
  CheckWriteResult(xmlTextWriterStartElement(writer, BAD_CAST "Variables"));
  for (const std::unique_ptr<GvVariable>& variable : variables_) {
    const GvOperatorRef root = variable->graph.GetRoot();
    const GvOperatorGraph::Nodes nodes = variable->graph.Collect({root});
    std::unordered_map<const GvOperator*, std::int32_t> ids = {{nullptr, kNoOperator}};
    std::int32_t last = static_cast<std::int32_t>(operators.size());
    for (const GvOperatorRef& node : nodes) ids[node.Get()] = ++last;
    for (const GvOperatorRef& node : nodes) {
      operators.push_back({node, {}});
      for (const GvOperatorRef& child : variable->graph.GetChildren(*node))
        operators.back().children.push_back(ids[child.Get()]);
    }
    WriteVariable(writer, *variable, ids[root.Get()]);
  }
  CheckWriteResult(xmlTextWriterEndElement(writer));
  if (operators.empty()) return;
  CheckWriteResult(xmlTextWriterStartElement(writer, BAD_CAST "Operators"));
  std::int32_t id = 0;
  for (const Pending::Operator& entry : operators) WriteOperator(writer, *entry.node, ++id, entry.children);
  CheckWriteResult(xmlTextWriterEndElement(writer));
}

void GvVariableSet::WriteVariable(xmlTextWriter* writer, const GvVariable& variable, std::int32_t rootID) {
  CheckWriteResult(xmlTextWriterStartElement(writer, BAD_CAST "Variable"));
  WriteElement(writer, "Name", variable.name.ToUTF8());
  variable.userReadableName.WriteElements(writer, "UserReadableName");
  variable.description.WriteElements(writer, "Description");
  WriteElement(writer, "ResultType", std::string(GvVariableTypes::ResultName(variable.resultType)));
  if (variable.defaultUnit != GString(GvVariable::kPoints))
    WriteElement(writer, "DefaultUnit", variable.defaultUnit.ToUTF8());
  WriteElement(writer, "SourceType", std::string(variable.sourceType.View()));
  WriteElement(writer, "SourceVersion", std::to_string(variable.sourceVersion));
  if (rootID != kNoOperator) WriteElement(writer, "OperatorID", std::to_string(rootID));
  CheckWriteResult(xmlTextWriterEndElement(writer));
}

void GvVariableSet::WriteOperator(xmlTextWriter* writer, const GvOperator& node, std::int32_t id,
                                  const std::vector<std::int32_t>& children) {
  CheckWriteResult(xmlTextWriterStartElement(writer, BAD_CAST "Operator"));
  WriteElement(writer, "OperatorType", std::string(node.GetIdentifier().View()));
  WriteElement(writer, "GUID", std::to_string(id));
  if (node.NeedsDataElement()) {
    CheckWriteResult(xmlTextWriterStartElement(writer, BAD_CAST "OperatorData"));
    const std::int32_t version = node.WriteDataElementContent(writer);
    CheckWriteResult(xmlTextWriterEndElement(writer));
    CheckWriteResult(xmlTextWriterSetIndent(writer, 1));
    CheckWriteResult(xmlTextWriterSetIndentString(writer, BAD_CAST "  "));
    WriteElement(writer, "OperatorVersion", std::to_string(version));
  }
  if (!children.empty()) {
    CheckWriteResult(xmlTextWriterStartElement(writer, BAD_CAST "Children"));
    for (const std::int32_t child : children) WriteElement(writer, "OperatorID", std::to_string(child));
    CheckWriteResult(xmlTextWriterEndElement(writer));
  }
  CheckWriteResult(xmlTextWriterEndElement(writer));
}

void GvVariableSet::WriteEncrypted(xmlTextWriter* writer) {
  // Without its keys the set writes the plain document.
  struct Plain {
    std::optional<GvKeyValues>& member;
    GvKeyValues keys;
    ~Plain() { member = std::move(keys); }
  } plain{keys_, *std::exchange(keys_, std::nullopt)};
  GBuffer digits;
  HexEncodeBuffer(GvWrapPackage({plain.keys, GvEncrypt(WriteDocument(), plain.keys)}), digits);
  WriteElement(writer, "Encrypted", std::string(digits.View()));
}
