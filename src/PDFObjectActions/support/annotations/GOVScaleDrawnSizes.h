#pragma once

class GOAnnotation;

// For an annotation whose rectangle was scaled by a factor. Viewers that draw it by themselves, as they do when its
// text changes, go by sizes of its own: of the line around it, and of the letters in fields and notes.
void GOVScaleDrawnSizes(GOAnnotation& annotation, double factor);
