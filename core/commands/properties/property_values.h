// Asks for values that layers and objects have in common.
#pragma once

#include <optional>

#include "database/stub.h"
#include "gi/colour.h"
#include "gi/lineweight.h"
#include "runtime/ZrString.h"

class ZrDbSymbolTableRecord;

ZrString defaultLinetypeFile(); // its dashes are longer in drawings in millimetres

enum class Default { Taken, Shown }; // Shown: Enter gives nothing, and all stays as it is

// Nothing: cancelled, or there is no such value, which the user has been told. "?" lists what there is.
std::optional<ZrDbObjectId> askLinetype(unsigned question, const ZrString& byDefault,
                                        Default use = Default::Taken);

// False: none was named. Null: that of the layer. Layers themselves have a material of their own, or the
// global one.
enum class MaterialOf { Object, Layer };
bool askMaterial(unsigned question, const ZrString& current, ZrDbObjectId& material,
                 MaterialOf wanted = MaterialOf::Object);
ZrString materialName(const ZrDbObjectId& material, MaterialOf wanted = MaterialOf::Object);

// Behind what a list says of a record: from which reference it comes. Empty: it is the drawing's own.
ZrString originOf(const ZrDbSymbolTableRecord& record);

// Rounded to one that can be printed.
std::optional<ZrDb::LineWeight> askLineWeight(unsigned question, const ZrString& current = {});
ZrString lineWeightText(ZrDb::LineWeight weight); // "0.25 mm", as LWUNITS says

enum class Transparencies { OfLayers, OfObjects };
std::optional<ZrCmTransparency> askTransparency(unsigned question, const ZrString& current = L"0",
                                                Transparencies of = Transparencies::OfLayers);
ZrString transparencyText(const ZrCmTransparency& transparency); // in percent
