/*
 * Keeps one process-wide list of certificate types, whose positions serve as indices. Removing a
 * type empties its slot instead of closing the gap, so the other indices stay valid. Lookups by
 * type go through IndexOf and then FindCertificateType, which lets -1 pass through as "not found".
 */
#include "VeltracePDFCoreLayer/certificates/GvwCertificateTypeRegistry.h"

#include <vector>

namespace {

struct CertificateType {
  GvwCertificateID id;
  std::int32_t application;
  std::unique_ptr<GvwClientInterface> handler;
};

// Null where a type was taken out.
std::vector<std::unique_ptr<CertificateType>>& TheCertificateTypes() {
  static auto& types = *new std::vector<std::unique_ptr<CertificateType>>;
  return types;
}

// Null for a negative index, one past the end, or an emptied slot.
const CertificateType* FindCertificateType(std::int32_t index) {
  const auto& types = TheCertificateTypes();
  return index >= 0 && index < static_cast<std::int32_t>(types.size()) ? types[index].get() : nullptr;
}

}  // namespace

std::int32_t GvwCertificateTypeRegistry::Register(std::unique_ptr<GvwClientInterface> handler,
                                                  std::int32_t application) {
  GvwCertificateID id;
  handler->GetCertificateID(id);
  // A replaced type gets a new index: if it was at 0 in a list of one, slot 0 becomes null and the
  // new entry is at 1.
  Unregister(IndexOf(id.type));
  if (id.kind == GvwCertificateID::kNone) return -1;
  auto& types = TheCertificateTypes();
  types.push_back(std::make_unique<CertificateType>(CertificateType{id, application, std::move(handler)}));
  return static_cast<std::int32_t>(types.size()) - 1;
}

void GvwCertificateTypeRegistry::Unregister(std::int32_t index) {
  // Lets Register pass on the -1 of IndexOf unchecked.
  if (!FindCertificateType(index)) return;
  // Out of the list first: the handler may ask for something while it goes.
  const std::unique_ptr<CertificateType> type = std::move(TheCertificateTypes()[index]);
}

void GvwCertificateTypeRegistry::UnregisterAll() {
  // The handlers are destroyed when this local goes, after the list has been emptied, so one that
  // asks the registry meanwhile finds no types.
  const std::vector<std::unique_ptr<CertificateType>> types = std::move(TheCertificateTypes());
  TheCertificateTypes().clear();
}

const GvwCertificateID* GvwCertificateTypeRegistry::GetAt(std::int32_t index) {
  const CertificateType* type = FindCertificateType(index);
  // Points into the entry, which is allocated separately: it survives growth of the list but not
  // removal of the type.
  return type ? &type->id : nullptr;
}

std::int32_t GvwCertificateTypeRegistry::IndexOf(const GBuffer& type) {
  const auto& types = TheCertificateTypes();
  for (std::size_t i = 0; i < types.size(); ++i) {
    if (types[i] && types[i]->id.type == type) return static_cast<std::int32_t>(i);
  }
  return -1;
}

std::int32_t GvwCertificateTypeRegistry::GetApplicationID(const GBuffer& type) {
  const CertificateType* found = FindCertificateType(IndexOf(type));
  return found ? found->application : -1;
}

GvwClientInterface* GvwCertificateTypeRegistry::GetHandler(const GBuffer& type) {
  const CertificateType* found = FindCertificateType(IndexOf(type));
  return found ? found->handler.get() : nullptr;
}
