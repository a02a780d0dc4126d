/*
 * Carries the settings of a hatch between three places: the system variables, an fb0data and the
 * hatch itself. getHatchInfoFromSysvar and setHatchInfoToSysvar read and write the variables,
 * settingsOf reads a hatch on top of them, and setHatchProperties puts settings into a hatch. In
 * between, a dot in a variable, a none colour or a null layer id stands for what new objects get,
 * and is resolved only when the hatch is written. The order inside setHatchProperties matters: the
 * origin, scale and angle must be there before the lines of the pattern are made.
 */
#include "hatch/hatch_settings.h"

#include <algorithm>
#include <cmath>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "database/annotative_objects.h"
#include "database/coordinates.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbImpHatch.h"
#include "database/ZrDbLayerTableRecord.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "drawing/new_curves.h"
#include "gi/colour_mixing.h"
#include "hatch/message_names.h"
#include "hatch/ZrHatchPatternAcquisition.h"
#include "properties/layer_names.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "selected/SSet.h"
#include "variables/colour_text.h"
#include "variables/system_variables.h"
#include "viewports/ZrViewport.h"

namespace
{

// These lie above the largest percentage, 90, so that one int can hold either a percentage or one
// of these three.
constexpr int byBlock = 91, byLayer = 92, asNewObjects = 93;
constexpr const wchar_t* current = L"."; // in variables: what new objects get, or none

// Colours

void readColor(const wchar_t* variable, ZrCmColor& color)
{
    // Text that can't be read, or that means none, leaves the colour as the caller had it.
    ZrCmColor read;
    if (BagVars::scanColor(getSysVarString(variable), read) && !read.isNone())
        color = read;
}

ZrCmColor colorOrNone(const wchar_t* variable)
{
    // The dot and unreadable text both end as none, as readColor changes nothing for them.
    ZrCmColor color = ZrCmEntityColor(ZrCm::kNone);
    if (getSysVarString(variable) != current)
        readColor(variable, color);
    return color;
}

void setColor(const wchar_t* variable, const ZrCmColor& color)
{
    setSysVarString(variable, color.isNone() ? ZrString(current) : BagVars::printColor(color));
}

} // namespace

double modelUnitsOnPaper()
{
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport || !viewport->isFloating())
        return 1;
    const ViewportSettings& settings = viewport->settings();
    // Height of the view in the model over height of the viewport on the sheet: 500 units seen
    // through a viewport 250 high give 2. The difference is taken without its sign, so the order
    // of the corners doesn't matter.
    return settings.view.height / std::fabs(settings.upperRight.y - settings.lowerLeft.y);
}

// Layer and transparency

ZrCmTransparency int_to_trans(int code)
{
    if (code == byBlock || code == byLayer)
        return ZrCmTransparency(code == byBlock ? ZrCmTransparency::kByBlock : ZrCmTransparency::kByLayer);
    // The drawing's own setting is translated into a code and goes through here again, so −1
    // becomes 92 and ends as by layer.
    if (code == asNewObjects) {
        const short wanted = curDwg->cetransparency(); // −1 by layer, −2 by block
        return int_to_trans(wanted == -1 ? byLayer : wanted == -2 ? byBlock : wanted);
    }
    // 50 percent gives 255 * 50 / 100 = 127, and trans_to_int makes (255 − 127) * 100 / 255 = 50
    // of it again. Both divisions round down, and each whole percentage from 0 to 90 survives the
    // way there and back.
    return ZrCmTransparency(static_cast<std::uint8_t>(255 * (100 - std::clamp(code, 0, 90)) / 100));
}

int trans_to_int(const ZrCmTransparency& transparency)
{
    // An alpha of 0 would give 100, which is no valid percentage and lies among no codes known
    // here, so it is held at 90.
    if (transparency.isByAlpha())
        return std::min((255 - transparency.alpha()) * 100 / 255, 90);
    return transparency.isByBlock() ? byBlock : byLayer;
}

