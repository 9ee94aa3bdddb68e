#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"
#include "BasicFrameworkCoreLayer/core/GString.h"

// A kind of file: its extension and the four-character codes that some file systems and formats keep with it. Records
// belong to the registry, stay where they are and are compared by address.
struct GFileTypeRecord {
  std::int32_t messageNumber = -1;  // of the name; -1 for a type made at run time
  GString literalName;
  GString extension;  // without the dot
  GBuffer creator;
  GBuffer type;
  std::int32_t id = 0;

  const GString& GetExtension() const { return extension; }
  std::uint32_t GetTypeCode() const;  // first character on top
  std::uint32_t GetCreatorCode() const;
  GString GetDisplayName() const;
};

// Every file type the process knows. What it is asked for and does not know it makes.
class GFileTypeRegistry {
 public:
  // Null when no type has the number.
  static const GFileTypeRecord* FindByID(std::int32_t id);
  // Without regard to case; never null, like the next two.
  static const GFileTypeRecord* GetFileTypeByExtension(const GString& extension);
  static const GFileTypeRecord* GetFileTypeByTypeAndCreator(std::uint32_t creator, std::uint32_t type,
                                                            const GString& extension);
  // "????" stands for any code, an empty extension for any.
  static const GFileTypeRecord* GetFileTypeByCodeBuffers(const GBuffer& creator, const GBuffer& type,
                                                         const GString& extension);
  static const GFileTypeRecord* Register(GFileTypeRecord record);
  // When the library starts: the types above and their names, with those of the kinds of GFileKind.
  static void RegisterBuiltInTypes();
  static void Clear();
};
