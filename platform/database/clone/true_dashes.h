// Dashes that are painted on a road, cut or sewn have a true length, where drawings measure them in their
// models: with MSLTSCALE 0 and PSLTSCALE 0. All others are as long on paper as their drawing wants them.
#pragma once

class ZrDbDatabase;
class ZrDbEntity;

namespace zr
{

// The linetype scale that gives the copy, in another drawing, dashes of the same true length. An object of a
// referenced drawing stands for its own copy: there `here` shows it.
double linetypeScaleOfCopy(const ZrDbEntity& original, const ZrDbEntity& copy, const ZrDbDatabase& here);
bool hasTrueDashes(const ZrDbDatabase& drawing); // in its model, also short ones
// Says so if dashes with a true length in the model lose it in the other drawing.
void tellOtherDashes(const ZrDbDatabase& from, const ZrDbDatabase& to);

} // namespace zr
