// One change of what the current viewport shows.
//
//     ViewChange change;
//     change.view.height /= 2;
//     change.show();
#pragma once

#include "viewports/pview.h"
#include "viewports/view_scale.h"

class ViewChange
{
public:
    ViewChange(); // begins with what is seen now

    pview view;

    void fit(const DisplayRect& area);                       // all of it, in the middle
    void fitWithMargin(const DisplayRect& area);             // lines at its border are seen whole
    void zoomAbout(const ZrGePoint2d& fixed, double factor); // by which more is seen; the place stays
    // In perspective another height moves the eye, and what isn't as far away as its target shifts.
    ZrGePoint2d placeThen(const ZrGePoint3d& world) const; // display coordinates
    // For views that follow the pointer. Where nothing can be drawn anew, as while a transparent command
    // runs, they end with what is kept of the drawing, and the status bar says so.
    void stayInReach();
    // The view before goes into the history. False: it can't be shown now, and nothing has changed.
    bool show();
    enum class Pace { AtOnce, Gliding }; // as the user wants it
    enum class WithinCommands { Kept, DrawnAnew };
    // For those who walk through the history. Transparent commands show what is kept of the drawing; who
    // turns the view can't make do with that.
    bool showUnrecorded(Pace pace = Pace::AtOnce, WithinCommands within = WithinCommands::Kept);

    double aspectRatio() const { return m_aspectRatio; }

private:
    double m_aspectRatio = 1;
};

bool zredViewHasChanged(); // that of the current document, since this was asked last

DisplayRect keptInside(const DisplayRect& box,
                       const DisplayRect& all); // moved back where it went over an edge

bool rtRegenAutoOK(); // views that follow a gesture may be drawn anew
int doAutoRegen();    // after the view was changed on the fly: 0, or why not (2, 142)
