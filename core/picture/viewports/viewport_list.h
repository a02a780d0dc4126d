// The viewports of the current drawing: the tiles of the model, or the sheet of a layout with the windows on
// it. The first one of the list is the one that the user works in.
#pragma once

#include "application/shown_space.h"
#include "base/forward.h"
#include "viewports/current_viewport.h"

ZrViewport* findvport(int number); // null: no viewport has it
ZrViewport* firstviswind();
ZrViewport* whichwind(int x, int y); // under a pixel, y up; never the sheet of a layout
int zredNumberOfViewports();
int nextwid();     // the smallest number from 2 on that is free
bool windlocked(); // the user can't change to another viewport now

// Window numbers that come from outside.
namespace CVPorts
{
int getWinNum(int x, int y);         // under a pixel, y up; 0: none. On the sheet of a layout: 1
int checkWinNum(int number);         // itself, or that of the first viewport when there is none with it
bool validateWinNum(int number);     // one that can be worked in now
ZrViewport* getWindData(int number); // 0: the first one; an unknown number: the last one
} // namespace CVPorts

// Makes a viewport the first one and the current one. False: it is that already, or it can't be.
bool topwind(ZrViewport* viewport);        // with all that the user sees of it
bool topwind1(ZrViewport* viewport);       // the list alone
ZrViewport* freewind();                    // takes the current one out of the drawing; the one behind it
void putBehindSheet(ZrViewport* viewport); // where the user gets when he leaves the sheet
void mwterm();                             // all of them; the drawing keeps its first one

// Walks over viewports; each is current while it is visited. When the walk object goes, the viewport before
// is current again:
//     for (ALLWNDSIterHelper each; !each.done(); each.next())
//         draw(*GetCurVP());
class ZrViewportsIterator
{
public:
    using Step = ZrViewport* (ZrViewport::*)() const;

    ZrViewportsIterator(ZrViewport* start, Step step);
    bool done() const { return m_done; }
    ZrViewport* next(); // null at the end

private:
    OverrideCurrentVp m_before;
    Step m_step;
    bool m_done;
};

struct ALLWNDSIterHelper : ZrViewportsIterator { // all viewports of the drawing
    ALLWNDSIterHelper();
};
struct ALLVISWNDSIterHelper : ZrViewportsIterator { // those on the screen
    ALLVISWNDSIterHelper();
};
