// HIDE, REGEN3, SHADEMODE, VSCURRENT, VSSAVE and -VISUALSTYLES: how the current viewport shows faces, and the
// styles that the drawing keeps by name.
#include <algorithm>
#include <iterator>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/say.h"
#include "commandline/text_window.h"
#include "database/classic_print.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbVisualStyle.h"
#include "input/symbol_request.h"
#include "properties/property_values.h"
#include "questions/questions.h"
#include "regeneration/hidden_lines.h"
#include "variables/message_names.h"
#include "viewports/graphics_view.h"
#include "viewports/visual_styles.h"
#include "viewports/ZrViewport.h"
#include "views/message_names.h"
#include "views/style_questions.h"
#include "window/message_names.h"

void ccHIDE();
void ccREGEN3();
void ccSHADEMODE();
void ccVSCURRENT();
void ccVSSAVE();
void cchVISUALSTYLES();

namespace
{
// The sheet of a layout shows no faces.
bool hasStyle()
{
    // Only a sheet gets the message; with no drawing at all the answer is just false. Elsewhere
    // the usual styles are added here, before any caller looks up names such as Hidden or
    // Wireframe.
    if (workingInPaperSpace())
        sayLine(Message::SheetHasNoVisualStyle);
    else if (curDwg)
        addUsualVisualStyles(*curDwg);
    return curDwg && !workingInPaperSpace();
}

// Callers take a null id as the sign that the drawing has no style of this name.
ZrDbObjectId styleNamed(const ZrString& name)
{
    return visualStyleNamed(curDwg, name);
}

// Text for the question of VSCURRENT. Without a viewport, or where the style shown has no name, a
// message text stands in, so the result isn't the bare empty name.
ZrString currentName()
{
    const ZrString name = GetCurVP() ? visualStyleName(GetCurVP()->visualStyleId()) : ZrString();
    return name.empty() ? ZrString(rcCoreMsg(Message::NameOfOwnStyle)) : name;
}

// Needs an open drawing, because curDwg is used without a test. Names that don't match the pattern
// are passed over, and the text window opens even if none matched.
void listStylesLike(const wchar_t* pattern)
{
    for (const ZrString& each : visualStyleNames(*curDwg))
        if (wcmatch(each, pattern, true))
            aprint(L"\n " + each);
    aprint(L"\n");
    openTextWindow();
}

void listStyles()
{
    listStylesLike(L"*");
}

// Serves as the "?" list of askStyleOfView(), where the user may narrow the names by a pattern;
// listStyles() takes them all with "*".
void listWantedStyles()
{
    ZrString pattern;
    if (askText(Message::AskStylesToList, pattern, {.byDefault = L"*", .kind = TextKind::Name}).isGiven())
        listStylesLike(pattern);
}

// Enter ends it. "?" lists the styles.
bool askName(unsigned question, ZrString& name)
{
    return askText(question, name, {.kind = TextKind::Name, .list = listStyles}).isGiven();
}

// Asks until the name belongs to a style, or until askName() or refuseAndAskAgain() gives up. A
// name that begins with "*" is refused even if a style is kept under it. Only a result of true
// promises that name can be looked up.
bool askExisting(unsigned question, ZrString& name)
{
    while (askName(question, name)) {
        if (name[0] != L'*' && !styleNamed(name).isNull())
            return true;
        if (!refuseAndAskAgain(Message::NoSuchStyle, name))
            break;
    }
    return false;
}

// A stricter askExisting(): the usual styles exist but are refused here, which keeps renameStyle()
// and deleteStyle() away from them.
bool askOwn(unsigned question, ZrString& name)
{
    while (askExisting(question, name)) {
        if (!isUsualVisualStyle(name))
            return true;
        if (!refuseAndAskAgain(Message::UsualStyleStays, name))
            break;
    }
    return false;
}

// Puts the one id into an array and lets purge() take out what is still referred to. If the id is
// left, the style is unused; if the array comes back empty, it is in use. A failure of purge()
// counts as in use, so that in doubt nothing is replaced or deleted. The user is told here, and
// callers need no message of their own.
bool isInUse(const ZrString& name)
{
    ZrDbObjectIdArray unused;
    unused.append(styleNamed(name));
    const bool isUsed = curDwg->purge(unused) != Zorv::eOk || unused.isEmpty();
    if (isUsed)
        sayLine(Message::StyleIsInUse, name);
    return isUsed;
}

// The order matters: a bad name and a usual style are refused with a message before anything is
// looked up. A new name passes without a question. A name already taken passes only if its style
// is unused and the user agrees to replace it.
bool mayBeSaved(const ZrString& name)
{
    if (!mayBeNewName(name))
        sayLine(Message::StyleNameIsInvalid, name);
    else if (isUsualVisualStyle(name))
        sayLine(Message::UsualStyleStays, name);
    else
        return styleNamed(name).isNull() ||
               (!isInUse(name) && askYesNo({Message::AskReplaceStyle, name}, false).is(L"Yes"));
    return false;
}

// A refused new name is asked for again, while the old one stays chosen. The old name itself is
// refused as a new one, because a style with it exists.
void renameStyle()
{
    ZrString old, name;
    if (!askOwn(Message::AskStyleToRename, old))
        return;
    while (askName(Message::AskNewStyleName, name)) {
        if (!mayBeNewName(name)) {
            sayLine(Message::StyleNameIsInvalid, name);
        } else if (!styleNamed(name).isNull()) {
            sayLine(Message::StyleExists, name);
        } else {
            // The dictionary is opened for writing only when both names are settled, so it isn't
            // held open while the user is being asked.
            const ZrDbObjectPointer<ZrDbDictionary> styles(curDwg->visualStyleDictionaryId(),
                                                           ZrDb::kForWrite);
            if (!styles || styles->setName(old, name) != Zorv::eOk)
                sayLine(Message::StyleIsNotRenamed);
            return;
        }
    }
}

// Asks for another name if the style is in use or the user says no. Once erasing has been tried
// the command ends, whether it worked or not.
void deleteStyle()
{
    ZrString name;
    while (askOwn(Message::AskStyleToDelete, name)) {
        if (!isInUse(name) && askYesNo({Message::AskDeleteStyle, name}, false).is(L"Yes")) {
            const ZrDbObjectPointer<ZrDbObject> style(styleNamed(name), ZrDb::kForWrite);
            if (!style || style->erase() != Zorv::eOk)
                sayLine(Message::StyleIsNotDeleted);
            return;
        }
    }
}

// One row of the table in lookOfShadeMode(); the values go unchanged into the fields of the same
// names in ZrGiVisualStyle.
struct ShadeLook {
    int faceStyle, lightingQuality, edges, obscuredEdges;
};
} // namespace

