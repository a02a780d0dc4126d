/*
 * Describes the settings of a hatch in the making as members of a context, so that panels can show
 * and change them. The contexts hold no values: reading and writing go straight to system
 * variables and, for the origin, to the current drawing. hatchMembers lists the members once, and
 * the gradient context inherits them; conditions such as isGradient decide which can be read at a
 * time. HATCHTYPE decides which of the two contexts may be active, and a HatchCreationScope
 * switches them on while hatching goes on. addHatchCreationContext makes them known to the manager
 * and removeHatchCreationContext takes them out.
 */
#include "panels/hatch_context.h"

#include <iterator>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbImpHatch.h"
#include "hatch/gradient_names.h"
#include "hatch/gradient_pictures.h"
#include "hatch/hatch_settings.h"
#include "hatch/HatchRun.h"
#include "hatch/pattern_lists.h"
#include "hatch/ZrHatchPatternAcquisition.h"
#include "panels/context_members.h"
#include "panels/layer_choices.h"
#include "panels/message_names.h"
#include "panels/value_types.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "variables/colour_text.h"
#include "variables/system_variables.h"

namespace
{
using Hatch = ZrDiHatchCreationContext;
using Fill = ZrHatchFilledType;
using Choices = std::vector<ZrDiChoice>;

// Variables as members have them

ZrCmColor colourIn(const wchar_t* variable, const ZrCmColor& ofPoint) // "." stands for another one
{
    ZrCmColor colour;
    const ZrString text = getSysVarString(variable);
    // Text that can't be read as a colour is treated like the point.
    return text == L"." || !BagVars::scanColor(text, colour) ? ofPoint : colour;
}
ZrCmColor noColour()
{
    return ZrCmEntityColor(ZrCm::kNone);
}
void setColour(const wchar_t* variable, const ZrCmColor& colour)
{
    // The reverse of colourIn: no colour is stored as the point. For HPCOLOR that reads back as
    // the drawing's current colour, for the others as none again.
    setSysVarString(variable, colour.isNone() ? ZrString(L".") : BagVars::printColor(colour));
}

ZrCmColor secondColour()
{
    ZrString derived;
    ZrCmColor colour;
    // A calculated second colour goes before the stored one; GFCLR2 counts only where none can be
    // derived.
    return tryCalculateGradientColor2(derived) && BagVars::scanColor(derived, colour)
               ? colour
               : colourIn(L"GFCLR2", noColour());
}

// What is filled how

bool isGradient()
{
    // Any number but 1 means a hatch, so isHatch and isGradient never hold together.
    return getSysVarInt(L"HATCHTYPE") == 1;
}
bool isHatch()
{
    return !isGradient();
}

ZrString patternName()
{
    ZrString name = getSysVarString(L"HPNAME");
    // A leading star is dropped for display and lookup: "*ANSI31" becomes "ANSI31". The variable
    // itself keeps it.
    return name.starts_with(L"*") ? name.substr(1).trim() : name;
}

Fill fill()
{
    // Asked first because HPNAME still holds a pattern while a gradient is chosen. Further down,
    // any kind that is neither solid nor user-defined counts as a pattern.
    if (isGradient())
        return Fill::Gradient;
    const int kind = ZrHatchPatternAcquisition::valid_hpname(patternName());
    return kind == PatternKind::Solid         ? Fill::Solid
           : kind == PatternKind::UserDefined ? Fill::UserDefined
                                              : Fill::Pattern;
}

void setFill(const Fill& wanted)
{
    // Without this, choosing Pattern again would overwrite the current name with the one in
    // HPLASTPATTERN.
    if (wanted == fill()) // its pattern stays
        return;
    // Stores 1 for a gradient and 0 for the other three. A gradient leaves HPNAME alone.
    setSysVarInt(L"HATCHTYPE", wanted == Fill::Gradient);
    if (wanted == Fill::Solid)
        setSysVarString(L"HPNAME", L"SOLID");
    else if (wanted == Fill::UserDefined)
        setSysVarString(L"HPNAME", L"_USER");
    else if (wanted == Fill::Pattern) {
        const ZrString last = ZrRxVariablesDictionary::getString(L"HPLASTPATTERN");
        // With no pattern remembered, the usual one for the drawing's measurement is taken.
        setSysVarString(L"HPNAME", last.empty() ? usualPatternName(curDwg->measurement()) : last.c_str());
    }
}

bool isOfLines() // even ones
{
    return fill() == Fill::UserDefined;
}
bool isOfPattern()
{
    return fill() == Fill::Pattern;
}
bool hasLines()
{
    return isOfLines() || isOfPattern();
}
bool hasOwnAssociation()
{
    // While HPANNOTATIVE is 1, the associative setting can be read but not written.
    return getSysVarInt(L"HPANNOTATIVE") != 1;
}

// Lists to choose from

template <std::size_t count> Choices numbered(const unsigned (&texts)[count])
{
    // The value of each choice is its position, so the texts must stand in the order of the
    // variable's numbers, starting at 0.
    Choices choices;
    for (std::size_t i = 0; i < count; ++i)
        choices.push_back({rcCoreMsg(texts[i]), static_cast<int>(i)});
    return choices;
}

Choices patterns()
{
    Choices choices;
    for (const ZrString& name : allPatterns())
        if (name != L"SOLID")
            choices.push_back({name, name});
    return choices;
}

Choices gradients()
{
    constexpr int pixels = 24;
    fb0data settings;
    ZrBoundaryHatchCmd::getHatchInfoFromSysvar(settings);
    Choices choices;
    for (int i = 0; i < static_cast<int>(std::size(zr::gradientNames)); ++i)
        choices.push_back({fullGradientName(i), i, gradientPicture(i, settings.gradient, pixels)});
    return choices;
}

Choices layers()
{
    Choices choices = layerChoices();
    // The point comes first and stands for the current layer.
    choices.insert(choices.begin(), {rcCoreMsg(Message::UseCurrentLayer), ZrString(L".")});
    return choices;
}

Choices transparencies()
{
    Choices choices;
    for (const TransparencyChoice& choice : transparencyChoices())
        choices.push_back({choice.text, int_to_trans(choice.code)});
    return choices;
}

ZrCmTransparency transparency()
{
    // Starts at 0, which remains the answer if the text yields no code.
    int code = 0;
    transparencyCode(getSysVarString(L"HPTRANSPARENCY"), code);
    return int_to_trans(code);
}

using Members = ContextMembers<Hatch>;

void addColours(Members& members)
{
    members
        .add<ZrCmColor>(
            L"Color", [] { return colourIn(L"HPCOLOR", curDwg->cecolor()); },
            [](const ZrCmColor& colour) { setColour(L"HPCOLOR", colour); })
        .called(Message::HatchColour, 2)
        .shownIf(isHatch);
    members
        .add<ZrCmColor>(
            L"BackgroundColor", [] { return colourIn(L"HPBACKGROUNDCOLOR", noColour()); },
            [](const ZrCmColor& colour) { setColour(L"HPBACKGROUNDCOLOR", colour); })
        .called(Message::HatchBackground, 3)
        .from([] {
            return Choices{{rcCoreMsg(Message::NoBackground), noColour()}};
        })
        .shownIf(hasLines);
    members
        .add<ZrCmColor>(
            L"GradientColor1", [] { return colourIn(L"GFCLR1", noColour()); },
            [](const ZrCmColor& colour) { setColour(L"GFCLR1", colour); })
        .called(Message::GradientColour1, 4)
        .shownIf(isGradient);
    members
        .add<ZrCmColor>(L"GradientColor2", secondColour,
                        [](const ZrCmColor& colour) {
                            // While GFCLRSTATE is 1 the new colour is dropped without an error:
                            // the property still reports success, and GFCLR2 keeps its value.
                            if (getSysVarInt(L"GFCLRSTATE") != 1)
                                setColour(L"GFCLR2", colour);
                        })
        .called(Message::GradientColour2, 5)
        .shownIf(isGradient);
}

void addPatterns(Members& members)
{
    // This angle and the next share a caption but never show together, as hasLines is false for a
    // gradient.
    members.add<double>(L"PatternAngle", ofVariable<double>(L"HPANG"), toVariable<double>(L"HPANG"))
        .called(Message::HatchAngle, 5.4F)
        .in(ZrRxUnitTypeAttribute::Angle)
        .shownIf(hasLines);
    members.add<double>(L"GradientAngle", ofVariable<double>(L"GFANG"), toVariable<double>(L"GFANG"))
        .called(Message::HatchAngle, 5.5F)
        .in(ZrRxUnitTypeAttribute::Angle)
        .shownIf(isGradient);
    // Scale belongs to named patterns and spacing to user-defined lines, so only one of these two
    // is shown.
    members.add<double>(L"PatternScale", ofVariable<double>(L"HPSCALE"), toVariable<double>(L"HPSCALE"))
        .called(Message::HatchScale, 6)
        .shownIf(isOfPattern);
    members.add<double>(L"PatternSpace", ofVariable<double>(L"HPSPACE"), toVariable<double>(L"HPSPACE"))
        .called(Message::HatchSpacing, 7)
        .in(ZrRxUnitTypeAttribute::Distance)
        .shownIf(isOfLines);
    members
        .add<HatchGradientNameEnum>(
            L"GradientName", [] { return static_cast<HatchGradientNameEnum>(getSysVarInt(L"GFNAME") - 1); },
            [](const HatchGradientNameEnum& name) { setSysVarInt(L"GFNAME", static_cast<int>(name) + 1); })
        .called(Message::GradientShape, 1.5F)
        .from(gradients)
        .shownIf(isGradient);
    // Read without its star, but written just as given.
    members.add<ZrString>(L"PatternName", patternName, toVariable<ZrString>(L"HPNAME"))
        .called(Message::HatchPattern, 1.5F)
        .from(patterns)
        .shownIf(isOfPattern);
}

void addKinds(Members& members)
{
    // These three have no write function and no caption: they can be read, but bring no name or
    // place for the panel.
    members.add<bool>(L"IsHatch", isHatch);
    members.add<bool>(L"IsGradient", isGradient);
    members.add<ZrDbHatch::HatchPatternType>(L"HCPatternType", [] {
        return PatternKind::typeOf(ZrHatchPatternAcquisition::valid_hpname(patternName()));
    });
    members.add<Fill>(L"PatternFillType", fill, setFill).called(Message::HatchFill, 1);
    members
        .add<ZrCmTransparency>(L"Transparency", transparency,
                               [](const ZrCmTransparency& value) {
                                   setSysVarString(L"HPTRANSPARENCY", transparencyText(trans_to_int(value)));
                               })
        .called(Message::HatchTransparency, 8)
        .from(transparencies);
    members
        .add<ZrDbHatch::HatchStyle>(L"HatchStyle", ofVariable<ZrDbHatch::HatchStyle>(L"HPISLANDDETECTION"),
                                    toVariable<ZrDbHatch::HatchStyle>(L"HPISLANDDETECTION"))
        .called(Message::HatchIslands, 17);
    // The numbers 0 to 4 of HPDRAWORDER are the positions in this list: 0 leaves the order
    // unchanged, 4 puts the hatch in front.
    members.add<int>(L"DrawOrder", ofVariable<int>(L"HPDRAWORDER"), toVariable<int>(L"HPDRAWORDER"))
        .called(Message::HatchDrawOrder, 19)
        .from([] {
            return numbered({Message::OrderUnchanged, Message::OrderBottom, Message::OrderTop,
                             Message::OrderBehind, Message::OrderInFront});
        });
    members.add<bool>(L"IsAnnotative", ofVariable<bool>(L"HPANNOTATIVE"), toVariable<bool>(L"HPANNOTATIVE"))
        .called(Message::HatchAnnotative, 14);
    members.add<bool>(L"IsAssociative", ofVariable<bool>(L"HPASSOC"), toVariable<bool>(L"HPASSOC"))
        .called(Message::HatchAssociative, 15)
        .freeIf(hasOwnAssociation);
    members.add<bool>(L"PatternDouble", ofVariable<bool>(L"HPDOUBLE"), toVariable<bool>(L"HPDOUBLE"))
        .called(Message::HatchCrossed, 16)
        .shownIf(isOfLines);
    members.add<bool>(L"IsSeparated", ofVariable<bool>(L"HPSEPARATE"), toVariable<bool>(L"HPSEPARATE"));
    members.add<double>(L"GapTolerance", ofVariable<double>(L"HPGAPTOL"), toVariable<double>(L"HPGAPTOL"))
        .called(Message::HatchGap, 18)
        .in(ZrRxUnitTypeAttribute::Distance);
}

void addPlaces(Members& members)
{
    members
        .add<ZrGePoint3d>(
            L"HPOrigin", [] { return ZrGePoint3d(curDwg->hpOrigin().x, curDwg->hpOrigin().y, 0); },
            [](const ZrGePoint3d& origin) {
                curDwg->setHpOrigin({origin.x, origin.y});
                // Mode 0 is the first entry of the list below, the origin at a point. Setting it
                // keeps the mode in step with the point just given.
                setSysVarInt(L"HPORIGINMODE", 0);
            })
        .shownIf(isHatch);
    members.add<int>(L"HPOriginMode", ofVariable<int>(L"HPORIGINMODE"), toVariable<int>(L"HPORIGINMODE"))
        .called(Message::HatchOriginMode, 10)
        .from([] {
            return numbered({Message::OriginAtPoint, Message::AtBottomLeft, Message::AtBottomRight,
                             Message::AtTopRight, Message::AtTopLeft, Message::AtCenter});
        })
        .shownIf(hasLines);
    members
        .add<bool>(L"HPOriginDefault", ofVariable<bool>(L"HPORIGINSTOREASDEFAULT"),
                   toVariable<bool>(L"HPORIGINSTOREASDEFAULT"))
        .shownIf(isHatch);
    members.add<ZrString>(L"HPLayer", ofVariable<ZrString>(L"HPLAYER"), toVariable<ZrString>(L"HPLAYER"))
        .called(Message::HatchLayer, 20)
        .from(layers);
}

// Runs when the members of the class are built, through the registration below. The order of the
// calls doesn't set the places in the panel; the ranks given to called() do.
void hatchMembers(ZrRxMemberCollectionBuilder& builder, void*)
{
    Members members(builder, L"Hatch");
    addColours(members);
    addPatterns(members);
    addKinds(members);
    addPlaces(members);
}

bool createHatchAllowed()
{
    constexpr int asDialog = 1;
    // Both must agree: with HPDLGMODE at 1 neither context becomes active, whatever HATCHCREATION
    // says.
    return ZrRxVariablesDictionary::getInt16(L"HPDLGMODE", asDialog) != asDialog &&
           ZrRxVariablesDictionary::getInt16(L"HATCHCREATION") == 1;
}
} // namespace

