// Asks for values that layers and objects have in common.
#pragma once

#include <optional>

#include "database/stub.h"
#include "gi/colour.h"
#include "gi/lineweight.h"
#include "runtime/ZrString.h"

ZrString defaultLinetypeFile(); // its dashes are longer in drawings in millimetres

enum class Default { Taken, Shown }; // Shown: Enter gives nothing, and all stays as it is

// Nothing: cancelled, or there is no such value, which the user has been told. "?" lists what there is.
std::optional<ZrDbObjectId> askLinetype(unsigned question, const ZrString& byDefault,
                                        Default use = Default::Taken);

bool askMaterial(unsigned question, ZrDbObjectId& material); // false: none was named

// Rounded to one that can be printed.
std::optional<ZrDb::LineWeight> askLineWeight(unsigned question, const ZrString& current = {});
ZrString lineWeightText(ZrDb::LineWeight weight); // "0.25 mm", as LWUNITS says

enum class Transparencies { OfLayers, OfObjects };
std::optional<ZrCmTransparency> askTransparency(unsigned question, const ZrString& current = L"0",
                                                Transparencies of = Transparencies::OfLayers);
ZrString transparencyText(const ZrCmTransparency& transparency); // in percent
