// Between a viewport and what the drawing keeps of it: a record for a tile, an entity in a layout.
#include "viewports/stored_view.h"

#include <algorithm>
#include <cmath>
#include <tuple>
#include <utility>

#include "application/current_drawing.h"
#include "database/open_objects.h"
#include "database/symbol_tables.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbUCSTableRecord.h"
#include "database/ZrDbViewport.h"
#include "database/ZrDbViewportTableRecord.h"
#include "gi/colour.h"
#include "pal/Settings.h"
#include "viewports/private/viewport_state.h"
#include "viewports/viewport_ucs.h"

namespace
{
// Bits of the ucsIcon setting; readShared and writeShared must use them alike.
constexpr short kIconOn = 1, kIconAtOrigin = 2, kIconLocked = 4;

// Joins the bits whose condition holds: {true, 1}, {false, 2}, {true, 4} make 5.
short bits(std::initializer_list<std::pair<bool, short>> flags)
{
    short word = 0;
    for (const auto& [isSet, bit] : flags)
        word = static_cast<short>(isSet ? word | bit : word);
    return word;
}

ZrGePoint2d asPoint(const ZrGeVector2d& vector)
{
    return {vector.x, vector.y};
}

// Records of tiles and entities of layouts call most settings by the same names.
template <class Record> void readShared(const Record& record, ViewportSettings& settings)
{
    readCamera(record, settings.view);
    // Must follow readCamera, which sets the mode anew and would wipe this bit out.
    settings.view.mode |= bits({{record.ucsFollowMode(), ViewMode::UcsFollow}});

    settings.circleZoomPercent = static_cast<short>(record.circleSides());
    settings.ucsIcon = bits({{record.iconEnabled(), kIconOn},
                             {record.iconAtOrigin(), kIconAtOrigin},
                             {record.isUcsIconLockOn(), kIconLocked}});
    settings.ucsPerViewport = record.isUcsSavedWithViewport();
    settings.gridOn = record.gridEnabled();
    settings.gridDisplay = static_cast<short>(record.gridDisplay());
    settings.gridMajor = static_cast<short>(record.gridMajor());
    settings.gridUnit = record.gridIncrements().asVector();
    settings.snapOn = record.snapEnabled();
    settings.isometricSnap = record.isometricSnapEnabled();
    settings.snapIsoPair = static_cast<short>(record.snapPair());
    settings.snapAngle = record.snapAngle();
    settings.snapBase = record.snapBase();
    settings.snapUnit = record.snapIncrements().asVector();

    settings.defaultLightingOn = record.isDefaultLightingOn();
    settings.defaultLightingType = static_cast<short>(record.defaultLightingType());
    settings.brightness = record.brightness();
    settings.contrast = record.contrast();
    // A light that isn't given as RGB leaves the earlier ambient colour standing.
    if (const ZrCmColor light = record.ambientLightColor(); light.isByRGB())
        settings.ambientColour = light.getRGB();
}

// The counterpart of readShared. A setting that is added to only one of them is lost on the way
// through the drawing. Height, centre and frame are left to the callers, since tiles and entities
// name them differently.
template <class Record> void writeShared(Record& record, const ViewportSettings& settings)
{
    const pview& view = settings.view;
    writeCamera(record, view);
    record.setUcsFollowMode(view.mode & ViewMode::UcsFollow);

    record.setCircleSides(settings.circleZoomPercent);
    record.setIconEnabled(settings.ucsIcon & kIconOn);
    record.setIconAtOrigin(settings.ucsIcon & kIconAtOrigin);
    record.setUcsIconLock(settings.ucsIcon & kIconLocked);
    record.setUcsPerViewport(settings.ucsPerViewport);
    record.setGridEnabled(settings.gridOn);
    record.setGridDisplay(settings.gridDisplay);
    record.setGridMajor(settings.gridMajor);
    record.setGridIncrements(asPoint(settings.gridUnit));
    record.setSnapEnabled(settings.snapOn);
    record.setIsometricSnapEnabled(settings.isometricSnap);
    record.setSnapPair(settings.snapIsoPair);
    record.setSnapAngle(settings.snapAngle);
    record.setSnapBase(settings.snapBase);
    record.setSnapIncrements(asPoint(settings.snapUnit));

    record.setDefaultLightingOn(settings.defaultLightingOn);
    record.setDefaultLightingType(settings.defaultLightingType);
    record.setBrightness(settings.brightness);
    record.setContrast(settings.contrast);
    record.setAmbientLightColor(trueColour(settings.ambientColour));
}

using Settings = ViewportSettings;
// The settings that followEntity merges one by one and isKept compares. One that is missing here
// is overwritten whenever the entity is read, and a change to it alone doesn't make isKept false.
// The camera is left out because both functions treat the view as a whole.
constexpr std::tuple settingsOfUser{&Settings::circleZoomPercent, &Settings::ucsIcon,
                                    &Settings::ucsPerViewport,    &Settings::gridOn,
                                    &Settings::gridDisplay,       &Settings::gridMajor,
                                    &Settings::gridUnit,          &Settings::snapOn,
                                    &Settings::isometricSnap,     &Settings::snapIsoPair,
                                    &Settings::snapAngle,         &Settings::snapBase,
                                    &Settings::snapUnit,          &Settings::brightness,
                                    &Settings::contrast,          &Settings::ambientColour,
                                    &Settings::defaultLightingOn, &Settings::defaultLightingType};

// Set by users whose devices can't show the styles that their drawings ask for.
bool keepsOwnStyle()
{
    // Looked up once; setting the variable later has no effect until the program starts again.
    static const bool isSet = zrEnvVarExists(L"ZRFORCEVREL");
    return isSet;
}
} // namespace

