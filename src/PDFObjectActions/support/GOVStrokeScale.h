#pragma once

#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "PDFObjectActions/support/GOVPageMatrix.h"

// Takes the lengths of dashes that are meant for the page into the units of the current content.
class GOVStrokeScale {
 public:
  // Into the units before any matrix that leads to the page; a singular one scales nothing.
  explicit GOVStrokeScale(const GMatrix& toPage) : factor_(GOVPageMatrix(toPage.GetInverse()).GetDiagonalScale()) {}

  double Scale(double length) const { return length * factor_; }
  GTable<double> ScaleDashArray(GTable<double> lengths) const {
    for (double& length : lengths) length *= factor_;
    return lengths;
  }

 private:
  double factor_;
};
