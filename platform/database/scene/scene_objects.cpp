/*
 * Holds the data of the sun and of five backgrounds, and the functions that read and change it.
 * Each object is made with a data struct of its own, which passes its fields to the filer and to
 * which the accessors cast back. For four of the classes the fields stand in lists that are
 * included several times, with ZR_FIELD meaning something else each time: a member, a step of
 * fields(), a getter with its setter. An entry added to a list thus appears in all of these, and
 * also shifts what is filed.
 */
#include "database/scene_objects.h"

#include <iterator>

#include "database/field_versions.h"
#include "database/filer/field_values.h"
#include "database/held_fields.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbImpObject.h"

// ZrDbBackground has null in place of a maker: its constructors are protected, and only the kinds
// derived from it are created.
ZR_RX_CLASS(ZrDbSun, L"ZrDbObject", zrrxInstantiateClass<ZrDbSun>)
ZR_RX_CLASS(ZrDbBackground, L"ZrDbObject", nullptr)
ZR_RX_CLASS(ZrDbSolidBackground, L"ZrDbBackground", zrrxInstantiateClass<ZrDbSolidBackground>)
ZR_RX_CLASS(ZrDbGroundPlaneBackground, L"ZrDbBackground", zrrxInstantiateClass<ZrDbGroundPlaneBackground>)
ZR_RX_CLASS(ZrDbGradientBackground, L"ZrDbBackground", zrrxInstantiateClass<ZrDbGradientBackground>)
ZR_RX_CLASS(ZrDbImageBackground, L"ZrDbBackground", zrrxInstantiateClass<ZrDbImageBackground>)
ZR_RX_CLASS(ZrDbSkyBackground, L"ZrDbBackground", zrrxInstantiateClass<ZrDbSkyBackground>)
ZR_FIELD_VERSION(ZrDbSun, 2)

using Status = Zorv::ErrorStatus;

namespace
{
// First meaning of the lists: members with their initial values. The structs only declare
// fields(), because its body needs the second meaning.
#define ZR_FIELD(type, getter, setter, initial) type getter = initial;
struct Sun : ZrDbImpObject {
    void fields(zr::Fields& f) override;
#include "database/sun_fields.inc"
    // Outside the list, with accessors of its own; fields() passes on its illumination alone.
    ZrGiSkyParameters sky;
};
struct GroundPlane : ZrDbImpObject {
    void fields(zr::Fields& f) override;
#include "database/ground_plane_fields.inc"
};
struct Gradient : ZrDbImpObject {
    void fields(zr::Fields& f) override;
#include "database/gradient_fields.inc"
};
struct Picture : ZrDbImpObject {
    void fields(zr::Fields& f) override;
#include "database/image_background_fields.inc"
};
#undef ZR_FIELD
struct Sky : ZrDbImpObject {
    void fields(zr::Fields& f) override { f(0, sun); }
    ZrDbObjectId sun;
};
struct Solid : ZrDbImpObject {
    void fields(zr::Fields& f) override { f(0, color); }
    ZrCmColor color = ZrCmEntityColor(0x21, 0x28, 0x30);
};

// Second meaning: one step of fields() for each entry. Moving an entry changes the order in which
// data is read and written.
#define ZR_FIELD(type, getter, setter, initial) f(0, getter);
void Sun::fields(zr::Fields& f)
{
#include "database/sun_fields.inc"
    // Version 1 has no illumination, so it must follow the list, and a sun read from there keeps
    // the initial one.
    if (f.since(ZrDbSun::desc(), 2))
        f(0, sky.illumination);
}
void GroundPlane::fields(zr::Fields& f)
{
#include "database/ground_plane_fields.inc"
}
void Gradient::fields(zr::Fields& f)
{
#include "database/gradient_fields.inc"
}
void Picture::fields(zr::Fields& f)
{
#include "database/image_background_fields.inc"
}
#undef ZR_FIELD

// Data must be the struct that the constructor of the object's class made. Nothing checks this,
// and another one would reach into foreign memory.
template <class Data> Data& data(const ZrDbObject* object)
{
    return static_cast<Data&>(*object->imp());
}
} // namespace

