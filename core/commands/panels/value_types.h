// Types of drawings that members of contexts have.
#pragma once

#include "geometry/points.h"
#include "gi/colour.h"
#include "runtime/ZrArray.h"
#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrRxValue.h"

// A specialisation must be declared before its first use in every source file that uses it, so
// include this header there; the bodies are in value_types.cpp.
template <> ZrRxValueType* ZrRxValueType::Desc<ZrCmColor>::make();
template <> ZrRxValueType* ZrRxValueType::Desc<ZrCmTransparency>::make();
template <> ZrRxValueType* ZrRxValueType::Desc<ZrGePoint3d>::make();
template <> ZrRxValueType* ZrRxValueType::Desc<ZrDbObjectId>::make();
template <> ZrRxValueType* ZrRxValueType::Desc<ZrArray<int>>::make();
