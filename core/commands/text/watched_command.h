// What annotations have to know of the command that changes what they follow.
#pragma once

#include <set>
#include <utility>
#include <vector>

#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimAssoc.h"
#include "database/ZrDbExtents.h"
#include "database/ZrDbObjectReactor.h"
#include "runtime/ZrDbObjectId.h"

bool bringsBack(const wchar_t* command); // also all that had followed
ZrDbDimAssoc::Corners cornersAfter(const wchar_t* command);

// Hears of what changes in the drawing while a command runs.
class ChangesOfCommand : public ZrDbDatabaseReactor
{
public:
    void goodbye(const ZrDbDatabase*) override { m_drawing = nullptr; }

protected:
    void startHearing();
    void stopHearing();

private:
    ZrDbDatabase* m_drawing = nullptr;
};

// What a command adds to the drawing while it cuts objects into pieces.
class SplitOff : public ChangesOfCommand
{
public:
    void begin(const wchar_t* command);
    const ZrDbObjectIdArray& pieces() const { return m_pieces; }
    const std::set<const ZrRxClass*>& partedKinds() const { return m_partedKinds; } // see AnnotationRound
    ZrDbObjectIdArray end();
    ZrDbObjectIdArray successors() const; // where objects may have gone that were joined to others

    void objectAppended(const ZrDbDatabase*, const ZrDbObject* object) override;
    void objectModified(const ZrDbDatabase*, const ZrDbObject* object) override;

private:
    ZrDbObjectIdArray m_pieces;
    std::set<ZrDbObjectId> m_grown;
    const ZrRxClass* m_kindOfParts = nullptr; // null: the command parts nothing
    std::set<const ZrRxClass*> m_partedKinds;
    bool m_joins = false, m_unites = false, m_takesApart = false;
};

// There may be thousands, and as many dimensions that look for theirs.
class CurvesByPlace
{
public:
    explicit CurvesByPlace(ZrDbObjectIdArray curves = {}) : m_curves(std::move(curves)) {}

    ZrDbObjectIdArray at(const ZrGePoint3d& place, const ZrGeVector3d& sight = {}); // anywhere on such a line
    bool surround(const ZrGePoint3d& place, const ZrGeVector3d& sight);             // all together
    bool has(ZrDbObjectId curve);

private:
    void measure();

    ZrDbObjectIdArray m_curves; // not measured yet
    std::vector<std::pair<ZrDbObjectId, ZrDbExtents>> m_boxes;
    std::set<ZrDbObjectId> m_measured;
    ZrDbExtents m_all;
    bool m_hasEndless = false; // as construction lines are
};

// What else a command stretches or moves as a whole. With a stretched plan dimensions go back to what they
// measure there; alone, their ends are meant. Moved alone, they leave an end where it is that nothing holds.
class TakenWithDimensions : public ChangesOfCommand
{
public:
    void begin(const wchar_t* command);
    bool movesWhole() const { return m_movesWhole; }
    ZrDbObjectIdArray moved() const { return m_moved; } // as a whole
    bool end();                                         // whether something else was stretched
    void objectModified(const ZrDbDatabase*, const ZrDbObject* object) override;
    void hold(const ZrDbObject& object); // in a window, also what keeps its shape, as circles do
    bool holdsOthers() const { return m_holdsOthers; }

private:
    bool m_hasOthers = false, m_movesWhole = false, m_holdsOthers = false;
    ZrDbObjectIdArray m_moved;
};
