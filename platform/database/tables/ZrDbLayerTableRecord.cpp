#include "database/ZrDbLayerTableRecord.h"

#include "database/tables/symbol_data.h"
#include "database/ZrDbDwgFiler.h"

ZR_RX_CLASS(ZrDbLayerTableRecord, L"ZrDbSymbolTableRecord", zrrxInstantiateClass<ZrDbLayerTableRecord>)

namespace
{

enum Flag : unsigned {
    Frozen = 0x1,
    FrozenInNewViewports = 0x2,
    Locked = 0x4,
    Off = 0x8,
    NotPlotted = 0x10,
    Hidden = 0x20,
    NotReconciled = 0x40
};

class Data : public ZrDbImpSymbolTableRecord
{
public:
    unsigned flags = 0;
    ZrCmColor color = ZrCmColor::fromIndex(ZrCm::indexForeground);
    ZrCmTransparency transparency{std::uint8_t{255}};
    ZrDbObjectId linetype, plotStyle, material;
    ZrDb::LineWeight lineWeight = ZrDb::kDefaultWidth;
    ZrString description;

    // Whoever opens an entity for writing asks the layer's id, not the layer.
    void updateStub()
    {
        if (ZrDbStub* const layer = stub())
            layer->flags =
                flags & Locked ? layer->flags | ZrDbStubFlag::Locked : layer->flags & ~ZrDbStubFlag::Locked;
    }
};

Data& data(const ZrDbLayerTableRecord* layer)
{
    return static_cast<Data&>(*layer->imp());
}

template <class T> Zorv::ErrorStatus change(ZrDbLayerTableRecord* layer, T Data::*field, const T& value)
{
    const Zorv::ErrorStatus status = layer->assertWriteEnabled();
    if (status == Zorv::eOk)
        data(layer).*field = value;
    return status;
}

Zorv::ErrorStatus setFlag(ZrDbLayerTableRecord* layer, Flag flag, bool on)
{
    const unsigned flags = data(layer).flags;
    const Zorv::ErrorStatus status = change(layer, &Data::flags, on ? flags | flag : flags & ~flag);
    data(layer).updateStub();
    return status;
}

} // namespace

ZrDbLayerTableRecord::ZrDbLayerTableRecord() : ZrDbSymbolTableRecord(new Data) {}

bool ZrDbLayerTableRecord::isFrozen() const
{
    return data(this).flags & Frozen;
}
bool ZrDbLayerTableRecord::isOff() const
{
    return data(this).flags & Off;
}
bool ZrDbLayerTableRecord::isLocked() const
{
    return data(this).flags & Locked;
}
bool ZrDbLayerTableRecord::isHidden() const
{
    return data(this).flags & Hidden;
}
bool ZrDbLayerTableRecord::isPlottable() const
{
    return !(data(this).flags & NotPlotted);
}
bool ZrDbLayerTableRecord::isReconciled() const
{
    return !(data(this).flags & NotReconciled);
}
bool ZrDbLayerTableRecord::VPDFLT() const
{
    return data(this).flags & FrozenInNewViewports;
}
Zorv::ErrorStatus ZrDbLayerTableRecord::setIsFrozen(bool on)
{
    return setFlag(this, Frozen, on);
}
Zorv::ErrorStatus ZrDbLayerTableRecord::setIsOff(bool on)
{
    return setFlag(this, Off, on);
}
Zorv::ErrorStatus ZrDbLayerTableRecord::setIsLocked(bool on)
{
    return setFlag(this, Locked, on);
}
Zorv::ErrorStatus ZrDbLayerTableRecord::setIsHidden(bool on)
{
    return setFlag(this, Hidden, on);
}
Zorv::ErrorStatus ZrDbLayerTableRecord::setIsPlottable(bool on)
{
    return setFlag(this, NotPlotted, !on);
}
Zorv::ErrorStatus ZrDbLayerTableRecord::setIsReconciled(bool on)
{
    return setFlag(this, NotReconciled, !on);
}
Zorv::ErrorStatus ZrDbLayerTableRecord::setVPDFLT(bool on)
{
    return setFlag(this, FrozenInNewViewports, on);
}