std::vector<TransparencyChoice> transparencyChoices()
{
    // Three words come first, then 0 to 90 in steps of ten: thirteen choices, each with the code
    // that int_to_trans takes.
    constexpr int most = 90, step = 10;
    std::vector<TransparencyChoice> choices{{rcCoreMsg(Message::AsNewObjects), asNewObjects},
                                            {rcCoreMsg(Message::TransparentByLayer), byLayer},
                                            {rcCoreMsg(Message::TransparentByBlock), byBlock}};
    for (int percent = 0; percent <= most; percent += step)
        choices.push_back({ZrString::format(L"%d %%", percent), percent});
    return choices;
}

ZrString transparencyText(int code)
{
    return code == byBlock        ? ZrString(L"ByBlock")
           : code == byLayer      ? ZrString(L"ByLayer")
           : code == asNewObjects ? ZrString(current)
                                  : ZrString::format(L"%d", code);
}

// The way back from transparencyText. The words match in any case of letters. A number must fill
// the text up to its end and lie within 0 to 90, so "45%" and an empty text are refused. On false
// the code is untouched, and callers rely on that to keep what they had.
bool transparencyCode(const ZrString& text, int& code)
{
    for (const int word : {byBlock, byLayer, asNewObjects})
        if (text.equalsNoCase(transparencyText(word))) {
            code = word;
            return true;
        }
    wchar_t* end = nullptr;
    const long percent = std::wcstol(text.c_str(), &end, 10);
    const bool isNumber = end != text.c_str() && !*end && percent >= 0 && percent <= 90;
    if (isNumber)
        code = static_cast<int>(percent);
    return isNumber;
}

void fb0data::setLayerByName(const ZrString& name, bool create)
{
    // The dot gives a null id, and so does an unknown name unless create is set. Later both are
    // taken for the current layer.
    layer = name == current ? ZrDbObjectId() : layerNamed(name);
    if (layer.isNull() && create && name != current)
        layer = makeLayer(name);
}

ZrString fb0data::getLayerName() const
{
    // A null layer, or one that can't be opened, is written as the dot.
    const ZrDbObjectPointer<ZrDbLayerTableRecord> record(layer);
    return record ? record->getName() : ZrString(current);
}

ZrDbObjectId fb0data::getLayerId() const
{
    // Resolved only on asking, so a layer erased since it was chosen gives way to the one that is
    // current now.
    return layer.isNull() || layer.isErased() ? curDwg->clayer() : layer;
}

// Variables

void ZrBoundaryHatchCmd::getColorsFromSysvar(fbhpdata& pattern)
{
    pattern.color = colorOrNone(L"HPCOLOR");
    pattern.background = colorOrNone(L"HPBACKGROUNDCOLOR");
}

void ZrBoundaryHatchCmd::getHatchInfoFromSysvar(fb0data& settings)
{
    fbhpdata& pattern = settings.pattern;
    pattern.name = getSysVarString(L"HPNAME");
    // While HPNAME still holds the name noted with the pattern's own lines, those lines are meant,
    // and their own name is used. kindOfName goes by the name, so this has to come before it.
    if (!pattern.own.lines.empty() && pattern.own.variable == pattern.name)
        pattern.name = pattern.own.name;
    pattern.kind = pattern.kindOfName();
    pattern.islandStyle = getSysVarInt(L"HPISLANDDETECTION");
    getColorsFromSysvar(pattern);
    pattern.angle = getSysVarReal(L"HPANG");
    pattern.isDouble = getSysVarInt(L"HPDOUBLE") != 0;
    pattern.scale = getSysVarReal(L"HPSCALE");
    pattern.spacing = getSysVarReal(L"HPSPACE");

    settings.associative = getSysVarInt(L"HPASSOC") == 1;
    settings.isAnnotative = getSysVarInt(L"HPANNOTATIVE") == 1;
    settings.drawOrder = getSysVarInt(L"HPDRAWORDER");
    settings.retainBoundaries = getSysVarInt(L"HPBOUNDRETAIN") == 1;
    settings.origin = originOfUser();
    settings.originMode = static_cast<short>(getSysVarInt(L"HPORIGINMODE"));
    // Reading has an effect on the drawing here: a layer that HPLAYER names and that doesn't exist
    // is made.
    settings.setLayerByName(getSysVarString(L"HPLAYER"), true);
    // If the text can't be read, the transparency that settings came with stays.
    transparencyCode(getSysVarString(L"HPTRANSPARENCY"), settings.transparency);
    settings.isGradient = getSysVarInt(L"HATCHTYPE") == 1;

    fbgpdata& gradient = settings.gradient;
    BagVars::GetGradientName(static_cast<short>(getSysVarInt(L"GFNAME")), gradient.name);
    gradient.angle = getSysVarReal(L"GFANG");
    gradient.isCentered = getSysVarInt(L"GFSHIFT") == 0;
    gradient.hasOneColor = getSysVarInt(L"GFCLRSTATE") == 1;
    gradient.luminance = getSysVarReal(L"GFCLRLUM");
    readColor(L"GFCLR1", gradient.color1);
    readColor(L"GFCLR2", gradient.color2);
    // Worked out from the first colour and the luminance, so both must have been read; it replaces
    // what GFCLR2 gave.
    if (gradient.hasOneColor)
        gradient.color2 = secondColorOf(gradient);
}

