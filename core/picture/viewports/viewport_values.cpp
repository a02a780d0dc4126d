// Variables of the current viewport: its view, grid and snap.
#include <algorithm>
#include <cmath>

#include "application/coordinate_notices.h"
#include "application/current_drawing.h"
#include "application/say.h"
#include "database/coordinates.h"
#include "database/open_objects.h"
#include "database/scene_objects.h"
#include "database/ZrDbViewport.h"
#include "variables/value_places.h"
#include "variables/value_rows.h"
#include "viewports/backgrounds.h"
#include "viewports/message_names.h"
#include "viewports/perspective.h"
#include "viewports/suns.h"
#include "viewports/view_history.h"
#include "viewports/viewport_records.h"
#include "viewports/ZrViewport.h"

namespace
{
using Settings = ViewportSettings;

// short, double or two doubles, as the variable's type says.
template <auto member> void* setting(Settings& settings)
{
    // With the member as template argument each instance is a plain function, which a constexpr
    // row can point to. The address is worked out anew from the settings passed in, so one table
    // serves whichever viewport is current.
    return &(settings.*member);
}
template <auto member> void* ofView(Settings& settings)
{
    return &(settings.view.*member);
}

// How a point is treated when it is set: Absolute drops the signs, Positive refuses it unless both
// parts are above 0.
enum class Rule { Any, Absolute, Positive };

// The place comes without a type. The variable's own type decides how many bytes are read or
// written there, so a row whose member doesn't match it would spill into the neighbouring
// settings.
struct Row {
    const wchar_t* name;
    void* (*place)(Settings& settings);
    Rule rule = Rule::Any;
    // Called after the value has been stored, as it reads it back from the viewport's settings.
    void (*keep)(ZrViewport& viewport) = nullptr; // in the drawing, at once
};

constexpr Row rows[] = {
    {L"BACKZ", ofView<&pview::backClip>},
    {L"DEFAULTLIGHTING", setting<&Settings::defaultLightingOn>, Rule::Any,
     [](ZrViewport& viewport) { viewport.setDefaultLightingOn(viewport.settings().defaultLightingOn); }},
    {L"DEFAULTLIGHTINGTYPE", setting<&Settings::defaultLightingType>, Rule::Any,
     [](ZrViewport& viewport) { viewport.setDefaultLightingType(viewport.settings().defaultLightingType); }},
    {L"FRONTZ", ofView<&pview::frontClip>},
    {L"GRIDDISPLAY", setting<&Settings::gridDisplay>},
    {L"GRIDMAJOR", setting<&Settings::gridMajor>},
    {L"GRIDMODE", setting<&Settings::gridOn>},
    {L"GRIDUNIT", setting<&Settings::gridUnit>, Rule::Absolute},
    {L"SNAPANG", setting<&Settings::snapAngle>},
    {L"SNAPBASE", setting<&Settings::snapBase>},
    {L"SNAPISOPAIR", setting<&Settings::snapIsoPair>},
    {L"SNAPMODE", setting<&Settings::snapOn>},
    {L"SNAPSTYL", setting<&Settings::isometricSnap>},
    {L"SNAPUNIT", setting<&Settings::snapUnit>, Rule::Positive},
    {L"UCSICON", setting<&Settings::ucsIcon>},
    {L"UCSVP", setting<&Settings::ucsPerViewport>},
    {L"VIEWMODE", ofView<&pview::mode>},
    {L"VIEWSIZE", ofView<&pview::height>},
    {L"VIEWTWIST", ofView<&pview::twist>},
};

// Only for variables that have a row: the result of rowOf is used unchecked. Without a current
// viewport the place is empty, and read and write give up on its null start.
UndoPlace placeOfSetting(const asymb& variable)
{
    ZrViewport* viewport = GetCurVP();
    if (!viewport)
        return {};
    // 2 bytes for a Short, 16 for a Point2d, and 8 for the others, which are taken as a single
    // double.
    const std::size_t width = variable.type == VariableType::Short     ? sizeof(short)
                              : variable.type == VariableType::Point2d ? 2 * sizeof(double)
                                                                       : sizeof(double);
    return {rowOf(rows, variable)->place(viewport->settings()), static_cast<int>(width)};
}

bool read(const asymb& variable, SysvarValue& value)
{
    const void* place = placeOfSetting(variable).start;
    if (!place)
        return false;
    const auto* reals = static_cast<const double*>(place);
    if (variable.type == VariableType::Short)
        value.number = *static_cast<const short*>(place);
    else if (variable.type == VariableType::Point2d)
        value.point = {reals[0], reals[1], 0};
    else
        value.real = *reals;
    // Isometric snap stores half of y: the 0.5 of a new viewport is given as 1.
    if (rowOf(rows, variable)->rule == Rule::Positive && GetCurVP()->settings().isometricSnap)
        value.point.y *= 2;
    return true;
}

bool write(const asymb& variable, const SysvarValue& value)
{
    void* place = placeOfSetting(variable).start;
    const Rule rule = rowOf(rows, variable)->rule;
    // Refused before anything is stored, so the old value stays. Put as a negation, the test also
    // turns away parts that aren't numbers, as they compare false with 0.
    if (!place || (rule == Rule::Positive && !(value.point.x > 0 && value.point.y > 0)))
        return false;
    auto* reals = static_cast<double*>(place);
    if (variable.type == VariableType::Short) {
        *static_cast<short*>(place) = static_cast<short>(value.number);
    } else if (variable.type == VariableType::Point2d) {
        // A grid unit of (-0.5, 2) is stored as (0.5, 2).
        reals[0] = rule == Rule::Absolute ? std::abs(value.point.x) : value.point.x;
        reals[1] = rule == Rule::Absolute ? std::abs(value.point.y) : value.point.y;
    } else {
        *reals = value.real;
    }
    if (const auto keep = rowOf(rows, variable)->keep)
        keep(*GetCurVP());
    statusLineChanges(StatusLinePart::UsersLine);
    return true;
}

// Turns display coordinates into the user's in two steps, through the local ones. The caller must
// have made sure that there is a current viewport. The answer is always true, so that callers can
// join it to that check.
bool readPoint(SysvarValue& value, const ZrGePoint2d& display)
{
    const ZrGePoint3d local = GetCurVP()->cvuvtl(display);
    cvltu(local.data(), value.point.data());
    return true;
}
} // namespace

