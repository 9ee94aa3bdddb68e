/*
 * Encrypts and decrypts the strings and streams of a PDF with RC4 or AES, under a key derived from
 * a password, and checks or makes the values by which a password is recognized. For an existing
 * file ReadEncryptDict fills the parameters; the first constructor then validates them, tries the
 * password as user and as owner, and derives fileKey_. For a new or changed document
 * ChangeSecurity settles passwords, version and rights, then computes the O value, on which the U
 * value and fileKey_ depend. The string and stream calls mix fileKey_ with an object's number and
 * generation to get that object's key.
 */
#include "pdf-core/security/GAStandardSecurity.h"

#include <algorithm>
#include <utility>

#include "BasicFrameworkCoreLayer/codecs/GCipherStream.h"
#include "BasicFrameworkCoreLayer/codecs/GMD5.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "BasicFrameworkCoreLayer/text/GSimpleEncoding.h"
#include "pdf-core/objects/GAExceptions.h"
#include "pdf-core/objects/GAObjectUtilities.h"

// Algorithm numbers are those of ISO 32000-1, 7.6.

namespace {

// Fills up short passwords in Pad and is also the plain text that ComputeU starts from. Changing a
// byte would make every existing password check fail.
constexpr std::uint8_t kPadding[32] = {0x28, 0xBF, 0x4E, 0x5E, 0x4E, 0x75, 0x8A, 0x41, 0x64, 0x00, 0x4E,
                                       0x56, 0xFF, 0xFA, 0x01, 0x08, 0x2E, 0x2E, 0x00, 0xB6, 0xD0, 0x68,
                                       0x3E, 0x80, 0x2F, 0x0C, 0xA9, 0xFE, 0x64, 0x53, 0x69, 0x7A};
// What follows the 16 bytes of U that count.
constexpr std::uint8_t kUserFiller[16] = {0x6B, 0xA4, 0xB0, 0xC3, 0x81, 0x5D, 0xD7, 0x58,
                                          0xF2, 0x53, 0xA1, 0x58, 0x32, 0xEF, 0x8A, 0xF6};

// Masks for single bits of the permission word. ApplyPermissions sets those from kFillForms up
// only at revision 3 and later, since revision 2 gives them no meaning.
enum Permission : std::int32_t {
  kPrint = 4,
  kModify = 8,
  kCopy = 16,
  kAnnotate = 32,
  kFillForms = 256,
  kExtract = 512,
  kAssemble = 1024,
  kPrintHighQuality = 2048,
};

// Always gives 32 bytes: "abc" is followed by the first 29 bytes of kPadding, an empty password
// becomes the whole of kPadding, and bytes after the 32nd are ignored. A value of 32 bytes comes
// back unchanged, which IsOwnerPassword relies on.
GBuffer Pad(const GBuffer& password) {
  GBuffer padded = GBuffer(password.View().substr(0, 32));
  padded.Append(kPadding, 32 - padded.GetLength());
  return padded;
}

GBuffer MD5(const GBuffer& data) {
  GBuffer digest;
  GMD5Digest(data, digest);
  return digest;
}

// Reads the cipher stream to its end. The output is gathered apart and replaces bytes last; the 64
// bytes of room above the input's length allow for what AES adds, and the loop goes on if one read
// is not enough.
void Transform(GInStream&& cipher, GBuffer& bytes) {
  GBuffer result;
  while (AppendFrom(cipher, result, bytes.GetLength() + 64) > 0) {
  }
  bytes = std::move(result);
}

// The same call encrypts and decrypts, because RC4 XORs the data with a key stream. The input is
// copied first, so that the cipher stream still has its source when Transform replaces bytes.
void RC4(const GBuffer& key, GBuffer& bytes) {
  if (bytes.IsEmpty()) return;
  const GBuffer source = bytes;
  Transform(GRC4EnDeCrypt(std::make_unique<GMemoryInStream>(source), key), bytes);
}

// Once for revision 2; above it one pass for each step, with the key changed by the step's number.
void RC4Steps(const GBuffer& key, std::int32_t first, std::int32_t last, GBuffer& bytes) {
  // Counts up or down, both ends included: 0 to 19 and 19 to 0 are twenty passes each, 0 to 0 is
  // one. Step 0 leaves the key as it is, so that single pass is plain RC4.
  for (std::int32_t step = first; first <= last ? step <= last : step >= last; step += first <= last ? 1 : -1) {
    // A fresh copy for each step, so that the XORs do not add up from one pass to the next.
    GBuffer changed = GBuffer(key.View());
    for (std::int32_t i = 0; i < changed.GetLength(); ++i) changed.GetWritable()[i] ^= static_cast<std::uint8_t>(step);
    RC4(changed, bytes);
  }
}

// Algorithm 2.
GBuffer ComputeFileKey(const GAEncryptParams& params, const GBuffer& firstID, const GBuffer& password) {
  // The order of the parts is fixed by the algorithm. As ownerValue and permissions go into the
  // digest, both must be final before the key is computed, and changing either later changes the
  // key.
  GBuffer data = Pad(password);
  data.AppendBuffer(params.ownerValue);
  // Low byte first: permissions of -4, or 0xFFFFFFFC, are added as FC FF FF FF.
  for (int i = 0; i < 4; ++i) data.AppendByte(static_cast<std::uint8_t>(params.permissions >> (8 * i)));
  data.AppendBuffer(firstID);
  // Makes the choice of clear metadata part of the key, so a wrong encryptMetadata at revision 4
  // makes the right password fail.
  if (params.revision >= 4 && !params.encryptMetadata) data.Append("\xFF\xFF\xFF\xFF", 4);
  GBuffer key = MD5(data);
  // Revision 2 knows only 40-bit keys, whatever keyLength says. Elsewhere Validate has limited the
  // length to 5 to 16 bytes, so it never exceeds the 16 bytes of an MD5 digest.
  const std::int32_t length = params.revision == 2 ? 5 : params.keyLength;
  if (params.revision >= 3) {
    // Each of the 50 rounds digests only the first length bytes of the last digest, so a key of 5
    // bytes and one of 16 differ from the first round on and not just in where they are cut.
    for (int i = 0; i < 50; ++i) key = MD5(GBuffer(key.View().substr(0, static_cast<std::size_t>(length))));
  }
  key.SetLength(length);
  return key;
}

// Algorithms 4 and 5.
GBuffer ComputeU(const GAEncryptParams& params, const GBuffer& firstID, const GBuffer& password) {
  // The result has 32 bytes either way. Revision 2 encrypts the padding itself; later ones encrypt
  // the 16-byte digest of padding and firstID in twenty passes and then add kUserFiller.
  const GBuffer key = ComputeFileKey(params, firstID, password);
  GBuffer value = GBuffer::FromData(kPadding, 32);
  if (params.revision == 2) {
    RC4(key, value);
    return value;
  }
  value.AppendBuffer(firstID);
  value = MD5(value);
  RC4Steps(key, 0, 19, value);
  value.Append(kUserFiller, 16);
  return value;
}

// Most programs digest no more than the key's length each time, some all 16 bytes, as the standard has it.
enum class Digested { kKey, kAll };

// The key of algorithms 3 and 7.
GBuffer ComputeOwnerKey(const GAEncryptParams& params, const GBuffer& ownerPassword, Digested digested) {
  // The length rule must be the same as in ComputeFileKey. At revision 2 the loop below does not
  // run, so the key is the first 5 bytes of one digest.
  const std::int32_t length = params.revision == 2 ? 5 : params.keyLength;
  GBuffer key = MD5(Pad(ownerPassword));
  for (int i = 0; params.revision >= 3 && i < 50; ++i) {
    if (digested == Digested::kKey) key.SetLength(length);
    key = MD5(key);
  }
  key.SetLength(length);
  return key;
}

// Algorithm 3.
GBuffer ComputeO(const GAEncryptParams& params, const GBuffer& ownerPassword, const GBuffer& userPassword) {
  // Without an owner password the user's takes its place, so that O is still valid and the user
  // password opens the document as owner too.
  const GBuffer key = ComputeOwnerKey(params, ownerPassword.IsEmpty() ? userPassword : ownerPassword, Digested::kKey);
  // What O holds is the padded user password, encrypted under the owner's key. This is how the
  // owner password alone can lead to the file key.
  GBuffer value = Pad(userPassword);
  RC4Steps(key, 0, params.revision == 2 ? 0 : 19, value);
  return value;
}

// Algorithm 6.
bool IsUserPassword(const GAEncryptParams& params, const GBuffer& firstID, const GBuffer& password) {
  // From revision 3 on, only the first 16 bytes of U come from the password. The rest is filler
  // that other writers may fill differently, so comparing it would refuse good passwords.
  const std::size_t counted = params.revision == 2 ? 32 : 16;
  return ComputeU(params, firstID, password).View().substr(0, counted) == params.userValue.View().substr(0, counted);
}

// Algorithm 7; yields the user password.
bool IsOwnerPassword(const GAEncryptParams& params, const GBuffer& firstID, const GBuffer& password,
                     GBuffer& userPassword) {
  for (const Digested digested : {Digested::kKey, Digested::kAll}) {
    // Starts from O again for each way of digesting, as the passes work in place. The same twenty
    // steps undo the encryption and leave the padded user password, if the owner password was
    // right.
    userPassword = GBuffer(params.ownerValue.View());
    RC4Steps(ComputeOwnerKey(params, password, digested), params.revision == 2 ? 0 : 19, 0, userPassword);
    // O carries no check of its own: a wrong password just gives other bytes. The result is
    // therefore tried as a user password, and userPassword means something only when this returns
    // true.
    if (IsUserPassword(params, firstID, userPassword)) return true;
    if (params.revision == 2 || params.keyLength == 16) break;  // both are the same
  }
  return false;
}

// A host's password is often UTF-8, while most programs encrypt with PDFDocEncoding. Taken as that where only that
// fits: a document that opens without a password would else open, but never to its owner.
GBuffer ChooseEncoding(const GAEncryptParams& params, const GBuffer& firstID, const GBuffer& password) {
  // Tells whether bytes open the document as user or as owner. Where the key length was assumed,
  // 16 is tried as well, because the constructor settles the length only after the encoding is
  // chosen.
  const auto fits = [&](const GBuffer& bytes) {
    GAEncryptParams tried = params;
    GBuffer user;
    for (const std::int32_t length : {params.keyLength, params.isKeyLengthAssumed ? 16 : params.keyLength}) {
      tried.keyLength = length;
      if (IsUserPassword(tried, firstID, bytes) || IsOwnerPassword(tried, firstID, bytes, user)) return true;
    }
    return false;
  };
  const bool isASCII = std::all_of(password.begin(), password.end(), [](std::uint8_t byte) { return byte < 0x80; });
  // ASCII passwords are not recoded, and neither are bytes that already fit, so a password given
  // in the right encoding is never changed.
  if (isASCII || fits(password)) return GBuffer(password.View());
  const GString text = GString::FromUTF8(password.View());
  GBuffer recoded;
  // Bytes that are not valid UTF-8 do not survive the way to text and back, and are then kept as
  // given instead of being recoded from damaged text.
  const bool isText = text.ToUTF8() == password.View();
  return isText && text.ConvertTo(recoded, GPDFDocEncoding::GetInstance()) == 1 && fits(recoded)
             ? recoded
             : GBuffer(password.View());
}

// Finds the method behind StmF or StrF. An absent entry means no encryption; "StdCF" is refused
// when standard is still kGACryptUnknown, that is when CF does not define it, and so is any other
// name.
GACryptMethod ReadCryptMethod(const GADict& dict, const GInternedName& key, GACryptMethod standard) {
  if (!dict.Contains(key)) return kGACryptIdentity;
  const GAName name = dict.GetName(key);
  if (name.EqualsCString("Identity")) return kGACryptIdentity;
  if (!name.EqualsCString("StdCF") || standard == kGACryptUnknown) throw GAExLowLevel(GACode::kEncryptionTrailer);
  return standard;
}

void ReadCryptFilters(const GADict& dict, GAEncryptParams& params) {
  if (dict.Contains("CF"_name) && dict.GetDict("CF"_name).Contains("StdCF"_name)) {
    // Marks the filter as present before CFM is read. One without CFM stays at kGACryptNone, which
    // leaves strings alone and which GetStreamMethod turns into kGACryptIdentity.
    params.filterMethod = kGACryptNone;
    const GADict filter = dict.GetDict("CF"_name).GetDict("StdCF"_name);
    if (filter.Contains("CFM"_name)) {
      const GAName method = filter.GetName("CFM"_name);
      if (method.EqualsCString("V2")) {
        params.filterMethod = kGACryptRC4;
      } else if (method.EqualsCString("AESV2")) {
        params.filterMethod = kGACryptAES;
      } else if (!method.EqualsCString("None")) {
        throw GAExLowLevel(GACode::kEncryptionTrailer);
      }
    }
  }
  // Must come after filterMethod is known, as both names are resolved through it.
  params.streamMethod = ReadCryptMethod(dict, "StmF"_name, params.filterMethod);
  params.stringMethod = ReadCryptMethod(dict, "StrF"_name, params.filterMethod);
}

// 32 bytes. Some writers leave out zeros at the end, or add more.
GBuffer ReadCheckValue(const GADict& dict, const GInternedName& key) {
  // A value of 40 bytes is cut to 32 and one of 30 gets two zeros. One of 10 stays at 10, and the
  // constructor then refuses it by its length.
  GBuffer value = GBuffer(dict.GetString(key).GetBytes().View().substr(0, 32));
  while (value.GetLength() >= 16 && value.GetLength() < 32) value.AppendByte(0);  // less is no such value
  return value;
}

// Gives the key's length in bytes. The result can still be too small or too large; Validate
// refuses less than 5 and cuts the rest to 16.
std::int32_t KeyLengthFromDict(const GADict& dict, std::int32_t version) {
  switch (version) {
    case 1:
      return 5;
    case 2:
    case 3: {
      constexpr std::int32_t kLeastBits = 40;  // some writers count bytes
      const std::int32_t length =
          dict.Contains("Length"_name) ? dict.GetNumber("Length"_name).GetInteger() : kLeastBits;
      // A Length of 128 gives 16 bytes. A Length of 16 is below the least number of bits and so is
      // taken as 16 bytes already, while an absent one gives 40 / 8 = 5.
      return length < kLeastBits ? length : length / 8;
    }
    case 4: {
      const GAObject filters = dict.Get("CF"_name);
      // In version 4 the length stands in the crypt filter "StdCF" and is taken as bytes. If CF or
      // the filter is no dictionary, or has no Length, 16 is used.
      const GAObject filter = filters.Is(kGADict) ? GADict::FromObject(filters).Get("StdCF"_name) : filters;
      if (!filter.Is(kGADict) || !GADict::FromObject(filter).Contains("Length"_name)) return 16;
      return GADict::FromObject(filter).GetNumber("Length"_name).GetInteger();
    }
    case 5:
      throw GAExLowLevel(GACode::kAES256);
    default:
      throw GAExLowLevel(GACode::kEncryptionVersion);
  }
}

// Guards the key computations, which trust revision and keyLength. The defaults of
// GAEncryptParams, version 0 and revision -1, do not pass, so a dictionary without V or R is
// refused.
void Validate(GAEncryptParams& params) {
  if (!(params.filter == "Standard")) throw GAExLowLevel(GACode::kUnknownHandler);
  if (params.version != 1 && params.version != 2 && params.version != 4) {
    throw GAExLowLevel(GACode::kEncryptionVersion);
  }
  if (params.revision < 2 || params.revision > 4) throw GAExLowLevel(GACode::kEncryptionRevision);
  if (params.version == 1) params.keyLength = 5;
  if (params.keyLength < 5) throw GAExLowLevel(GACode::kEncryptionTrailer);
  // MD5 yields no more than 16 bytes. A crypt filter that gives 128, meaning bits, also ends at 16
  // here.
  params.keyLength = std::min(params.keyLength, 16);
}

using Settings = GASecuritySettings;

// Handles printing, changes and copying apart. Each group that is not to be kept is first cleared
// and then built anew, so old rights do not linger; a kept group is not touched.
void ApplyPermissions(const GASecuritySettings& settings, GAEncryptParams& params) {
  const bool isNew = params.revision >= 3;
  // Adds bits and never clears any, so two calls for the same bit do not disturb each other:
  // kFillForms stays set if either of its calls below grants it.
  const auto set = [&](std::int32_t bits, bool on = true) {
    if (on) params.permissions |= bits;
  };
  if (settings.printing != Settings::kKeepPrinting) {
    params.permissions &= ~(kPrint | kPrintHighQuality);
    set(kPrint, settings.printing == Settings::kPrintLowResolution || settings.printing == Settings::kPrintAll);
    set(kPrintHighQuality, settings.printing == Settings::kPrintAll && isNew);
  }
  if (settings.changes != Settings::kKeepChanges) {
    params.permissions &= ~(kModify | kAnnotate | kFillForms | kAssemble);
    set(kAssemble, settings.changes == Settings::kChangePages && isNew);
    set(kFillForms, settings.changes == Settings::kChangeForms && isNew);
    set(kModify, settings.changes == Settings::kChangeLayout && !isNew);
    set(kModify, settings.changes == Settings::kChangeAll);
    set(kAnnotate, settings.changes == Settings::kChangeAnnotations || settings.changes == Settings::kChangeAll);
    set(kFillForms,
        (settings.changes == Settings::kChangeAnnotations || settings.changes == Settings::kChangeAll) && isNew);
  }
  if (settings.copying != Settings::kKeepCopying) {
    params.permissions &= ~(kCopy | kExtract);
    set(kCopy, settings.copying == Settings::kCopyAll);
    set(kExtract,
        (settings.copying == Settings::kCopyAll || settings.copying == Settings::kCopyForAccessibility) && isNew);
  }
}

// Revision 2 has four rights; what later ones grant by itself goes with one of them.
void DivideRights(GAEncryptParams& params) {
  constexpr std::pair<std::int32_t, std::int32_t> kParts[] = {
      {kPrint, kPrintHighQuality}, {kModify, kAssemble}, {kCopy, kExtract}, {kAnnotate, kFillForms}};
  for (const auto& [whole, part] : kParts) {
    params.permissions = (params.permissions & whole) != 0 ? params.permissions | part : params.permissions & ~part;
  }
}

void ApplySettings(const GASecuritySettings& settings, bool hasOwnerPassword, GAEncryptParams& params) {
  // Leaves rights, version and methods as they are, so that changing a password alone changes
  // nothing else.
  if (settings.IsEmpty()) return;
  // The level may be raised below, while settings itself stays as given.
  Settings::Level level = settings.level;
  // Must be noted before the revision is changed further down.
  const bool hadOldRights = params.revision == 2;
  // What leaves metadata in the clear is the same cipher in its newer form.
  if (level == Settings::kKeepLevel && settings.metadata == Settings::kClearMetadata && params.revision < 4) {
    level = Settings::kRC4With128Bits;
  }
  if (settings.metadata != Settings::kKeepMetadata) {
    // 40-bit encryption has no way to say that metadata is clear or not, so the flag is false
    // there whatever the settings ask.
    params.encryptMetadata = settings.metadata == Settings::kEncryptMetadata && level != Settings::kRC4With40Bits;
  } else if (level == Settings::kRC4With40Bits) {
    params.encryptMetadata = false;
  }
  if (level == Settings::kRC4With40Bits) {
    params.keyLength = 5, params.version = 1, params.revision = 2;
  } else if (level == Settings::kRC4With128Bits && params.encryptMetadata) {
    params.keyLength = 16, params.version = 2, params.revision = 3;
  } else if (level == Settings::kRC4With128Bits || level == Settings::kAES128) {
    params.keyLength = 16, params.version = 4, params.revision = 4;
  }
  if (hadOldRights && params.revision > 2) DivideRights(params);
  // The rights in settings count only beside an owner password. Without one the old word is
  // replaced by this fixed set.
  if (hasOwnerPassword) {
    ApplyPermissions(settings, params);
  } else {
    params.permissions = kPrint | kModify | kCopy | kAnnotate | kFillForms | kExtract | kPrintHighQuality;
  }
  Validate(params);
  // Methods are set only for a newly chosen level; a kept one keeps those read from the file.
  // Versions 1 and 2 need none, as GetMethod answers RC4 for them.
  if (params.version == 4 && (level == Settings::kRC4With128Bits || level == Settings::kAES128)) {
    params.filterMethod = level == Settings::kRC4With128Bits ? kGACryptRC4 : kGACryptAES;
    params.streamMethod = params.stringMethod = params.filterMethod;
  }
}

// Algorithm 1.
GBuffer ComputeObjectKey(const GBuffer& fileKey, std::uint32_t number, std::uint32_t generation, bool aes) {
  GBuffer data = GBuffer(fileKey.View());
  for (int i = 0; i < 3; ++i) data.AppendByte(static_cast<std::uint8_t>(number >> (8 * i)));
  for (int i = 0; i < 2; ++i) data.AppendByte(static_cast<std::uint8_t>(generation >> (8 * i)));
  if (aes) data.Append("sAlT", 4);
  GBuffer key = MD5(data);
  key.SetLength(std::min(fileKey.GetLength() + 5, 16));
  return key;
}

// The method that is really used: the old versions know only one.
GACryptMethod GetMethod(const GAEncryptParams& params, GACryptMethod method) {
  return params.version == 4 ? method : kGACryptRC4;
}

void TransformString(const GAEncryptParams& params, const GBuffer& fileKey, GBuffer& bytes, std::uint32_t number,
                     std::uint32_t generation, GAESEnDeCrypt::Direction direction) {
  // Methods other than RC4 and AES fall through and leave the string unchanged.
  const GACryptMethod method = GetMethod(params, params.stringMethod);
  if (method == kGACryptRC4) {
    RC4(ComputeObjectKey(fileKey, number, generation, false), bytes);
  } else if (method == kGACryptAES) {
    // Strings of another length than the cipher gives were never encrypted: some writers forget it when they add one.
    if (direction != GAESEnDeCrypt::kEncrypt && (bytes.IsEmpty() || bytes.GetLength() % 16 != 0)) return;
    const GBuffer source = bytes;
    Transform(GAESEnDeCrypt(std::make_unique<GMemoryInStream>(source),
                            ComputeObjectKey(fileKey, number, generation, true), direction, GAESEnDeCrypt::kChained),
              bytes);
  }
}

std::unique_ptr<GInStream> TransformStream(GACryptMethod method, const GBuffer& fileKey,
                                           std::unique_ptr<GInStream> source, std::uint32_t number,
                                           std::uint32_t generation, GAESEnDeCrypt::Direction direction) {
  // An unknown method must stop here, or the encrypted data would be passed on as if they were
  // plain. The source is owned by this call and goes on to the cipher stream or back to the
  // caller.
  if (method == kGACryptUnknown) throw GAExLowLevel(GACode::kUnknownHandler);
  if (method == kGACryptRC4) {
    return std::make_unique<GRC4EnDeCrypt>(std::move(source), ComputeObjectKey(fileKey, number, generation, false));
  }
  if (method == kGACryptAES) {
    return std::make_unique<GAESEnDeCrypt>(std::move(source), ComputeObjectKey(fileKey, number, generation, true),
                                           direction, GAESEnDeCrypt::kChained);
  }
  return source;
}

}  // namespace

