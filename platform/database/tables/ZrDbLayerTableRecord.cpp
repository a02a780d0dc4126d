#include "database/ZrDbLayerTableRecord.h"

#include <algorithm>

#include "database/field_versions.h"
#include "database/tables/symbol_data.h"
#include "database/ZrDbDwgFiler.h"
#include "database/ZrDbImpDatabase.h"

ZR_RX_CLASS(ZrDbLayerTableRecord, L"ZrDbSymbolTableRecord", zrrxInstantiateClass<ZrDbLayerTableRecord>)
ZR_FIELD_VERSION(ZrDbLayerTableRecord, 2)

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
    std::vector<ZrDbLayerOverride> overrides; // none is empty

    const ZrDbLayerOverride* findOverride(ZrDbObjectId viewport) const
    {
        const auto found = std::ranges::find(overrides, viewport, &ZrDbLayerOverride::viewport);
        return found == overrides.end() ? nullptr : &*found;
    }

    // Whoever opens an entity for writing asks the layer's id, not the layer.
    void updateStub()
    {
        if (ZrDbStub* const layer = stub())
            layer->database()->setLocked(*layer, flags & Locked);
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

// The value in that viewport.
template <class T>
T valueIn(const ZrDbLayerTableRecord* layer, ZrDbObjectId viewport,
          std::optional<T> ZrDbLayerOverride::*field, const T& everywhere, bool& isOverride)
{
    const ZrDbLayerOverride* const found = data(layer).findOverride(viewport);
    isOverride = found && found->*field;
    return isOverride ? *(found->*field) : everywhere;
}

template <class T>
Zorv::ErrorStatus setIn(ZrDbLayerTableRecord* layer, ZrDbObjectId viewport,
                        std::optional<T> ZrDbLayerOverride::*field, const std::optional<T>& value)
{
    ZrDbLayerOverride all{.viewport = viewport};
    if (const ZrDbLayerOverride* const found = data(layer).findOverride(viewport))
        all = *found;
    all.*field = value;
    return layer->setOverrides(all);
}

// A layer's colour is what the others refer to.
bool isUsable(const ZrCmColor& color)
{
    return !color.isByLayer() && !color.isByBlock() && !color.isNone();
}
bool isUsable(ZrDb::LineWeight weight)
{
    return zrgiIsValidLineWeight(weight) && (weight >= 0 || weight == ZrDb::kDefaultWidth);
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
    return isUsable(color) ? change(this, &Data::color, color) : Zorv::eBadArgument;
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
    return isUsable(weight) ? change(this, &Data::lineWeight, weight) : Zorv::eBadArgument;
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

// In single viewports

ZrCmColor ZrDbLayerTableRecord::color(ZrDbObjectId viewport, bool& isOverride) const
{
    return valueIn(this, viewport, &ZrDbLayerOverride::color, color(), isOverride);
}
Zorv::ErrorStatus ZrDbLayerTableRecord::setColor(const ZrCmColor& value, ZrDbObjectId viewport)
{
    return isUsable(value) ? setIn(this, viewport, &ZrDbLayerOverride::color, std::optional(value))
                           : Zorv::eBadArgument;
}
Zorv::ErrorStatus ZrDbLayerTableRecord::removeColorOverride(ZrDbObjectId viewport)
{
    return setIn(this, viewport, &ZrDbLayerOverride::color, {});
}

ZrDbObjectId ZrDbLayerTableRecord::linetypeObjectId(ZrDbObjectId viewport, bool& isOverride) const
{
    return valueIn(this, viewport, &ZrDbLayerOverride::linetype, linetypeObjectId(), isOverride);
}
Zorv::ErrorStatus ZrDbLayerTableRecord::setLinetypeObjectId(ZrDbObjectId value, ZrDbObjectId viewport)
{
    return !value.isNull() ? setIn(this, viewport, &ZrDbLayerOverride::linetype, std::optional(value))
                           : Zorv::eNullId;
}
Zorv::ErrorStatus ZrDbLayerTableRecord::removeLinetypeOverride(ZrDbObjectId viewport)
{
    return setIn(this, viewport, &ZrDbLayerOverride::linetype, {});
}

ZrDb::LineWeight ZrDbLayerTableRecord::lineWeight(ZrDbObjectId viewport, bool& isOverride) const
{
    return valueIn(this, viewport, &ZrDbLayerOverride::lineWeight, lineWeight(), isOverride);
}
Zorv::ErrorStatus ZrDbLayerTableRecord::setLineWeight(ZrDb::LineWeight value, ZrDbObjectId viewport)
{
    return isUsable(value) ? setIn(this, viewport, &ZrDbLayerOverride::lineWeight, std::optional(value))
                           : Zorv::eBadArgument;
}
Zorv::ErrorStatus ZrDbLayerTableRecord::removeLineWeightOverride(ZrDbObjectId viewport)
{
    return setIn(this, viewport, &ZrDbLayerOverride::lineWeight, {});
}

ZrDbObjectId ZrDbLayerTableRecord::plotStyleNameId(ZrDbObjectId viewport, bool& isOverride) const
{
    return valueIn(this, viewport, &ZrDbLayerOverride::plotStyle, plotStyleNameId(), isOverride);
}
Zorv::ErrorStatus ZrDbLayerTableRecord::setPlotStyleName(ZrDbObjectId value, ZrDbObjectId viewport)
{
    return !value.isNull() ? setIn(this, viewport, &ZrDbLayerOverride::plotStyle, std::optional(value))
                           : Zorv::eNullId;
}
Zorv::ErrorStatus ZrDbLayerTableRecord::removePlotStyleOverride(ZrDbObjectId viewport)
{
    return setIn(this, viewport, &ZrDbLayerOverride::plotStyle, {});
}

ZrCmTransparency ZrDbLayerTableRecord::transparency(ZrDbObjectId viewport, bool& isOverride) const
{
    return valueIn(this, viewport, &ZrDbLayerOverride::transparency, transparency(), isOverride);
}
Zorv::ErrorStatus ZrDbLayerTableRecord::setTransparency(const ZrCmTransparency& value, ZrDbObjectId viewport)
{
    return value.isByAlpha() ? setIn(this, viewport, &ZrDbLayerOverride::transparency, std::optional(value))
                             : Zorv::eBadArgument;
}
Zorv::ErrorStatus ZrDbLayerTableRecord::removeTransparencyOverride(ZrDbObjectId viewport)
{
    return setIn(this, viewport, &ZrDbLayerOverride::transparency, {});
}

Zorv::ErrorStatus ZrDbLayerTableRecord::removeViewportOverrides(ZrDbObjectId viewport)
{
    return setOverrides({.viewport = viewport});
}

bool ZrDbLayerTableRecord::hasOverrides(ZrDbObjectId viewport) const
{
    return data(this).findOverride(viewport);
}

bool ZrDbLayerTableRecord::hasAnyOverrides() const
{
    return std::ranges::any_of(overrides(), [](const auto& each) { return !each.viewport.isErased(); });
}

const std::vector<ZrDbLayerOverride>& ZrDbLayerTableRecord::overrides() const
{
    return data(this).overrides;
}

Zorv::ErrorStatus ZrDbLayerTableRecord::setOverrides(const ZrDbLayerOverride& all)
{
    if (all.viewport.isNull())
        return Zorv::eNullId;
    if (all.isEmpty() && !hasOverrides(all.viewport))
        return Zorv::eOk;
    std::vector<ZrDbLayerOverride> others = overrides();
    std::erase_if(others, [&](const ZrDbLayerOverride& each) { return each.viewport == all.viewport; });
    if (!all.isEmpty())
        others.push_back(all);
    return change(this, &Data::overrides, others);
}

// Filing

namespace
{
enum OverrideFlag : unsigned { Colour = 1, Linetype = 2, LineWeight = 4, PlotStyle = 8, Transparency = 16 };

void write(ZrDbDwgFiler& filer, const ZrDbLayerOverride& own)
{
    filer.writeSoftPointerId(own.viewport);
    filer.writeUInt((own.color ? Colour : 0u) | (own.linetype ? Linetype : 0u) |
                    (own.lineWeight ? LineWeight : 0u) | (own.plotStyle ? PlotStyle : 0u) |
                    (own.transparency ? Transparency : 0u));
    if (own.color)
        filer.writeColor(*own.color);
    if (own.linetype)
        filer.writeHardPointerId(*own.linetype);
    if (own.lineWeight)
        filer.writeInt(*own.lineWeight);
    if (own.plotStyle)
        filer.writeHardPointerId(*own.plotStyle);
    if (own.transparency)
        filer.writeUInt(own.transparency->word());
}

// What it refers to may have stayed behind in another drawing.
std::optional<ZrDbObjectId> readReference(ZrDbDwgFiler& filer)
{
    const ZrDbObjectId id = filer.readHardPointerId();
    return id.isNull() ? std::nullopt : std::optional(id);
}

ZrDbLayerOverride readOverride(ZrDbDwgFiler& filer)
{
    ZrDbLayerOverride read{.viewport = filer.readSoftPointerId()};
    const auto flags = static_cast<unsigned>(filer.readUInt());
    if (flags & Colour)
        read.color = filer.readColor();
    if (flags & Linetype)
        read.linetype = readReference(filer);
    if (flags & LineWeight)
        read.lineWeight = static_cast<ZrDb::LineWeight>(filer.readInt());
    if (flags & PlotStyle)
        read.plotStyle = readReference(filer);
    if (flags & Transparency)
        read.transparency.emplace().setWord(static_cast<std::uint32_t>(filer.readUInt()));
    return read;
}
} // namespace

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
    filer->writeUInt(layer.overrides.size());
    for (const ZrDbLayerOverride& each : layer.overrides)
        write(*filer, each);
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
    layer.overrides.clear();
    for (std::uint64_t left = filer->hasFields(desc(), 2) ? filer->readUInt() : 0;
         left > 0 && filer->filerStatus() == Zorv::eOk; --left)
        if (ZrDbLayerOverride each = readOverride(*filer); !each.viewport.isNull() && !each.isEmpty())
            layer.overrides.push_back(std::move(each));
    layer.updateStub();
    return filer->filerStatus();
}