void ZrBoundaryHatchCmd::setHatchInfoToSysvar(const fb0data& settings, bool keepsOrigin)
{
    const fbhpdata& pattern = settings.pattern;
    setSysVarString(L"HPNAME", pattern.name);
    setSysVarInt(L"HPISLANDDETECTION", pattern.islandStyle);
    setSysVarInt(L"HPASSOC", settings.associative);
    setSysVarInt(L"HPDRAWORDER", settings.drawOrder);
    setSysVarInt(L"HPBOUNDRETAIN", settings.retainBoundaries);
    // The parameter decides, not settings.keepsOrigin. The variable holds two coordinates in the
    // user's system, so a copy of the world point is converted and its height dropped.
    if (keepsOrigin) {
        ZrGePoint3d origin = settings.origin;
        zrdbWcs2Ucs(origin);
        curDwg->setHpOrigin({origin.x, origin.y});
    }
    setSysVarInt(L"HPORIGINMODE", settings.originMode);
    setSysVarString(L"HPLAYER", settings.getLayerName());
    setSysVarString(L"HPTRANSPARENCY", transparencyText(settings.transparency));
    setColor(L"HPCOLOR", pattern.color);
    setColor(L"HPBACKGROUNDCOLOR", pattern.background);
    setSysVarReal(L"HPANG", pattern.angle);
    setSysVarInt(L"HPDOUBLE", pattern.isDouble);
    setSysVarReal(L"HPSCALE", pattern.scale);
    setSysVarReal(L"HPSPACE", pattern.spacing);
    setSysVarInt(L"HATCHTYPE", settings.isGradient);

    const fbgpdata& gradient = settings.gradient;
    setSysVarInt(L"GFNAME", BagVars::GetGradientNumber(gradient.name));
    setColor(L"GFCLR1", gradient.color1);
    // With one colour the second is only derived, and writing it would overwrite the one the user
    // chose for two colours.
    if (!gradient.hasOneColor)
        setColor(L"GFCLR2", gradient.color2);
    setSysVarReal(L"GFANG", gradient.angle);
    setSysVarReal(L"GFCLRLUM", gradient.luminance);
    setSysVarInt(L"GFSHIFT", !gradient.isCentered);
    setSysVarInt(L"GFCLRSTATE", gradient.hasOneColor);
}

bool setHpLastPatternSysvar(const ZrString& name)
{
    // Names that aren't those of predefined patterns give false and leave the variable alone.
    return ZrHatchPatternAcquisition::valid_hpname(name) == PatternKind::Predefined &&
           ZrRxVariablesDictionary::setString(L"HPLASTPATTERN", name);
}

ZrCmColor secondColorOf(const fbgpdata& gradient)
{
    return zr::withLightness(gradient.color1.entityColor(), gradient.luminance);
}

bool tryCalculateGradientColor2(ZrString& text)
{
    ZrCmColor first;
    // There is nothing to work out with two colours, or if the first can't be read or is none. The
    // text is then left as it was.
    if (getSysVarInt(L"GFCLRSTATE") != 1 || !BagVars::scanColor(getSysVarString(L"GFCLR1"), first) ||
        first.isNone())
        return false;
    text = BagVars::printColor(zr::withLightness(first.entityColor(), getSysVarReal(L"GFCLRLUM")));
    return true;
}

