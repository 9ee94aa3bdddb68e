#include "VariablesCoreLayer/sets/GvEncryptedPackage.h"

#include <initializer_list>

#include "BasicFrameworkCoreLayer/codecs/GCipherStream.h"
#include "BasicFrameworkCoreLayer/codecs/GHexStream.h"
#include "BasicFrameworkCoreLayer/codecs/GMD5.h"
#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/preferences/GPrefRegistry.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "BasicFrameworkCoreLayer/streams/GStreamUtilities.h"

namespace {

constexpr const char* kDefaultPackageKey = "6c1d9a47e3b2508f7ac4d1e69b03f528";
constexpr std::int32_t kFirstSalt = 11, kDigest = 16, kSecondSalt = 5;
constexpr std::int32_t kPackageHeader = kFirstSalt + 3 * kDigest + kSecondSalt;

GBuffer Joined(std::initializer_list<const GBuffer*> pieces) {
  GBuffer all;
  for (const GBuffer* piece : pieces) all.AppendBuffer(*piece);
  return all;
}

GBuffer DigestOf(std::initializer_list<const GBuffer*> pieces) {
  GBuffer digest;
  GMD5Digest(Joined(pieces), digest);
  return digest;
}

// Its own inverse.
GBuffer Masked(const GBuffer& value, const GBuffer& salt, const GBuffer& otherSalt) {
  GBuffer masked = DigestOf({&salt, &otherSalt});
  for (std::int32_t i = 0; i < kDigest && i < value.GetLength(); ++i) masked.GetWritable()[i] ^= value.GetData()[i];
  return masked;
}

GBuffer RunCipher(const GBuffer& data, const GvKeyValues& keys, GAESEnDeCrypt::Direction direction) {
  GAESEnDeCrypt cipher(std::make_unique<GMemoryInStream>(data), GvDeriveVariableSetKey(keys), direction,
                       GAESEnDeCrypt::kChained);
  GBuffer out;
  GInStreamReadAll(cipher, out);
  return out;
}

}  // namespace

GBuffer GvDeriveVariableSetKey(const GvKeyValues& keys) {
  const std::string digits = GPrefRegistry::GetValue("Variables", "PackageKey").ToUTF8();
  GBuffer constant;
  HexDecodeBuffer(GBuffer::FromStdString(digits.empty() ? kDefaultPackageKey : digits), constant);
  const GBuffer both = DigestOf({&keys.a, &keys.b});
  return DigestOf({&both, &constant});
}

GBuffer GvEncrypt(const GBuffer& document, const GvKeyValues& keys) {
  return RunCipher(document, keys, GAESEnDeCrypt::kEncrypt);
}
GBuffer GvDecrypt(const GBuffer& payload, const GvKeyValues& keys) {
  return RunCipher(payload, keys, GAESEnDeCrypt::kDecrypt);
}

GBuffer GvWrapPackage(const GvPackage& package) {
  GBuffer first, second;
  GAESEnDeCrypt::FillRandomBytes(first, kFirstSalt);
  GAESEnDeCrypt::FillRandomBytes(second, kSecondSalt);
  const GBuffer a = Masked(package.keys.a, first, second), b = Masked(package.keys.b, second, first);
  const GBuffer digest = DigestOf({&first, &package.keys.a, &package.keys.b, &second, &package.payload});
  return Joined({&first, &a, &b, &digest, &second, &package.payload});
}

std::optional<GvPackage> GvUnwrapPackage(const GBuffer& bytes) {
  if (bytes.GetLength() < kPackageHeader) return std::nullopt;
  std::string_view rest = bytes.View();
  const auto take = [&](std::size_t count) {
    const GBuffer piece(rest.substr(0, count));
    rest.remove_prefix(count);
    return piece;
  };
  const GBuffer first = take(kFirstSalt), a = take(kDigest), b = take(kDigest), digest = take(kDigest),
                second = take(kSecondSalt);
  GvPackage package{{Masked(a, first, second), Masked(b, second, first)}, GBuffer(rest)};
  if (!(digest == DigestOf({&first, &package.keys.a, &package.keys.b, &second, &package.payload}))) return std::nullopt;
  return package;
}
