#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

class TXMPMeta;

// Whether a property of XMP metadata has one type of value. A check has no state, so that many types can share it.
class GotXMPTypeCheck {
 public:
  enum Result : std::int32_t { kWrongType, kRightType, kAbsent, kUnknownProperty };

  virtual ~GotXMPTypeCheck() = default;
  Result Check(const TXMPMeta& meta, const std::string& schema, const std::string& path) const;

 protected:
  struct Node {
    const TXMPMeta& meta;
    const std::string &schema, &path;
    std::string value;
    std::uint32_t form;  // the options that tell of arrays and structures
  };
  virtual bool Accepts(const Node& node) const = 0;
};
using GotXMPTypeCheckHandle = std::shared_ptr<const GotXMPTypeCheck>;

class GotXMPTypeCheck_Simple final : public GotXMPTypeCheck {
 public:
  enum Kind { kText, kBoolean, kInteger, kReal, kDate };
  explicit GotXMPTypeCheck_Simple(Kind kind) : kind_(kind) {}
  bool CheckValue(std::string_view text) const;

 private:
  bool Accepts(const Node& node) const override { return node.form == 0 && CheckValue(node.value); }

  Kind kind_;
};

class GotXMPTypeCheck_Array final : public GotXMPTypeCheck {
 public:
  enum Kind { kBag, kSeq, kAlt, kLangAlt };
  GotXMPTypeCheck_Array(Kind kind, GotXMPTypeCheckHandle item) : kind_(kind), item_(std::move(item)) {}

 private:
  bool IsArrayForm(std::uint32_t form) const;
  bool Accepts(const Node& node) const override;

  Kind kind_;
  GotXMPTypeCheckHandle item_;
};

// Fields that it does not know are allowed.
class GotXMPTypeCheck_Struct final : public GotXMPTypeCheck {
 public:
  struct Field {
    std::string name;
    GotXMPTypeCheckHandle check;
  };
  GotXMPTypeCheck_Struct(std::string fieldSchema, std::vector<Field> fields)
      : fieldSchema_(std::move(fieldSchema)), fields_(std::move(fields)) {}

 private:
  bool Accepts(const Node& node) const override;

  std::string fieldSchema_;
  std::vector<Field> fields_;
};
