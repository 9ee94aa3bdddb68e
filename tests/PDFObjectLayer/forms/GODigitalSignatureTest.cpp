#include <vector>

#include "PDFObjectLayer/annotations/GOAnnotWidget.h"
#include "PDFObjectLayer/forms/GODigitalSignatureSupport.h"
#include "PDFObjectLayer/forms/GOInteractiveFormManager.h"
#include "tests/PDFObjectLayer/ObjectModelTest.h"

namespace {

const GString kFieldName("Approval");

// Signs with credentials that the openssl program makes; pdfsig judges, too.
class GODigitalSignatureTest : public ObjectModelTest, private GReceiver<GADocDigSignatureMessage> {
 protected:
  class Log final : public GODocSignParams::ErrorLogger {
   public:
    void LogError(const GString& text) override { texts.push_back(text.ToUTF8()); }
    std::vector<std::string> texts;
  };

  static void SetUpTestSuite() {
    keys_ = std::make_unique<TestFolder>();
    for (const char* bits : {"2048", "4096"}) {
      const std::string base = (*keys_ / bits).GetNative();
      const std::string result =
          Run("openssl req -x509 -newkey rsa:" + std::string(bits) + " -nodes -keyout " + base + ".key -out " + base +
              ".pem -days 30 -utf8 -subj '/CN=Jörg Prüfer' && " + "openssl pkcs12 -export -inkey " + base +
              ".key -in " + base + ".pem -passout pass:secret -out " + base + ".p12");
      ASSERT_NE(result.substr(0, 4), "exit") << result;
    }
  }
  static void TearDownTestSuite() { keys_.reset(); }

  GODigitalSignatureTest() {
    for (std::intptr_t key = kGAWillSign; key <= kGADidRemoveSignature; ++key) Subscribe(key);
  }

  GODocSignParams With(const char* credential) {
    GODocSignParams sign;
    sign.credential = *keys_ / credential;
    sign.passPhrase = GBuffer("secret");
    sign.fieldName = kFieldName;
    sign.errorLogger = log_;
    return sign;
  }
  std::unique_ptr<GODocument> OpenWithField() {
    auto document = OpenPage("/MediaBox [0 0 200 200]");
    GODigitalSignatureSupport::AddSignatureField(document->GetGADocRef(), kFieldName, 0, {10, 10, 90, 40}, GAObject());
    return document;
  }
  static std::int32_t GetState(GODocument& document) {
    const GADoc& doc = document.GetGADocRef();
    const auto field = GOObjectFactory::GetInstance()->GetInteractiveFormManager(doc)->FindSignatureField(kFieldName);
    return field ? field->GetSignatureState() : -1;
  }
  static std::int32_t GetState(const GPathName& path, const char* password = "") {
    GODocument document(GADoc(path, GBuffer(password)), false);
    const std::int32_t state = GetState(document);
    document.GetGADocRef().Close();
    return state;
  }
  // What pdfsig says.
  static testing::AssertionResult Says(const GPathName& path, const std::string& options,
                                       const std::vector<std::string>& texts) {
    const std::string verdict = Run("pdfsig -nocert " + options + path.GetNative());
    for (const std::string& text : texts) {
      if (verdict.find(text) == std::string::npos) return testing::AssertionFailure() << verdict;
    }
    return testing::AssertionSuccess();
  }

  void Receive(std::intptr_t key, const GADocDigSignatureMessage&) override {
    steps_.push_back(static_cast<std::int32_t>(key));
  }

