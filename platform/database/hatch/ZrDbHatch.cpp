// The values of hatches, and how they are stored.
#include "database/ZrDbHatch.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "database/editor_hooks.h"
#include "database/entity/setters.h"
#include "database/field_versions.h"
#include "database/fields/field_code.h"
#include "database/filer/objects_within.h"
#include "database/hatch/curve_filing.h"
#include "database/held_fields.h"
#include "database/needed_fields.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbImpHatch.h"
#include "gi/colour_mixing.h"
#include "runtime/units.h"

// Goes up with each value appended to fields(): pastOfBoundary() handles what versions 2 to 7
// brought, and hasBorder is there since 8.
ZR_FIELD_VERSION(ZrDbHatch, 8)
ZR_RX_CLASS(ZrDbHatch, L"ZrDbEntity", zrrxInstantiateClass<ZrDbHatch>, 0, L"HATCH")

using Status = Zorv::ErrorStatus;

// The cast holds because the constructor here supplies a ZrDbImpHatch. A const hatch still yields
// writable data, so changes belong inside zr::change or after assertWriteEnabled.
static ZrDbImpHatch& data(const ZrDbHatch* hatch)
{
    return static_cast<ZrDbImpHatch&>(*hatch->imp());
}

ZrDbHatch::ZrDbHatch() : ZrDbEntity(new ZrDbImpHatch) {}

ZrDbImpHatch* ZrDbHatch::impHatch() const
{
    return &data(this);
}

#define ZR_VALUE(Type, getter, setter, field, isValid)                                                       \
    Type ZrDbHatch::getter() const                                                                           \
    {                                                                                                        \
        return static_cast<Type>(data(this).field);                                                          \
    }                                                                                                        \
    Status ZrDbHatch::setter(Type value)                                                                     \
    {                                                                                                        \
        return zr::change(this, isValid, [&] { data(this).field = value; });                                 \
    }
// Scale, angle and doubling are stored as numbers only: the pattern lines stay as they are until
// setPattern or zr::movePattern is called. Range tests such as value >= 0 && value <= 1 also turn
// NaN away, as comparisons with it are false.
ZR_VALUE(double, elevation, setElevation, elevation, std::isfinite(value))
ZR_VALUE(double, patternScale, setPatternScale, patternScale, std::isfinite(value) && value > 0)
ZR_VALUE(double, patternAngle, setPatternAngle, patternAngle, std::isfinite(value))
ZR_VALUE(bool, patternDouble, setPatternDouble, isDouble, true)
ZR_VALUE(ZrDbHatch::HatchStyle, hatchStyle, setHatchStyle, style, value >= kNormal && value <= kIgnore)
ZR_VALUE(ZrDbHatch::HatchObjectType, hatchObjectType, setHatchObjectType, gradient.isUsed, true)
ZR_VALUE(double, gradientAngle, setGradientAngle, gradient.angle, std::isfinite(value))
ZR_VALUE(float, gradientShift, setGradientShift, gradient.shift, value >= 0 && value <= 1)
ZR_VALUE(bool, gradientOneColorMode, setGradientOneColorMode, gradient.isOneColor, true)
ZR_VALUE(float, getShadeTintValue, setShadeTintValue, gradient.tint, value >= 0 && value <= 1)
ZR_VALUE(bool, associative, setAssociative, isAssociative, true)
#undef ZR_VALUE

ZrGeVector3d ZrDbHatch::normal() const
{
    return data(this).extruded.normal();
}
Status ZrDbHatch::setNormal(const ZrGeVector3d& normal)
{
    return zr::setNormal(this, data(this).extruded, normal);
}

ZrDbHatch::HatchPatternType ZrDbHatch::patternType() const
{
    return static_cast<HatchPatternType>(data(this).patternType);
}
const ZrString& ZrDbHatch::patternName() const
{
    return data(this).patternName;
}
int ZrDbHatch::numPatternDefinitions() const
{
    return static_cast<int>(data(this).lines.size());
}
bool ZrDbHatch::isSolidFill() const
{
    return data(this).isSolid;
}

