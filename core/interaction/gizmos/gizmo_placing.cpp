/*
 * Works out where a gizmo stands and in which plane it lies. The place is the middle of the
 * selected objects, or the grip of the first selected part, whose plane comes from its face or
 * from the user's system. GizmoAlignment holds how gizmos are aligned and writes each change to
 * the settings at once. A GizmoPlane lays the user's system into the gizmo's working plane and
 * hides the icon for as long as it lives, and its destructor undoes both.
 */
#include "gizmos/gizmo_placing.h"

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "database/coordinates.h"
#include "database/open_objects.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbRay.h"
#include "dragging/application_grips.h"
#include "gizmos/ZrGzTransform.h"
#include "gizmos/ZrUcsStateManager.h"
#include "requests/drawing_face.h"
#include "selected/SSet.h"
#include "settings/preference_block.h"
#include "settings/preferences.h"
#include "viewports/view_setup.h"
#include "viewports/ZrViewport.h"

namespace
{
void add(ZrDbExtents& all, const ZrDbEntity& entity)
{
    ZrDbExtents own;
    if (entity.getGeomExtents(own) == Zorv::eOk) {
        all.grow(own);
    } else if (const auto* const line = ZrDbEndlessLine::cast(&entity)) {
        // Endless lines have no extents, so a short piece stands for them. A line gets one
        // direction to each side, which puts the middle at its base point; a ray gets only the
        // side where it runs, so the middle is half a direction from its start.
        all.grow(line->basePoint() + line->direction());
        all.grow(line->isKindOf(ZrDbRay::desc()) ? line->basePoint() : line->basePoint() - line->direction());
    }
}

void addPart(ZrDbExtents& all, const ZrDbEntity& entity, const subent_id& part)
{
    // The part comes as an entity of its own, which is freed here; a part that gives none adds
    // nothing.
    const std::unique_ptr<const ZrDbEntity> alone(
        entity.subentPtr(ZrDbFullSubentPath(entity.objectId(), part.id)));
    if (alone)
        add(all, *alone);
}

ZrGePoint3d middleOf(const ZrDbExtents& extents)
{
    // Without valid extents the world origin is the answer, so a caller can't tell an empty
    // selection from one centred there.
    return extents.isValid() ? extents.minPoint() + (extents.maxPoint() - extents.minPoint()) / 2
                             : ZrGePoint3d();
}
} // namespace

ZrGePoint3d middleOf(const SSet& objects)
{
    ZrDbExtents all;
    for (const ent_id& each : objects) {
        const ZrDbObjectPointer<ZrDbEntity> entity(each.entity);
        if (!entity)
            continue;
        // If parts are picked, they alone count and not the whole object.
        if (each.hasParts())
            for (const subent_id& part : *each.parts)
                addPart(all, *entity, part);
        else
            add(all, *entity);
    }
    return middleOf(all);
}

namespace
{
// The first grip, or the middle of what has none.
ZrGePoint3d gripOf(const ZrDbEntity& entity, const subent_id& part)
{
    ZrArray<ZrGePoint3d> grips;
    getPartGripPoints(entity, ZrDbFullSubentPath(entity.objectId(), part.id), grips);
    if (!grips.isEmpty())
        return grips[0];
    ZrDbExtents extents;
    addPart(extents, entity, part);
    return middleOf(extents);
}

// On which the user picked it; a program names parts without looking at them.
LineOfSight sightOf(const subent_id& part, const ZrGePoint3d& grip)
{
    if (part.selector && !part.selector->points.empty()) {
        const SelectorPoint& pick = part.selector->points.front();
        // The direction of the pick is reversed so that it points toward the viewer, as the z axis
        // of the viewport does below.
        return {pick.point, -pick.direction.normal()};
    }
    const ZrViewport* const viewport = GetCurVP();
    // With no viewport the grip is looked at from above, along the world's z axis.
    return {grip, viewport ? viewport->cvdtwv(ZrGeVector3d::kZAxis).normal() : ZrGeVector3d::kZAxis};
}
} // namespace