  static inline std::unique_ptr<TestFolder> keys_;
  std::shared_ptr<Log> log_ = std::make_shared<Log>();
  std::vector<std::int32_t> steps_;
};

TEST_F(GODigitalSignatureTest, SignaturesHoldUntilAByteChanges) {
  struct Case {
    const char* credential;
    std::uint32_t mode;
    std::int32_t compression;
    bool isEncrypted;
  };
  constexpr Case kCases[] = {
      {"2048.p12", 0, 0, false},
      {"2048.p12", 0, 3, true},
      {"4096.p12", 0, 3, false},
      {"4096.p12", GADocSaveParams::kLinearize, 0, false},
      {"2048.p12", GADocSaveParams::kIncremental, 3, false},
  };
  for (const Case& test : kCases) {
    SCOPED_TRACE(&test - kCases);
    const auto document = OpenWithField();
    const GPathName path = folder_ / ("signed" + std::to_string(&test - kCases) + ".pdf");
    GADocSaveParams params(test.mode, path, 1, 7);
    params.SetCompressionMode(test.compression);
    if (test.isEncrypted) {
      GASecuritySettings settings;
      settings.level = 3;
      params.SetSecuritySettings(settings);
      params.SetOwnerPassword(GBuffer("owner"));
      params.SetUserPassword(GBuffer("user"));
    }
    document->SetSignParams(With(test.credential));
    document->Save(params);
    EXPECT_EQ(log_->texts, std::vector<std::string>());
    EXPECT_EQ(GetState(*document), GOSignatureField::kValid);
    const char* password = test.isEncrypted ? "user" : "";
    const std::string options = test.isEncrypted ? "-upw user " : "";
    EXPECT_EQ(GetState(path, password), GOSignatureField::kValid);
    EXPECT_TRUE(Says(path, options, {"Signature is Valid", "Total document signed", "Prüfer"}));
    if (!test.isEncrypted) ExpectSound(path);

    const std::string bytes = ReadTestFile(path);
    std::string changed = bytes;
    changed[7] = '6';  // of the version
    WriteTestFile(path, changed);
    EXPECT_EQ(GetState(path, password), GOSignatureField::kInvalid);
    EXPECT_TRUE(Says(path, options, {"Signature is Invalid"}));
    WriteTestFile(path, bytes + "% more\n");
    EXPECT_EQ(GetState(path, password), GOSignatureField::kChangedSince);
    EXPECT_TRUE(Says(path, options, {"Not total document signed"}));
  }
}

TEST_F(GODigitalSignatureTest, WhatCannotBeSignedIsSavedWithTheValueItHad) {
  const auto document = OpenWithField();
  GADoc& doc = document->GetGADocRef();
  const GPathName path = folder_ / "signed.pdf";
  GODigitalSignatureSupport::SaveSigned(doc, GADocSaveParams(0, path), With("2048.p12"));
  ASSERT_EQ(GetState(path), GOSignatureField::kValid);
  EXPECT_EQ(steps_, (std::vector<std::int32_t>{kGADidAddSignatureField, kGAWillSign, kGADidSign}));

  GODocSignParams wrong = With("2048.p12");
  wrong.passPhrase = GBuffer("wrong");
  const GADocSaveParams update(GADocSaveParams::kIncremental);
  GODigitalSignatureSupport::SaveSigned(doc, update, wrong);
  EXPECT_EQ(GetState(path), GOSignatureField::kChangedSince);
  wrong.fieldName = GString("Other");
  GODigitalSignatureSupport::SaveSigned(doc, update, wrong);
  EXPECT_EQ(GetState(path), GOSignatureField::kChangedSince);
  ASSERT_EQ(log_->texts.size(), 2u);
  EXPECT_EQ(log_->texts[1], "could not find signature with name \"Other\"");

  // A save that fails after the new value was prepared.
  steps_.clear();
  const GADocSaveParams nowhere(0, folder_ / "signed.pdf/below.pdf");
  EXPECT_NE(GetThrownCode([&] { GODigitalSignatureSupport::SaveSigned(doc, nowhere, With("2048.p12")); }), 0);
  EXPECT_EQ(steps_,
            (std::vector<std::int32_t>{kGAWillRemoveSignature, kGADidRemoveSignature, kGAWillSign, kGASigningFailed}));
  EXPECT_EQ(GetState(*document), GOSignatureField::kChangedSince);
  GODigitalSignatureSupport::SaveSigned(doc, update, With("4096.p12"));
  EXPECT_EQ(GetState(path), GOSignatureField::kValid);
  EXPECT_EQ(GOInteractiveFormManager::GetSigFlags(doc), 3);
}

TEST_F(GODigitalSignatureTest, ASignatureOverOtherBytesThanTheFileIsNone) {
  const auto document = OpenWithField();
  const GPathName path = folder_ / "signed.pdf";
  GODigitalSignatureSupport::SaveSigned(document->GetGADocRef(), GADocSaveParams(0, path), With("2048.p12"));
  const std::string bytes = ReadTestFile(path);
  const std::size_t range = bytes.find("/ByteRange"), end = bytes.find(']', range);
  for (const char* numbers :
       {"[0 1 2 3]", "[0 -1 5 9]", "[0 10 9000000000 1]", "[0 10 20]", "[0 /A 20 30]", "[1 9 20 30]"}) {
    SCOPED_TRACE(numbers);
    std::string changed = bytes;
    std::string text = "/ByteRange" + std::string(numbers);
    text.resize(end + 1 - range, ' ');
    changed.replace(range, text.size(), text);
    WriteTestFile(path, changed);
    EXPECT_EQ(GetState(path), GOSignatureField::kInvalid);
  }
}

TEST_F(GODigitalSignatureTest, ARemovedFieldLeavesNothing) {
  const auto document = OpenWithField();
  GADoc& doc = document->GetGADocRef();
  const GADict page = document->GetPage(0)->GetGAObject();
  EXPECT_EQ(page.GetArray("Annots"_name).GetCount(), 1);
  GODigitalSignatureSupport::RemoveSignatureField(doc, GString("Other"));
  EXPECT_TRUE(doc.GetRoot().Contains("AcroForm"_name));
  GODigitalSignatureSupport::RemoveSignatureField(doc, kFieldName);
  EXPECT_FALSE(doc.GetRoot().Contains("AcroForm"_name));
  EXPECT_FALSE(page.Contains("Annots"_name));
  EXPECT_EQ(GetState(*document), -1);
}

}  // namespace
