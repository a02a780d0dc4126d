// Between a viewport and what the drawing keeps of it: a record for a tile, an entity in a layout.
#include <utility>

#include "database/open_objects.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbViewport.h"
#include "database/ZrDbViewportTableRecord.h"
#include "viewports/private/viewport_state.h"
#include "viewports/stored_view.h"

namespace
{
// Bits of settings.ucsIcon; both set make 3.
constexpr short kIconOn = 1, kIconAtOrigin = 2;

// Joins the bits whose flag is set: {true, 1}, {true, 2} give 3, and with no flag set the word is
// 0.
short bits(std::initializer_list<std::pair<bool, short>> flags)
{
    short word = 0;
    for (const auto& [isSet, bit] : flags)
        word = static_cast<short>(isSet ? word | bit : word);
    return word;
}

// Undoes the asVector() of readShared, as the records take increments as points.
ZrGePoint2d asPoint(const ZrGeVector2d& vector)
{
    return {vector.x, vector.y};
}

// Records of tiles and entities of layouts call most settings by the same names.
template <class Record> void readShared(const Record& record, ViewportSettings& settings)
{
    // Height, centre and corners are left to the callers, because tiles and entities name or
    // measure these differently.
    pview& view = settings.view;
    view.direction = record.viewDirection();
    view.target = record.target();
    view.lensLength = record.lensLength();
    view.twist = record.viewTwist();
    view.frontClip = record.frontClipDistance();
    view.backClip = record.backClipDistance();
    // The mode is built anew, so a bit that isn't listed here is lost on reading. The last flag is
    // turned round: the record says that the clip is at the eye, the mode says that it isn't.
    view.mode = bits({{record.perspectiveEnabled(), ViewMode::Perspective},
                      {record.frontClipEnabled(), ViewMode::FrontClipping},
                      {record.backClipEnabled(), ViewMode::BackClipping},
                      {record.ucsFollowMode(), ViewMode::UcsFollow},
                      {!record.frontClipAtEye(), ViewMode::FrontClipNotAtEye}});
    view.visualStyle = record.visualStyle();
    view.background = record.background();

    settings.circleZoomPercent = static_cast<short>(record.circleSides());
    settings.ucsIcon = bits({{record.iconEnabled(), kIconOn}, {record.iconAtOrigin(), kIconAtOrigin}});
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
}

// The counterpart of readShared. A setting added to one has to be added to the other, or it gets
// lost on the way to the drawing and back.
template <class Record> void writeShared(Record& record, const ViewportSettings& settings)
{
    const pview& view = settings.view;
    writeCamera(record, view);
    // writeCamera leaves this bit of the mode out, so it is written here.
    record.setUcsFollowMode(view.mode & ViewMode::UcsFollow);

    record.setCircleSides(settings.circleZoomPercent);
    record.setIconEnabled(settings.ucsIcon & kIconOn);
    record.setIconAtOrigin(settings.ucsIcon & kIconAtOrigin);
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
}
} // namespace

// Takes the settings of a tile from its record. The corners are taken as they stand, and the
// aspect ratio comes from the record's width and height: 16 by 8 gives 2. The pixel bounds aren't
// touched; InitFromViewDescriptor works them out from the corners.
void ZrViewport::scatterVpRec(const ZrDbViewportTableRecord& record)
{
    ViewportSettings& settings = m->settings;
    readShared(record, settings);
    settings.view.height = record.height();
    settings.view.centre = record.centerPoint();
    settings.view.renderMode = static_cast<short>(record.renderMode());
    settings.lowerLeft = record.lowerLeftCorner();
    settings.upperRight = record.upperRightCorner();
    settings.aspectRatio = record.width() / record.height();
}

// The viewport keeps no width of its own view, so the record gets height times aspect ratio: 8 and
// 2 give 16. That ratio may by now come from the pixels of the window, see SetWindowBounds.
void ZrViewport::gatherVpRec(ZrDbViewportTableRecord& record) const
{
    const ViewportSettings& settings = m->settings;
    writeShared(record, settings);
    record.setHeight(settings.view.height);
    record.setWidth(settings.view.height * settings.aspectRatio);
    record.setCenterPoint(settings.view.centre);
    record.setRenderMode(settings.view.renderMode);
    record.setLowerLeftCorner(settings.lowerLeft);
    record.setUpperRightCorner(settings.upperRight);
}

