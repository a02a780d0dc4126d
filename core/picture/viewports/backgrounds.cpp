/*
 * Keeps backgrounds as entries of one dictionary in the drawing and hands them to views as copies.
 * zrInternalSetBackground ends in giveBackground, which clones the source into the view's drawing,
 * gives the view the copy and, for a sky, ties it to the view's own sun. setViewportBackground
 * does this for the current viewport and then updates what that shows. The two usual backgrounds
 * are made on demand under fixed names; after a change of colour settings they are painted anew,
 * and the viewports that use them are marked for refresh.
 */
#include "viewports/backgrounds.h"

#include <memory>

#include "application/current_drawing.h"
#include "application/ZrApAppImp.h"
#include "application/ZrApColorSettings.h"
#include "database/scene_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbViewport.h"
#include "database/ZrDbViewportTableRecord.h"
#include "imaging/colour_words.h"
#include "regeneration/hidden_lines.h"
#include "viewports/generation_list.h"
#include "viewports/regen_marks.h"
#include "viewports/stored_view.h"
#include "viewports/suns.h"
#include "viewports/ZrViewport.h"

namespace
{
// The key under which drawings store the dictionary: with another one, backgrounds that are
// already there would not be found.
const wchar_t* const dictionaryName = L"ZORV_BACKGROUND";

ZrString freeName(const ZrDbDictionary& dictionary)
{
    // Removed entries leave gaps, so the count alone doesn't give a free name. With 1 and 3 in use
    // the search begins at 3, finds it taken and returns 4.
    int number = dictionary.numEntries() + 1;
    while (dictionary.has(ZrString::format(L"%d", number)))
        ++number;
    return ZrString::format(L"%d", number);
}

// The view's own sun shines like that of the sky, and its copy of the sky follows that one.
template <class View> bool giveSun(View& view, const ZrDbSkyBackground& sky, ZrDbObjectId copy)
{
    if (!ZrDbObjectPointer<ZrDbSun>(sky.sunId()))
        return false;
    if (view.sunId().isErased())
        view.setSun(newSun(view.database(), {}));
    // The copy can be opened for writing here because appendBackground closed it. It is pointed at
    // the view's sun before that sun takes the values of the sky's, so the two skies don't share a
    // sun.
    const ZrDbObjectPointer<ZrDbSkyBackground> own(copy, ZrDb::kForWrite);
    return own && own->setSunId(view.sunId()) == Zorv::eOk &&
           zredCopyZrDbSun(sky.sunId(), view.sunId()) == Zorv::eOk;
}

template <class View> bool giveBackground(View* view, ZrDbObjectId background)
{
    if (!view || !view->database())
        return false;
    const ZrDbObjectId before = view->background();
    // The view already has this very object; going on would copy it once more and leave the old
    // entry in the dictionary.
    if (!background.isNull() && before == background)
        return true;
    ZrDbObjectId copy;
    const bool isCopied =
        background.isNull() || ViewportBackground::cloneBackground(view->database(), background, copy);
    // A failed clone leaves the copy null, so this line takes the old background away in that case
    // as well as when null was asked for.
    view->setBackground(copy);
    const ZrDbObjectPointer<ZrDbSkyBackground> sky(background);
    if (!isCopied || !sky || giveSun(*view, *sky, copy))
        return isCopied;
    // Only a sky that couldn't be given its sun comes here: the view gets its former background
    // back, and the unused copy loses its entry.
    view->setBackground(before);
    ViewportBackground::removeBackground(copy, view->database());
    return false;
}
} // namespace

bool ViewportBackground::backgroundDictionary(ZrDbDatabase* drawing, ZrDbObjectId& id, bool create)
{
    id = {};
    if (!drawing)
        return false;
    const ZrDbObjectPointer<ZrDbDictionary> all(drawing->namedObjectsDictionaryId(),
                                                create ? ZrDb::kForWrite : ZrDb::kForRead);
    if (!all || all->getAt(dictionaryName, id) == Zorv::eOk)
        return all;
    if (!create)
        return false;
    // Once the dictionary has taken it the drawing owns the object, which is then closed, not
    // deleted. If it is refused it is still ours to delete.
    auto* const made = new ZrDbDictionary;
    if (all->setAt(dictionaryName, made, id) == Zorv::eOk)
        made->close();
    else
        delete made;
    return !id.isNull();
}

