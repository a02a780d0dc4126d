/*
 * Keeps a layer's state in one Data object: flag bits, plain values and a list of overrides for
 * single viewports. Setters check the value first and then go through change(), which assigns only
 * if the record is open for writing. Viewport setters build a whole ZrDbLayerOverride and give it
 * to setOverrides(), which replaces that viewport's entry, while viewport getters fall back to the
 * layer's own value. The same fields() functions read and write the record; after reading they
 * also drop empty overrides and pass the locked state on to the database.
 */
#include "database/ZrDbLayerTableRecord.h"

#include <algorithm>

#include "database/field_versions.h"
#include "database/held_fields.h"
#include "database/tables/symbol_data.h"
#include "database/ZrDbImpDatabase.h"

ZR_RX_CLASS(ZrDbLayerTableRecord, L"ZrDbSymbolTableRecord", zrrxInstantiateClass<ZrDbLayerTableRecord>)
ZR_FIELD_VERSION(ZrDbLayerTableRecord, 2)

namespace
{

// Bits of Data::flags, which is filed as one number, so a bit must keep its value. NotPlotted and
// NotReconciled store the exception, so that flags == 0 is a plain layer: on, thawed, unlocked,
// plottable and reconciled.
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
    void fields(zr::Fields& f) override;

    unsigned flags = 0;
    ZrCmColor color = ZrCmColor::fromIndex(ZrCm::indexForeground);
    ZrCmTransparency transparency{std::uint8_t{255}};
    ZrDbObjectId linetype, plotStyle, material;
    ZrDb::LineWeight lineWeight = ZrDb::kDefaultWidth;
    ZrString description;
    std::vector<ZrDbLayerOverride> overrides; // none is empty