void GAStandardSecurity::ReadEncryptDict(const GADict& dict, GAEncryptParams& params) {
  params.filter = GBuffer(dict.GetName("Filter"_name).GetName().View());
  if (dict.Contains("O"_name)) params.ownerValue = ReadCheckValue(dict, "O"_name);
  if (dict.Contains("U"_name)) params.userValue = ReadCheckValue(dict, "U"_name);
  // Some writers give the word as the unsigned number that it is not.
  if (dict.Contains("P"_name)) {
    // Goes through 64 bits and then cuts to 32, so 4294967292 and -4 both end as -4.
    params.permissions = static_cast<std::int32_t>(static_cast<std::uint32_t>(dict.GetNumber("P"_name).GetInt64()));
  }
  if (dict.Contains("R"_name)) params.revision = dict.GetNumber("R"_name).GetInteger();
  if (dict.Contains("V"_name)) params.version = dict.GetNumber("V"_name).GetInteger();
  if (dict.Contains("EncryptMetadata"_name)) params.encryptMetadata = dict.GetBool("EncryptMetadata"_name).GetValue();
  if (!(params.filter == "Standard")) return;  // refused by its name, whatever else it holds
  if (params.version == 4) ReadCryptFilters(dict, params);
  // Comes after V is read, because the place and unit of the length depend on it. Throws for
  // version 5 and for versions it does not know, even before Validate runs.
  params.keyLength = KeyLengthFromDict(dict, params.version);
  // Remembers that 5 bytes are a guess, which lets the constructor try 16 as well.
  params.isKeyLengthAssumed = params.version == 2 && !dict.Contains("Length"_name);
}

