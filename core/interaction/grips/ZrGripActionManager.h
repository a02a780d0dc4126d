// Grips as modules see them: who has which, and when one gets hot.
#pragma once

#include <vector>

#include "grips/grips.h"

class ZrRxClass;

// One object's claim on a grip. It counts only until the user goes on.
class ZrGrip
{
public:
    ZrGrip() = default;
    ZrGrip(grip* place, const gripee& claim) : m_grip(place), m_claim(claim) {}

    bool isNull() const { return !m_grip; }
    bool isShared() const { return m_grip && m_grip->gripees.size() > 1; }
    bool isHot() const { return m_grip && m_grip->mode == grip::kHot; }
    bool getGripPoint(ZrGePoint3d& point) const; // false: there is none, and the point is the origin
    ZrDbObjectId getEntityId() const { return m_claim.ent; }
    ZrRxClass* getGripEntityRxClass() const; // null without an object
    bool heat();

private:
    grip* m_grip = nullptr;
    gripee m_claim;
};

class IZrGripActionReactor
{
public:
    virtual void onHot(const ZrGrip& grip) = 0;

protected:
    ~IZrGripActionReactor() = default;
};

class ZrGripActionManager
{
public:
    static ZrGripActionManager* getZrGripActionManager();

    void addReactor(IZrGripActionReactor* reactor);    // one that comes twice is told twice
    void removeReactor(IZrGripActionReactor* reactor); // once
    void notifyOnHot(grip* place);

    // Of the current document.
    void getAllGrips(std::vector<ZrGrip>& grips) const;
    void getGripsAtPoint(const ZrGePoint3d& at, std::vector<ZrGrip>& grips) const;
    void getAllGripPoints(std::vector<ZrGePoint3d>& points) const; // a shared one for each of its objects
    ZrGrip getCurrentGripEditorGrip() const;                       // that the user holds

private:
    std::vector<IZrGripActionReactor*> m_reactors;
};
