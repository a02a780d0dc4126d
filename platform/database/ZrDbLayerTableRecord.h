// A layer: how its entities look and whether they can be seen and changed.
#pragma once

#include <optional>
#include <vector>

#include "database/ZrDbSymbolTable.h"
#include "gi/colour.h"
#include "gi/lineweight.h"

// What a layer looks like in one viewport of a layout; without a value: as everywhere.
struct ZrDbLayerOverride {
    ZrDbObjectId viewport;
    std::optional<ZrCmColor> color = {};
    std::optional<ZrDbObjectId> linetype = {};
    std::optional<ZrDb::LineWeight> lineWeight = {};
    std::optional<ZrDbObjectId> plotStyle = {};
    std::optional<ZrCmTransparency> transparency = {};

    bool operator==(const ZrDbLayerOverride&) const = default;
    bool isEmpty() const { return !color && !linetype && !lineWeight && !plotStyle && !transparency; }
};

class ZrDbLayerTableRecord : public ZrDbSymbolTableRecord
{
    ZR_RX_MEMBERS(ZrDbLayerTableRecord)

public:
    ZrDbLayerTableRecord();

    bool isFrozen() const;
    bool isOff() const;
    bool isLocked() const; // entities can be seen and snapped to, but not changed
    bool isHidden() const; // shown in no list
    bool isPlottable() const;
    bool isReconciled() const;
    bool VPDFLT() const; // frozen in viewports that come later
    Zorv::ErrorStatus setIsFrozen(bool frozen);
    Zorv::ErrorStatus setIsOff(bool off);
    Zorv::ErrorStatus setIsLocked(bool locked);
    Zorv::ErrorStatus setIsHidden(bool hidden);
    Zorv::ErrorStatus setIsPlottable(bool plottable);
    Zorv::ErrorStatus setIsReconciled(bool reconciled);
    Zorv::ErrorStatus setVPDFLT(bool frozen);

    ZrCmColor color() const;
    Zorv::ErrorStatus setColor(const ZrCmColor& color);
    ZrCmTransparency transparency() const;
    Zorv::ErrorStatus setTransparency(const ZrCmTransparency& transparency);
    ZrDbObjectId linetypeObjectId() const;
    Zorv::ErrorStatus setLinetypeObjectId(ZrDbObjectId linetype);
    ZrDb::LineWeight lineWeight() const;
    Zorv::ErrorStatus setLineWeight(ZrDb::LineWeight weight);
    ZrDbObjectId plotStyleNameId() const;
    Zorv::ErrorStatus setPlotStyleName(ZrDbObjectId style);
    ZrDbObjectId materialId() const;
    Zorv::ErrorStatus setMaterialId(ZrDbObjectId material);
    const ZrString& description() const;
    Zorv::ErrorStatus setDescription(const wchar_t* text);

    // In single viewports. Getters answer what is seen there, and whether that is special to the viewport.
    ZrCmColor color(ZrDbObjectId viewport, bool& isOverride) const;
    ZrDbObjectId linetypeObjectId(ZrDbObjectId viewport, bool& isOverride) const;
    ZrDb::LineWeight lineWeight(ZrDbObjectId viewport, bool& isOverride) const;
    ZrDbObjectId plotStyleNameId(ZrDbObjectId viewport, bool& isOverride) const;
    ZrCmTransparency transparency(ZrDbObjectId viewport, bool& isOverride) const;
    Zorv::ErrorStatus setColor(const ZrCmColor& color, ZrDbObjectId viewport);
    Zorv::ErrorStatus setLinetypeObjectId(ZrDbObjectId linetype, ZrDbObjectId viewport);
    Zorv::ErrorStatus setLineWeight(ZrDb::LineWeight weight, ZrDbObjectId viewport);
    Zorv::ErrorStatus setPlotStyleName(ZrDbObjectId style, ZrDbObjectId viewport);
    Zorv::ErrorStatus setTransparency(const ZrCmTransparency& transparency, ZrDbObjectId viewport);
    Zorv::ErrorStatus removeColorOverride(ZrDbObjectId viewport);
    Zorv::ErrorStatus removeLinetypeOverride(ZrDbObjectId viewport);
    Zorv::ErrorStatus removeLineWeightOverride(ZrDbObjectId viewport);
    Zorv::ErrorStatus removePlotStyleOverride(ZrDbObjectId viewport);
    Zorv::ErrorStatus removeTransparencyOverride(ZrDbObjectId viewport);
    Zorv::ErrorStatus removeViewportOverrides(ZrDbObjectId viewport); // all of them
    bool hasOverrides(ZrDbObjectId viewport) const;
    bool hasAnyOverrides() const; // in a viewport that there is
    const std::vector<ZrDbLayerOverride>& overrides() const;
    Zorv::ErrorStatus setOverrides(const ZrDbLayerOverride& all); // of its viewport, in place of those before
};