GAStandardSecurity::GAStandardSecurity(const GAEncryptParams& params, const GBuffer& firstID, const GBuffer& given)
    : params_(params), firstID_(firstID.View()) {
  Validate(params_);
  // Both must be whole, since O goes into the file key and U is what each password is compared
  // with.
  if (params_.ownerValue.GetLength() != 32 || params_.userValue.GetLength() != 32) {
    throw GAExLowLevel(GACode::kEncryptionTrailer);
  }
  const GBuffer password = ChooseEncoding(params_, firstID_, given);
  const GBuffer empty;
  if (params_.isKeyLengthAssumed) {  // 40 bits by the standard, but some writers mean 128
    GAEncryptParams longer = params_;
    longer.keyLength = 16;
    GBuffer user;
    // The longer key is taken only if a password proves it; otherwise the 5 bytes stay. It must be
    // settled before access is tested, since all checks below use params_.
    if (IsUserPassword(longer, firstID_, password) || IsUserPassword(longer, firstID_, empty) ||
        IsOwnerPassword(longer, firstID_, password, user)) {
      params_ = longer;
    }
  }
  // A given password is tried first and the empty one after it, so a document without a user
  // password opens even if the given one is wrong.
  if (!password.IsEmpty() && IsUserPassword(params_, firstID_, password)) {
    userPassword_ = GBuffer(password.View());
    userAccess_ = true;
  } else {
    userAccess_ = IsUserPassword(params_, firstID_, empty);
  }
  GBuffer decrypted;
  if (!password.IsEmpty() && IsOwnerPassword(params_, firstID_, password, decrypted)) {
    // The recovered password is in its padded form of 32 bytes. Pad leaves that as it is, so it
    // gives the same file key as the short one.
    if (!userAccess_) userPassword_ = decrypted;
    userAccess_ = ownerAccess_ = true;
  } else if (userAccess_ && IsOwnerPassword(params_, firstID_, empty, decrypted)) {
    ownerAccess_ = true;
  }
  if (ownerAccess_ && !(userPassword_ == password)) ownerPassword_ = GBuffer(password.View());
  if (!userAccess_) throw GAExLowLevel(GACode::kPassword);
  // The file key comes from the user password even when the owner's was given, which is why that
  // one had to be recovered above.
  fileKey_ = ComputeFileKey(params_, firstID_, userPassword_);
}