template <> ZrRxValueType* ZrRxValueType::Desc<ZrHatchFilledType>::make()
{
    // The first text names the value for programs; the message gives the words for people.
    auto* const type = new ZrRxEnumType<Fill>(L"ZrHatchFilledType");
    type->append(L"Pattern", Fill::Pattern, Message::FillPattern);
    type->append(L"Solid", Fill::Solid, Message::FillSolid);
    type->append(L"Gradient", Fill::Gradient, Message::FillGradient);
    type->append(L"UserDefined", Fill::UserDefined, Message::FillLines);
    return type;
}
template <> ZrRxValueType* ZrRxValueType::Desc<HatchGradientNameEnum>::make()
{
    // No values are listed here; the words and pictures come from gradients(), attached to the
    // GradientName member.
    return new ZrRxEnumType<HatchGradientNameEnum>(L"HatchGradientNameEnum");
}
template <> ZrRxValueType* ZrRxValueType::Desc<ZrDbHatch::HatchStyle>::make()
{
    auto* const type = new ZrRxEnumType<ZrDbHatch::HatchStyle>(L"ZrDbHatch::HatchStyle");
    type->append(L"kNormal", ZrDbHatch::kNormal, Message::IslandsNormal);
    type->append(L"kOuter", ZrDbHatch::kOuter, Message::IslandsOuter);
    type->append(L"kIgnore", ZrDbHatch::kIgnore, Message::IslandsIgnore);
    return type;
}
template <> ZrRxValueType* ZrRxValueType::Desc<ZrDbHatch::HatchPatternType>::make()
{
    // Left without names: only HCPatternType uses it here, and that is read-only and has no
    // caption.
    return new ZrRxEnumType<ZrDbHatch::HatchPatternType>(L"ZrDbHatch::HatchPatternType");
}