bool ViewportBackground::appendBackground(ZrDbDatabase* drawing, ZrDbBackground* background,
                                          const wchar_t* name, ZrDbObjectId& id)
{
    ZrDbObjectId place;
    if (!backgroundDictionary(drawing, place, true))
        return false;
    const ZrDbObjectPointer<ZrDbDictionary> dictionary(place, ZrDb::kForWrite);
    if (!dictionary ||
        dictionary->setAt(name ? ZrString(name) : freeName(*dictionary), background, id) != Zorv::eOk)
        return false;
    // On success the object belongs to the drawing and is closed, so the caller must let go of its
    // pointer without deleting it. After false the caller still owns it.
    background->close();
    return true;
}

bool ViewportBackground::cloneBackground(ZrDbDatabase* drawing, ZrDbObjectId source, ZrDbObjectId& copy)
{
    copy = {};
    const ZrDbObjectPointer<ZrDbBackground> model(source);
    std::unique_ptr<ZrDbBackground> made(model ? ZrDbBackground::cast(model->clone()) : nullptr);
    if (!made || !appendBackground(drawing, made.get(), nullptr, copy))
        return false;
    (void)made.release(); // the drawing's
    return true;
}

ZrDbObjectId ViewportBackground::newSky(ZrViewport& viewport)
{
    // A viewport may have no sun until it is lit, so it is switched on once to make one. If the id
    // is still null after that, no sky is made below.
    if (viewport.sunId().isNull() && viewport.setSunOn(true))
        viewport.setSunOn(false); // it is there, and lights nothing yet
    auto sky = std::make_unique<ZrDbSkyBackground>();
    sky->setSunId(viewport.sunId());
    ZrDbObjectId id;
    if (sky->sunId().isNull() || !appendBackground(sky->sunId().database(), sky.get(), nullptr, id))
        return {};
    (void)sky.release(); // the drawing's
    return id;
}

bool ViewportBackground::removeBackground(ZrDbObjectId background, ZrDbDatabase* drawing)
{
    ZrDbObjectId place;
    if (background.isNull() || !backgroundDictionary(drawing, place, false))
        return false;
    const ZrDbObjectPointer<ZrDbDictionary> dictionary(place, ZrDb::kForWrite);
    return dictionary && dictionary->remove(background) == Zorv::eOk;
}

bool ViewportBackground::setViewportBackground(ZrDbObjectId background)
{
    ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return false;
    // The record may end up with a copy, its former background or none, so the viewport takes what
    // the record holds now, not the argument, whatever the result.
    const auto show = [&](auto* record) {
        const bool isKept = zrInternalSetBackground(record, background);
        viewport->setBackground(record->background());
        return isKept;
    };
    // The record is a tile in the model and an entity in a layout; opening it as the wrong class
    // gives null, which chooses the case.
    if (const ZrDbObjectPointer<ZrDbViewportTableRecord> tile(viewport->recordId(), ZrDb::kForWrite); tile)
        return show(&*tile);
    const ZrDbObjectPointer<ZrDbViewport> entity(viewport->recordId(), ZrDb::kForWrite);
    return entity && show(&*entity);
}

bool ViewportBackground::updateViewportsBackground(ZrDbObjectId background)
{
    if (!curDwg || background.isNull() || background.isErased())
        return false;
    for (ZrViewport* const each : allViewports())
        if (each->settings().view.background == background)
            each->regenMarks().needsRefresh = true;
    return true;
}

// The usual ones