// Builds the lines from the scale, angle, doubling and origin that the hatch has now, so those are
// set first. Lookup and placing work on local values; when the pattern can't be found or read, the
// hatch keeps its old one. A solid fill gets no lines, and a user-defined pattern needs a name
// too, though _USER is stored instead.
Status ZrDbHatch::setPattern(HatchPatternType type, const wchar_t* name)
{
    if (!name || !*name || type < kUserDefined || type > kCustomDefined)
        return Zorv::eBadArgument;
    ZrString plain(name);
    // _ANSI31,_I becomes _ANSI31 here and ANSI31 after the loop below; without a comma the whole
    // name stays.
    plain = plain.substr(0, plain.find(L',')); // an island style may follow
    while (plain.starts_with(L"_") || plain.starts_with(L"*"))
        plain = plain.substr(1);
    const ZrDbImpHatch& hatch = data(this);
    const bool isSolid = type != kUserDefined && plain.equalsNoCase(L"SOLID");
    ZrDbHatchLines lines;
    if (type == kUserDefined)
        lines = zr::evenLines(hatch.patternScale, hatch.patternAngle, hatch.isDouble, hatch.origin);
    else if (!isSolid) {
        const ZrDbDatabase* const own = database();
        bool isOfItsOwnFile = false;
        zr::PatternReading reading = zr::findHatchPattern(
            plain, own ? own : zrdbHostApplicationServices()->workingDatabase(), isOfItsOwnFile);
        if (reading.fault != zr::PatternFault::None)
            return reading.fault == zr::PatternFault::NoFile || reading.fault == zr::PatternFault::NotFound
                       ? Zorv::eKeyNotFound
                       : Zorv::eUnreadable;
        // Neither name, angle nor scale tell that a hatch was mirrored, but its lines do.
        if (plain.equalsNoCase(hatch.patternName) && zr::isMirrored(hatch.lines, reading.lines))
            reading.lines = zr::mirrored(std::move(reading.lines));
        lines =
            zr::placedPattern(std::move(reading.lines), hatch.patternScale, hatch.patternAngle, hatch.origin);
    }
    return zr::change(this, true, [&] {
        data(this).patternType = type;
        data(this).patternName = type == kUserDefined ? ZrString(L"_USER") : plain;
        data(this).isSolid = isSolid;
        data(this).lines = std::move(lines);
    });
}

zr::PatternPlace zr::placeOf(const ZrDbHatch& hatch)
{
    return {hatch.patternScale(), hatch.patternAngle(), hatch.originPoint()};
}

// Call it after the new scale, angle or origin is set, with the place from before. The existing
// lines are moved, which needs no lookup of the pattern; setPattern builds them anew only when
// there are none or the old scale isn't above 0, NaN included, hence the negated test.
Status zr::movePattern(ZrDbHatch& hatch, const PatternPlace& from)
{
    ZrDbImpHatch& its = data(&hatch);
    if (its.isSolid || its.gradient.isUsed)
        return Zorv::eOk;
    if (its.lines.empty() || !(from.scale > 0))
        return hatch.setPattern(hatch.patternType(), ZrString(its.patternName).c_str());
    return change(&hatch, true, [&] {
        its.lines = movedPattern(std::move(its.lines), from, placeOf(hatch));
        // Doubling may have changed as well: a user-defined pattern has two lines when doubled,
        // else one, and crossLines is called when the count differs.
        if (its.patternType == ZrDbHatch::kUserDefined && its.lines.size() != (its.isDouble ? 2 : 1))
            crossLines(its.lines, its.isDouble, its.origin);
    });
}

// Corrects a scale that doesn't fit the pattern as it is found here. The spacing of the stored
// lines over that of the found ones gives the scale really used; if that is about patternScale
// times or divided by inch, it replaces the value. The lines stay, since setPatternScale stores
// just the number.
void zr::useScaleOfMeasurement(ZrDbHatch& hatch)
{
    constexpr double rounding = 0.02; // of patterns in whole millimetres
    const ZrDbImpHatch& its = data(&hatch);
    if (its.patternType == ZrDbHatch::kUserDefined || its.lines.empty())
        return;
    bool isOfItsOwnFile = false;
    const ZrDbHatchLines here = findHatchPattern(its.patternName, hatch.database(), isOfItsOwnFile).lines;
    if (here.empty())
        return;
    const auto distance = [](const ZrGiHatchPattern::Line& line) {
        return std::hypot(line.offsetX, line.offsetY);
    };
    const double scale = distance(its.lines.front()) / distance(here.front());
    for (const double larger : {its.patternScale * inch, its.patternScale / inch})
        if (std::abs(scale / larger - 1) < rounding) {
            hatch.setPatternScale(larger);
            return;
        }
}

