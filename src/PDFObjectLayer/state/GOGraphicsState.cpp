/*
 * Builds, copies and clones graphics states, and keeps the default instance whose records each
 * default-constructed state shares until it changes them.
 */
#include "PDFObjectLayer/state/GOGraphicsState.h"

#include "PDFObjectLayer/core/GOCloneStrategy.h"
#include "PDFObjectLayer/state/GOClippingObject.h"

namespace {

// The holder is allocated once and never deleted, so it outlasts static destruction, while the
// instance inside can still be destroyed and made anew.
std::unique_ptr<GOGraphicsState>& DefaultGraphicsState() {
  static auto& instance = *new std::unique_ptr<GOGraphicsState>;
  return instance;
}

}  // namespace

// Makes records of its own for the default instance. The public default constructor cannot serve
// there, as it copies that very instance and would recurse.
GOGraphicsState::GOGraphicsState(Fresh)
    : color_(GOStateRef<GOColorState>::Make()),
      text_(GOStateRef<GOTextState>::Make()),
      line_(GOStateRef<GOLineState>::Make()),
      transparency_(GOStateRef<GOTransparencyState>::Make()),
      matrix_(GOStateRef<GOMatrixState>::Make()) {}

GOGraphicsState::GOGraphicsState() : GOGraphicsState(GetDefaultInstance()) {}
GOGraphicsState::GOGraphicsState(const GOGraphicsState& other) noexcept = default;

GOGraphicsState::GOGraphicsState(const GOGraphicsState& source, GOCloneStrategy& strategy)
    : color_(source.color_.Clone(strategy)),
      text_(source.text_.Clone(strategy)),
      line_(source.line_),
      transparency_(source.transparency_.Clone(strategy)),
      matrix_(source.matrix_),
      clip_(strategy.CloneObject(source.clip_)) {}

GOGraphicsState& GOGraphicsState::operator=(const GOGraphicsState& other) noexcept = default;
GOGraphicsState::~GOGraphicsState() = default;

const GOGraphicsState& GOGraphicsState::GetDefaultInstance() {
  if (!DefaultGraphicsState()) CreateDefaultInstance();
  return *DefaultGraphicsState();
}

// Replaces an instance that already exists, which ends references obtained from
// GetDefaultInstance; states copied from it keep their shared records.
void GOGraphicsState::CreateDefaultInstance() { DefaultGraphicsState().reset(new GOGraphicsState(Fresh())); }
void GOGraphicsState::DestroyDefaultInstance() { DefaultGraphicsState().reset(); }

void GOGraphicsState::SetClip(const GSharedObject<GOClippingObject>& clip) { clip_ = clip; }

void GOGraphicsState::AddClip(const GSharedObject<GOClippingObject>& clip) { GOClippingObject::Combine(clip_, clip); }
