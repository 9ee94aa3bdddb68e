#pragma once

#include <memory>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GSignal.h"
#include "font-services/GSkyFontsToolCloud.h"

struct GADocWillSaveMessage;

// Starts what the font service needs, and its manager. Starts are counted; none of them touches the network.
class GSkyFontsModule {
 public:
  static bool Initialize();
  static void Terminate();
};

// The tools of all open documents. A document pays for the fonts that it got when its new file is complete and about to
// take its place; one that closes gives them back.
class GSkyFontsManager final : public GSkyFontsToolSource,
                               private GReceiver<GADoc>,
                               private GReceiver<GADocWillSaveMessage> {
 public:
  // Null while the module is not started.
  static GSkyFontsManager* Instance();
  GSkyFontsManager();
  ~GSkyFontsManager() override;

  // Who asks: the preference "SkyFontsApplicationID", else what the library calls itself.
  GString GetApplicationID() const;
  void SetServiceIdentifier(const GString& identifier) { serviceIdentifier_ = identifier; }
  // Whose account pays from now on; empty for nobody's. What a document got before stays with the old one.
  void SetToken(const GString& token);
  GSkyFontsToolCloud* GetTool(GODocument& document, bool create) override;

 private:
  struct DocumentTool {
    GADoc doc;
    std::unique_ptr<GSkyFontsToolCloud> tool;
  };
  GSkyFontsToolCloud* FindTool(const GADoc& doc) const;
  void Receive(std::intptr_t key, const GADoc& doc) override;
  void Receive(std::intptr_t key, const GADocWillSaveMessage& save) override;

  GString serviceIdentifier_, token_;
  std::vector<DocumentTool> tools_;
};
