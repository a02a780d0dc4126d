// 3DEDITBAR: the user holds a spline or a surface at one point, and moves that or turns the direction there.
// The rest follows gently.
#include <cmath>

#include "application/say.h"
#include "database/coordinates.h"
#include "database/open_objects.h"
#include "database/ZrDbSpline.h"
#include "drawing/new_curves.h"
#include "geometry/matrices.h"
#include "gizmos/gizmo_queries.h"
#include "gizmos/ZrGzManager.h"
#include "input/CZrGetUserInput.h"
#include "input/keyword_question.h"
#include "input/number_question.h"
#include "modeler/spline_surface.h"
#include "regeneration/append.h"
#include "solidediting/picked_parts.h"
#include "splines/message_names.h"
#include "splines/private/editable_splines.h"
#include "splines/private/surface_points.h"
#include "splines/splines.h"
#include "undo/undo_scope.h"

namespace
{
using Entity = std::unique_ptr<ZrDbEntity>;

// World coordinates. Changed copies are null where the object can't follow.
class Held
{
public:
    enum Direction { First, Second, Normal };

    virtual ~Held() = default;
    virtual bool holdAt(const ZrGePoint3d& local) = 0; // false: it doesn't lie there
    virtual ZrGePoint3d point() const = 0;
    virtual Entity moved(const ZrGePoint3d& to) const = 0;
    virtual Entity turned(const ZrGeVector3d& way, Direction which) const = 0;
    virtual Entity strengthened(double factor) const = 0;
    virtual bool hasSeveralDirections() const { return false; }
};

ZrGeVector3d alike(const ZrGeVector3d& way, const ZrGeVector3d& length)
{
    return way.normal() * length.length();
}

class HeldSpline : public Held
{
public:
    explicit HeldSpline(ZrDbObjectId id) : m_id(id) {}

    // Where the line of sight comes closest to it.
    bool holdAt(const ZrGePoint3d& local) override
    {
        constexpr int steps = 30;
        const auto spline = splineOf(m_id);
        zr::Sight sight;
        if (!spline || !sightThrough(local, sight))
            return false;
        ZrGePoint3d onSight = sight.point;
        for (int i = 0; i < steps; ++i) {
            const ZrGeVector3d way = spline->curve().closestPointTo(onSight, m_parameter) - sight.point;
            onSight = sight.point + sight.direction * way.dotProduct(sight.direction);
        }
        return true;
    }
    ZrGePoint3d point() const override { return splineOf(m_id)->curve().evalPoint(m_parameter); }
    Entity moved(const ZrGePoint3d& to) const override
    {
        return changed(
            [&](const ZrGePoint3d&, const ZrGeVector3d& tangent) { return std::pair(to, tangent); });
    }
    Entity turned(const ZrGeVector3d& way, Direction) const override
    {
        return changed([&](const ZrGePoint3d& point, const ZrGeVector3d& tangent) {
            return std::pair(point, alike(way, tangent));
        });
    }
    Entity strengthened(double factor) const override
    {
        return changed([&](const ZrGePoint3d& point, const ZrGeVector3d& tangent) {
            return std::pair(point, tangent * factor);
        });
    }

private:
    template <class Change> Entity changed(const Change& change) const
    {
        auto spline = splineOf(m_id);
        if (!spline)
            return nullptr;
        const auto [point, tangent] =
            change(spline->curve().evalPoint(m_parameter), spline->curve().derivative(m_parameter, 1));
        const bool follows = spline->modifyPositionAndTangent(m_parameter, point, tangent) == Zorv::eOk;
        return follows ? std::move(spline) : nullptr;
    }

    ZrDbObjectId m_id;
    double m_parameter = 0;
};

class HeldSurface : public Held
{
public:
    explicit HeldSurface(ZrDbObjectId id) : m_id(id) {}

    bool holdAt(const ZrGePoint3d& local) override
    {
        const auto seen = faceUnder(local, {m_id});
        const ZrDbObjectPointer<ZrDbNurbSurface> surface(m_id);
        return seen && surface && surface->getParameterOfPoint(seen->hit.point, m_uv) == Zorv::eOk;
    }
    ZrGePoint3d point() const override
    {
        const ZrDbObjectPointer<ZrDbNurbSurface> surface(m_id);
        const auto net = surface ? surface->net() : std::nullopt;
        return net ? net->at(m_uv[0], m_uv[1]).point : ZrGePoint3d();
    }
    Entity moved(const ZrGePoint3d& to) const override
    {
        return changed([&](zr::SplineNet::Place& place) { place.point = to; });
    }
    Entity turned(const ZrGeVector3d& way, Direction which) const override
    {
        return changed([&](zr::SplineNet::Place& place) {
            ZrGeVector3d(&tangents)[2] = place.tangents;
            if (which != Normal) {
                tangents[which] = alike(way, tangents[which]);
                return;
            }
            const ZrGeVector3d normal = tangents[0].crossProduct(tangents[1]).normal(), to = way.normal();
            const ZrGeVector3d axis = normal.crossProduct(to);
            if (axis.isZeroLength())
                return;
            const double angle = std::atan2(axis.length(), normal.dotProduct(to));
            for (ZrGeVector3d& tangent : tangents)
                tangent = ZrGeMatrix3d::rotation(angle, axis, {}) * tangent;
        });
    }
    Entity strengthened(double factor) const override
    {
        return changed([&](zr::SplineNet::Place& place) {
            for (ZrGeVector3d& tangent : place.tangents)
                tangent *= factor;
        });
    }
    bool hasSeveralDirections() const override { return true; }

private:
    template <class Change> Entity changed(const Change& change) const
    {
        const ZrDbObjectPointer<ZrDbNurbSurface> present(m_id);
        std::unique_ptr<ZrDbNurbSurface> surface(present ? ZrDbNurbSurface::cast(present->clone()) : nullptr);
        auto net = surface ? surface->net() : std::nullopt;
        if (!net)
            return nullptr;
        zr::SplineNet::Place place = net->at(m_uv[0], m_uv[1]);
        change(place);
        const bool follows = net->bend(m_uv[0], m_uv[1], place) && surface->setNet(*net) == Zorv::eOk;
        return follows ? std::move(surface) : nullptr;
    }