// The gradient class is registered with the hatch class as its parent, so the cast in each
// property accepts both contexts and one list of members serves them.
ZR_RX_QUEUED_CLASS(ZrDiHatchCreationContext, L"ZrDiContext", nullptr, 0, nullptr, nullptr, hatchMembers)
ZR_RX_QUEUED_CLASS(ZrDiGradientCreationContext, L"ZrDiHatchCreationContext", nullptr)

bool ZrDiHatchCreationContext::subIsActive() const
{
    return createHatchAllowed() && isHatch();
}

bool ZrDiGradientCreationContext::subIsActive() const
{
    return createHatchAllowed() && isGradient();
}

HatchCreationScope::HatchCreationScope(bool isShown)
{
    // Opens the time in which the contexts can be active; false keeps them off for this run.
    ZrRxVariablesDictionary::setInt16(L"HATCHCREATION", isShown);
}

HatchCreationScope::~HatchCreationScope()
{
    // Sets 0 rather than the earlier value, so scopes must not be nested: the end of an inner one
    // would switch the outer one off too.
    ZrRxVariablesDictionary::setInt16(L"HATCHCREATION", 0);
}

void addHatchCreationContext()
{
    // Static because the manager keeps plain pointers; they stay valid until the contexts are
    // removed.
    static ZrDiHatchCreationContext hatch;
    static ZrDiGradientCreationContext gradient;
    ZrRxVariablesDictionary::setInt16(L"HATCHCREATION", 0); // the program may have ended in the middle of it
    ZrDiManager::getContextManager().addContext(L"HATCHCREATION", &hatch);
    ZrDiManager::getContextManager().addContext(L"GRADIENTCREATION", &gradient);
}

void removeHatchCreationContext()
{
    // Only the entries go; the context objects live on and can be added again.
    ZrDiManager::getContextManager().removeContext(L"GRADIENTCREATION");
    ZrDiManager::getContextManager().removeContext(L"HATCHCREATION");
}