std::optional<ZrDbUcsPlane> planeOfSelectedPart(const SSet& objects)
{
    constexpr int firstPartHoldsGizmo = 1; // of GRIPSUBOBJMODE
    int place = -1;
    const ent_id* const first = objects.next(place);
    // Only the first object is looked at. If it has no parts, the null id opens nothing and there
    // is no plane.
    const ZrDbObjectPointer<ZrDbEntity> entity(first && first->hasParts() ? first->entity : ZrDbObjectId());
    if (!entity)
        return {};
    const subent_id& part = first->parts->front();
    const ZrGePoint3d grip = gripOf(*entity, part);
    std::optional<ZrDbUcsPlane> plane;
    // A face for which no plane is found goes on to the setting below, just like an edge or a
    // vertex.
    if (part.id.type() == ZrDb::kFaceSubentType)
        if (const std::optional<DrawingFace> face = faceOn(first->entity, part.id, sightOf(part, grip)))
            plane = face->plane;
    // Only the lowest bit matters: 1 and 3 take the user's system, 0 and 2 leave the answer empty.
    if (!plane && (prefs().GRIPSUBOBJMODE & firstPartHoldsGizmo))
        plane = *csps;
    // Wherever the plane came from, its origin moves to the grip.
    if (plane)
        plane->setOrigin(grip);
    return plane;
}

// The second name is misspelled in the settings of all users.
namespace
{
constexpr const wchar_t *section = L"Gizmo", *kindKey = L"Gizmo align type",
                        *facesKey = L"Repsect dynamic UCS";
}

void GizmoAlignment::read()
{
    const auto number = [](const wchar_t* key, int usual) {
        const ZrString text = GetRegistryProfileString(section, key, L"", false);
        wchar_t* end = nullptr;
        const long value = std::wcstol(text.c_str(), &end, 10);
        // If there are no digits, end stays at the beginning and the usual value holds; a text
        // such as 2x still gives 2.
        return end == text.c_str() ? usual : static_cast<int>(value);
    };
    const int kind = number(kindKey, m_kind);
    // A number outside the kinds is ignored and the present kind stays, so the cast can't make an
    // unknown one.
    if (kind >= World && kind <= Face)
        m_kind = static_cast<Kind>(kind);
    m_followsFaces = number(facesKey, m_followsFaces) != 0;
}

void GizmoAlignment::write() const
{
    WriteRegistryProfileString(section, kindKey, ZrString::format(L"%d", m_kind).c_str(), false);
    WriteRegistryProfileString(section, facesKey, ZrString::format(L"%d", m_followsFaces ? 1 : 0).c_str(),
                               false);
}

void GizmoAlignment::set(Kind kind)
{
    m_kind = kind;
    write();
}

void GizmoAlignment::followFaces(bool on)
{
    m_followsFaces = on;
    write();
}

static ZrDbUcsPlane planeOf(const ZrGzTransform& gizmo)
{
    const ZrViewport* const viewport = GetCurVP();
    // The working plane depends on the direction of view and on a constraint; if either is
    // missing, the user's current system serves.
    return viewport && gizmo.constraint() ? gizmo.workingPlane(viewport->cvdtwv(ZrGeVector3d::kZAxis))
                                          : *csps;
}

// Both members are set before the body turns the user's system: m_before is what the destructor
// returns to, and planeOf may read that system too. A document must be current.
GizmoPlane::GizmoPlane(const ZrGzTransform& gizmo) : m_before(*csps), m_turns(planeOf(gizmo).zAxis())
{
    currentUcsStateManager()->hide(true); // the gizmo stands there
    // The same test as in planeOf: without a viewport or a constraint there is no other plane to
    // turn to, and the system stays.
    if (GetCurVP() && gizmo.constraint())
        turnUcs(planeOf(gizmo), true);
}

GizmoPlane::~GizmoPlane()
{
    ZrUcsStateManager* const icon = currentUcsStateManager();
    if (!icon) // the drawing has been closed
        return;
    // Done even if the constructor didn't turn it, so a change made by others in between is undone
    // as well.
    turnUcs(m_before, true);
    // Hides are counted, so this takes back just the constructor's own, and the icon stays hidden
    // while another one holds.
    icon->hide(false);
}
