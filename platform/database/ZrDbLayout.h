// A sheet with its settings; model space has one too. What it shows stands in its block.
#pragma once

#include "database/ZrDbExtents.h"
#include "database/ZrDbPlotSettings.h"

class ZrDbLayoutLastData;

class ZrDbLayout : public ZrDbPlotSettings
{
    ZR_RX_MEMBERS(ZrDbLayout)

public:
    ZrDbLayout();

    const ZrString& getLayoutName() const;
    const ZrString& getName() const { return getLayoutName(); }
    Zorv::ErrorStatus setLayoutName(const wchar_t* name);
    ZrDbObjectId getBlockTableRecordId() const;
    Zorv::ErrorStatus setBlock(ZrDbObjectId block);
    int getTabOrder() const; // 0 for model space
    Zorv::ErrorStatus setTabOrder(int order);
    bool isTabMarked() const;
    Zorv::ErrorStatus markTab(bool selected);

    void getLimits(ZrGePoint2d& lowerLeft, ZrGePoint2d& upperRight) const;
    Zorv::ErrorStatus setLimits(const ZrGePoint2d& lowerLeft, const ZrGePoint2d& upperRight);
    // Of all that its block shows.
    void getExtents(ZrGePoint3d& low, ZrGePoint3d& high) const;
    // The viewports on the sheet in their order; the first is the sheet's own.
    ZrDbObjectIdArray getViewportArray() const;

    bool annoAllVisible() const; // annotative objects also at other scales than the current
    Zorv::ErrorStatus setAnnoAllVisible(bool visible);
    bool waitsForPaper() const; // an old file has drawn on it, and nobody has seen it yet
    const ZrDbLayoutLastData& lastData() const;
    Zorv::ErrorStatus setLastData(const ZrDbLayoutLastData& data);
    const ZrArray<unsigned char>& getThumbnail() const; // a small picture, as a PNG file
    Zorv::ErrorStatus setThumbnail(const ZrArray<unsigned char>& bitmap);
};
