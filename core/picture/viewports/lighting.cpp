// Light and background of a viewport. The drawing keeps them; the viewport answers when its record can't be
// opened.
#include "application/current_drawing.h"
#include "database/open_objects.h"
#include "database/scene_objects.h"
#include "database/view_parts.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbViewport.h"
#include "database/ZrDbViewportTableRecord.h"
#include "display/ZrDisplay.h"
#include "documents/ZrAxDocLock.h"
#include "graphics/window.h"
#include "viewports/locked_viewports.h"
#include "viewports/private/viewport_state.h"
#include "viewports/stored_view.h"
#include "viewports/suns.h"
#include "viewports/viewport_list.h"

namespace
{
// The record of a tile, or the entity on the sheet. False: it can't be opened so.
template <class Use> bool openRecord(const ZrViewport& viewport, ZrDb::OpenMode mode, const Use& use)
{
    // `use` gets one of two unrelated types, so callers pass generic lambdas. The answer tells
    // only that the record was open, not what `use` achieved with it.
    if (isTileModeOn()) {
        const ZrDbObjectPointer<ZrDbViewportTableRecord> record(viewport.vpRecId(), mode);
        return record && (use(*record), true);
    }
    // Only writing to an entity on the sheet is refused; reading goes on, and tiles aren't asked.
    if (mode == ZrDb::kForWrite && keepsItsLook(viewport))
        return false;
    const ZrDbObjectPointer<ZrDbViewport> entity(viewport.vportEntityId(), mode);
    return entity && (use(*entity), true);
}

std::uint32_t redLast(const ZrCmColor& colour)
{
    // Red stands in the lowest byte: red 255, green 128, blue 0 gives 0x0080FF.
    return static_cast<std::uint32_t>(colour.blue() << 16 | colour.green() << 8 | colour.red());
}
} // namespace

bool ZrViewport::isDefaultLightingOn() const
{
    // A reference into the settings, so each successful reading also renews the viewport's own
    // copy. The other getters with `kept` as a reference work in the same way.
    short& kept = m->settings.defaultLightingOn;
    openRecord(*this, ZrDb::kForRead, [&](const auto& record) { kept = record.isDefaultLightingOn(); });
    return kept;
}

void ZrViewport::setDefaultLightingOn(bool on)
{
    // The own copy comes first and changes even if the record refuses. The next getter that can
    // open the record takes the record's value again.
    m->settings.defaultLightingOn = on;
    openRecord(*this, ZrDb::kForWrite, [&](auto& record) { record.setDefaultLightingOn(on); });
}

int ZrViewport::defaultLightingType() const
{
    short& kept = m->settings.defaultLightingType;
    openRecord(*this, ZrDb::kForRead,
               [&](const auto& record) { kept = static_cast<short>(record.defaultLightingType()); });
    return kept;
}

void ZrViewport::setDefaultLightingType(int type)
{
    m->settings.defaultLightingType = static_cast<short>(type);
    openRecord(*this, ZrDb::kForWrite, [&](auto& record) { record.setDefaultLightingType(type); });
}

double ZrViewport::brightness() const
{
    double& kept = m->settings.brightness;
    openRecord(*this, ZrDb::kForRead, [&](const auto& record) { kept = record.brightness(); });
    return kept;
}

void ZrViewport::setBrightness(double brightness)
{
    m->settings.brightness = brightness;
    openRecord(*this, ZrDb::kForWrite, [&](auto& record) { record.setBrightness(brightness); });
}

double ZrViewport::contrast() const
{
    double& kept = m->settings.contrast;
    openRecord(*this, ZrDb::kForRead, [&](const auto& record) { kept = record.contrast(); });
    return kept;
}

void ZrViewport::setContrast(double contrast)
{
    m->settings.contrast = contrast;
    openRecord(*this, ZrDb::kForWrite, [&](auto& record) { record.setContrast(contrast); });
}

ZrCmColor ZrViewport::ambientLightColor() const
{
    unsigned& kept = m->settings.ambientColour;
    openRecord(*this, ZrDb::kForRead, [&](const auto& record) {
        // A colour by index or by layer has no RGB value to keep; the last true colour stays.
        if (const ZrCmColor light = record.ambientLightColor(); light.isByRGB())
            kept = light.getRGB();
    });
    return trueColour(kept);
}

void ZrViewport::setAmbientLightColor(const ZrCmColor& colour)
{
    m->settings.ambientColour = colour.getRGB();
    // Only the RGB value goes on, so the record gets a true colour whatever kind was passed in.
    openRecord(*this, ZrDb::kForWrite,
               [&](auto& record) { record.setAmbientLightColor(trueColour(colour.getRGB())); });
}