// Hatches

// How long one unit of the sheet is in the model: at the scale at which the hatch is shown, or will be.
static double modelUnitsInAnnotations(const ZrDbHatch& hatch)
{
    if (ZrDbAnnotativeObjectPE::of(&hatch)->annotative(&hatch))
        return hatch.imp()->annotationFactor();
    // At 1:50 the variable is 0.02, which makes 50 units of the model for one on the sheet. A
    // scale of zero or less counts as 1:1.
    const double scale = getSysVarReal(L"CANNOSCALEVALUE");
    return scale > 0 ? 1 / scale : 1;
}

static ZrDbHatchLines linesOf(const ZrString& pattern)
{
    bool isOfItsOwnFile = false;
    return zr::findHatchPattern(pattern, curDwg, isOfItsOwnFile).lines;
}

// A hatch keeps the sides of its lines whenever they are made anew.
void willBeMirrored(ZrDbHatch& hatch, const ZrString& pattern)
{
    // Set directly in the data, beside setPattern. forgetSides can later recognise these lines by
    // comparing them with the plain ones of the same name.
    hatch.impHatch()->patternName = pattern;
    hatch.impHatch()->lines = zr::mirrored(linesOf(pattern));
}

static OwnLines ownLinesOf(const ZrDbHatch& hatch)
{
    // The lines are moved out of the place that the hatch gives them, so they can be laid into
    // another one. takeOwnLines makes the opposite move. A solid fill has no lines to take, and
    // without a positive scale the move isn't tried.
    const zr::PatternPlace place = zr::placeOf(hatch);
    if (hatch.isSolidFill() || !(place.scale > 0))
        return {};
    const int kind =
        hatch.patternType() == ZrDbHatch::kUserDefined ? PatternKind::UserDefined : PatternKind::Custom;
    return {hatch.patternName(), kind, zr::movedPattern(hatch.impHatch()->lines, place, {}), {}};
}

int fbhpdata::kindOfName() const
{
    // The pattern files go first; own lines decide only where the files don't know the name.
    const int byFiles = ZrHatchPatternAcquisition::valid_hpname(name);
    return byFiles == PatternKind::Invalid && hasOwnLines() ? own.kind : byFiles;
}

// Gives the hatch the lines kept in the settings instead of looking up a name; false if there are
// none, and then setPattern goes by the name. Scale, angle, origin and doubling must already be
// set in the hatch, since the lines are moved to the place it has now.
bool takeOwnLines(ZrDbHatch& hatch, const fbhpdata& pattern)
{
    if (!pattern.hasOwnLines())
        return false;
    ZrDbImpHatch& data = *hatch.impHatch();
    data.patternType = PatternKind::typeOf(pattern.kind);
    data.patternName = pattern.own.name;
    data.isSolid = false;
    data.lines = zr::movedPattern(pattern.own.lines, {}, zr::placeOf(hatch));
    // A user-defined pattern has one set of lines, or two if it is double. If the doubling was
    // changed since the lines were taken, say one set where two are wanted, they are made to fit
    // here.
    if (pattern.kind == PatternKind::UserDefined && data.lines.size() != (data.isDouble ? 2 : 1))
        zr::crossLines(data.lines, data.isDouble, data.origin);
    return true;
}

