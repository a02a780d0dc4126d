// A layer: how its entities look and whether they can be seen and changed.
#pragma once

#include "database/ZrDbSymbolTable.h"
#include "gi/colour.h"
#include "gi/lineweight.h"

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

    void dwgOutFields(ZrDbDwgFiler* filer) const override;
    Zorv::ErrorStatus dwgInFields(ZrDbDwgFiler* filer) override;
};