// Needs an open drawing. A null id means that no style was chosen.
ZrDbObjectId askVisualStyle()
{
    addUsualVisualStyles(*curDwg);
    ZrString name;
    return askExisting(Message::AskStyleName, name) ? styleNamed(name) : ZrDbObjectId();
}

// A null id stands for "*" both ways: it is shown as "*" in the question, and typing "*" gives
// null back. A style without a name is shown by a message text. Unless an answer is given, style
// keeps its value and the result is false.
bool askStyleOfView(ZrDbObjectId& style)
{
    addUsualVisualStyles(*curDwg);
    const ZrString present = visualStyleName(style);
    const ZrString shown = style.isNull()    ? ZrString(L"*")
                           : present.empty() ? rcCoreMsg(Message::NameOfOwnStyle)
                                             : present;
    // An empty FailureText lets the answer pass. "*" has to be let through by itself, since no
    // style is looked up for it.
    const auto refusal = [](const ZrString& typed) {
        return typed == L"*" || !styleNamed(typed).isNull() ? FailureText() : Message::NoSuchStyle;
    };
    ZrString name;
    const TextWishes wishes{.kind = TextKind::Name, .list = listWantedStyles, .refusal = refusal};
    if (!askText({Message::AskStyleOfView, shown}, name, wishes).isGiven())
        return false;
    style = name == L"*" ? ZrDbObjectId() : styleNamed(name);
    return true;
}

// In a view that shows faces they stay hidden, as any other style would stay.
void ccHIDE()
{
    // The sheet is ruled out before hasStyle() is called, so its message doesn't appear there and
    // lines are hidden instead. The same happens in a view without faces, and where the style
    // Hidden can't be shown.
    const bool hasFaces = curDwg && !workingInPaperSpace() && GetCurVP() && GetCurVP()->is3dZrGsView();
    if (!hasFaces || !hasStyle() || !showVisualStyle(styleNamed(L"Hidden")))
        hideLines();
}