ZrGePoint2d ZrDbHatch::originPoint() const
{
    return data(this).origin;
}
Status ZrDbHatch::setOriginPoint(double x, double y)
{
    return zr::setValue(this, data(this).origin, ZrGePoint2d(x, y));
}

ZrCmColor ZrDbHatch::backgroundColor() const
{
    return data(this).background;
}
Status ZrDbHatch::setBackgroundColor(const ZrCmColor& color)
{
    return zr::change(this, true, [&] { data(this).background = color; });
}

// Gradients

const ZrString& ZrDbHatch::gradientName() const
{
    return data(this).gradient.name;
}

Status ZrDbHatch::setGradient(int type, const wchar_t* name)
{
    // A null name is compared as empty. The spelling from the table is what gets stored, whatever
    // case was passed. No match leaves found at the table's end, so it is dereferenced only inside
    // the change.
    const auto* const found =
        std::find_if(std::begin(zr::gradientNames), std::end(zr::gradientNames),
                     [&](const wchar_t* known) { return ZrString(known).equalsNoCase(name ? name : L""); });
    return zr::change(this, type == 0 && found != std::end(zr::gradientNames),
                      [&] { data(this).gradient.name = *found; });
}

// Both arrays need room for two entries, as count is only written, not read. The values are the
// places 0 and 1, the same that setGradientColors demands.
void ZrDbHatch::getGradientColors(unsigned& count, ZrCmColor* colors, float* values) const
{
    count = 2;
    for (int i = 0; i < 2; ++i) {
        colors[i] = data(this).gradient.colors[i];
        values[i] = static_cast<float>(i);
    }
}

Status ZrDbHatch::setGradientColors(unsigned count, const ZrCmColor* colors, const float* values)
{
    return zr::change(this, count == 2 && colors && values && values[0] == 0 && values[1] == 1,
                      [&] { std::copy_n(colors, 2, data(this).gradient.colors); });
}

// setShadeTintValue goes first: it checks the range, and the second colour is then written
// directly, without zr::change.
Status ZrDbHatch::setShadeTintValueAndColor2(float value)
{
    const Status status = setShadeTintValue(value);
    if (status != Zorv::eOk)
        return status;
    ZrCmColor* const colors = data(this).gradient.colors;
    colors[1] = zr::withLightness(colors[0].entityColor(), value);
    return status;
}

// Loops

int ZrDbHatch::numLoops() const
{
    return static_cast<int>(data(this).loops.size());
}

// Null for an index out of range, which callers test. The pointer goes into the vector of loops,
// so it must not be kept while loops are added or removed.
static const ZrDbHatchLoop* loopAt(const ZrDbHatch* hatch, int index)
{
    return index >= 0 && index < hatch->numLoops() ? &data(hatch).loops[static_cast<std::size_t>(index)]
                                                   : nullptr;
}

int ZrDbHatch::loopTypeAt(int index) const
{
    const ZrDbHatchLoop* const loop = loopAt(this, index);
    return loop ? loop->type : 0;
}

Status ZrDbHatch::appendLoop(int type, const ZrDbObjectIdArray& objects)
{
    return insertLoopAt(numLoops(), type, objects);
}