// Both access flags are set at the start, or ChangeSecurity would refuse to run on the new
// handler.
GAStandardSecurity::GAStandardSecurity(const GBuffer& userPassword, const GBuffer& ownerPassword,
                                       const GBuffer& firstID, const GASecuritySettings& settings)
    : userAccess_(true), ownerAccess_(true), firstID_(firstID.View()) {
  params_.filter = GBuffer("Standard");
  // Replaces the default of -1, in which all bits are set, so that a right the settings do not
  // mention is not granted.
  params_.permissions = 0;
  GASecuritySettings complete = settings;
  // A level must be chosen here, because version and revision have no usable values yet and
  // Validate would throw.
  if (complete.level == Settings::kKeepLevel) complete.level = Settings::kAES128;
  ChangeSecurity(&userPassword, &ownerPassword, &complete);
}

// The order matters: passwords first, as they decide how rights are applied, then settings, then
// the computed values. Once the key has changed, data encrypted under the earlier one can no
// longer be decrypted with this handler.
void GAStandardSecurity::ChangeSecurity(const GBuffer* userPassword, const GBuffer* ownerPassword,
                                        const GASecuritySettings* settings) {
  if (!ownerAccess_) throw GAExLowLevelNative(GACode::kPasswordRights);
  if (ownerPassword) ownerPassword_ = GBuffer(ownerPassword->View());
  if (userPassword) {
    userPassword_ = GBuffer(userPassword->View());
    userAccess_ = true;
  }
  // An owner password equal to the user's protects nothing, so it counts as none. ComputeO then
  // falls back to the user password and gives the same O.
  if (ownerPassword_ == userPassword_) ownerPassword_.Clear();
  if (settings) ApplySettings(*settings, !ownerPassword_.IsEmpty(), params_);
  // Must precede the computations, as the word goes into the key. With kPrint alone, revision 3
  // gives 0xFFFFF0C4 and revision 2 gives 0xFFFFFFC4.
  params_.permissions |= params_.revision == 2 ? ~0x3F : ~0xF3F;  // the standard wants every bit without a meaning set
  // O comes first because ComputeFileKey digests it, and U is in turn made with that key.
  params_.ownerValue = ComputeO(params_, ownerPassword_, userPassword_);
  params_.userValue = ComputeU(params_, firstID_, userPassword_);
  fileKey_ = ComputeFileKey(params_, firstID_, userPassword_);
}

