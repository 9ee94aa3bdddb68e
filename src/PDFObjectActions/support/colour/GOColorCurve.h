#pragma once

#include <memory>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/functions/GCurveSegment.h"

class GSampledFunction;

// The tone curve of one channel: Bezier segments from input to output tint, and the function that is sampled from them
// when it is first asked for. Copies share that function.
class GOColorCurve {
 public:
  using Function = std::shared_ptr<const GSampledFunction>;

  GOColorCurve() = default;  // the identity
  // Eight numbers a segment between semicolons: start, end and the two control points. A rest is passed over.
  static GOColorCurve GOColorCurveFromText(const GBuffer& text);
  // With segments that are fitted to the function, which may be null.
  static GOColorCurve GOColorCurveFromFunction(Function function);

  // Reads back to the same segments.
  GBuffer ToText() const;
  const GTable<GCurveSegment>& GetSegments() const { return segments_; }
  bool IsIdentity() const;
  // Null without segments. Throws GOSimpleException when they do not give one output for each input.
  const Function& GetFunction() const;

  bool operator==(const GOColorCurve& other) const { return segments_ == other.segments_; }

 private:
  GTable<GCurveSegment> segments_;
  mutable Function function_;
};
