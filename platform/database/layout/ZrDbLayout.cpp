/*
 * Keeps one layout as an extension of the plot settings it derives from. Its values lie in a
 * single Data object that the constructor hands to the base class and data() gets back; getters
 * read it directly, setters go through zr::changeField or zr::change. The name exists twice, as a
 * field here and as a key in the owning dictionary, and setLayoutName brings both in line. Extents
 * and viewports are not stored but worked out from the block at each call.
 */
#include "database/ZrDbLayout.h"

#include "database/blocks/block_contents.h"
#include "database/entity/setters.h"
#include "database/filer/field_values.h"
#include "database/held_fields.h"
#include "database/layout/layouts.h"
#include "database/needed_fields.h"
#include "database/open_objects.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbImpPlotSettings.h"
#include "database/ZrDbLayoutLastData.h"
#include "database/ZrDbSpace.h"
#include "database/ZrDbViewport.h"

ZR_FIELD_VERSION(ZrDbLayout, 2)
ZR_RX_CLASS(ZrDbLayout, L"ZrDbPlotSettings", zrrxInstantiateClass<ZrDbLayout>)

using Status = Zorv::ErrorStatus;

namespace
{

struct Data : ZrDbImpPlotSettings {
    void fields(zr::Fields& f) override
    {
        // The settings of the base come first, so paperSize already has its final value when the
        // test further down looks at it.
        ZrDbImpPlotSettings::fields(f);
        f(0, name);
        f(zr::watched(), block);
        f(0, tabOrder);
        f(0, tabSelected);
        f(0, annoAllVisible);
        f(0, limitsLow);
        f(0, limitsHigh);
        f.whole(last);
        f.bytes(thumbnail);
        // Worked out before the version check, so it has a value in either case. Data older than
        // version 2 holds no such field, and then the flag and the paper size decide: a set flag
        // with size (0, 0) stays set, with (210, 297) it is cleared. From version 2 on, reading
        // overwrites it.
        bool waitsForPaper = isDrawnOnUnknownPaper() && paperSize == ZrGePoint2d();
        if (f.since(ZrDbLayout::desc(), 2))
            f(0, waitsForPaper);
        if (f.reads())
            setDrawnOnUnknownPaper(waitsForPaper);
    }

    ZrString name;
    ZrDbObjectId block;
    int tabOrder = 0;
    bool tabSelected = false, annoAllVisible = true;
    ZrGePoint2d limitsLow, limitsHigh{12, 9};
    ZrDbLayoutLastData last;
    ZrArray<unsigned char> thumbnail;
};

Data& data(const ZrDbLayout* layout)
{
    // The cast holds because the constructor passes a Data to the base. The result can be written
    // to even though the layout is const, so getters must leave it alone.
    return static_cast<Data&>(*layout->imp());
}

} // namespace

ZrDbLayout::ZrDbLayout() : ZrDbPlotSettings(new Data) {}

const ZrString& ZrDbLayout::getLayoutName() const
{
    return data(this).name;
}
ZrDbObjectId ZrDbLayout::getBlockTableRecordId() const
{
    return data(this).block;
}
int ZrDbLayout::getTabOrder() const
{
    return data(this).tabOrder;
}
bool ZrDbLayout::isTabMarked() const
{
    return data(this).tabSelected;
}
bool ZrDbLayout::annoAllVisible() const
{
    return data(this).annoAllVisible;
}
bool ZrDbLayout::waitsForPaper() const
{
    // Once a paper size is known this turns false by itself, without anyone clearing the flag.
    return data(this).isDrawnOnUnknownPaper() && data(this).paperSize == ZrGePoint2d();
}
const ZrDbLayoutLastData& ZrDbLayout::lastData() const
{
    return data(this).last;
}
const ZrArray<unsigned char>& ZrDbLayout::getThumbnail() const
{
    return data(this).thumbnail;
}

