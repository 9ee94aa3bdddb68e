#include "BasicFrameworkCoreLayer/platform/GFileTypeRegistry.h"

#include <iterator>
#include <memory>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GDict.h"
#include "BasicFrameworkCoreLayer/text/GMessageTable.h"

namespace {

constexpr std::string_view kAnyCode = "????";

struct BuiltInType {
  std::int32_t message;
  const char* extension;
  const char* creator;
  const char* type;
  std::int32_t id;
};

// The first type with an extension is the one that the extension means.
constexpr BuiltInType kTypes[] = {
    {7000, "pdf", "CARO", "PDF ", 1},     {7001, "lpp", "NvLp", "NlPp", 2},
    {7002, "gvp", "NvGv", "NgJp", 3},     {7003, "nrp", "????", "TEXT", 4},
    {7004, "nal", "NvLp", "NlAl", 5},     {7005, "icc", "sync", "prof", 6},
    {7005, "icm", "sync", "prof", 7},     {7005, "pf", "KCMM", "prof", 8},
    {7006, "tmp", "????", "TEXT", 9},     {7010, "joboptions", "DSTL", "JOpt", 12},
    {7007, "txt", "????", "TEXT", 14},    {7008, "ps", "LMAN", "TEXT", 15},
    {7009, "qpo", "LMAN", "XQPO", 16},    {7011, "qpj", "XPR3", "XQPJ", 17},
    {7012, "pdfs", "LMAN", "TEXT", 18},   {7013, "prst", "LMAN", "TEXT", 19},
    {7014, "npq", "NvPs", "PNLQ", 20},    {7015, "ppd", "ALD5", "TEXT", 21},
    {7016, "exe", "????", "APPL", 10},    {7017, "npc", "NvLp", "NlPt", 13},
    {7018, "gds", "NvLp", "NlGt", 22},    {7019, "printsettings", "????", "????", 23},
    {7020, "nvf", "NvLp", "NlPm", 24},    {7022, "nhf", "????", "????", 25},
    {7023, "xml", "????", "????", 26},    {7024, "xml", "XPR3", "XML ", 27},
    {7025, "xml", "XPR3", "XML ", 28},    {7026, "noi", "NvLp", "NlOi", 29},
    {7027, "lpws", "NlLp", "NlWs", 30},   {7028, "ncp", "NvTv", "NvPc", 31},
    {7029, "ngc", "NvLp", "NlGc", 32},    {7228, "ndl", "NvLp", "NlDl", 33},
    {7229, "nss", "NvLp", "NlSs", 34},    {7230, "ncmm", "NvLp", "NlCm", 35},
    {7231, "csv", "????", "TEXT", 36},    {7232, "act", "8BIM", "8BCT", 37},
    {7233, "aco", "8BIM", "8BCO", 38},    {7234, "ase", "ART5", "ASE ", 39},
    {7235, "ncl", "NvLp", "NlCl", 40},    {7236, "nlc", "NvLp", "NlLc", 41},
    {7235, "nclbin", "NvLp", "NlLb", 43}, {7237, "nvs", "NvLp", "NlVs", 42},
    {7238, "ncc", "NvLp", "NlCC", 44},    {7239, "nsc", "NvLp", "NlSC", 45},
};

constexpr GMessageRecord kNames[] = {
    {7000, "PDF Files"},
    {7001, "Norvane Preflight Profiles"},
    {7002, "Norvane Gemvista Job Profiles"},
    {7003, "Norvane Ravelon Preflight Profiles"},
    {7004, "Norvane Action Lists"},
    {7005, "ICC Profile"},
    {7006, "Temporary File"},
    {7007, "Text Document"},
    {7008, "PostScript Document"},
    {7009, "QuarkXPress PDF Export Options"},
    {7010, "Adobe PDF Settings"},
    {7011, "QuarkXPress Print Styles"},
    {7012, "InDesign PDF Styles"},
    {7013, "InDesign Printer Styles"},
    {7014, "Norvane Presstile Queue"},
    {7015, "PostScript Printer Definition"},
    {7016, "Executable Files"},
    {7017, "Norvane Page Cropping Templates"},
    {7018, "Norvane Guides Templates"},
    {7019, "Adobe Print Settings"},
    {7020, "Norvane View and File Settings"},
    {7022, "Norvane Hot Folder"},
    {7023, "XML File"},
    {7024, "QuarkXPress PDF Output Style"},
    {7025, "QuarkXPress PS Output Style"},
    {7026, "Norvane Output Intent"},
    {7027, "Norvane Lumarin Pro Workspace"},
    {7028, "Norvane Tallyview Profile Compare Settings"},
    {7029, "Norvane Global Change"},
    {7200, "Undefined"},
    {7201, "Not Implemented"},
    {7202, "Empty"},
    {7203, "Portable Document Format (PDF)"},
    {7204, "PostScript"},
    {7205, "Extended PostScript"},
    {7206, "JPG"},
    {7207, "GIF"},
    {7208, "TIFF"},
    {7209, "Bitmap"},
    {7210, "CMap"},
    {7211, "MMType1"},
    {7212, "WinType1"},
    {7213, "PS Type1"},
    {7214, "OpenType CFF"},
    {7215, "TrueType"},
    {7216, "OpenType CFF TrueType"},
    {7217, "TrueType Collection"},
    {7218, "Type1 Mac SFNT"},
    {7219, "TrueType Mac"},
    {7220, "Mac Resource Fork"},
    {7221, "ICC Profile"},
    {7222, "FontMetrics"},
    {7228, "Norvane Design Layouts"},
    {7229, "Norvane Dashsteps"},
    {7230, "Norvane Color Management Module"},
    {7231, "Comma Separated Values"},
    {7232, "Adobe Color Table"},
    {7233, "Adobe Photoshop Swatch"},
    {7234, "Adobe Swatch Exchange"},
    {7235, "Norvane Color Library"},
    {7236, "Norvane Library Color"},
    {7237, "Norvane Variable Set"},
    {7238, "Norvane Color Curves"},
    {7239, "Norvane Shortcut"},
};

struct Registry {
  std::vector<std::unique_ptr<const GFileTypeRecord>> records;
  GDict<GBuffer, const GFileTypeRecord*> byExtension;
};

Registry& Get() {
  static auto& registry = *new Registry();
  return registry;
}

GBuffer MakeKey(const GString& extension) {
  GString lower = extension;
  lower.ToLower();
  return GBuffer(std::string_view(lower.ToUTF8()));
}

std::uint32_t ToCode(const GBuffer& code) {
  std::uint32_t result = 0;
  for (const std::uint8_t byte : code) result = result << 8 | byte;
  return result;
}

GBuffer FromCode(std::uint32_t code) {
  GBuffer result;
  for (int shift = 24; shift >= 0; shift -= 8) result.AppendByte(static_cast<std::uint8_t>(code >> shift));
  return result;
}

bool IsSameCode(const GBuffer& a, const GBuffer& b) { return a == b || a == kAnyCode || b == kAnyCode; }

}  // namespace

