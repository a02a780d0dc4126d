// One hatch while it is being made or changed: the areas and objects that the user has picked, and how it
// shall look. It is in the drawing from the first area on, so that he sees it.
#pragma once

#include <utility>
#include <vector>

#include "boundaries/traced_area.h"
#include "database/local_points.h"
#include "hatch/hatch_maker.h"
#include "hatch/hatch_settings.h"
#include "hatch/ZrHatchLivePreview.h"

class ZrDbHatchLoop;

class HatchRun
{
public:
    HatchRun();                            // as the variables want it
    explicit HatchRun(ZrDbObjectId hatch); // that there is
    ~HatchRun();
    HatchRun(const HatchRun&) = delete;
    HatchRun& operator=(const HatchRun&) = delete;

    static const HatchRun* current(); // of this drawing; null: none runs

    fb0data settings;   // show it after a change
    TraceChoice choice; // what may bound its areas

    void takeVariables(); // the user may have changed them while he was asked for something, and sees it

    ZrDbObjectId hatch() const { return m_hatch; } // null: nothing is shown
    bool isOfOldHatch() const { return m_before != nullptr; }
    ZrDbObjectIdArray boundary() const; // objects that bound it
    bool isEmpty() const { return m_picks.empty() && m_objects.isEmpty(); }
    bool show(Failure failure = Failure::IsTold);                    // false: what bounds it can't be hatched
    void hide();                                                     // or as it was
    std::unique_ptr<ZrDbEntity> previewAt(const ZrGePoint3d& point); // null: there is nothing to fill

    // What bounds it. Each asks for its objects.
    void pick(const ZrGePoint3d& point);
    void select();
    bool remove();           // false: cancelled
    void undo();             // the last area
    void match();            // looks like another one from then on
    bool recreateBoundary(); // new objects round a hatch that there was; false: cancelled

    void finish(); // it stays, and follows its boundary if that is wanted

private:
    struct Pick;
    fb0data effectiveSettings() const;
    void takeAreaOf(const ZrDbHatch& hatch);
    bool removeLoopsAt(const LocalPoint& point);
    bool removeLoopsOf(ZrDbObjectId object);
    bool removeLostAreaAt(const ZrGePoint3d& world);
    std::unique_ptr<ZrDbHatch> bare() const;
    void place();
    bool isKnown(const Pick& picked) const;

    ZrHatchLivePreview m_preview;
    std::vector<Pick> m_picks;
    ZrDbObjectIdArray m_objects; // that were selected
    ZrDbObjectId m_hatch;
    std::pair<int, bool> m_order;        // what has decided where it lies among others
    std::unique_ptr<ZrDbHatch> m_before; // null: it is new
    short m_chosenOriginMode = 0;        // as HPORIGINMODE had it when it was last looked at
    const HatchRun* m_outer;             // another command of the drawing that this one has interrupted
};