void GAStandardSecurity::DecryptString(GBuffer& bytes, std::uint32_t number, std::uint32_t generation) const {
  TransformString(params_, fileKey_, bytes, number, generation, GAESEnDeCrypt::kRecover);
}
void GAStandardSecurity::EncryptString(GBuffer& bytes, std::uint32_t number, std::uint32_t generation) const {
  TransformString(params_, fileKey_, bytes, number, generation, GAESEnDeCrypt::kEncrypt);
}

// A stream's own "Identity" counts in every version, other names only in version 4. There "StdCF"
// gives filterMethod, and any other name kGACryptUnknown, for which creating a stream throws.
GACryptMethod GAStandardSecurity::GetStreamMethod(const GADict& streamDict) const {
  const GInternedName own = GAGetCryptFilter(streamDict);
  GACryptMethod method = GetMethod(params_, params_.streamMethod);
  if (own == "Identity"_name) {
    method = kGACryptIdentity;
  } else if (!(own == GInternedName()) && params_.version == 4) {
    method = own == "StdCF"_name ? params_.filterMethod : kGACryptUnknown;
  }
  return method == kGACryptNone ? kGACryptIdentity : method;
}

std::unique_ptr<GInStream> GAStandardSecurity::CreateDecryptStream(std::unique_ptr<GInStream> source,
                                                                   GACryptMethod method, std::uint32_t number,
                                                                   std::uint32_t generation) const {
  return TransformStream(method, fileKey_, std::move(source), number, generation, GAESEnDeCrypt::kRecover);
}
std::unique_ptr<GInStream> GAStandardSecurity::CreateEncryptStream(std::unique_ptr<GInStream> source,
                                                                   GACryptMethod method, std::uint32_t number,
                                                                   std::uint32_t generation) const {
  return TransformStream(method, fileKey_, std::move(source), number, generation, GAESEnDeCrypt::kEncrypt);
}