fb0data settingsOf(ZrDbObjectId id)
{
    fb0data settings;
    // The variables fill everything first. They are the whole answer if the hatch can't be opened,
    // and they still supply what isn't read below, such as the colour, the background and the
    // origin.
    ZrBoundaryHatchCmd::getHatchInfoFromSysvar(settings);
    const ZrDbObjectPointer<ZrDbHatch> hatch(id);
    if (!hatch)
        return settings;
    fbhpdata& pattern = settings.pattern;
    settings.isGradient = hatch->isGradient();
    pattern.name = hatch->patternName();
    // Name and own lines come before the kind, because kindOfName looks at both.
    pattern.own = ownLinesOf(*hatch);
    pattern.kind = hatch->isSolidFill() ? PatternKind::Solid : pattern.kindOfName();
    // The annotation factor is taken out of the size below, as setPattern multiplies it in for
    // annotative hatches: a stored 100 at a factor of 50 reads as 2. Left in, it would grow with
    // each edit.
    pattern.angle = angleFromPlane(hatch->patternAngle());
    (pattern.kind == PatternKind::UserDefined ? pattern.spacing : pattern.scale) =
        hatch->patternScale() / hatch->imp()->annotationFactor();
    pattern.isDouble = hatch->patternDouble();
    pattern.islandStyle = hatch->hatchStyle();
    settings.layer = hatch->layerId();
    settings.isAnnotative = ZrDbAnnotativeObjectPE::of(hatch)->annotative(hatch);
    for (ZrDbObjectContextDataIterNoLock each(hatch, zrdbAnnotationScaleCollectionName()); !each.done();
         each.next())
        settings.scales.push_back(each.contextData()->scale);
    settings.transparency = trans_to_int(hatch->transparency());
    if (settings.isGradient) {
        fbgpdata& gradient = settings.gradient;
        unsigned count = 2;
        ZrCmColor colors[2];
        float places[2];
        hatch->getGradientColors(count, colors, places);
        gradient.name = hatch->gradientName();
        gradient.angle = angleFromPlane(hatch->gradientAngle());
        gradient.isCentered = hatch->gradientShift() == 0;
        gradient.hasOneColor = hatch->gradientOneColorMode();
        gradient.luminance = hatch->getShadeTintValue();
        gradient.color1 = colors[0];
        gradient.color2 = colors[1];
    }
    return settings;
}

static void setGradient(ZrDbHatch& hatch, const fbgpdata& gradient)
{
    const ZrCmColor colors[] = {gradient.color1, gradient.color2};
    constexpr float places[] = {0, 1};
    const float luminance = static_cast<float>(gradient.luminance);
    hatch.setHatchObjectType(ZrDbHatch::kGradientObject);
    hatch.setGradient(0, gradient.name);
    hatch.setGradientAngle(angleInPlane(gradient.angle));
    hatch.setGradientOneColorMode(gradient.hasOneColor);
    hatch.setGradientShift(gradient.isCentered ? 0 : 1);
    hatch.setGradientColors(2, colors, places);
    // This comes last because with one colour it also sets the second, which setGradientColors
    // would otherwise overwrite.
    gradient.hasOneColor ? hatch.setShadeTintValueAndColor2(luminance) : hatch.setShadeTintValue(luminance);
}

// One that is edited may have shown the other ones until now.
static void forgetSides(ZrDbHatch& hatch, const fbhpdata& pattern)
{
    ZrDbHatchLines& lines = hatch.impHatch()->lines;
    // Mirrored lines are replaced by the plain ones before setPattern makes them anew, since the
    // hatch would keep its mirrored sides. Without lines there is nothing to compare, and the
    // pattern isn't looked up.
    if (const ZrDbHatchLines plain = lines.empty() ? lines : linesOf(pattern.name);
        zr::isMirrored(lines, plain))
        lines = plain;
}

static void setPattern(ZrDbHatch& hatch, const fbhpdata& pattern, bool isAnnotative)
{
    const bool isUserDefined = pattern.kind == PatternKind::UserDefined;
    hatch.setHatchObjectType(ZrDbHatch::kHatchObject);
    hatch.setBackgroundColor(pattern.background);
    const bool isOfPaper = ZrRxVariablesDictionary::getBool(L"HPRELATIVEPS");
    // Annotative goes before relative to paper, so the two factors never multiply. A user-defined
    // spacing isn't fitted to the paper. For example, a spacing of 2 in an annotative hatch at
    // 1:50 is stored as 100.
    const double size = isAnnotative                  ? modelUnitsInAnnotations(hatch)
                        : isOfPaper && !isUserDefined ? modelUnitsOnPaper()
                                                      : 1;
    hatch.setPatternScale((isUserDefined ? pattern.spacing : pattern.scale) * size);
    hatch.setPatternAngle(angleInPlane(pattern.angle));
    hatch.setPatternDouble(isUserDefined && pattern.isDouble);
    // Scale, angle and doubling are set above because takeOwnLines reads them from the hatch. If
    // it has laid its lines, a look-up by name would replace them.
    if (takeOwnLines(hatch, pattern))
        return;
    forgetSides(hatch, pattern);
    hatch.setPattern(PatternKind::typeOf(pattern.kind), pattern.name);
}