// Views that show faces are drawn anew, from the objects on.
void ccREGEN3()
{
    facesHaveChanged();
}

// The mode must lie between firstShadeMode and firstShadeMode + 4, as it picks a row without a
// check. For firstShadeMode + 3 the row is {1, 0, 1, 0}: face style 1, lighting quality 0, edges
// 1, obscured edges 0.
ZrGiVisualStyle lookOfShadeMode(int mode)
{
    constexpr ShadeLook looks[] = {{0, 0, 2, 0}, {1, 0, 0, 0}, {1, 1, 0, 0}, {1, 0, 1, 0}, {1, 1, 1, 0}};
    const ShadeLook& wanted = looks[mode - firstShadeMode];
    ZrGiVisualStyle look;
    look.faceStyle = wanted.faceStyle;
    look.lightingQuality = wanted.lightingQuality;
    look.edges = wanted.edges;
    look.obscuredEdges = wanted.obscuredEdges;
    return look;
}

void ccSHADEMODE()
{
    // The order is that of the rows in lookOfShadeMode(), because the place of a word becomes the
    // mode. Gouraud is at place 2 and so gets the row {1, 1, 0, 0}. Change both tables together.
    constexpr const wchar_t* modes[] = {L"Hidden", L"Flat", L"Gouraud", L"fLatedges", L"gOuraudedges"};
    if (!hasStyle())
        return;
    const Answer answer = askWord(Message::AskShadeMode);
    if (const int place = answer.placeIn(modes); place >= 0)
        changeShownLook(lookOfShadeMode(firstShadeMode + place));
    else if (answer.isOption())
        showVisualStyle(styleNamed(answer.is(L"2dwireframe") ? flatVisualStyle : L"Wireframe"));
}

void ccVSCURRENT()
{
    // The word of the option, then the name of the style it shows. They differ for Edges and Gray,
    // among others, so the word can't serve as the name.
    constexpr std::pair<const wchar_t*, const wchar_t*> styles[] = {{L"2dwireframe", flatVisualStyle},
                                                                    {L"Wireframe", L"Wireframe"},
                                                                    {L"Hidden", L"Hidden"},
                                                                    {L"Realistic", L"Realistic"},
                                                                    {L"Conceptual", L"Conceptual"},
                                                                    {L"Shaded", L"Shaded"},
                                                                    {L"Edges", L"Shaded with edges"},
                                                                    {L"Gray", L"Shades of Gray"},
                                                                    {L"SKetchy", L"Sketchy"},
                                                                    {L"X-ray", L"X-Ray"}};
    if (!hasStyle())
        return;
    const Answer answer = askWord({Message::AskCurrentStyle, currentName()});
    ZrString name;
    if (answer.is(L"Other"))
        askExisting(Message::AskStyleName, name);
    else if (const auto* const style = answer.rowIn(styles))
        name = style->second;
    if (!name.empty())
        showVisualStyle(styleNamed(name));
}

void ccVSSAVE()
{
    if (!hasStyle())
        return;
    // Compares ids, which relies on hasStyle() having added the usual styles before the lookup.
    if (GetCurVP()->visualStyleId() == styleNamed(flatVisualStyle))
        return sayLine(Message::FlatStyleIsNotSaved);
    ZrString name;
    while (askName(Message::AskStyleToSave, name))
        if (mayBeSaved(name)) {
            // The look on screen is kept under the name, and the view then changes to the kept
            // style, so that it refers to what was saved.
            showVisualStyle(keepVisualStyle(*curDwg, name, shownLook()));
            return;
        }
}

void cchVISUALSTYLES()
{
    constexpr std::pair<const wchar_t*, void (*)()> options[] = {
        {L"Current", ccVSCURRENT}, {L"Save", ccVSSAVE}, {L"Rename", renameStyle}, {L"Delete", deleteStyle}};
    // Rename and Delete don't call hasStyle(), so the usual styles are added here for them, and
    // both work on a sheet, too. Current and Save test for the sheet themselves.
    addUsualVisualStyles(*curDwg);
    Answer answer = askWord(Message::AskStyleOption);
    for (; answer.is(L"?"); answer = askWord(Message::AskStyleOption))
        listStyles();
    if (const auto* const option = answer.rowIn(options))
        option->second();
}
