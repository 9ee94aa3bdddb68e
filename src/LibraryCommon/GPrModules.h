#pragma once

struct GPrInitializeInfo;

// What works before the start and after the stop: base library, preferences, the host's assertion callback. Every
// start needs its stop; the last one ends it. Throws 8001.
void GLCBasicInitialize();
void GLCBasicTerminate();

// The two around a call that needs no more.
class GLCBasicScope {
 public:
  GLCBasicScope() { GLCBasicInitialize(); }
  GLCBasicScope(const GLCBasicScope&) = delete;
  GLCBasicScope& operator=(const GLCBasicScope&) = delete;
  ~GLCBasicScope() { GLCBasicTerminate(); }
};

// The layers below the interface, in the order in which they need each other. A start that fails leaves none running.
void GPrStartModules(const GPrInitializeInfo& info);
void GPrStopModules();