Zorv::ErrorStatus ZrViewport::toneOperatorParameters(ZrGiToneOperatorParameters& tone) const
{
    // The settings hold no copy of these two: if the record can't be opened, `tone` stays
    // untouched and the caller gets eNullId.
    const bool isKept = openRecord(*this, ZrDb::kForRead, [&](const auto& record) {
        tone = {record.exposure(), record.whitePoint()};
    });
    return isKept ? Zorv::eOk : Zorv::eNullId;
}

Zorv::ErrorStatus ZrViewport::setToneOperatorParameters(const ZrGiToneOperatorParameters& tone)
{
    // Held until the end of the method, so both values are written under one lock.
    const ZrAxDocLock lock(curDwg);
    if (lock.lockStatus() != Zorv::eOk)
        return lock.lockStatus();
    // Stays so if the record can't be opened. Otherwise the first error counts, and the white
    // point is tried only after the exposure was accepted.
    Zorv::ErrorStatus status = Zorv::eNullId;
    openRecord(*this, ZrDb::kForWrite, [&](auto& record) {
        status = record.setExposure(tone.exposure);
        if (status == Zorv::eOk)
            status = record.setWhitePoint(tone.whitePoint);
    });
    return status;
}

void ZrViewport::useLightingDefaults()
{
    // A fresh object supplies the defaults. Only the viewport's own copies change, not the record.
    const ViewportSettings usual;
    ViewportSettings& own = m->settings;
    own.defaultLightingOn = usual.defaultLightingOn;
    own.defaultLightingType = usual.defaultLightingType;
    own.brightness = usual.brightness;
    own.contrast = usual.contrast;
    own.ambientColour = usual.ambientColour;
}

// The sun

ZrDbObjectId ZrViewport::sunId() const
{
    ZrDbObjectId& kept = m->settings.sun;
    openRecord(*this, ZrDb::kForRead, [&](const auto& record) { kept = record.sunId(); });
    // The kept id may belong to a sun that has been erased since; callers get null for it.
    return kept.isNull() || kept.isErased() ? ZrDbObjectId() : kept;
}

bool ZrViewport::isSunOn() const
{
    const ZrDbObjectPointer<ZrDbSun> sun(sunId());
    return sun && sun->isOn();
}

ZrDbObjectId ownSun(const ZrViewport& viewport)
{
    const ZrDbObjectId now = viewport.sunId();
    // A sun that other views use as well isn't handed out, or switching it here would change the
    // light there.
    if (!now.isNull() && !zr::isPartOfOtherViews(now, viewport.recordId()))
        return now;
    ZrDbObjectId made;
    openRecord(viewport, ZrDb::kForWrite, [&](auto& record) {
        // Made only once the record is open for writing, so no sun is left over without a view.
        // The present one, if there is one, is the model for it. Null comes back if the record
        // refuses.
        made = newSun(curDwg, now);
        record.setSun(made);
    });
    return made;
}

bool ZrViewport::setSunOn(bool on)
{
    // Comes before ownSun: switching off where there is no sun mustn't create one.
    if (isSunOn() == on)
        return true;
    const ZrDbObjectPointer<ZrDbSun> light(ownSun(*this), ZrDb::kForWrite);
    return light && light->setOn(on) == Zorv::eOk;
}

// What stands behind the objects of a view in space

ZrDbObjectId ZrViewport::background() const
{
    // The graphics view, where there is one, knows best. Without it the settings count only if
    // faces have been made.
    if (m->gsView)
        return m->gsView->background();
    return m->marks.faces ? m->settings.view.background : ZrDbObjectId();
}

void ZrViewport::setBackground(const ZrDbObjectId& background)
{
    m->settings.view.background = background;
    if (m->gsView)
        m->gsView->setBackground(background);
    // Only a 3D view needs a new picture for this; a refresh already due stays due. The record
    // isn't written: userBackground goes on reading what the drawing has.
    m->marks.needsRefresh |= is3dZrGsView();
}

ZrDbObjectId ZrViewport::userBackground() const
{
    ZrDbObjectId kept;
    // Read from the record alone, with no copy to fall back on: null if it can't be opened.
    openRecord(*this, ZrDb::kForRead, [&](const auto& record) { kept = record.background(); });
    return kept.isNull() || kept.isErased() ? ZrDbObjectId() : kept;
}

std::uint32_t ZrViewport::backgroundColor() const
{
    // Solid backgrounds give their colour, ground planes the near colour of the ground. Any other
    // kind, or none, gives the colour of the window, and 0 without a display.
    const ZrDbObjectId shown = background();
    if (const ZrDbObjectPointer<ZrDbSolidBackground> solid(shown); solid)
        return redLast(solid->colorSolid());
    if (const ZrDbObjectPointer<ZrDbGroundPlaneBackground> ground(shown); ground)
        return redLast(ground->colorGroundPlaneNear());
    return m->display ? m->display->window().m_background : 0;
}
