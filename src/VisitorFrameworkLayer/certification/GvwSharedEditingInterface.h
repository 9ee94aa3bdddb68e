#pragma once

#include <cstdint>
#include <memory>

class GADoc;

// How those who edit a document tell its certification of a PDF version that they want.
class GvwSharedEditingInterface {
 public:
  static GvwSharedEditingInterface* Instance();  // null while there is no certification
  static void SetInstance(std::unique_ptr<GvwSharedEditingInterface> instance);

  virtual ~GvwSharedEditingInterface() = default;
  virtual bool GetPDFVersion(const GADoc& doc, std::int32_t& major, std::int32_t& minor) = 0;
  // False for a document that certification does not know.
  virtual bool SetPDFVersion(const GADoc& doc, std::int32_t major, std::int32_t minor) = 0;
  virtual void KeepPDFVersion(const GADoc& doc) = 0;
};