std::uint32_t GFileTypeRecord::GetTypeCode() const { return ToCode(type); }
std::uint32_t GFileTypeRecord::GetCreatorCode() const { return ToCode(creator); }

GString GFileTypeRecord::GetDisplayName() const {
  return messageNumber == -1 ? literalName : LookupMessage(static_cast<std::uint32_t>(messageNumber));
}

const GFileTypeRecord* GFileTypeRegistry::FindByID(std::int32_t id) {
  for (const auto& record : Get().records) {
    if (record->id == id) return record.get();
  }
  return nullptr;
}

const GFileTypeRecord* GFileTypeRegistry::GetFileTypeByExtension(const GString& extension) {
  if (const GFileTypeRecord** found = Get().byExtension.Find(MakeKey(extension))) return *found;
  return Register({-1, GString(), extension, GBuffer(kAnyCode), GBuffer(kAnyCode), 0});
}

const GFileTypeRecord* GFileTypeRegistry::GetFileTypeByTypeAndCreator(std::uint32_t creator, std::uint32_t type,
                                                                      const GString& extension) {
  return GetFileTypeByCodeBuffers(FromCode(creator), FromCode(type), extension);
}

const GFileTypeRecord* GFileTypeRegistry::GetFileTypeByCodeBuffers(const GBuffer& creator, const GBuffer& type,
                                                                   const GString& extension) {
  const auto fits = [&](const GFileTypeRecord& record) { return extension.IsEmpty() || extension == record.extension; };
  for (const auto& record : Get().records) {
    if (record->creator == creator && record->type == type && fits(*record)) return record.get();
  }
  for (const auto& record : Get().records) {
    if (record->creator == kAnyCode && record->type == kAnyCode) continue;
    if (IsSameCode(creator, record->creator) && IsSameCode(type, record->type) && fits(*record)) return record.get();
  }
  return Register({-1, GString(), extension, creator, type, 0});
}

const GFileTypeRecord* GFileTypeRegistry::Register(GFileTypeRecord record) {
  Registry& registry = Get();
  registry.records.push_back(std::make_unique<const GFileTypeRecord>(std::move(record)));
  const GFileTypeRecord* added = registry.records.back().get();
  const GBuffer key = MakeKey(added->extension);
  if (!registry.byExtension.Contains(key)) registry.byExtension.Put(key, added);
  return added;
}

void GFileTypeRegistry::RegisterBuiltInTypes() {
  RegisterMessageTable("enUS", "WinAnsiEncoding", kNames, static_cast<std::int32_t>(std::size(kNames)));
  for (const BuiltInType& type : kTypes) {
    Register({type.message, GString(), GString(type.extension), GBuffer(type.creator), GBuffer(type.type), type.id});
  }
}

void GFileTypeRegistry::Clear() {
  Get().byExtension.RemoveAll();
  Get().records.clear();
}
