// HIDE, REGEN3, SHADEMODE, VSCURRENT, VSSAVE and -VISUALSTYLES: how the current viewport shows faces, and the
// styles that the drawing keeps by name.
#include <algorithm>
#include <iterator>

#include "application/current_drawing.h"
#include "application/say.h"
#include "commandline/text_window.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbVisualStyle.h"
#include "input/keyword_question.h"
#include "input/prompts.h"
#include "input/symbol_request.h"
#include "properties/property_values.h"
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
    if (workingInPaperSpace())
        sayLine(Message::SheetHasNoVisualStyle);
    else if (curDwg)
        addUsualVisualStyles(*curDwg);
    return curDwg && !workingInPaperSpace();
}

ZrDbObjectId styleNamed(const ZrString& name)
{
    return visualStyleNamed(curDwg, name);
}

ZrString currentName()
{
    const ZrString name = GetCurVP() ? visualStyleName(GetCurVP()->visualStyleId()) : ZrString();
    return name.empty() ? ZrString(rcCoreMsg(Message::NameOfOwnStyle)) : name;
}

void listStyles()
{
    for (const ZrString& each : visualStyleNames(*curDwg))
        aprint(L"\n " + each);
    aprint(L"\n");
    gotext();
}

// Enter ends it. "?" lists the styles.
bool askName(unsigned question, ZrString& name)
{
    for (;;) {
        name.clear();
        if (!askSymbolName(question, name, {}) || name.empty())
            return false;
        if (name != L"?")
            return true;
        listStyles();
    }
}

bool askExisting(unsigned question, ZrString& name)
{
    while (askName(question, name)) {
        if (name[0] != L'*' && !styleNamed(name).isNull())
            return true;
        sayLine(Message::NoSuchStyle, name);
    }
    return false;
}

bool askOwn(unsigned question, ZrString& name)
{
    while (askExisting(question, name)) {
        if (!isUsualVisualStyle(name))
            return true;
        sayLine(Message::UsualStyleStays, name);
    }
    return false;
}

bool isInUse(const ZrString& name)
{
    ZrDbObjectIdArray unused;
    unused.append(styleNamed(name));
    const bool isUsed = curDwg->purge(unused) != Zorv::eOk || unused.isEmpty();
    if (isUsed)
        sayLine(Message::StyleIsInUse, name);
    return isUsed;
}

bool mayBeSaved(const ZrString& name)
{
    if (!mayBeNewName(name))
        sayLine(Message::StyleNameIsInvalid, name);
    else if (isUsualVisualStyle(name))
        sayLine(Message::UsualStyleStays, name);
    else
        return styleNamed(name).isNull() ||
               (!isInUse(name) && yorn(ZrString::format(rcCoreMsg(Message::AskReplaceStyle), name), 0));
    return false;
}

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
            const ZrDbObjectPointer<ZrDbDictionary> styles(curDwg->visualStyleDictionaryId(),
                                                           ZrDb::kForWrite);
            if (!styles || styles->setName(old, name) != Zorv::eOk)
                sayLine(Message::StyleIsNotRenamed);
            return;
        }
    }
}

void deleteStyle()
{
    ZrString name;
    while (askOwn(Message::AskStyleToDelete, name)) {
        if (!isInUse(name) && yorn(ZrString::format(rcCoreMsg(Message::AskDeleteStyle), name), 0)) {
            const ZrDbObjectPointer<ZrDbObject> style(styleNamed(name), ZrDb::kForWrite);
            if (!style || style->erase() != Zorv::eOk)
                sayLine(Message::StyleIsNotDeleted);
            return;
        }
    }
}

struct ShadeLook {
    int faceStyle, lightingQuality, edges, obscuredEdges;
};
} // namespace

ZrDbObjectId askVisualStyle()
{
    addUsualVisualStyles(*curDwg);
    ZrString name;
    return askExisting(Message::AskStyleName, name) ? styleNamed(name) : ZrDbObjectId();
}

// In a view that shows faces they stay hidden, as any other style would stay.
void ccHIDE()
{
    const bool hasFaces = curDwg && !workingInPaperSpace() && GetCurVP() && GetCurVP()->is3dZrGsView();
    if (!hasFaces || !hasStyle() || !showVisualStyle(styleNamed(L"Hidden")))
        hideLines();
}

// Views that show faces are drawn anew, from the objects on.
void ccREGEN3()
{
    facesHaveChanged();
}

void ccSHADEMODE()
{
    constexpr ShadeLook looks[] = {
        {0, 0, 2, 0}, // hidden
        {1, 0, 0, 0}, {1, 1, 0, 0}, {1, 0, 1, 0}, {1, 1, 1, 0},
    };
    if (!hasStyle())
        return;
    const int answer = askKeyword(Message::AskShadeMode, Message::ShadeModeKeywords);
    if (answer <= 0)
        return;
    constexpr int withoutFaces = 2;
    if (answer <= withoutFaces) {
        showVisualStyle(styleNamed(answer == 1 ? flatVisualStyle : L"Wireframe"));
        return;
    }
    const ShadeLook& wanted = looks[answer - withoutFaces - 1];
    ZrGiVisualStyle look;
    look.faceStyle = wanted.faceStyle;
    look.lightingQuality = wanted.lightingQuality;
    look.edges = wanted.edges;
    look.obscuredEdges = wanted.obscuredEdges;
    changeShownLook(look);
}

void ccVSCURRENT()
{
    constexpr const wchar_t* names[] = {
        flatVisualStyle, L"Wireframe",         L"Hidden",         L"Realistic", L"Conceptual",
        L"Shaded",       L"Shaded with edges", L"Shades of Gray", L"Sketchy",   L"X-Ray"};
    if (!hasStyle())
        return;
    const int answer = askKeyword(ZrString::format(rcCoreMsg(Message::AskCurrentStyle), currentName()),
                                  Message::CurrentStyleKeywords);
    ZrString name;
    if (answer > static_cast<int>(std::size(names)))
        askExisting(Message::AskStyleName, name);
    else if (answer > 0)
        name = names[answer - 1];
    if (!name.empty() && !showVisualStyle(styleNamed(name)))
        sayLine(Message::StyleIsNotShown);
}

void ccVSSAVE()
{
    if (!hasStyle())
        return;
    if (GetCurVP()->visualStyleId() == styleNamed(flatVisualStyle))
        return sayLine(Message::FlatStyleIsNotSaved);
    ZrString name;
    while (askName(Message::AskStyleToSave, name))
        if (mayBeSaved(name)) {
            if (!showVisualStyle(keepVisualStyle(*curDwg, name, shownLook())))
                sayLine(Message::StyleIsNotShown);
            return;
        }
}

void cchVISUALSTYLES()
{
    enum Option { Current = 1, Save, Rename, Delete, List };
    addUsualVisualStyles(*curDwg);
    for (;;)
        switch (askKeyword(Message::AskStyleOption, Message::StyleOptions)) {
        case Current: return ccVSCURRENT();
        case Save: return ccVSSAVE();
        case Rename: return renameStyle();
        case Delete: return deleteStyle();
        case List: listStyles(); break;
        default: return;
        }
}
