#include "gizmos/gizmo_placing.h"

#include <cmath>
#include <numbers>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "database/coordinates.h"
#include "database/open_objects.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbRay.h"
#include "geometry/classic_vectors.h"
#include "gizmos/ZrGzTransform.h"
#include "gizmos/ZrUcsStateManager.h"
#include "input/DocumentInput.h"
#include "input/drawing_face.h"
#include "selection/SSet.h"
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
        all.grow(line->basePoint() + line->direction());
        all.grow(line->isKindOf(ZrDbRay::desc()) ? line->basePoint() : line->basePoint() - line->direction());
    }
}

void addPart(ZrDbExtents& all, const ZrDbEntity& entity, const subent_id& part)
{
    const std::unique_ptr<const ZrDbEntity> alone(
        entity.subentPtr(ZrDbFullSubentPath(entity.objectId(), part.id)));
    if (alone)
        add(all, *alone);
}

ZrGePoint3d middleOf(const ZrDbExtents& extents)
{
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
        if (each.hasParts())
            for (const subent_id& part : *each.parts)
                addPart(all, *entity, part);
        else
            add(all, *entity);
    }
    return middleOf(all);
}

std::optional<ZrDbUcsPlane> planeOfSelectedFace(const SSet& objects)
{
    int place = -1;
    const ent_id* const first = objects.next(place);
    const DocumentInput* const input = documentInput();
    if (!first || !first->hasParts() || !input || first->parts->front().id.type() != ZrDb::kFaceSubentType)
        return {};
    const std::optional<DrawingFace> face = faceUnder(input->drawingPoint);
    if (!face || face->entity != first->entity || !(face->id == first->parts->front().id))
        return {};
    const ZrDbObjectPointer<ZrDbEntity> entity(first->entity);
    ZrDbExtents extents;
    if (entity)
        addPart(extents, *entity, first->parts->front());
    ZrDbUcsPlane plane = face->plane;
    plane.setOrigin(middleOf(extents));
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
        return end == text.c_str() ? usual : static_cast<int>(value);
    };
    const int kind = number(kindKey, m_kind);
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

GizmoPlane::GizmoPlane(const ZrGzTransform& gizmo) : m_before(*csps)
{
    currentUcsStateManager()->hide(true); // the gizmo stands there
    const ZrViewport* const viewport = GetCurVP();
    if (viewport && gizmo.constraint())
        turncs(gizmo.workingPlane(viewport->cvdtwv(ZrGeVector3d::kZAxis)), true);
}

GizmoPlane::~GizmoPlane()
{
    ZrUcsStateManager* const icon = currentUcsStateManager();
    if (!icon) // the drawing has been closed
        return;
    turncs(m_before, true);
    icon->hide(false);
}

double turnedToPointer(double angle, const ZrGePoint3d& centre, double from)
{
    const ZrGeVector3d toPointer = documentInput()->drawingPoint - inLocal(centre);
    return fixangle(std::atan2(toPointer.y, toPointer.x) - from) > std::numbers::pi ? -angle : angle;
}
