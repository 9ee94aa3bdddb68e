/*
 * Declares two checks on file specifications that share the same timing, the end of the document
 * visit, but not their settings. The first is configured by a URL mode and an embedding mode,
 * which decide both what is counted and which message is used. The second has no settings and
 * names the missing keys.
 */
#pragma once

#include "VisitorFrameworkLayer/kinds/GOVCheck.h"
#include "pdf-core/visitors/GAFileSpecVisitors.h"

// Reports how many file specifications of a kind a document has.
class GOVCheckFileSpecs final : public GOVClass<GOVCheckFileSpecs, GOVDefaultCheck>,
                                public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  using URLMode = GAVCheckFileSpecs::URLMode;
  using EmbeddingMode = GAVCheckFileSpecs::EmbeddingMode;

  explicit GOVCheckFileSpecs(URLMode type = URLMode::kNoURLs, EmbeddingMode embedding = EmbeddingMode::kEmbedded);
  void CheckEndVisitDocument(GODocument& document) override;

 private:
  void Fields(GOVFields& f) override;
  // Ignores the version it is offered and decides by the settings alone.
  std::int32_t WriteVersion(std::int32_t) const override;
  // The message has to follow the embedding mode: when embedded and non-embedded files are counted
  // together, the text must not name either state.
  void FieldsChanged() override { SetFinding(embedding_ == EmbeddingMode::kEmbeddedOrNot ? kFindingOfAll : kFinding); }
  void CreateMessages() override;

  static inline const GText kName{433255, "Check for file specifications"};
  // The placeholders are filled from two sides: Occurrences comes with the finding, the other two
  // are constants from CreateMessages.
  static inline const GText kFinding{4310354, "%Occurrences% %FileSpecType% (%EmbeddedState%) have been found."};
  static inline const GText kFindingOfAll{4310355, "%Occurrences% %FileSpecType% have been found"};
  static inline const GText kEmbedded{4310356, "embedded"};
  static inline const GText kNotEmbedded{4310357, "non-embedded"};
  static inline const GText kURLs{4310360, "URL specifications"};
  static inline const GText kFiles{4310361, "file specifications"};

  URLMode type_;
  EmbeddingMode embedding_;
};

// Reports which keys file specifications lack that all readers need.
class GOVCheckFileSpecKeys final : public GOVClass<GOVCheckFileSpecKeys, GOVDefaultCheck>,
                                   public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  GOVCheckFileSpecKeys();
  void CheckEndVisitDocument(GODocument& document) override;

 private:
  static inline const GText kName{473760, "Check file specification keys"};
  static inline const GText kFinding{4310870, "Missing key in file specification: %Keys%"};
};