namespace
{
constexpr const wchar_t* parallelName = L"ZORV_PARALLEL_BACKGROUND";
constexpr const wchar_t* perspectiveName = L"ZORV_PERSPECTIVE_BACKGROUND";

ZrCmColor settingOf(unsigned property)
{
    // The settings keep blue in the high byte, as 0x00BBGGRR, so 0x00FF8000 becomes 0x000080FF: no
    // red, half green, full blue.
    return trueColour(
        zr::swapRedAndBlue(ZrApAppImp::theApp()->getColorSettings()->getDwordProperty(property)));
}

ZrDbObjectId usualNamed(const wchar_t* name)
{
    ZrDbObjectId place, id;
    // The result needn't be tested: on failure the id is null, the dictionary doesn't open and
    // null is returned. Nothing is created by asking.
    ViewportBackground::backgroundDictionary(curDwg, place, false);
    if (const ZrDbObjectPointer<ZrDbDictionary> dictionary(place); dictionary)
        dictionary->getAt(name, id);
    return id;
}

bool keepUsual(std::unique_ptr<ZrDbBackground> made, const wchar_t* name, ZrDbObjectId& id)
{
    const bool isKept = ViewportBackground::appendBackground(curDwg, made.get(), name, id);
    if (isKept)
        (void)made.release(); // the drawing's
    return isKept;
}

void paint(ZrDbSolidBackground& background)
{
    background.setColorSolid(settingOf(InterfaceColour::ParallelBackground));
}

void paint(ZrDbGroundPlaneBackground& background)
{
    using namespace InterfaceColour;
    background.setColorSkyZenith(settingOf(SkyZenith));
    background.setColorSkyHorizon(settingOf(SkyHorizon));
    background.setColorUndergroundHorizon(settingOf(UndergroundHorizon));
    background.setColorUndergroundAzimuth(settingOf(UndergroundAzimuth));
    background.setColorGroundPlaneNear(settingOf(GroundOrigin));
    background.setColorGroundPlaneFar(settingOf(GroundHorizon));
}

template <class Background> bool create(const wchar_t* name, ZrDbObjectId& id)
{
    // An existing object is returned as it is, without being painted again.
    id = usualNamed(name);
    if (!id.isNull())
        return true;
    auto made = std::make_unique<Background>();
    paint(*made);
    return keepUsual(std::move(made), name, id);
}

template <class Background> bool update(const wchar_t* name)
{
    // Comes first, even where the object was never made, since views without a background of their
    // own follow the settings directly.
    facesHaveChanged();
    const ZrDbObjectId id = usualNamed(name);
    if (id.isNull())
        return true;
    const ZrDbObjectPointer<Background> background(id, ZrDb::kForWrite);
    if (background)
        paint(*background);
    return background && ViewportBackground::updateViewportsBackground(id);
}
} // namespace

bool ViewportBackground::createParallelBackground(ZrDbObjectId& id)
{
    return create<ZrDbSolidBackground>(parallelName, id);
}

bool ViewportBackground::createPerspectiveBackground(ZrDbObjectId& id)
{
    return create<ZrDbGroundPlaneBackground>(perspectiveName, id);
}

bool ViewportBackground::UpdateParallelBackground(unsigned colour)
{
    ZrApAppImp::theApp()->getColorSettings()->setDwordProperty(InterfaceColour::ParallelBackground, colour);
    return update<ZrDbSolidBackground>(parallelName);
}

bool ViewportBackground::UpdatePerspectiveBackground(const PerspectiveColours& colours)
{
    using namespace InterfaceColour;
    // All six colours are stored before update is called, because paint reads them back from the
    // settings.
    ZrApColorSettings& settings = *ZrApAppImp::theApp()->getColorSettings();
    settings.setDwordProperty(SkyZenith, colours.skyZenith);
    settings.setDwordProperty(SkyHorizon, colours.skyHorizon);
    settings.setDwordProperty(UndergroundAzimuth, colours.undergroundAzimuth);
    settings.setDwordProperty(UndergroundHorizon, colours.undergroundHorizon);
    settings.setDwordProperty(GroundOrigin, colours.groundNear);
    settings.setDwordProperty(GroundHorizon, colours.groundFar);
    return update<ZrDbGroundPlaneBackground>(perspectiveName);
}

// The template is local to this file; these overloads offer it to other callers for each kind of
// record.
bool zrInternalSetBackground(ZrDbViewportTableRecord* tile, ZrDbObjectId background)
{
    return giveBackground(tile, background);
}

bool zrInternalSetBackground(ZrDbViewport* viewport, ZrDbObjectId background)
{
    return giveBackground(viewport, background);
}

bool zrInternalSetBackground(ZrDbViewTableRecord* view, ZrDbObjectId background)
{
    return giveBackground(view, background);
}
