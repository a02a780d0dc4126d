// Texts that lie askew, or are too small or too large to be read, while they are edited. As MTEXTFIXED says,
// they are shown where they can be read, or the view goes to them for that time.
#pragma once

#include "geometry/matrices.h"
#include "viewports/pview.h"

class IPE_Editor;

// From where the text lies to where it is shown: turned to the viewer, as large as it takes.
ZrGeMatrix3d readablePlace(const IPE_Editor& editor);
// Along the window until the frame of the text is inside.
ZrGeVector3d wayIntoWindow(const IPE_Editor& editor);

// The view while a text is edited. In the end it is that of before, unless the user has gone elsewhere.
class ViewOnText
{
public:
    ViewOnText(); // as it is
    explicit ViewOnText(const IPE_Editor& editor);
    ~ViewOnText();
    ViewOnText(const ViewOnText&) = delete;
    ViewOnText& operator=(const ViewOnText&) = delete;

    void slideTo(const ZrGePoint3d& point);                                         // when it is out of sight
    void lookAt(const IPE_Editor& editor, const ZrGePoint3d& point, double height); // of the letters there
    void stay() { m_before = m_own; }

private:
    pview m_before;
    pview m_own; // that this has shown last
};