    // Null if the viewport has no entry. The pointer goes into the vector, so it holds only until
    // overrides is changed.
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

// The constructor gives the base class a Data, which is what makes the cast right. The reference
// is writable even for a const layer, so whoever writes through it has to ask assertWriteEnabled()
// first, as change() does.
Data& data(const ZrDbLayerTableRecord* layer)
{
    return static_cast<Data&>(*layer->imp());
}

// Sets the member that the pointer names. If write access is refused, the member keeps its old
// value and the caller gets the status.
template <class T> Zorv::ErrorStatus change(ZrDbLayerTableRecord* layer, T Data::*field, const T& value)
{
    const Zorv::ErrorStatus status = layer->assertWriteEnabled();
    if (status == Zorv::eOk)
        data(layer).*field = value;
    return status;
}

Zorv::ErrorStatus setFlag(ZrDbLayerTableRecord* layer, Flag flag, bool on)
{
    // The whole word is replaced: from 0x5 (Frozen and Locked), setting Off gives 0xD, and
    // clearing Frozen from that gives 0xC.
    const unsigned flags = data(layer).flags;
    const Zorv::ErrorStatus status = change(layer, &Data::flags, on ? flags | flag : flags & ~flag);
    // Runs for the other flags and after a refused change too; it then passes on the Locked bit as
    // it stands.
    data(layer).updateStub();
    return status;
}

// The value in that viewport.
template <class T>
T valueIn(const ZrDbLayerTableRecord* layer, ZrDbObjectId viewport,
          std::optional<T> ZrDbLayerOverride::*field, const T& everywhere, bool& isOverride)
{
    const ZrDbLayerOverride* const found = data(layer).findOverride(viewport);
    // What counts is whether the entry has this very field. A viewport that overrides just the
    // colour still gets the layer's linetype, with isOverride false.
    isOverride = found && found->*field;
    return isOverride ? *(found->*field) : everywhere;
}

// Changes one field of the viewport's entry and keeps the rest, then hands the whole entry to
// setOverrides(). An empty value takes the override away; if it was the last one, the entry is
// empty and setOverrides() drops it.
template <class T>
Zorv::ErrorStatus setIn(ZrDbLayerTableRecord* layer, ZrDbObjectId viewport,
                        std::optional<T> ZrDbLayerOverride::*field, const std::optional<T>& value)
{
    ZrDbLayerOverride all{.viewport = viewport};
    // Copied, because found points into the list that setOverrides() is going to replace.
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
// Negative weights aren't widths. Of these only kDefaultWidth passes, so that a layer's weight
// doesn't refer to something else in its turn.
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
// This bit is apart from Frozen: setting one leaves the other as it is.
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
// Has to go through setFlag(), which tells the stub. Writing Data::flags alone would leave the
// stub with the old state.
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
    // Inverted, as the bit stores the exception: true clears NotPlotted.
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

// The value is checked before the write access, so an unusable colour gives eBadArgument even if
// the layer is open just for reading. The other checked setters do the same.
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
// A null id is accepted here and in setMaterialId(), unlike for the linetype.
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
    // isOverride is set in either case, so the caller needn't give it a value first.
    return valueIn(this, viewport, &ZrDbLayerOverride::color, color(), isOverride);
}
Zorv::ErrorStatus ZrDbLayerTableRecord::setColor(const ZrCmColor& value, ZrDbObjectId viewport)
{
    return isUsable(value) ? setIn(this, viewport, &ZrDbLayerOverride::color, std::optional(value))
                           : Zorv::eBadArgument;
}
Zorv::ErrorStatus ZrDbLayerTableRecord::removeColorOverride(ZrDbObjectId viewport)
{
    // The empty optional clears the field. If the viewport has no entry, this ends in
    // setOverrides() with eOk and changes nothing.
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
// Null is refused here, though not for the layer as a whole: in an override, filing takes a null
// plot style for a lost one and drops it.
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
    // An entry with nothing but its viewport is empty, so setOverrides() erases the old one and
    // adds none.
    return setOverrides({.viewport = viewport});
}

bool ZrDbLayerTableRecord::hasOverrides(ZrDbObjectId viewport) const
{
    return data(this).findOverride(viewport);
}

// Entries of erased viewports don't count, so this may be false while overrides() has some.
bool ZrDbLayerTableRecord::hasAnyOverrides() const
{
    return std::ranges::any_of(overrides(), [](const auto& each) { return !each.viewport.isErased(); });
}

const std::vector<ZrDbLayerOverride>& ZrDbLayerTableRecord::overrides() const
{
    return data(this).overrides;
}

// Replaces all that one viewport overrides. The old entry is erased and the new one goes to the
// end, which keeps one entry per viewport and none that is empty.
Zorv::ErrorStatus ZrDbLayerTableRecord::setOverrides(const ZrDbLayerOverride& all)
{
    if (all.viewport.isNull())
        return Zorv::eNullId;
    // Nothing to take away, so the layer needn't even be open for writing.
    if (all.isEmpty() && !hasOverrides(all.viewport))
        return Zorv::eOk;
    // Work on a copy leaves the present list whole if writing is refused. It also allows all to be
    // a reference into overrides() itself, since that list stays as it is until change() assigns
    // it.
    std::vector<ZrDbLayerOverride> others = overrides();
    std::erase_if(others, [&](const ZrDbLayerOverride& each) { return each.viewport == all.viewport; });
    if (!all.isEmpty())
        others.push_back(all);
    return change(this, &Data::overrides, others);
}

// Filing

// What it refers to may have stayed behind in another drawing.
static void dropLost(std::optional<ZrDbObjectId>& reference)
{
    // A null id would otherwise still count as an override, and valueIn() would return it instead
    // of the layer's own value.
    if (reference && reference->isNull())
        reference.reset();
}

// Files the viewport, a mask of the fields that are set, and then just those fields. The order in
// forAll gives the bits: colour 1, linetype 2, line weight 4, plot style 8, transparency 16.
// Colour and line weight together file the mask 5 and two values. Another order would misread
// drawings that are already filed.
static void fields(zr::Fields& f, ZrDbLayerOverride& own)
{
    f(zr::watched(), own.viewport);
    int number = 0, has = 0;
    const auto each = [&](auto& value) { has |= value ? 1 << number : 0, ++number; };
    const auto forAll = [&](const auto& take) {
        take(own.color), take(own.linetype), take(own.lineWeight), take(own.plotStyle),
            take(own.transparency);
    };
    // On reading, these are the bits of what own held before; count() then puts the filed mask in
    // their place.
    forAll(each);
    f.count(0, has);
    number = 0;
    forAll([&](auto& value) {
        // The number goes up for a missing field too, so the next one tests its own bit. With the
        // mask 5, linetype is reset and line weight still finds bit 2.
        if (!(has >> number++ & 1))
            return value.reset();
        // On reading there may be no value yet to read into. On writing, a set bit means there is
        // one.
        if (!value)
            value.emplace();
        f(0, *value);
    });
    // Comes after the values, so that the mask still agrees with the values that follow it.
    dropLost(own.linetype);
    dropLost(own.plotStyle);
}

// Reading and writing make the same calls, so their order is the layout of the record. A new value
// belongs at the end, behind a check for a higher version.
void Data::fields(zr::Fields& f)
{
    ZrDbImpSymbolTableRecord::fields(f);
    f.count(0, flags);
    f(0, color);
    f(0, transparency);
    f(0, linetype);
    f(0, lineWeight);
    f(0, plotStyle);
    f(0, material);
    f(0, description);
    // Version 1 records end before this list. The :: is needed because plain fields would find the
    // member function here.
    if (f.since(ZrDbLayerTableRecord::desc(), 2))
        f.list(overrides, [&](ZrDbLayerOverride& each) { ::fields(f, each); });
    if (!f.reads())
        return;
    // Reading can leave an entry without a viewport or, after dropLost(), without a field.
    // hasOverrides() relies on there being no empty ones.
    std::erase_if(overrides,
                  [](const ZrDbLayerOverride& each) { return each.viewport.isNull() || each.isEmpty(); });
    // The flags were read straight into Data, past setFlag(), so the stub has to be told here.
    updateStub();
}