// Goes through the table of coordinate systems and stops at the first whose origin and both axes
// agree with the plane's. Where none does, the plane stays as it came, without a name.
void nameUcs(ZrDbUcsPlane& plane)
{
    const ZrDbObjectPointer<ZrDbSymbolTable> systems(curDwg ? curDwg->tableId(SymbolKind::Ucs)
                                                            : ZrDbObjectId());
    for (ZrDbSymbolTableIterator each(systems, true); !each.done(); each.step())
        if (const ZrDbObjectPointer<ZrDbUCSTableRecord> system(each.getRecordId());
            system && system->origin().isEqualTo(plane.origin()) &&
            system->xAxis().isEqualTo(plane.xAxis()) && system->yAxis().isEqualTo(plane.yAxis())) {
            plane.setUcs(each.getRecordId());
            return;
        }
}

pview viewOf(const ZrDbAbstractViewTableRecord& record, double aspectRatio)
{
    constexpr double filmDiagonal = 42; // millimetres
    pview view;
    readCamera(record, view);
    // The view must fit both ways. One that is 30 wide and 10 high needs a height of max(10, 15) =
    // 15 in a window with an aspect of 2.
    view.height = std::max(record.height(), record.width() / aspectRatio);
    view.centre = record.centerPoint();
    // The divisor is the diagonal of what the window shows. At a distance of 100, an aspect of 4/3
    // and a height of 25.2 the diagonal is 42, which makes the lens 100. The height may just have
    // grown, so the record's own lens would no longer match this distance.
    if (view.mode & ViewMode::Perspective) // the eye stays where it is
        view.lensLength = view.direction.length() * filmDiagonal / (std::hypot(aspectRatio, 1) * view.height);
    return view;
}

void ZrViewport::scatterVpRec(const ZrDbViewportTableRecord& record)
{
    ViewportSettings& settings = m->settings;
    // Has to be saved before readShared, which replaces it with the record's.
    const ZrDbObjectId style = settings.view.visualStyle;
    readShared(record, settings);
    if (keepsOwnStyle())
        settings.view.visualStyle = style;
    settings.orbitronDisplay = static_cast<short>(record.orbitronDisplay());
    m->ucs = readUcs(record);
    settings.view.height = record.height();
    settings.view.centre = record.centerPoint();
    settings.lowerLeft = record.lowerLeftCorner();
    settings.upperRight = record.upperRightCorner();
    // Taken from the size of the view and not from the corners; gatherVpRec multiplies by it again
    // to get the width back.
    settings.aspectRatio = record.width() / record.height();
}

void ZrViewport::gatherVpRec(ZrDbViewportTableRecord& record) const
{
    const ViewportSettings& settings = m->settings;
    writeShared(record, settings);
    // Has to come after writeShared, whose writeCamera has put the view's own style into the
    // record.
    record.setVisualStyle(visualStyleId());
    record.setOrbitronDisplay(settings.orbitronDisplay);
    if (m->ucs)
        writeUcs(record, *m->ucs);
    record.setHeight(settings.view.height);
    record.setWidth(settings.view.height * settings.aspectRatio);
    record.setCenterPoint(settings.view.centre);
    record.setLowerLeftCorner(settings.lowerLeft);
    record.setUpperRightCorner(settings.upperRight);
}