// Each struct made here is the one that the accessors of the same class name in data<>().
ZrDbSun::ZrDbSun() : ZrDbObject(new Sun) {}
ZrDbSolidBackground::ZrDbSolidBackground() : ZrDbBackground(new Solid) {}
ZrDbSkyBackground::ZrDbSkyBackground() : ZrDbBackground(new Sky) {}
ZrDbGroundPlaneBackground::ZrDbGroundPlaneBackground() : ZrDbBackground(new GroundPlane) {}
ZrDbGradientBackground::ZrDbGradientBackground() : ZrDbBackground(new Gradient) {}
ZrDbImageBackground::ZrDbImageBackground() : ZrDbBackground(new Picture) {}

// Third meaning, for the sun: a getter that returns the member itself and a setter that goes
// through zr::changeField.
#define ZR_FIELD(type, getter, setter, initial)                                                              \
    const type& ZrDbSun::getter() const                                                                      \
    {                                                                                                        \
        return data<Sun>(this).getter;                                                                       \
    }                                                                                                        \
    Status ZrDbSun::setter(const type& value)                                                                \
    {                                                                                                        \
        return zr::changeField(this, data<Sun>(this).getter, value);                                         \
    }
#include "database/sun_fields.inc"
#undef ZR_FIELD

// Names that field_functions.inc uses to write the accessors of one class. The next class defines
// them anew, so that file has to undefine them.
#define ZR_CLASS ZrDbGroundPlaneBackground
#define ZR_DATA GroundPlane
#define ZR_FIELDS "database/ground_plane_fields.inc"
#include "database/scene/field_functions.inc"

#define ZR_CLASS ZrDbGradientBackground
#define ZR_DATA Gradient
#define ZR_FIELDS "database/gradient_fields.inc"
#include "database/scene/field_functions.inc"

#define ZR_CLASS ZrDbImageBackground
#define ZR_DATA Picture
#define ZR_FIELDS "database/image_background_fields.inc"
#include "database/scene/field_functions.inc"

ZrString ZrDbImageBackground::activeFileName() const
{
    // Room for 4096 characters with the closing zero; the search is told the size.
    wchar_t found[4096];
    // An empty name is not searched for. Other names are looked up at each call, so the answer
    // follows files that move.
    const bool isFound =
        !imageFilename().empty() && zrdbHostApplicationServices()->findFile(
                                        found, static_cast<int>(std::size(found)), imageFilename(),
                                        database(), ZrDbHostApplicationServices::kPicture) == Zorv::eOk;
    return isFound ? found : ZrString();
}

ZrDbDate ZrDbSun::dateTime() const
{
    return {julianDay(), milliseconds()};
}

Status ZrDbSun::setDateTime(const ZrDbDate& date)
{
    // The day goes first. If it is refused, the milliseconds stay as they were and the caller gets
    // that status.
    const Status status = setJulianDay(date.julianDay());
    return status == Zorv::eOk ? setMilliseconds(date.milliseconds()) : status;
}

const ZrGiSkyParameters& ZrDbSun::skyParameters() const
{
    return data<Sun>(this).sky;
}

Status ZrDbSun::setSkyParameters(const ZrGiSkyParameters& parameters)
{
    return zr::changeField(this, data<Sun>(this).sky, parameters);
}

ZrDbObjectId ZrDbSkyBackground::sunId() const
{
    return data<Sky>(this).sun;
}

Status ZrDbSkyBackground::setSunId(ZrDbObjectId sun)
{
    // Keeps the id as it is given, without looking whether it leads to a sun.
    return zr::changeField(this, data<Sky>(this).sun, sun);
}

const ZrCmColor& ZrDbSolidBackground::colorSolid() const
{
    return data<Solid>(this).color;
}

Status ZrDbSolidBackground::setColorSolid(const ZrCmColor& color)
{
    return zr::changeField(this, data<Solid>(this).color, color);
}