    ZrDbObjectId m_id;
    double m_uv[2] = {};
};

// Arrows at the point, in views into space: who clicks one leads the point along it.
class Arrows
{
public:
    ~Arrows() { hide(); }
    void showAt(const ZrGePoint3d& place)
    {
        ZrGzGizmo* gizmo = nullptr;
        hide();
        if (!willShowGizmos() || !currentGizmos() ||
            currentGizmos()->getGizmo(ZrGzMove::GizmoName(), gizmo) != Zorv::eOk)
            return;
        currentGizmos()->hide(); // one that stood at what was picked
        gizmo->setPosition(place);
        m_isShown = currentGizmos()->show(gizmo) == Zorv::eOk;
    }
    void hide()
    {
        if (std::exchange(m_isShown, false) && currentGizmos())
            currentGizmos()->hide();
    }
    bool isLeading() const
    {
        const ZrGzTransform* const gizmo = m_isShown ? getActiveGizmo() : nullptr;
        return gizmo && gizmo->isHot() && !gizmo->isCentreHot();
    }

private:
    bool m_isShown = false;
};

class EditBar
{
public:
    explicit EditBar(ZrDbObjectId id) : m_id(id)
    {
        if (isSplineSurface(id))
            m_held = std::make_unique<HeldSurface>(id);
        else
            m_held = std::make_unique<HeldSpline>(id);
    }

    void run()
    {
        enum Option { Tangent = 1, Strength, Base, Undo, Exit };
        if (!hold())
            return;
        for (bool isLed = false;;) {
            ZrGePoint3d local;
            const ZrGePoint3d from = inLocal(m_held->point());
            const auto shown = [&] { return m_held->moved(inWorld(local)); };
            const int answer = askPoint(rcCoreMsg(Message::AskBentTo), local,
                                        rcCoreMsg(Message::BendKeywords), shown, &from);
            if (answer == UDStatus::Value && !isLed && m_arrows.isLeading()) {
                isLed = true; // the click was on an arrow: the next one says how far
                continue;
            }
            isLed = false;
            switch (answer) {
            case UDStatus::Value: apply(shown()); break;
            case Tangent: turn(); break;
            case Strength: strengthen(); break;
            case Base: hold(); break;
            case Undo: takeBack(); break;
            default: return;
            }
        }
    }

private:
    bool hold()
    {
        m_arrows.hide();
        for (;;) {
            ZrGePoint3d local;
            if (askPoint(rcCoreMsg(Message::AskBentPlace), local) != UDStatus::Value)
                return false;
            if (m_held->holdAt(local)) {
                m_arrows.showAt(m_held->point());
                return true;
            }
            refuseAnswer(Message::NoSurfaceThere);
        }
    }

    void turn()
    {
        auto which = Held::First;
        if (m_held->hasSeveralDirections()) {
            const int answer = askKeyword(Message::AskWhichTangent, Message::WhichTangentKeywords);
            if (answer == UDStatus::Cancelled)
                return;
            which = answer > 0 ? static_cast<Held::Direction>(answer - 1) : Held::First;
        }
        ZrGePoint3d local;
        const ZrGePoint3d from = inLocal(m_held->point());
        const auto shown = [&] { return m_held->turned(inWorld(local) - m_held->point(), which); };
        if (askPoint(rcCoreMsg(Message::AskTangentEnd), local, nullptr, shown, &from) == UDStatus::Value)
            apply(inWorld(local).isEqualTo(m_held->point()) ? nullptr : shown());
    }

    void strengthen()
    {
        double factor = 1;
        if (askNumber(Message::AskTangentStrength, factor, InputControl::NotZero | InputControl::NotNegative))
            apply(m_held->strengthened(factor));
    }

    void apply(const Entity& changed)
    {
        if (changed)
            m_steps.begin();
        if (!changed || !reshape(m_id, *changed))
            refuseAnswer(Message::CantBend);
        m_arrows.showAt(m_held->point());
    }

    void takeBack()
    {
        if (!m_steps.takeBack())
            say(Message::NothingToUndo);
        m_arrows.showAt(m_held->point());
    }

    ZrDbObjectId m_id;
    std::unique_ptr<Held> m_held;
    Arrows m_arrows;
    UndoSteps m_steps;
};
} // namespace

void cc3DEDITBAR()
{
    const CUndoForcer recording; // for the option Undo
    if (const ZrDbObjectId id = askSpline(Message::AskToBend); !id.isNull())
        EditBar(id).run();
}