// Takes over the settings of a layout's entity, its place, its coordinate system and its frozen
// layers. It replaces the current view as well; followEntity is the way to keep a view that has
// moved on since.
void ZrViewport::scatterVport(const ZrDbViewport& entity)
{
    ViewportSettings& settings = m->settings;
    readShared(entity, settings);
    settings.view.height = entity.viewHeight();
    settings.view.centre = entity.viewCenterPoint();
    const ZrGePoint2d place(entity.centerPoint().x, entity.centerPoint().y);
    // The entity has a centre and a size on the sheet where a tile has corners. A centre of (5, 4)
    // with width 6 and height 2 gives the corners (2, 3) and (8, 5).
    const ZrGeVector2d half(entity.width() / 2, entity.height() / 2);
    settings.lowerLeft = place - half;
    settings.upperRight = place + half;
    settings.aspectRatio = entity.width() / entity.height();
    m->entity = entity.objectId();
    // The plane is replaced just when the entity has one saved; otherwise m->ucs stays as it was.
    if (entity.isUcsSavedWithViewport()) {
        ZrDbUcsPlane own;
        own.setUcs(entity.ucsOrigin(), entity.ucsXAxis(), entity.ucsYAxis());
        own.setLocalElevation(entity.elevation());
        m->ucs = own;
    }
    followFrozenLayers(entity);
    // Remembers the view as the entity has it, which followEntity compares with the next time.
    m->entityView = settings.view;
}

// Builds the set of frozen layers anew from the entity and tells whether it differs from before.
// The old set is moved out first, so layers that have been thawed don't linger. A layer that can't
// be opened is skipped.
bool ZrViewport::followFrozenLayers(const ZrDbViewport& entity)
{
    const std::vector<bool> before = std::exchange(m->frozenLayers, {});
    for (const ZrDbObjectId id : entity.getFrozenLayerList())
        if (const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(id); layer)
            AddFrozenLayertoBitmap(layer->tableIndex());
    return m->frozenLayers != before;
}

// Takes over a changed entity without losing the viewport's own view. If the entity's view is the
// same as at the last exchange, the view from before is put back, so a zoom that hasn't been
// written yet survives a change of the grid, say. The result tells of a new view, other frozen
// layers or moved corners; other settings are taken over but not reported.
bool ZrViewport::followEntity(const ZrDbViewport& entity)
{
    ViewportSettings& settings = m->settings;
    // These copies have to be taken before scatterVport, which overwrites the view, entityView,
    // the corners and the frozen layers.
    const pview view = settings.view, known = m->entityView;
    const ZrGePoint2d corners[] = {settings.lowerLeft, settings.upperRight};
    const std::vector<bool> frozen = m->frozenLayers;
    scatterVport(entity);
    // Compares the entity with the entity as it was known, not with the view on show, which may
    // differ from both.
    const bool isViewNew = !isPviewIdentical(m->entityView, known);
    if (!isViewNew)
        settings.view = view;
    return isViewNew || m->frozenLayers != frozen || settings.lowerLeft != corners[0] ||
           settings.upperRight != corners[1];
}

// Writes the settings, view, number and coordinate system to the entity. Its place and size on the
// sheet and its list of frozen layers aren't written.
void ZrViewport::gatherVport(ZrDbViewport& entity) const
{
    writeShared(entity, m->settings);
    entity.setViewHeight(m->settings.view.height);
    entity.setViewCenterPoint(m->settings.view.centre);
    entity.setNumber(m->number);
    // Without a plane of its own the viewport leaves that of the entity alone.
    if (m->ucs) {
        entity.setUcsOrigin(m->ucs->origin());
        entity.setUcsXAxis(m->ucs->xAxis());
        entity.setUcsYAxis(m->ucs->yAxis());
        entity.setElevation(m->ucs->localElevation());
    }
    // The entity now has this view, so followEntity won't take the viewport's own writing for a
    // change from outside.
    m->entityView = m->settings.view;
}

// Null when the viewport has no plane of its own. The pointer leads into the viewport's state, so
// it mustn't outlive the viewport.
const ZrDbUcsPlane* ZrViewport::ucs() const
{
    return m->ucs ? &*m->ucs : nullptr;
}

void ZrViewport::setUcs(const ZrDbUcsPlane& plane)
{
    m->ucs = plane;
}
