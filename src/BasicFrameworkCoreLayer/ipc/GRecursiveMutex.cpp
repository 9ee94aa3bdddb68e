/*
 * Wraps a recursive pthread mutex and turns failures into exceptions; each Lock needs its own
 * Unlock by the same thread.
 */
#include "BasicFrameworkCoreLayer/ipc/GRecursiveMutex.h"

#include "BasicFrameworkCoreLayer/core/GException.h"

GRecursiveMutex::GRecursiveMutex() {
  pthread_mutexattr_t attributes;
  if (pthread_mutexattr_init(&attributes) != 0) throw GSimpleException(40204);
  pthread_mutexattr_settype(&attributes, PTHREAD_MUTEX_RECURSIVE);
  const int result = pthread_mutex_init(&mutex_, &attributes);
  // Comes before the check so that the attributes go on failure too; the finished mutex no longer
  // needs them.
  pthread_mutexattr_destroy(&attributes);
  if (result != 0) throw GSimpleException(40204);
}

GRecursiveMutex::~GRecursiveMutex() { pthread_mutex_destroy(&mutex_); }

void GRecursiveMutex::Lock() {
  if (pthread_mutex_lock(&mutex_) != 0) throw GSimpleException(40202);
}

void GRecursiveMutex::Unlock() {
  if (pthread_mutex_unlock(&mutex_) != 0) throw GSimpleException(40203);
}