ZrCmColor ZrDbLayerTableRecord::color() const
{
    return data(this).color;
}
ZrCmTransparency ZrDbLayerTableRecord::transparency() const
{
    return data(this).transparency;
}
ZrDbObjectId ZrDbLayerTableRecord::linetypeObjectId() const
{
    return data(this).linetype;
}
ZrDb::LineWeight ZrDbLayerTableRecord::lineWeight() const
{
    return data(this).lineWeight;
}
ZrDbObjectId ZrDbLayerTableRecord::plotStyleNameId() const
{
    return data(this).plotStyle;
}
ZrDbObjectId ZrDbLayerTableRecord::materialId() const
{
    return data(this).material;
}
const ZrString& ZrDbLayerTableRecord::description() const
{
    return data(this).description;
}

Zorv::ErrorStatus ZrDbLayerTableRecord::setColor(const ZrCmColor& color)
{
    if (color.isByLayer() || color.isByBlock() || color.isNone())
        return Zorv::eBadArgument; // a layer's colour is what the others refer to
    return change(this, &Data::color, color);
}
Zorv::ErrorStatus ZrDbLayerTableRecord::setTransparency(const ZrCmTransparency& transparency)
{
    return transparency.isByAlpha() ? change(this, &Data::transparency, transparency) : Zorv::eBadArgument;
}
Zorv::ErrorStatus ZrDbLayerTableRecord::setLinetypeObjectId(ZrDbObjectId linetype)
{
    return linetype.isNull() ? Zorv::eNullId : change(this, &Data::linetype, linetype);
}
Zorv::ErrorStatus ZrDbLayerTableRecord::setLineWeight(ZrDb::LineWeight weight)
{
    const bool usable = zrgiIsValidLineWeight(weight) && (weight >= 0 || weight == ZrDb::kDefaultWidth);
    return usable ? change(this, &Data::lineWeight, weight) : Zorv::eBadArgument;
}
Zorv::ErrorStatus ZrDbLayerTableRecord::setPlotStyleName(ZrDbObjectId style)
{
    return change(this, &Data::plotStyle, style);
}
Zorv::ErrorStatus ZrDbLayerTableRecord::setMaterialId(ZrDbObjectId material)
{
    return change(this, &Data::material, material);
}
Zorv::ErrorStatus ZrDbLayerTableRecord::setDescription(const wchar_t* text)
{
    return change(this, &Data::description, ZrString(text));
}

void ZrDbLayerTableRecord::dwgOutFields(ZrDbDwgFiler* filer) const
{
    ZrDbSymbolTableRecord::dwgOutFields(filer);
    const Data& layer = data(this);
    filer->writeUInt(layer.flags);
    filer->writeColor(layer.color);
    filer->writeUInt(layer.transparency.word());
    filer->writeHardPointerId(layer.linetype);
    filer->writeInt(layer.lineWeight);
    filer->writeHardPointerId(layer.plotStyle);
    filer->writeHardPointerId(layer.material);
    filer->writeText(layer.description);
}

Zorv::ErrorStatus ZrDbLayerTableRecord::dwgInFields(ZrDbDwgFiler* filer)
{
    ZrDbSymbolTableRecord::dwgInFields(filer);
    Data& layer = data(this);
    layer.flags = static_cast<unsigned>(filer->readUInt());
    layer.color = filer->readColor();
    layer.transparency.setWord(static_cast<std::uint32_t>(filer->readUInt()));
    layer.linetype = filer->readHardPointerId();
    layer.lineWeight = static_cast<ZrDb::LineWeight>(filer->readInt());
    layer.plotStyle = filer->readHardPointerId();
    layer.material = filer->readHardPointerId();
    layer.description = filer->readText();
    layer.updateStub();
    return filer->filerStatus();
}
