// Objects of classes that this program doesn't know, because a newer version or a missing module made them.
// They can't be changed, but are saved again as they were.
#pragma once

#include <vector>

#include "database/ZrDbEntity.h"

class ZrDbProxyObject : public ZrDbObject
{
    ZR_RX_MEMBERS(ZrDbProxyObject)

public:
    ZrDbProxyObject();
    void dwgOutFields(ZrDbDwgFiler* filer) const override;
    Zorv::ErrorStatus dwgInFields(ZrDbDwgFiler* filer) override;
};

class ZrDbProxyEntity : public ZrDbEntity
{
    ZR_RX_MEMBERS(ZrDbProxyEntity)

public:
    ZrDbProxyEntity();
    void dwgOutFields(ZrDbDwgFiler* filer) const override;
    Zorv::ErrorStatus dwgInFields(ZrDbDwgFiler* filer) override;

    ZrString originalClassName() const; // as the file has it

protected:
    // As PROXYSHOW says: the picture that the drawing has of it, the box round that, or nothing.
    bool subWorldDraw(ZrGiWorldDraw* draw) override;
    Zorv::ErrorStatus subGetGeomExtents(ZrDbExtents& extents) const override;
};

// How many of them a drawing has, by the names of their classes.
struct ZrDbUnknownObjects {
    ZrString className;
    int count = 0;
};
using ZrDbZombieArray = std::vector<ZrDbUnknownObjects>;
ZrDbZombieArray zrdbUnknownObjects(const ZrDbDatabase* drawing);

// Nobody knows to what they refer, so they can't be copied. Whoever erases the originals of copies asks
// first: these entities stay, and the user is told. Into another drawing no reference goes either whose block
// holds some.
enum class ZrDbCopiesGo { WithinDrawing, Elsewhere };
void zrdbLeaveUnknown(ZrDbObjectIdArray& entities, ZrDbCopiesGo where);
