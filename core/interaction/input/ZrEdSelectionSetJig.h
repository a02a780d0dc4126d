// Drags objects that exist: `sampler` asks for the next point, `updateEntity` changes the copy of one of them
// by it. The objects stay as they are; whoever accepts the drag changes them.
#pragma once

#include "requests/ZrEdJig.h"

// Asks as every jig does.
class ZrEdSelectionSetJig : private ZrEdJig
{
public:
    using ZrEdJig = ::ZrEdJig; // its names are for everybody
    using ZrEdJig::acquireAngle;
    using ZrEdJig::acquireDist;
    using ZrEdJig::acquirePoint;
    using ZrEdJig::acquireString;
    using ZrEdJig::dispPrompt;
    using ZrEdJig::DragStatus;
    using ZrEdJig::keywordList;
    using ZrEdJig::setDispPrompt;
    using ZrEdJig::setKeywordList;
    using ZrEdJig::setSpecialCursorType;
    using ZrEdJig::setUserInputControls;
    using ZrEdJig::specialCursorType;
    using ZrEdJig::UserInputControls;
    using ZrEdJig::userInputControls;

    virtual DragStatus sampler(ZrGePoint3d& point) = 0;
    virtual DragStatus updateEntity(ZrDbEntity* copy, int index) = 0; // by its number in dragSet

    DragStatus drag(const ZrArray<ZrDbObjectId>& objects); // Cancelled: there are none
    const ZrArray<ZrDbObjectId>& dragSet() const { return m_dragSet; }

private:
    using ZrEdJig::sampler;

    ZrArray<ZrDbObjectId> m_dragSet;
};

// The application has changed the objects as the drag has shown them: what is tied to them follows for good.
void zredLastSampleAssocUpdateForSset(const ZrApDocument* document, const ZrArray<ZrDbObjectId>& objects);
