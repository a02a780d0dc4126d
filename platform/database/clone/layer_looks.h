// What comes from another drawing takes its colour and the like from the layer of that name here.
#pragma once

#include <vector>

#include "database/ZrDbObject.h"

class ZrDbBlockTableRecord;
class ZrDbLayerTableRecord;
class ZrDbLinetypeTableRecord;
class ZrString;

namespace zr
{

// "layer walls (color, linetype)": what some of the copied entities took from the original, and now take from
// the present layer, which has another one. Empty: nobody sees a difference.
ZrString differingLayer(const ZrDbLayerTableRecord& original, const ZrDbLayerTableRecord& present,
                        const ZrDbObjectIdArray& copiedOnIt, const ZrDbObjectIdArray& views = {});
// Color, linetype, width and whatever else each of them gives to what lies on it.
bool lookSame(const ZrDbLayerTableRecord& one, const ZrDbLayerTableRecord& other);
// These views of their drawing freeze both or neither, and make the same of their looks.
bool areSameIn(const ZrDbObjectIdArray& views, const ZrDbLayerTableRecord& one,
               const ZrDbLayerTableRecord& other);
// Also one that was erased because another took its place. Null: it names none.
const ZrDbLinetypeTableRecord* linetypeOf(const ZrDbLayerTableRecord& layer);
// Some of them have no linetype of their own.
bool showLinetypeOfLayer(const ZrDbObjectIdArray& entities);
// The same of layers on which the reference shows something, and those within it, as they were set in the
// one drawing and in the other.
enum class LayersMeant { All, SetByTheirDrawing }; // the other ones look there as in the file
std::vector<ZrString> differingLayersOf(const ZrDbBlockTableRecord& reference,
                                        const ZrDbBlockTableRecord& present,
                                        LayersMeant meant = LayersMeant::All);
// Those of a loaded reference that look otherwise here than in its own file.
std::vector<ZrString> layersUnlikeFile(const ZrDbBlockTableRecord& reference);
// A plan may have hundreds of them: the first ones, and how many others there are.
std::vector<ZrString> readable(std::vector<ZrString> layers);

} // namespace zr