Status ZrDbHatch::insertLoopAt(int index, int type, const ZrDbObjectIdArray& objects)
{
    if (index < 0 || index > numLoops())
        return Zorv::eBadIndex;
    // Keeps the entities open until the loop is built, as the next array holds bare pointers to
    // them. One that can't be opened ends the call before the hatch has changed.
    std::vector<ZrDbObjectPointer<ZrDbEntity>> open;
    ZrArray<const ZrDbEntity*> entities;
    for (const ZrDbObjectId id : objects) {
        open.emplace_back(id);
        if (!open.back())
            return open.back().openStatus();
        entities.append(open.back().object());
    }
    // Tested here because the loops are changed without zr::change.
    if (const Status status = assertWriteEnabled(); status != Zorv::eOk)
        return status;
    auto& loops = data(this).loops;
    const auto before = static_cast<std::ptrdiff_t>(loops.size());
    const Status status = data(this).appendLoop2(entities, type, associative());
    // New loops come at the end and are turned into place, however many were added: A B C with D
    // added at index 1 becomes A D B C. If none was added, nothing moves.
    std::rotate(loops.begin() + index, loops.begin() + before, loops.end());
    return status;
}

Status ZrDbHatch::appendLoop(int type, const ZrArray<ZrGePoint2d>& vertices, const ZrArray<double>& bulges)
{
    ZrDbHatchLoop loop;
    loop.type = type | kPolyline;
    loop.points.assign(vertices.begin(), vertices.end());
    // Bulges that are all 0 aren't kept, so an empty list means straight sides, and the length
    // test below applies only when one differs from 0.
    if (std::any_of(bulges.begin(), bulges.end(), [](double bulge) { return bulge != 0; }))
        loop.bulges.assign(bulges.begin(), bulges.end());
    const bool isValid =
        (loop.bulges.empty() || loop.bulges.size() == loop.points.size()) &&
        std::all_of(vertices.begin(), vertices.end(),
                    [](ZrGePoint2d point) { return zr::isFinite(point); }) &&
        std::all_of(bulges.begin(), bulges.end(), [](double bulge) { return std::isfinite(bulge); });
    // Two results are joined: zr::change reports a refused change, inserted what came of the
    // insertion itself. Without the second, a loop turned down there would look added.
    Status inserted = Zorv::eOk;
    const Status status =
        zr::change(this, isValid, [&] { inserted = data(this).insertLoopAt(numLoops(), std::move(loop)); });
    return status == Zorv::eOk ? inserted : status;
}

Status ZrDbHatch::removeLoopAt(int index)
{
    if (!loopAt(this, index))
        return Zorv::eBadIndex;
    return zr::change(this, true, [&] { data(this).loops.erase(data(this).loops.begin() + index); });
}

Status ZrDbHatch::getLoopAt(int index, int& type, ZrArray<ZrGePoint2d>& vertices,
                            ZrArray<double>& bulges) const
{
    const ZrDbHatchLoop* const loop = loopAt(this, index);
    if (!loop)
        return Zorv::eBadIndex;
    type = loop->type;
    // Loops without points have no vertices to give, though type is already set by then.
    if (loop->points.empty())
        return Zorv::eNotApplicable;
    for (std::size_t i = 0; i < loop->count(); ++i) {
        vertices.append(loop->points[i]);
        bulges.append(loop->bulge(i));
    }
    return Zorv::eOk;
}

std::vector<std::unique_ptr<ZrGeCurve2d>> ZrDbHatch::loopCurvesAt(int index) const
{
    std::vector<std::unique_ptr<ZrGeCurve2d>> curves;
    const ZrDbHatchLoop* const loop = loopAt(this, index);
    // The caller gets copies that it owns; a bad index gives an empty list, and pieces without a
    // curve are skipped.
    for (std::size_t i = 0; loop && i < loop->count(); ++i)
        if (const ZrDbHatchLoop::Curve curve = loop->piece(i))
            curves.emplace_back(curve->copy());
    return curves;
}

// What it follows

Status ZrDbHatch::getAssocObjIds(ZrDbObjectIdArray& ids) const
{
    // Starts from what the caller's array already holds, so ids are added without repeats: with A
    // in it and sources A, B, B, only B is appended.
    std::set<ZrDbObjectId> known(ids.begin(), ids.end());
    for (const ZrDbHatchLoop& loop : data(this).loops)
        for (const ZrDbObjectId source : loop.sources)
            if (known.insert(source).second)
                ids.append(source);
    return Zorv::eOk;
}

