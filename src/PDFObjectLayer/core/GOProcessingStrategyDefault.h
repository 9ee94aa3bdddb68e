#pragma once

#include <memory>

#include "PDFObjectLayer/core/GOProcessingStrategy.h"

// The strategy that visitors embed. It wants no kind until some are added. A copy has the kinds and options of the
// original, and has visited and replaced nothing.
class GOProcessingStrategyDefault : public GOProcessingStrategy {
 public:
  GOProcessingStrategyDefault();
  GOProcessingStrategyDefault(const GOProcessingStrategyDefault& other);
  GOProcessingStrategyDefault& operator=(const GOProcessingStrategyDefault& other);
  ~GOProcessingStrategyDefault() override;

  void AddObjectTypes(const GOObjectTypeSet& types) { options_.types |= types; }
  void RemoveObjectTypes(const GOObjectTypeSet& types) { options_.types -= types; }
  void SetOptionA(bool backwards) { options_.backwards = backwards; }
  void SetParseWhileVisiting(bool parse) { options_.parseWhileVisiting = parse; }
  void SetGoesBySize() { options_.goesBySize = true; }
  // The resource is visited again when it is next met.
  void ForgetProcessedObject(const GOResource& resource);

  bool AcceptsTypes(const GOObjectTypeSet& types) const override { return options_.types.Meets(types); }
  const GOObjectTypeSet& GetTypeMask() const override { return options_.types; }
  bool GetOptionA() const override { return options_.backwards; }
  bool GetParseWhileVisiting() const override { return options_.parseWhileVisiting; }
  bool GetGoesBySize() const override { return options_.goesBySize; }

  bool HasReplacements() const override { return replaced_; }
  GAReplacementMap& GetReplacementMap() override;
  void AddReplacement(const GOResource& old, const GOResource& replacement, bool forget) override;
  void ClearReplacedFlag() override { replaced_ = false; }
  void RequestRestart() override { restart_ = true; }
  bool TakeRestartRequest() override { return std::exchange(restart_, false); }

  void ReplaceObject(GOResource* resource, GOVisitor& visitor) override;
  GSharedObject<GOClippingObject> RegisterObject(const GSharedObject<GOClippingObject>& object,
                                                 GOVisitor& visitor) override;
  void ProcessOnce(const GSharedObject<GOSoftMaskDict>& mask, GOVisitor& visitor) override;
  void ReplaceResource(const GSharedObject<GOClippingObject>& old, const GSharedObject<GOClippingObject>& replacement,
                       bool forget) override;
  void ClearProcessed() override;
  void ForgetSharedObjects() override;
  void ClearTables() override;

 private:
  struct Options {
    GOObjectTypeSet types;
    bool backwards = false;
    bool parseWhileVisiting = false;
    bool goesBySize = false;
  };
  struct Tables;
  Tables& GetTables();

  Options options_;
  bool replaced_ = false;
  bool restart_ = false;
  std::unique_ptr<Tables> tables_;  // made on first use: most visitors of a list never walk by themselves
};
