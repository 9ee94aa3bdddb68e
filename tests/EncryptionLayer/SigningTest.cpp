#include <gtest/gtest.h>

#include <cstdlib>

#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "EncryptionLayer/GCryptException.h"
#include "EncryptionLayer/GEncryptionLayer.h"
#include "EncryptionLayer/GPKCS12.h"
#include "EncryptionLayer/GPKCS7.h"
#include "tests/TestFolder.h"

namespace {

const char kData[] = "%PDF-1.7\r\nNothing may change a line end\nhere\r, nor a zero \0 byte.";

// Keys and certificates made by the openssl program, which also judges what is signed here.
class Signing : public testing::Test {
 protected:
  static void SetUpTestSuite() {
    GEncryptionLayer::Initialize();
    folder_ = std::make_unique<TestFolder>();
    WriteTestFile(*folder_ / "data", GetData().View());
    ASSERT_TRUE(Run(R"(
      subject='/C=DE/O=Drückerei Süd/CN=Jörg Prüfer'
      openssl req -x509 -newkey rsa:2048 -nodes -keyout key.pem -out cert.pem -days 30 -utf8 -subj "$subject"
      openssl req -x509 -newkey ec -pkeyopt ec_paramgen_curve:P-256 -nodes -keyout other-key.pem -out other.pem \
        -days 30 -subj '/CN=Other/OU=Unit'
      openssl req -new -key key.pem -out request.pem -subj '/CN=Was valid once'
      openssl x509 -req -in request.pem -CA other.pem -CAkey other-key.pem -CAcreateserial -days -1 -out expired.pem
      openssl rsa -in key.pem -aes128 -passout pass:secret -out locked.pem
      openssl pkcs12 -export -inkey key.pem -in cert.pem -passout pass:secret -out new.p12
      openssl pkcs12 -export -inkey key.pem -in expired.pem -certfile other.pem -passout pass:secret -out chain.p12
      openssl pkcs12 -export -legacy -inkey key.pem -in cert.pem -passout pass:secret -out old.p12
      openssl pkcs12 -export -inkey key.pem -in cert.pem -passout pass: -out open.p12
      openssl pkcs12 -export -nokeys -in cert.pem -passout pass:secret -out nokey.p12
      openssl pkcs12 -export -inkey key.pem -nocerts -passout pass:secret -out nocert.p12
    )"));
  }
  static void TearDownTestSuite() {
    folder_.reset();
    GEncryptionLayer::Terminate();
  }

  // Whether every line of the script succeeds.
  static bool Run(const std::string& script) {
    WriteTestFile(*folder_ / "script", "set -eu\ncd " + folder_->GetPath().GetNative() + "\n" + script);
    return std::system(("sh " + (*folder_ / "script").GetNative() + " > /dev/null 2>&1").c_str()) == 0;
  }
  static GBuffer GetData() { return GBuffer(std::string_view(kData, sizeof kData - 1)); }
  static GBuffer Read(const char* name) { return GBuffer(ReadTestFile(*folder_ / name)); }
  static GX509Certificate Certificate(const char* name) { return GX509Certificate(Read(name)); }
  static GPrivateKey Key(const char* name) { return GPrivateKey(Read(name), GBuffer()); }

  static inline std::unique_ptr<TestFolder> folder_;
};

TEST_F(Signing, OpenSSLAcceptsWhatIsSignedHere) {
  const std::pair<const char*, const char*> digests[] = {{"SHA-1", "sha1"},
                                                         {"SHA-256", "sha256"},
                                                         {"SHA-384", "sha384"},
                                                         {"SHA-512", "sha512"},
                                                         {"RIPEMD-160", "ripemd160"}};
  GMemoryInStream data(GetData());
  for (const auto& [name, inOpenSSL] : digests) {
    SCOPED_TRACE(name);
    data.Skip(7);
    const GPKCS7 made(data, GBuffer(name), Key("key.pem"), Certificate("cert.pem"), {Certificate("other.pem")});
    WriteTestFile(*folder_ / "signature", made.GetEncoded().View());
    EXPECT_TRUE(
        Run("openssl cms -verify -binary -inform DER -in signature -content data -CAfile cert.pem -out out\n"
            "cmp data out\n"
            "openssl cms -cmsout -print -inform DER -in signature | grep -q 'algorithm: " +
            std::string(inOpenSSL) + "'"));
    EXPECT_TRUE(made.Verify());
    const GPKCS7 decoded(data, made.GetEncoded());
    EXPECT_TRUE(decoded.Verify());
    EXPECT_EQ(decoded.GetEncoded(), made.GetEncoded());
    EXPECT_EQ(decoded.GetSignerCertificate().GetPEM(), Read("cert.pem"));
    ASSERT_EQ(decoded.GetCertificates().GetCount(), 1);
    EXPECT_EQ(decoded.GetCertificates()[0].GetPEM(), Read("other.pem"));
  }
  EXPECT_EQ(GetThrownCode([&] { GPKCS7(data, GBuffer("sha-256"), Key("key.pem"), Certificate("cert.pem"), {}); }),
            10003);
}

TEST_F(Signing, ChecksWhatOpenSSLSigned) {
  ASSERT_TRUE(
      Run("openssl cms -sign -binary -in data -signer cert.pem -inkey key.pem -outform DER -out signature\n"
          "openssl smime -sign -binary -in data -signer expired.pem -inkey key.pem -outform DER -out expired\n"
          "openssl cms -sign -binary -nodetach -in data -signer cert.pem -inkey key.pem -outform DER -out attached"));
  // Signers named by their key, other schemes than the usual one.
  for (const char* options :
       {"-signer cert.pem -inkey key.pem -keyid",
        "-signer cert.pem -inkey key.pem -keyopt rsa_padding_mode:pss -md sha384",
        "-signer other.pem -inkey other-key.pem -noattr", "-signer cert.pem -inkey key.pem -cades"}) {
    ASSERT_TRUE(Run("openssl cms -sign -binary -in data -outform DER -out variant " + std::string(options)));
    GMemoryInStream variant(GetData());
    EXPECT_TRUE(GPKCS7(variant, Read("variant")).Verify()) << options;
  }
  GBuffer padded = Read("signature");
  padded.AppendView(std::string(500, '\0'));  // as it stands in a document
  GMemoryInStream data(GetData());
  EXPECT_TRUE(GPKCS7(data, padded).Verify());
  const GPKCS7 expired(data, Read("expired"));
  EXPECT_TRUE(expired.Verify());  // the bytes are those that were signed; trust is another question
  EXPECT_EQ(expired.GetSignerCertificate().GetSubjectInfo().commonName, GString("Was valid once"));

  for (std::int32_t i = 0; i < GetData().GetLength(); i += 9) {
    GBuffer changed = GetData();
    changed.GetWritable()[i] ^= 1;
    GMemoryInStream stream(changed);
    EXPECT_FALSE(GPKCS7(stream, padded).Verify()) << i;
  }
  GMemoryInStream longer(GBuffer(GetData().ToStdString() + "\n"));
  EXPECT_FALSE(GPKCS7(longer, padded).Verify());
  EXPECT_TRUE(GPKCS7(data, Read("attached")).Verify());
  EXPECT_FALSE(GPKCS7(longer, Read("attached")).Verify());  // a copy of the data inside the signature proves nothing
}

TEST_F(Signing, RefusesWhatIsNoSignature) {
  ASSERT_TRUE(Run("openssl smime -encrypt -in data -outform DER -out encrypted cert.pem"));
  GMemoryInStream data(GetData());
  const auto decode = [&](const GBuffer& encoded) { return GetThrownCode([&] { GPKCS7(data, encoded); }); };
  EXPECT_EQ(decode(Read("encrypted")), 10001);
  EXPECT_EQ(decode(GBuffer()), 10004);
  EXPECT_EQ(decode(GetData()), 10004);
  const GBuffer whole = GPKCS7(data, GBuffer("SHA-1"), Key("other-key.pem"), Certificate("other.pem"), {}).GetEncoded();
  for (std::int32_t length = 0; length < whole.GetLength(); length += 11) {
    EXPECT_EQ(decode(whole.SubBuffer(0, length)), 10004);
  }
}

TEST_F(Signing, GivesNoSignatureWhereKeyAndCertificateDiffer) {
  GMemoryInStream data(GetData());
  const std::pair<GPrivateKey, GX509Certificate> cases[] = {{Key("other-key.pem"), Certificate("cert.pem")},
                                                            {GPrivateKey(), Certificate("cert.pem")},
                                                            {Key("key.pem"), GX509Certificate()}};
  for (const auto& [key, certificate] : cases) {
    const GPKCS7 none(data, GBuffer("SHA-256"), key, certificate, {});
    EXPECT_TRUE(none.GetEncoded().IsEmpty());
    EXPECT_FALSE(none.Verify());
  }
}

class FailingStream final : public GInStream {
 public:
  std::unique_ptr<GInStream> Clone() const override { return nullptr; }
  std::int32_t ReadInto(std::uint8_t*, std::int32_t) override { throw GSimpleException(GErrorCode::kReadFailed); }
  void Rewind() override {}
};

TEST_F(Signing, FailuresOfTheStreamComeThrough) {
  FailingStream data;
  EXPECT_EQ(GetThrownCode([&] { GPKCS7(data, GBuffer("SHA-1"), Key("key.pem"), Certificate("cert.pem"), {}); }),
            GErrorCode::kReadFailed);
  GMemoryInStream good(GetData());
  const GBuffer encoded = GPKCS7(good, GBuffer("SHA-1"), Key("key.pem"), Certificate("cert.pem"), {}).GetEncoded();
  EXPECT_EQ(GetThrownCode([&] { GPKCS7(data, encoded).Verify(); }), GErrorCode::kReadFailed);
}

TEST_F(Signing, ReadsTheNamesOfACertificate) {
  const GX509SubjectInfo info = Certificate("cert.pem").GetSubjectInfo();
  EXPECT_EQ(info.commonName.ToUTF8(), "Jörg Prüfer");
  EXPECT_EQ(info.organization.ToUTF8(), "Drückerei Süd");
  EXPECT_TRUE(info.organizationalUnit.IsEmpty());
  EXPECT_EQ(info.country, GBuffer("DE"));
  EXPECT_EQ(Certificate("other.pem").GetSubjectInfo().organizationalUnit, GString("Unit"));
  for (const GX509Certificate& none :
       {GX509Certificate(), Certificate("key.pem"), GX509Certificate(GBuffer("no PEM"))}) {
    EXPECT_FALSE(none);
    EXPECT_TRUE(none.GetPEM().IsEmpty());
    EXPECT_TRUE(none.GetSubjectInfo().commonName.IsEmpty());
  }
}

TEST_F(Signing, KeysOpenWithTheirPassphraseOnly) {
  const GPrivateKey key(Read("locked.pem"), GBuffer("secret"));
  EXPECT_EQ(key.GetPEM(GBuffer()), Key("key.pem").GetPEM(GBuffer()));
  const GBuffer locked = key.GetPEM(GBuffer("other"));
  EXPECT_TRUE(locked.View().starts_with("-----BEGIN ENCRYPTED PRIVATE KEY"));
  EXPECT_EQ(GPrivateKey(locked, GBuffer("other")).GetPEM(GBuffer()), key.GetPEM(GBuffer()));
  for (const char* passphrase : {"", "wrong"}) {
    EXPECT_EQ(GetThrownCode([&] { GPrivateKey(Read("locked.pem"), GBuffer(passphrase)); }), 10002);
  }
  EXPECT_EQ(GetThrownCode([&] { GPrivateKey(Read("cert.pem"), GBuffer()); }), 10002);
  EXPECT_EQ(GetThrownCode([&] { GPrivateKey().GetPEM(GBuffer()); }), 10002);
}

TEST_F(Signing, SignsWithACredentialFile) {
  for (const auto& [name, passphrase] :
       {std::pair("new.p12", "secret"), std::pair("old.p12", "secret"), std::pair("open.p12", "")}) {
    SCOPED_TRACE(name);
    const GPKCS12 credential(*folder_ / name, GBuffer(passphrase));
    EXPECT_EQ(credential.GetCertificate().GetPEM(), Read("cert.pem"));
    GMemoryInStream data(GetData());
    EXPECT_TRUE(GPKCS7(data, GBuffer("SHA-1"), credential.GetPrivateKey(), credential.GetCertificate(), {}).Verify());
  }
}

TEST_F(Signing, ACredentialFileLeadsToItsIssuer) {
  const GPKCS12 credential(*folder_ / "chain.p12", GBuffer("secret"));
  ASSERT_EQ(credential.GetFurtherCertificates().GetCount(), 1);
  EXPECT_EQ(credential.GetFurtherCertificates()[0].GetPEM(), Read("other.pem"));
}

TEST_F(Signing, TellsWhatIsWrongWithACredentialFile) {
  const auto failure = [](const char* name, const char* passphrase) {
    try {
      GPKCS12(*folder_ / name, GBuffer(passphrase));
    } catch (const GCustomException& exception) {
      EXPECT_EQ(exception.GetCode(), 2450);
      return exception.GetMessageText().ToUTF8();
    }
    return std::string("none");
  };
  const auto path = [](const char* name) { return (*folder_ / name).GetNative(); };
  EXPECT_EQ(failure("missing", "secret"), "could not open " + path("missing"));
  EXPECT_EQ(failure("data", "secret"), path("data") + " did not contain a valid pkcs12 structure");
  EXPECT_EQ(failure("nokey.p12", "secret"), path("nokey.p12") + " did not contain a private key");
  EXPECT_EQ(failure("nocert.p12", "secret"), path("nocert.p12") + " did not contain a public key certificate");
  const std::string wrong = failure("new.p12", "wrong");
  EXPECT_TRUE(wrong.starts_with("error while parsing " + path("new.p12") + " : error:")) << wrong;
}

TEST(GCryptException, NamesOpenSSLsReason) {
  GEncryptionLayer::Initialize();
  EXPECT_EQ(GCryptException(10004).GetText(), GString("Decoding error"));
  EXPECT_EQ(GCryptException(10004, GBuffer("why")).GetText(), GString("Decoding error (why)"));
  EXPECT_EQ(GCryptException(10004, GBuffer("why")).GetMessageText(), GString("Decoding error"));
  GEncryptionLayer::Terminate();
}

}  // namespace
