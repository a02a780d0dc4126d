// The points of a block that can go to the place where it is inserted: its base, and those that modules know.
// While the place is asked for, Ctrl takes the next one, with Shift the one before. Some want to lie along
// what the pointer is on.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "database/local_points.h"
#include "dragging/drag_keys.h"
#include "runtime/ZrDbObjectId.h"
#include "snapping/alignment_snaps.h"

class InsertCommandPointMonitor;

class InsertionPoints : public IZrEdDraggerKeyHandler
{
public:
    explicit InsertionPoints(ZrDbObjectId block);
    ~InsertionPoints() override;

    // Serves one drag, which begins next.
    class Watch
    {
    public:
        explicit Watch(InsertionPoints& points);
        ~Watch();
        Watch(const Watch&) = delete;
        Watch& operator=(const Watch&) = delete;

    private:
        InsertionPoints& m_points;
        const OsmodeSaveModifyRestoreForAlignment m_snaps;
    };

    void selectBase() { m_current = 0; }
    // Once after each change, in block coordinates.
    std::optional<ZrGePoint3d> takeChange();

    struct Alignment {
        LocalPoint place;
        double angle; // of the block, from the user's X axis
    };
    std::optional<Alignment> alignment() const; // none: nothing to lie along

private:
    struct Candidate {
        ZrGePoint3d point;
        ZrGeVector3d direction; // no length: it doesn't align
    };

    void add(const Candidate& candidate);
    bool KeyCountChanged(Key key, int count) override;
    void DragSetChanged() const override {}
    bool ProcessPromptStrForDynInput(Key, ZrString&) override { return false; }
    void watchAlignment(bool on);
    bool aligns() const; // at least one of them does

    std::vector<Candidate> m_candidates;
    std::size_t m_current = 0;
    bool m_isChanged = false;
    std::unique_ptr<InsertCommandPointMonitor> m_monitor;
};