// The first function claims a variable for this place, and read, write and placeOfSetting rely on
// it having found a row.
static const ValuePlace viewportPlace{[](const asymb& variable) { return rowOf(rows, variable) != nullptr; },
                                      read, write, placeOfSetting, false};
[[maybe_unused]] static const bool isPlace = addValuePlace(viewportPlace);

void* placeInViewport(const wchar_t* variable)
{
    // Null if the variable is unknown, has no row here, or no viewport is current. Otherwise the
    // address lies in the settings of the present viewport, and doesn't move along when another
    // becomes current.
    const asymb* const known = findSysvar(variable, true);
    return known && rowOf(rows, *known) ? placeOfSetting(*known).start : nullptr;
}

// Those that are computed

namespace BagVars
{
bool b_viewctr(bool, const asymb&, SysvarValue& value)
{
    // The check stands first because readPoint uses the current viewport at once.
    return GetCurVP() && readPoint(value, GetCurVP()->settings().view.centre);
}
bool b_vsmin(bool, const asymb&, SysvarValue& value)
{
    return GetCurVP() && readPoint(value, GetCurVP()->settings().virtualScreenMin);
}
bool b_vsmax(bool, const asymb&, SysvarValue& value)
{
    return GetCurVP() && readPoint(value, GetCurVP()->settings().virtualScreenMax);
}

bool b_viewdir(bool, const asymb&, SysvarValue& value)
{
    // A direction has no place, so it goes through another function than the target below, which
    // is a point and depends on the origin of the user's system.
    if (GetCurVP())
        cvwtuv(GetCurVP()->settings().view.direction.data(), value.point.data());
    return GetCurVP() != nullptr;
}
bool b_target(bool, const asymb&, SysvarValue& value)
{
    if (GetCurVP())
        cvwtu(GetCurVP()->settings().view.target.data(), value.point.data());
    return GetCurVP() != nullptr;
}

bool b_screensize(bool, const asymb&, SysvarValue& value)
{
    if (const ZrViewport* viewport = GetCurVP())
        value.point = {static_cast<double>(viewport->pixelWidth()),
                       static_cast<double>(viewport->pixelHeight()), 0};
    return GetCurVP() != nullptr;
}

bool b_ucsfollow(bool set, const asymb&, SysvarValue& value)
{
    if (!GetCurVP())
        return false;
    // A reference, so that setting changes the one bit in the viewport itself. The other bits of
    // the mode, such as Perspective, stay as they are.
    short& mode = GetCurVP()->settings().view.mode;
    if (set)
        mode = static_cast<short>(value.number ? mode | ViewMode::UcsFollow : mode & ~ViewMode::UcsFollow);
    else
        value.number = (mode & ViewMode::UcsFollow) != 0;
    return true;
}

// Also tells the user when the view is locked, so callers ask just before they would change
// something. A viewport that isn't floating has no entity here; the null id opens nothing and the
// answer is false.
static bool isLocked(const ZrViewport& viewport)
{
    const ZrDbObjectPointer<ZrDbViewport> floating(viewport.isFloating() ? viewport.vportEntityId()
                                                                         : ZrDbObjectId());
    if (floating && floating->isLocked())
        say(Message::ViewCannotChange);
    return floating && floating->isLocked();
}

// Without perspective the lens waits until that comes.
bool b_lenslength(bool set, const asymb&, SysvarValue& value)
{
    if (!GetCurVP())
        return false;
    pview& view = GetCurVP()->settings().view;
    if (!set) {
        value.real = view.lensLength;
        return true;
    }
    // Asked before pushview, so that a refused change leaves no extra step for ZOOM Previous.
    if (isLocked(*GetCurVP()))
        return false;
    pushview();
    // throughLens gets the view while it still holds the old lens length; the new one may be
    // written only after that.
    if (view.mode & ViewMode::Perspective)
        view = throughLens(view, value.real);
    // Stored without perspective, too, where the picture itself isn't reckoned anew for the lens.
    view.lensLength = value.real;
    GetCurVP()->EstablishViewTransform();
    return true;
}

// The view before can be had back with ZOOM Previous.
bool b_perspective(bool set, const asymb&, SysvarValue& value)
{
    if (!GetCurVP())
        return false;
    if (!set) {
        value.number = GetCurVP()->settings().view.mode & ViewMode::Perspective;
        return true;
    }
    // The number is checked first, so a wrong one such as 2 is refused without the message about a
    // locked view.
    if ((value.number != 0 && value.number != 1) || isLocked(*GetCurVP()))
        return false;
    pushview();
    GetCurVP()->setPerspective(value.number);
    return true;
}

bool b_compass(bool set, const asymb&, SysvarValue& value)
{
    if (!GetCurVP())
        return false;
    bool& isShown = GetCurVP()->settings().view.compassShown;
    if (set)
        isShown = value.number != 0;
    else
        value.number = isShown;
    return true;
}

static bool changeTone(bool set, SysvarValue& value, double ZrGiToneOperatorParameters::*part, double least,
                       double most)
{
    // Read as a whole and handed back as a whole, so that setting one part keeps the others. A
    // failure to read it ends both getting and setting.
    ZrGiToneOperatorParameters tone;
    if (!GetCurVP() || GetCurVP()->toneOperatorParameters(tone) != Zorv::eOk)
        return false;
    if (!set) {
        value.real = tone.*part;
        return true;
    }
    tone.*part = value.real;
    // Both limits belong to the range: an exposure of 21 is taken, 21.5 is not. A value outside
    // has changed just the local copy, which is then dropped.
    return value.real >= least && value.real <= most &&
           GetCurVP()->setToneOperatorParameters(tone) == Zorv::eOk;
}
bool b_expvalue(bool set, const asymb&, SysvarValue& value)
{
    return changeTone(set, value, &ZrGiToneOperatorParameters::exposure, -6, 21);
}
bool b_expwhitebalance(bool set, const asymb&, SysvarValue& value)
{
    return changeTone(set, value, &ZrGiToneOperatorParameters::whitePoint, 1000, 20000);
}

bool b_sunstatus(bool set, const asymb&, SysvarValue& value)
{
    ZrViewport* const viewport = GetCurVP();
    // Without a viewport this is false for getting and setting alike; when setting, the answer is
    // that of setSunOn.
    if (!viewport || set)
        return viewport && viewport->setSunOn(value.number != 0);
    value.number = viewport->isSunOn();
    return true;
}

namespace
{
// The order matters, as these are the numbers of SKYSTATUS: 0, 1 and 2.
enum SkyStatus { NoSky, SkyAlone, SkyThatLights };

bool isSky(ZrDbObjectId background)
{
    // True only if the object opens as a sky; a null id or a background of another kind gives
    // false.
    return ZrDbObjectPointer<ZrDbSkyBackground>(background);
}
bool hasSky(const ZrViewport& viewport)
{
    return isSky(viewport.settings().view.background);
}

// Swaps the background only when a sky has to come or go; between SkyAlone and SkyThatLights just
// the sun's parameters change. The background that leaves is remembered in otherBackground, so
// that switching back and forth returns the same two objects.
bool showSky(ZrViewport& viewport, int status)
{
    if (hasSky(viewport) != (status != NoSky)) {
        ZrDbObjectId& other = viewport.settings().otherBackground;
        ZrDbObjectId shown = other.isNull() || other.isErased() ? ZrDbObjectId() : other;
        // The remembered one is used only if it is of the wanted sort. Take an image as background
        // and nothing remembered: status 1 makes a new sky and remembers the image, status 0 shows
        // the image and remembers the sky, and the next 1 finds that sky again.
        if (isSky(shown) != (status != NoSky))
            shown = status == NoSky ? ZrDbObjectId() : ViewportBackground::newSky(viewport);
        // Without a new sky it ends here, before the view is pushed or the background touched.
        if (shown.isNull() && status != NoSky)
            return false;
        pushview();
        // Saved before setBackground replaces it.
        other = viewport.settings().view.background;
        viewport.setBackground(shown);
    }
    // Taking the sky away leaves the sun as it is.
    if (status == NoSky)
        return true;
    // Whether the sky lights the scene is kept in the sun, so showing one fails if the viewport's
    // sun can't be opened for writing.
    const ZrDbObjectPointer<ZrDbSun> sun(ownSun(viewport), ZrDb::kForWrite);
    return sun && sun->setSkyParameters({status == SkyThatLights}) == Zorv::eOk;
}
} // namespace

// Of the sky behind the view.
bool b_skystatus(bool set, const asymb&, SysvarValue& value)
{
    ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return false;
    if (set) {
        if (viewport->settings().view.mode & ViewMode::Perspective)
            return showSky(*viewport, value.number);
        // The user is told, and the call counts as handled although nothing has changed.
        sayLine(Message::SkyNeedsPerspective);
        return true;
    }
    value.number = NoSky;
    // Without perspective the answer is 0 even if the background is a sky.
    if (!hasSky(*viewport) || !(viewport->settings().view.mode & ViewMode::Perspective))
        return true;
    const ZrDbObjectPointer<ZrDbSun> sun(viewport->sunId());
    if (sun)
        value.number = sun->skyParameters().illumination ? SkyThatLights : SkyAlone;
    // With a sky but no sun there is no status to give, and the variable can't be read.
    return sun;
}

bool b_worlducs(bool, const asymb&, SysvarValue& value)
{
    // 0 also when there is no current system at all.
    value.number = csps && csps->isWorld();
    return true;
}
} // namespace BagVars

// Joins the names to the functions above during static initialisation. These variables need more
// than a plain place in the settings, so they have no row in the table; a new one of this sort
// needs an entry here.
[[maybe_unused]] static const bool areHandled =
    handleVariables({{L"VIEWCTR", BagVars::b_viewctr},
                     {L"VSMIN", BagVars::b_vsmin},
                     {L"VSMAX", BagVars::b_vsmax},
                     {L"VIEWDIR", BagVars::b_viewdir},
                     {L"TARGET", BagVars::b_target},
                     {L"SCREENSIZE", BagVars::b_screensize},
                     {L"UCSFOLLOW", BagVars::b_ucsfollow},
                     {L"LENSLENGTH", BagVars::b_lenslength},
                     {L"PERSPECTIVE", BagVars::b_perspective},
                     {L"COMPASS", BagVars::b_compass},
                     {L"EXPVALUE", BagVars::b_expvalue},
                     {L"EXPWHITEBALANCE", BagVars::b_expwhitebalance},
                     {L"SUNSTATUS", BagVars::b_sunstatus},
                     {L"SKYSTATUS", BagVars::b_skystatus},
                     {L"WORLDUCS", BagVars::b_worlducs}});
