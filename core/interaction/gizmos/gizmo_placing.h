// Where a gizmo stands at selected objects, and how it is turned there.
#pragma once

#include <optional>

#include "database/ZrDbUcsPlane.h"
#include "requests/typed_places.h"

class SSet;
class ZrGzTransform;

ZrGePoint3d middleOf(const SSet& objects); // of what they cover; the world's origin when they cover nothing

// At the first grip of the part that was selected first: on a face as the user picked it, else as his own
// system lies, if he wants the gizmo there (GRIPSUBOBJMODE). None: whole objects are selected.
std::optional<ZrDbUcsPlane> planeOfSelectedPart(const SSet& objects);

// As the user has it, through all drawings.
class GizmoAlignment
{
public:
    enum Kind { World = 1, Ucs = 2, Face = 3 };

    Kind kind() const { return m_kind; }
    void set(Kind kind);
    bool followsFaces() const { return m_followsFaces; } // while it is dragged
    void followFaces(bool on);
    void read(); // others may have changed it

private:
    Kind m_kind = World;
    bool m_followsFaces = false;
    void write() const;
};

// While it lives the user works in the plane of what he has chosen of a gizmo.
class GizmoPlane
{
public:
    explicit GizmoPlane(const ZrGzTransform& gizmo);
    ~GizmoPlane();
    GizmoPlane(const GizmoPlane&) = delete;
    GizmoPlane& operator=(const GizmoPlane&) = delete;

private:
    const ZrDbUcsPlane m_before;
    const TypedInOwnSystem m_typed;
    const TurnsRound m_turns;
};
