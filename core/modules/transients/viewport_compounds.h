// What one owner shows in each viewport of each document, as one transient a viewport.
#pragma once

#include <map>
#include <memory>

#include "base/forward.h"
#include "graphics/words.h"
#include "transients/ZrCompoundTransient.h"

using ViewportCompounds = std::map<const ZrRgDoc*, std::map<short, std::unique_ptr<ZrCompoundTransient>>>;

// Of the current document. Null: there is none and none is wanted, or objects of `kind` are no compounds.
ZrCompoundTransient* getTransientForCurVP(short viewport, ViewportCompounds& all, bool create,
                                          const ZrRxClass* kind = nullptr);
void deleteTransientForCurVP(short viewport, ViewportCompounds& all);

// Parts from what the display keeps. Corners are logical ones of the current viewport, without a compound
// nothing happens.
void AddPolygonToTransient(ZrCompoundTransient* compound, const spolygon& polygon, ComplexColor colour,
                           double opacity);
// World coordinates; of the colour red, green and blue count.
void AddPolylineToTransient(ZrCompoundTransient* compound, int count, const ZrGePoint3d* points,
                            unsigned colour, int linePattern);