Status ZrDbHatch::getAssocObjIdsAt(int loop, ZrDbObjectIdArray& ids) const
{
    const ZrDbHatchLoop* const found = loopAt(this, loop);
    if (!found)
        return Zorv::eBadIndex;
    ids.append(found->sources);
    return Zorv::eOk;
}

Status ZrDbHatch::setAssocObjIdsAt(int loop, const ZrDbObjectIdArray& ids)
{
    if (!loopAt(this, loop))
        return Zorv::eBadIndex;
    return zr::change(this, true, [&] { data(this).loops[static_cast<std::size_t>(loop)].sources = ids; });
}

Status ZrDbHatch::removeAssocObjIds()
{
    return zr::change(this, true, [&] {
        for (ZrDbHatchLoop& loop : data(this).loops)
            loop.sources.clear();
    });
}

void zrdbWatchBoundary(ZrDbObjectId id)
{
    // Stays empty when the hatch can't be opened or isn't associative, and followObjects then gets
    // no boundary objects at all.
    ZrDbObjectIdArray boundary;
    if (const ZrDbObjectPointer<ZrDbHatch> hatch(id); hatch && hatch->associative())
        hatch->getAssocObjIds(boundary);
    zr::followObjects(id, boundary);
}

// The editor waits until the command has ended: it may move the hatch, too.
void ZrDbHatch::watchedModified(const ZrDbObject* object)
{
    // The hook may be null, and a hatch that isn't associative tells nothing. Ids are passed, not
    // pointers, so they can be kept until the command has ended.
    if (const auto tell = zrdbEditorHooks().hatchBoundaryChanged; tell && associative())
        tell(objectId(), object->objectId());
}
void ZrDbHatch::watchedErased(const ZrDbObject* object, bool)
{
    watchedModified(object);
}

// The order matters: boundaries are refreshed first, then the loops' geometry is checked, and only
// loops that pass get their roles and the area test. Density comes last: more than ten million
// estimated lines give eHatchTooDense, exactly that many are still accepted.
Status ZrDbHatch::evaluateHatch(bool rebuildLoops)
{
    constexpr double mostLines = 1e7; // which no setting allows to be drawn
    if (const Status status = assertWriteEnabled(); status != Zorv::eOk)
        return status;
    ZrDbImpHatch& hatch = data(this);
    if (rebuildLoops && associative())
        hatch.updateHatchBoundary(); // as far as it can
    if (const Status status = hatch.checkLoopsGeometry(); status != Zorv::eOk)
        return status;
    hatch.markLoopRoles();
    if (!hatch.hasArea())
        return Zorv::eNotApplicable;
    return hatch.estimateNumHatchLines() > mostLines ? Zorv::eHatchTooDense : Zorv::eOk;
}

Status ZrDbHatch::getArea(double& area) const
{
    // Written even when there are no loops, so the status tells whether it means anything.
    area = data(this).area();
    return numLoops() ? Zorv::eOk : Zorv::eNotApplicable;
}

int ZrDbHatch::numSeedPoints() const
{
    return static_cast<int>(data(this).seedPoints.size());
}
Status ZrDbHatch::getSeedPointAt(int index, ZrGePoint2d& point) const
{
    if (index < 0 || index >= numSeedPoints())
        return Zorv::eBadIndex;
    point = data(this).seedPoints[static_cast<std::size_t>(index)];
    return Zorv::eOk;
}

// Filing

static void fields(zr::Fields& f, ZrDbHatchLoop& loop)
{
    // Reading and writing run through the same calls, so their order is the stored format. The
    // points come before the bulges because, when reading, their count is the number of bulges to
    // expect.
    f(0, loop.type);
    f.packed(loop.points);
    bool hasBulges = !loop.bulges.empty();
    f(0, hasBulges);
    if (f.reads())
        loop.bulges.resize(hasBulges ? loop.points.size() : 0);
    for (double& bulge : loop.bulges)
        f(0, bulge);
    // A curve that can't be read makes f refuse the data, because writing dereferences each curve.
    f.list(loop.curves, [&](ZrDbHatchLoop::Curve& curve) {
        if (!f.reads())
            zr::writeCurve(*f.filer(), *curve);
        else if (curve = zr::readCurve(*f.filer()); !curve)
            f.refuse();
    });
    f(zr::watched(), loop.sources);
}