void ZrViewport::scatterVport(const ZrDbViewport& entity)
{
    ViewportSettings& settings = m->settings;
    readShared(entity, settings);
    settings.view.height = entity.viewHeight();
    settings.view.centre = entity.viewCenterPoint();
    // The entity keeps middle and size, the settings keep corners: a middle of (10, 5) with a size
    // of 8 by 4 becomes (6, 3) and (14, 7).
    const ZrGePoint2d place(entity.centerPoint().x, entity.centerPoint().y);
    const ZrGeVector2d half(entity.width() / 2, entity.height() / 2);
    settings.lowerLeft = place - half;
    settings.upperRight = place + half;
    settings.aspectRatio = entity.width() / entity.height();
    m->entity = entity.objectId();
    settings.shadePlot = static_cast<short>(entity.shadePlot());
    settings.shadePlotId = entity.shadePlotId();
    // Otherwise the viewport goes on with the coordinate system that it has.
    if (entity.isUcsSavedWithViewport())
        m->ucs = readUcs(entity);
    followFrozenLayers(&entity);
    // Comes last, because it copies the settings as they have become.
    noteKept(entity);
}

// Remembers the state in which viewport and entity agreed. followEntity measures later changes of
// the entity against it, isKept those of the viewport, so it must be called after every reading
// and writing.
void ZrViewport::noteKept(const ZrDbViewport& entity) const
{
    m->entitySettings = m->settings;
    m->entityNumber = static_cast<short>(entity.number());
    m->entityUcs = m->ucs;
}

// Builds the bitmap anew and tells whether it differs from the one before. A null entity freezes
// nothing, and a layer that can't be opened is passed over.
bool ZrViewport::followFrozenLayers(const ZrDbViewport* entity)
{
    // Empties the member as well, as the loop only adds layers and would keep those thawed
    // meanwhile.
    const std::vector<bool> before = std::exchange(m->frozenLayers, {});
    for (const ZrDbObjectId id : entity ? entity->getFrozenLayerList() : ZrDbObjectIdArray())
        if (const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(id); layer)
            AddFrozenLayertoBitmap(layer->tableIndex());
    return m->frozenLayers != before;
}

// Takes over what has changed in the entity and leaves the rest as the user has it. Three states
// meet here: own is the viewport's, known is the entity's when last kept, and now is the entity's
// at present.
bool ZrViewport::followEntity(const ZrDbViewport& entity)
{
    ViewportSettings& settings = m->settings;
    const ViewportSettings own = settings;
    // These copies must be made before scatterVport, which overwrites the settings, the frozen
    // layers and the remembered state.
    ViewportSettings known = m->entitySettings;
    const std::vector<bool> frozen = m->frozenLayers;
    scatterVport(entity);
    const ViewportSettings& now = m->entitySettings;
    known.view.namedView = now.view.namedView; // entities have neither
    known.view.compassShown = now.view.compassShown;
    // The view is taken or left as a whole: if the entity's camera has changed in any part, a zoom
    // made in the viewport meanwhile gives way to it.
    const bool isViewNew = !isPviewIdentical(now.view, known.view);
    if (!isViewNew)
        settings.view = own.view;
    const auto keep = [&](auto... members) {
        ((settings.*members = now.*members == known.*members ? own.*members : now.*members), ...);
    };
    std::apply(keep, settingsOfUser);
    // True when the picture is affected, by view, frozen layers or frame. Changes to grid or snap
    // are taken over but don't count.
    return isViewNew || m->frozenLayers != frozen || settings.lowerLeft != own.lowerLeft ||
           settings.upperRight != own.upperRight;
}

void ZrViewport::gatherVport(ZrDbViewport& entity) const
{
    writeShared(entity, m->settings);
    entity.setViewHeight(m->settings.view.height);
    entity.setViewCenterPoint(m->settings.view.centre);
    entity.setVisualStyle(visualStyleId());
    entity.setNumber(m->number);
    entity.setShadePlot(static_cast<ZrDbViewport::ShadePlotType>(m->settings.shadePlot),
                        m->settings.shadePlotId);
    if (m->ucs)
        writeUcs(entity, *m->ucs);
    // Must follow the setters, so that isKept compares with what has just been written.
    noteKept(entity);
}

// Whether writing the entity would bring it nothing new in number, view, user settings or
// coordinate system. A viewport without a coordinate system of its own agrees with any entity in
// that respect; one that has its own needs a remembered one that is alike.
bool ZrViewport::isKept() const
{
    const ViewportSettings &now = m->settings, &kept = m->entitySettings;
    const auto areSame = [&](auto... members) { return ((now.*members == kept.*members) && ...); };
    return m->number == m->entityNumber && isPviewIdentical(now.view, kept.view) &&
           std::apply(areSame, settingsOfUser) &&
           (!m->ucs || (m->entityUcs && areAlike(*m->ucs, *m->entityUcs)));
}

const ZrDbUcsPlane* ZrViewport::ucs() const
{
    // Points into the viewport's own state, so it must not be kept beyond the viewport's life.
    // Null means that no coordinate system has been read or set.
    return m->ucs ? &*m->ucs : nullptr;
}

void ZrViewport::setUcs(const ZrDbUcsPlane& plane)
{
    m->ucs = plane;
}