void ZrBoundaryHatchCmd::setHatchProperties(ZrDbHatch& hatch, const fb0data& settings)
{
    const ZrCmColor& color = settings.pattern.color;
    hatch.setColor(color.isNone() ? curDwg->cecolor() : color);
    hatch.setTransparency(int_to_trans(settings.transparency));
    hatch.setLayer(settings.getLayerId());
    // The corner modes measure the hatch, so its loops must be in it by now. The pattern comes
    // after this, as its lines are placed from the origin.
    setHatchOriginPoint(hatch, settings);
    hatch.setAssociative(settings.associative);
    hatch.setHatchStyle(static_cast<ZrDbHatch::HatchStyle>(settings.pattern.islandStyle));
    if (settings.isGradient)
        setGradient(hatch, settings.gradient);
    else
        setPattern(hatch, settings.pattern, settings.isAnnotative);
}

ZrGePoint3d ZrBoundaryHatchCmd::originOfUser()
{
    // Two coordinates in the user's system, taken at height 0 and turned into a world point, which
    // is what settings.origin holds.
    const ZrGePoint2d inSystem = curDwg->hpOrigin();
    ZrGePoint3d origin(inSystem.x, inSystem.y, 0);
    zrdbUcs2Wcs(origin);
    return origin;
}

// The corners are those of the box in the user's system.
void ZrBoundaryHatchCmd::setHatchOriginPoint(ZrDbHatch& hatch, const fb0data& settings)
{
    // These values are the ones askOrigin makes from the place of a word plus one, and
    // HPORIGINMODE stores them; the order can't change here alone.
    enum Mode { Point, LowerLeft, LowerRight, UpperRight, UpperLeft, Middle };
    const ZrDbImpHatch& data = *hatch.impHatch();
    ZrGePoint3d origin = settings.origin;
    if (settings.originMode != Point) {
        ZrGeMatrix3d users;
        zrdbUcsMatrix(users);
        // A copy is moved into the user's system and measured there, so the hatch itself stays
        // where it is. If it can't be moved or has no extents, the hatch keeps the origin it had.
        const std::unique_ptr<ZrDbHatch> seen(static_cast<ZrDbHatch*>(hatch.clone()));
        const ZrDbImpHatch& seenData = *seen->impHatch();
        ZrGePoint2d min, max;
        if (seen->transformBy(users.inverse()) != Zorv::eOk || !seenData.getGeomExtents2d(min, max))
            return;
        const ZrGePoint3d low = seenData.toWorld() * ZrGePoint3d(min.x, min.y, 0),
                          high = seenData.toWorld() * ZrGePoint3d(max.x, max.y, 0);
        // The way out of the hatch's plane can turn its axes round, so that the low corner lands
        // on the right or on top. The sides are therefore sorted anew.
        const auto [left, right] = std::minmax(low.x, high.x);
        const auto [bottom, top] = std::minmax(low.y, high.y);
        switch (settings.originMode) {
        case LowerLeft: origin = {left, bottom, low.z}; break;
        case LowerRight: origin = {right, bottom, low.z}; break;
        case UpperRight: origin = {right, top, low.z}; break;
        case UpperLeft: origin = {left, top, low.z}; break;
        case Middle: origin = {(left + right) / 2, (bottom + top) / 2, low.z}; break;
        // A mode outside 0 to 5 gives the zero point of the user's system.
        default: origin = {}; break;
        }
        zrdbUcs2Wcs(origin);
    }
    // Both ways arrive here with a world point, while the hatch keeps its origin as two
    // coordinates in its own plane.
    const ZrGePoint2d inPlane = data.planePoint(origin);
    hatch.setOriginPoint(inPlane.x, inPlane.y);
}

void zredGetHatchInfoFromSysvar(ZrDbHatch* hatch)
{
    if (!hatch)
        return;
    fb0data settings;
    ZrBoundaryHatchCmd::getHatchInfoFromSysvar(settings);
    ZrBoundaryHatchCmd::setHatchProperties(*hatch, settings);
}

// The picked one