static void fields(zr::Fields& f, ZrGiHatchPattern::Line& line)
{
    for (double* const value : {&line.angle, &line.baseX, &line.baseY, &line.offsetX, &line.offsetY})
        f(0, *value);
    f.packed(line.dashes);
}

// What hatches once knew of their boundary's past: nothing needs it any more.
static void pastOfBoundary(zr::Fields& f)
{
    // When reading, these values go into locals and are dropped, in the order of their versions;
    // skipping one would leave the reader at the wrong place for hasBorder. When writing, the
    // lists are empty.
    constexpr int lostLoops = 2, wholeLoops = 3, view = 4, hiddenLayers = 5, shownEdges = 6, coveredParts = 7;
    const auto has = [&](int version) { return f.since(ZrDbHatch::desc(), version); };
    for (const int version : {lostLoops, wholeLoops})
        if (std::vector<ZrDbHatchLoop> none; has(version))
            f.list(none, [&](ZrDbHatchLoop& loop) { fields(f, loop); });
    if (ZrDbObjectId none; has(view))
        f(zr::watched(), none);
    if (ZrDbObjectIdArray none; has(hiddenLayers))
        f(zr::watched(), none);
    for (const int version : {shownEdges, coveredParts})
        if (std::vector<ZrDbObjectId> none; has(version))
            f.list(none, [&](ZrDbObjectId& reference) {
                std::uint64_t handle = 0;
                bool flag = false;
                std::vector<std::uint64_t> path;
                f(zr::watched(), reference);
                f.list(path, [&](std::uint64_t& each) { f(0, each); });
                f(0, handle);
                zr::dropWithin(*f.filer());
                f(0, flag);
            });
}

// Given for versions 2 to 7 below: their values aren't kept, so no hatch has them.
static bool hasPast(const ZrDbHatch&)
{
    return false;
}
static bool hasBorder(const ZrDbHatch& hatch)
{
    return data(&hatch).hasBorder;
}
ZR_FIELDS_OF_SOME(ZrDbHatch, 2, hasPast)
ZR_FIELDS_OF_SOME(ZrDbHatch, 3, hasPast)
ZR_FIELDS_OF_SOME(ZrDbHatch, 4, hasPast)
ZR_FIELDS_OF_SOME(ZrDbHatch, 5, hasPast)
ZR_FIELDS_OF_SOME(ZrDbHatch, 6, hasPast)
ZR_FIELDS_OF_SOME(ZrDbHatch, 7, hasPast)
ZR_FIELDS_OF_SOME(ZrDbHatch, 8, hasBorder)

void ZrDbImpHatch::fields(zr::Fields& f)
{
    // Entity values come first, then the hatch's own in a fixed order. A new value goes to the end
    // behind a since() test, or stored hatches would be read out of step.
    ZrDbImpEntity::fields(f);
    f(0, extruded);
    f(0, elevation);
    f(0, patternType);
    f(0, patternName);
    f(0, patternScale);
    f(0, patternAngle);
    f(0, isDouble);
    f(0, isSolid);
    f(0, isAssociative);
    f(0, style);
    f(0, origin);
    f(0, background);
    f.list(lines, [&](ZrGiHatchPattern::Line& line) { ::fields(f, line); });
    f(0, gradient.isUsed);
    f(0, gradient.name);
    f(0, gradient.angle);
    f(0, gradient.shift);
    f(0, gradient.tint);
    f(0, gradient.isOneColor);
    for (ZrCmColor& color : gradient.colors)
        f(0, color);
    f.packed(seedPoints);
    f.list(loops, [&](ZrDbHatchLoop& loop) { ::fields(f, loop); });
    pastOfBoundary(f);
    if (f.since(ZrDbHatch::desc(), 8))
        f(0, hasBorder);
    if (!f.reads())
        return;
    // Stored numbers may lie outside the enums that the getters cast to: 7 becomes 2 and -1
    // becomes 0.
    patternType = std::clamp(patternType, 0, 2);
    style = std::clamp(style, 0, 2);
}
