#pragma once

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "PDFObjectLayer/state/GOStateRef.h"

// The transformation matrix, as a record that all objects drawn under it share.
class GOMatrixState final : public GOStateRecord {
 public:
  explicit GOMatrixState(const GMatrix& matrix = GMatrix()) : matrix_(matrix) {}

  const GMatrix& GetMatrix() const { return matrix_; }
  void SetMatrix(const GMatrix& matrix) { matrix_ = matrix; }

 private:
  GMatrix matrix_;
};