std::int64_t GAStandardSecurity::GetEncryptedLength(std::int64_t plainLength, GACryptMethod method) {
  // AES puts 16 bytes of initial vector in front and pads by 1 to 16 bytes, so a full last block
  // still gets another: 0 and 15 give 32, 16 gives 48. RC4 keeps the length.
  return method == kGACryptAES ? 16 + 16 * (plainLength / 16 + 1) : plainLength;
}

GInternedName GAGetCryptFilter(const GADict& streamDict) {
  const GAObject filter = streamDict.Get("Filter"_name);
  // Only the first filter is looked at, so "Crypt" further down the list is not found and the
  // stream counts as having no filter of its own.
  if (!GAIsName(filter.Is(kGAArray) ? GAArray::FromObject(filter).GetAt(0) : filter, "Crypt"_name)) return {};
  const GAObject params = streamDict.Get("DecodeParms"_name);
  const GAObject own = params.Is(kGAArray) ? GAArray::FromObject(params).GetAt(0) : params;
  const GAObject name = own.Is(kGADict) ? GADict::FromObject(own).Get("Name"_name) : GAObject();
  // "Crypt" without a usable Name means "Identity", so such a stream is not encrypted, which
  // differs from the empty name for a stream without the filter.
  return name.Is(kGAName) ? GAName::FromObject(name).GetName() : "Identity"_name;
}
