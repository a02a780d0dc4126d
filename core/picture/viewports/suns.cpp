/*
 * Carries a sun between the drawing's object and plain SunProperties, and works out from its date,
 * its clock and the drawing's place where its light comes from. propertiesOf and apply are the two
 * halves of copying, comparing and restoring, so a field added to sun_fields.inc takes part in
 * them without further changes. The sky parameters are not in that list and are carried by hand
 * beside it.
 */
#include "viewports/suns.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "database/open_objects.h"
#include "database/scene_objects.h"
#include "database/ZrDbDatabase.h"
#include "viewports/ZrViewport.h"

namespace
{
SunProperties propertiesOf(const ZrDbSun& sun)
{
    // Values are matched by position, so the sky parameters have to stay last here and in
    // SunProperties.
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
    // Until the drawing accepts the new sun it is ours to delete; afterwards the drawing owns it
    // and it is only closed. A model that can't be opened leaves the constructor's values.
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

namespace
{
constexpr double degree = std::numbers::pi / 180;

struct Angles {
    double altitude, azimuth; // radians; clockwise from north
};

// Good to a degree or so, which nobody sees.
Angles anglesOf(const ZrDbSun& sun, const ZrDbDatabase& drawing)
{
    constexpr double hour = 3'600'000, midsummer = 172, daysOfYear = 365.2422, tilt = 23.44;
    constexpr int firstOfJanuary2000 = 2451545, noon = 12, minutesOfZone = 1000;
    const bool hasDate = sun.julianDay();
    // Dates before 2000 give a negative remainder, which does no harm: the sine below repeats with
    // the same year.
    const double day = hasDate ? std::fmod(sun.julianDay() - firstOfJanuary2000, daysOfYear) : midsummer;
    const int zone = drawing.timezone();
    const double offset = zone / minutesOfZone + zone % minutesOfZone / 600.; // 5300 is half past five
    const double clock = hasDate ? sun.milliseconds() / hour - sun.isDayLightSavingsOn() : noon;
    // Zone time becomes time by the sun, 15 degrees of longitude to the hour. 13:00 with daylight
    // saving, an offset of 1 and 15 degrees east give 13 - 1 - 1 + 1 = 12.
    const double solar = hasDate ? clock - offset + drawing.longitude() / 15 : noon;
    // Zero at day 81. Midsummer is (172 - 81) / 365.2422, a quarter of a year later, and so has
    // the full 23.44 degrees.
    const double declination = tilt * degree * std::sin(2 * std::numbers::pi * (day - 81) / daysOfYear);
    const double turned = 15 * degree * (solar - noon), latitude = drawing.latitude() * degree;
    const double up = std::sin(latitude) * std::sin(declination) +
                      std::cos(latitude) * std::cos(declination) * std::cos(turned);
    const double east = -std::cos(declination) * std::sin(turned),
                 north = std::cos(latitude) * std::sin(declination) -
                         std::sin(latitude) * std::cos(declination) * std::cos(turned);
    // Rounding can carry the sine just past 1, where asin has no result.
    return {std::asin(std::clamp(up, -1., 1.)), std::atan2(east, north)};
}
} // namespace

ZrGeVector3d towardsSun(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbSun> sun(id);
    const ZrDbDatabase* const drawing = sun ? sun->database() : nullptr;
    Angles seen{45 * degree, 180 * degree};
    if (drawing)
        seen = anglesOf(*sun, *drawing);
    const double azimuth = seen.azimuth + (drawing ? drawing->northdirection() : 0);
    return {std::cos(seen.altitude) * std::sin(azimuth), std::cos(seen.altitude) * std::cos(azimuth),
            std::sin(seen.altitude)};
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
    // Both are open for reading only so far; a real difference is needed before the target is
    // opened for writing.
    if (zredIsEqualSun(from, to))
        return Zorv::eOk;
    const Zorv::ErrorStatus status = to->upgradeOpen();
    return status == Zorv::eOk ? zredCopyZrDbSun(from, to) : status;
}

bool CurSunKeeper::getCurSun(const ZrViewport& viewport, SunProperties& properties)
{
    const ZrDbObjectId id = viewport.sunId();
    const ZrDbObjectPointer<ZrDbSun> sun(id);
    // An id that isn't null but can't be opened leaves the properties untouched and gives false.
    if (sun || id.isNull())
        properties = sun ? propertiesOf(*sun) : SunProperties();
    return sun || id.isNull();
}

bool CurSunKeeper::restoreCurSun(ZrViewport& viewport, const SunProperties& properties)
{
    const ZrDbObjectPointer<ZrDbSun> sun(ownSun(viewport), ZrDb::kForWrite);
    if (sun)
        apply(properties, *sun);
    return sun;
}
