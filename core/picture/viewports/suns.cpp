#include "viewports/suns.h"

#include "database/open_objects.h"
#include "database/scene_objects.h"
#include "database/ZrDbDatabase.h"
#include "viewports/ZrViewport.h"

namespace
{
SunProperties propertiesOf(const ZrDbSun& sun)
{
    return {
#define ZR_FIELD(type, getter, setter, initial) sun.getter(),
#include "database/sun_fields.inc"
#undef ZR_FIELD
        sun.skyParameters()};
}

void apply(const SunProperties& properties, ZrDbSun& sun)
{
#define ZR_FIELD(type, getter, setter, initial) sun.setter(properties.getter);
#include "database/sun_fields.inc"
#undef ZR_FIELD
    sun.setSkyParameters(properties.skyParameters);
}
} // namespace

ZrDbObjectId newSun(ZrDbDatabase* drawing, ZrDbObjectId like)
{
    if (!drawing)
        return {};
    auto* const made = new ZrDbSun;
    if (const ZrDbObjectPointer<ZrDbSun> model(like); model)
        apply(propertiesOf(*model), *made);
    ZrDbObjectId id;
    if (drawing->addZrDbObject(id, made) != Zorv::eOk) {
        delete made;
        return {};
    }
    made->close();
    return id;
}

bool zredIsEqualSun(const ZrDbSun* a, const ZrDbSun* b)
{
    return propertiesOf(*a) == propertiesOf(*b);
}

Zorv::ErrorStatus zredCopyZrDbSun(const ZrDbSun* source, ZrDbSun* target)
{
    if (!source || !target)
        return Zorv::eNullObject;
    apply(propertiesOf(*source), *target);
    return Zorv::eOk;
}

Zorv::ErrorStatus zredCopyZrDbSun(ZrDbObjectId source, ZrDbObjectId target)
{
    constexpr auto noSun = static_cast<Zorv::ErrorStatus>(600);
    if (source.isNull() || target.isNull())
        return noSun;
    if (source == target)
        return Zorv::eOk;
    const ZrDbObjectPointer<ZrDbSun> from(source), to(target);
    if (!from || !to)
        return from ? to.openStatus() : from.openStatus();
    if (zredIsEqualSun(from, to))
        return Zorv::eOk;
    const Zorv::ErrorStatus status = to->upgradeOpen();
    return status == Zorv::eOk ? zredCopyZrDbSun(from, to) : status;
}

bool CurSunKeeper::getCurSun(const ZrViewport& viewport, SunProperties& properties)
{
    const ZrDbObjectId id = viewport.sunId();
    const ZrDbObjectPointer<ZrDbSun> sun(id);
    if (sun || id.isNull())
        properties = sun ? propertiesOf(*sun) : SunProperties();
    return sun || id.isNull();
}

bool CurSunKeeper::restoreCurSun(ZrViewport& viewport, const SunProperties& properties)
{
    if (viewport.sunId().isNull() && !viewport.setSunOn(true))
        return false;
    const ZrDbObjectPointer<ZrDbSun> sun(viewport.sunId(), ZrDb::kForWrite);
    if (sun)
        apply(properties, *sun);
    return sun;
}
