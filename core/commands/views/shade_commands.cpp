// HIDE, and how viewports show faces from now on: SHADEMODE, or VSCURRENT with the names of styles.
#include <initializer_list>

#include "base/codes.h"
#include "input/keyword_question.h"
#include "regeneration/hidden_lines.h"
#include "window/message_names.h"
#include "window/view_change.h"

void ccHIDE();
void ccSHADEMODE();
void ccVSCURRENT();

void ccHIDE()
{
    hideLines();
}

// In the order of their keywords. What differs in light and materials alone looks the same here.
static void chooseMode(unsigned question, unsigned keywords, std::initializer_list<ShadeMode> modes)
{
    const int answer = askKeyword(question, keywords);
    if (answer <= 0)
        return;
    ViewChange change;
    change.view.renderMode = static_cast<short>(modes.begin()[answer - 1]);
    change.show();
}

void ccSHADEMODE()
{
    using enum ShadeMode;
    chooseMode(Message::AskShadeMode, Message::ShadeModeKeywords,
               {Flat2d, Wireframe, Hidden, Flat, Smooth, FlatWithEdges, SmoothWithEdges});
}

void ccVSCURRENT()
{
    using enum ShadeMode;
    chooseMode(Message::AskVisualStyle, Message::VisualStyleKeywords,
               {Flat2d, Wireframe, Hidden, Smooth, SmoothWithEdges, Smooth, SmoothWithEdges});
}
