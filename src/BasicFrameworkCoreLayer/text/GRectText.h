#pragma once

class GString;
struct GRect;
struct GSize;

// "0 0 612 792"; a side without bound is "NegInf" or "PosInf". None of these follows the locale.
void GRectToText(const GRect& rect, GString& text);
// All zero unless the text has four pieces between spaces; a piece that is no number is 0.
void GRectFromText(GRect& rect, const GString& text);
// Two numbers with white space between them; what is missing is 0.
void GSizeFromText(GSize& size, const GString& text);