// Commands find a sheet by its key. Others may have written another name into it than that.
static Status giveKey(const ZrDbLayout& layout, const ZrString& name)
{
    ZrDbObjectPointer<ZrDbDictionary> layouts(layout.ownerId());
    ZrString key;
    if (!layouts || layouts->nameAt(layout.objectId(), key) != Zorv::eOk || key == name)
        return Zorv::eOk;
    // The key decides here, not the name field, which may differ from it.
    if (key.equalsNoCase(zr::modelLayout))
        return Zorv::eModelStays;
    // The dictionary is open for reading through this very pointer, so it is closed before it is
    // opened again for writing.
    layouts.close();
    layouts.open(layout.ownerId(), ZrDb::kForWrite);
    return layouts ? layouts->setName(key, name) : layouts.openStatus();
}

Status ZrDbLayout::setLayoutName(const wchar_t* name)
{
    const ZrString text(name);
    if (text.empty())
        return Zorv::eBadName;
    // Must be asked before the field changes. For a layout that had a name, a refused key leaves
    // the old name in place, so "A" stays "A" if the dictionary won't take "B". Without an earlier
    // name the field is set whatever the dictionary says.
    const bool isBeingRead = getLayoutName().empty(); // from a file that may know it by any key
    const Status status = giveKey(*this, text);
    return status == Zorv::eOk || isBeingRead ? zr::changeField(this, data(this).name, text) : status;
}
Status ZrDbLayout::setBlock(ZrDbObjectId block)
{
    return zr::changeField(this, data(this).block, block);
}
Status ZrDbLayout::setTabOrder(int order)
{
    return order >= 0 ? zr::changeField(this, data(this).tabOrder, order) : Zorv::eBadArgument;
}
Status ZrDbLayout::markTab(bool selected)
{
    return zr::changeField(this, data(this).tabSelected, selected);
}
Status ZrDbLayout::setAnnoAllVisible(bool visible)
{
    return zr::changeField(this, data(this).annoAllVisible, visible);
}
Status ZrDbLayout::setLastData(const ZrDbLayoutLastData& last)
{
    return zr::change(this, true, [&] { data(this).last = last; });
}
Status ZrDbLayout::setThumbnail(const ZrArray<unsigned char>& bitmap)
{
    return zr::change(this, true, [&] { data(this).thumbnail = bitmap; });
}

void ZrDbLayout::getLimits(ZrGePoint2d& lowerLeft, ZrGePoint2d& upperRight) const
{
    lowerLeft = data(this).limitsLow;
    upperRight = data(this).limitsHigh;
}

Status ZrDbLayout::setLimits(const ZrGePoint2d& lowerLeft, const ZrGePoint2d& upperRight)
{
    return zr::change(this, zr::isFinite(lowerLeft) && zr::isFinite(upperRight), [&] {
        data(this).limitsLow = lowerLeft;
        data(this).limitsHigh = upperRight;
    });
}

void ZrDbLayout::getExtents(ZrGePoint3d& low, ZrGePoint3d& high) const
{
    const ZrDbExtents extents = zr::extentsOfBlock(data(this).block);
    low = extents.minPoint();
    high = extents.maxPoint();
}

ZrDbObjectIdArray ZrDbLayout::getViewportArray() const
{
    ZrDbObjectIdArray viewports;
    const ZrDbSpace* const space = zrdbSpaceOf(data(this).block);
    // A block without a space gives an empty list. The class is asked of the id, so no entity has
    // to be opened; passing true leaves out erased ones.
    for (ZrDbStub* entity = space ? space->first(true) : nullptr; entity;
         entity = ZrDbSpace::next(entity, true))
        if (ZrDbObjectId(entity).objectClass()->isDerivedFrom(ZrDbViewport::desc()))
            viewports.append(entity);
    return viewports;
}

void ZrDbLayoutLastData::out(ZrDbDwgFiler* filer) const
{
// Writing and reading expand the same list, which keeps the order of the values equal on both
// sides.
#define ZR_FIELD(type, getter, setter, initial) zr::write(*filer, m_##getter);
    ZR_LAYOUT_LAST_DATA(ZR_FIELD)
#undef ZR_FIELD
}
void ZrDbLayoutLastData::in(ZrDbDwgFiler* filer)
{
#define ZR_FIELD(type, getter, setter, initial) zr::read(*filer, m_##getter);
    ZR_LAYOUT_LAST_DATA(ZR_FIELD)
#undef ZR_FIELD
}

static bool waits(const ZrDbLayout& layout)
{
    return layout.waitsForPaper();
}
ZR_FIELDS_OF_SOME(ZrDbLayout, 2, waits)
