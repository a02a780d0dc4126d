// Layers of referenced drawings look here as the user wants. This gives them back the look that they have in
// their own drawing.
#pragma once

#include "runtime/status.h"
#include "runtime/ZrDbObjectId.h"

class ZrDbDatabase;

class ZrXRefLayerPropertyOverride
{
public:
    enum XRefLayerPropertyOverrideType : int {
        kOn = 0,
        kFreeze = 1,
        kLock = 2,
        kPlot = 3,
        kColor = 4,
        kLinetype = 5,
        kLineweight = 6,
        kTransparency = 7,
        kPlotStyle = 8,
        kNewViewportFreeze = 9,
        kDescription = 10
    };
    using Type = XRefLayerPropertyOverrideType;

    // eKeyNotFound: the layer comes from no drawing that is loaded.
    static Zorv::ErrorStatus removeXRefLayerOverride(ZrDbObjectId layer, Type type);
    static Zorv::ErrorStatus removeXRefLayerOverrides(ZrDbObjectId layer);           // of all kinds
    static Zorv::ErrorStatus removeXRefLayerOverride(ZrDbDatabase* host, Type type); // of all layers
    static Zorv::ErrorStatus removeXRefLayerOverrides(ZrDbDatabase* host);
};
