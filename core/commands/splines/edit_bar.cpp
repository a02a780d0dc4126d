// 3DEDITBAR: the user holds a spline or a surface at one point, and moves that or turns the direction there.
// The rest follows gently.
#include <array>
#include <cmath>

#include "application/current_drawing.h"
#include "application/say.h"
#include "database/coordinates.h"
#include "database/open_objects.h"
#include "database/ZrDbSpline.h"
#include "documents/ZrApDocManager.h"
#include "drawing/new_curves.h"
#include "geometry/matrices.h"
#include "gizmos/gizmo_menu.h"
#include "gizmos/gizmo_queries.h"
#include "gizmos/message_names.h"
#include "gizmos/ZrGzManager.h"
#include "hostui/menu_at_pointer.h"
#include "modeler/spline_surface.h"
#include "questions/questions.h"
#include "regeneration/append.h"
#include "solidediting/picked_parts.h"
#include "solidediting/size_arrow.h"
#include "splines/message_names.h"
#include "splines/private/editable_splines.h"
#include "splines/private/surface_points.h"
#include "splines/splines.h"
#include "transients/transient_calls.h"
#include "ui/QnHostMenu.h"
#include "undo/undo_scope.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"

namespace
{
using Entity = std::unique_ptr<ZrDbEntity>;

// World coordinates. Changed copies are null where the object can't follow.
class Held
{
public:
    // First and Second serve as places in the two tangents of a surface, and the order is that of
    // the words in EditBar::turn.
    enum Direction { First, Second, Normal };

    virtual ~Held() = default;
    // Has to succeed before the other methods are used: they work at the parameter that is stored
    // here.
    virtual bool holdAt(const ZrGePoint3d& local) = 0; // false: it doesn't lie there
    virtual ZrGePoint3d point() const = 0;
    // This and the next two give a changed copy and leave the drawing alone, so they serve for
    // previews as well as for the final change.
    virtual Entity moved(const ZrGePoint3d& to) const = 0;
    virtual Entity turned(const ZrGeVector3d& way, Direction which) const = 0;
    virtual Entity strengthened(double factor) const = 0;
    virtual bool hasSeveralDirections() const { return false; }
    virtual std::array<ZrGeVector3d, 2> directions() const = 0; // a curve has the same one twice
};

ZrGeVector3d alike(const ZrGeVector3d& way, const ZrGeVector3d& length)
{
    // The direction of the one with the length of the other: (0,5,0) and (3,0,0) give (0,3,0). So
    // turning a tangent leaves its strength as it was.
    return way.normal() * length.length();
}

// Keeps just the id and a parameter, and fetches the spline anew for each call. So it sees what a
// bend or an Undo has made of it in between.
class HeldSpline : public Held
{
public:
    explicit HeldSpline(ZrDbObjectId id) : m_id(id) {}

    bool holdAt(const ZrGePoint3d& local) override
    {
        const auto spline = splineOf(m_id);
        // There is no test of whether the click lies on the curve, as there is for a surface:
        // parameterAt finds the parameter that belongs to it.
        if (spline)
            m_parameter = parameterAt(*spline, LocalPoint::ofNumbers(local));
        return spline != nullptr;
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

    std::array<ZrGeVector3d, 2> directions() const override
    {
        const ZrGeVector3d tangent = splineOf(m_id)->curve().derivative(m_parameter, 1);
        return {tangent, tangent};
    }

private:
    template <class Change> Entity changed(const Change& change) const
    {
        auto spline = splineOf(m_id);
        if (!spline)
            return nullptr;
        // The change gets the present place and tangent and returns the pair it wants; what it
        // doesn't alter it passes through.
        const auto [point, tangent] =
            change(spline->curve().evalPoint(m_parameter), spline->curve().derivative(m_parameter, 1));
        // A spline that can't follow gives null: no preview is seen, and EditBar::apply refuses
        // the answer.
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
        // The click is first taken to the face of this very object that lies under it. The point
        // hit there, and not the click itself, gives the two parameters.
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
            // One tangent turns alone and keeps its length; the other stays, so the angle between
            // them may change.
            if (which != Normal) {
                tangents[which] = alike(way, tangents[which]);
                return;
            }
            const ZrGeVector3d normal = tangents[0].crossProduct(tangents[1]).normal(), to = way.normal();
            // Both tangents turn together about the line at right angles to the old and the new
            // normal, so their lengths and the angle between them stay. From normal (0,0,1) to
            // (1,0,0) the axis is (0,1,0) and the angle 90 degrees.
            const ZrGeVector3d axis = normal.crossProduct(to);
            // Old and new normal lie on one line, or there is no direction at all: nothing says
            // about which axis to turn, and the tangents stay as they are.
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
    std::array<ZrGeVector3d, 2> directions() const override
    {
        const ZrDbObjectPointer<ZrDbNurbSurface> surface(m_id);
        const auto net = surface ? surface->net() : std::nullopt;
        const zr::SplineNet::Place place = net ? net->at(m_uv[0], m_uv[1]) : zr::SplineNet::Place();
        return {place.tangents[0], place.tangents[1]};
    }

private:
    template <class Change> Entity changed(const Change& change) const
    {
        const ZrDbObjectPointer<ZrDbNurbSurface> present(m_id);
        // The bending is done on a clone. The object in the drawing is only read here.
        std::unique_ptr<ZrDbNurbSurface> surface(present ? ZrDbNurbSurface::cast(present->clone()) : nullptr);
        auto net = surface ? surface->net() : std::nullopt;
        if (!net)
            return nullptr;
        // Place and tangents are read, altered by the change and handed to bend, which makes the
        // net meet them. The clone takes the net only if that succeeded.
        zr::SplineNet::Place place = net->at(m_uv[0], m_uv[1]);
        change(place);
        const bool follows = net->bend(m_uv[0], m_uv[1], place) && surface->setNet(*net) == Zorv::eOk;
        return follows ? std::move(surface) : nullptr;
    }

    ZrDbObjectId m_id;
    double m_uv[2] = {};
};

// Types a word at the question that stands.
void answer(const wchar_t* words)
{
    // The words arrive as if typed, each line break standing for Enter. So a menu or an arrow
    // takes the same way through EditBar::run as the keyboard.
    zrDocManagerPtr()->sendStringToExecute(zrDocManagerPtr()->curDocument(), words, true, false, false);
}

// Arrows at the point, in views into space: who clicks one leads the point along it. Their menu has what the
// command offers.
class Arrows : ZrGzTransformReactor
{
public:
    explicit Arrows(const Held& held) : m_held(held) {}
    ~Arrows() override { hide(); }
    // The gizmo knows this object by its address as a reactor, so there must be no copies.
    Arrows(const Arrows&) = delete;
    Arrows& operator=(const Arrows&) = delete;

    void show()
    {
        ZrGzGizmo* gizmo = nullptr;
        // Takes away the arrows of the former place first. Therefore show can be called after each
        // change, and the reactor isn't added twice.
        hide();
        if (!willShowGizmos() || !currentGizmos() ||
            currentGizmos()->getGizmo(ZrGzMove::GizmoName(), gizmo) != Zorv::eOk)
            return;
        currentGizmos()->hide(); // one that stood at what was picked
        gizmo->setPosition(m_held.point());
        if (currentGizmos()->show(gizmo) != Zorv::eOk)
            return;
        // May be null. Then the bar works without arrows, and pointAlong and isLeading answer
        // false.
        m_gizmo = getActiveGizmo();
        if (m_gizmo)
            m_gizmo->addReactor(this);
    }
    void hide()
    {
        if (!m_gizmo)
            return;
        // m_gizmo is emptied before the reactor is removed, so a second hide finds nothing to do.
        std::exchange(m_gizmo, nullptr)->removeReactor(this);
        if (currentGizmos())
            currentGizmos()->hide();
    }
    // One of them lies that way, and would be covered.
    bool pointAlong(const ZrGeVector3d& way) const
    {
        constexpr double alike = 0.97; // the cosine of 14 degrees
        // For (1,0,0.2) the product with the x axis is 0.98, which counts as covered; for
        // (1,0,0.3) it is 0.96, which doesn't. An axis that points the opposite way isn't alike.
        const auto isAlike = [&](int axis) { return m_gizmo->axis(axis).dotProduct(way.normal()) > alike; };
        // The test for the gizmo has to stand first, as isAlike uses it unchecked.
        return m_gizmo && !way.isZeroLength() && (isAlike(0) || isAlike(1) || isAlike(2));
    }
    // A click at the centre doesn't lead along an axis and is taken as an ordinary point.
    bool isLeading() const { return m_gizmo && m_gizmo->isHot() && !m_gizmo->isCentreHot(); }

private:
    // These share one menu with the numbers of GizmoItem, and choose hands what it doesn't know to
    // the gizmo. So none of them may equal a GizmoItem that the menu offers, nor 0, which chooses
    // nothing.
    enum Item : unsigned { Point = 101, Direction, First, Second, Normal, Base, AlongObject };

    bool buildCustomizeContextMenu() override
    {
        const auto item = [](unsigned id, unsigned text, bool isEnabled = true) {
            return QnHostMenuItem(id, rcCoreMsg(text), id == Point, isEnabled);
        };
        const auto within = [&](QnHostMenu& menu, unsigned title,
                                std::initializer_list<QnHostMenuItem> items) {
            QnHostMenu inner;
            inner.createContextMenu();
            for (const QnHostMenuItem& each : items)
                inner.appendItem(each);
            menu.appendItem(QnHostSubMenu(inner.handle(), rcCoreMsg(title)));
        };
        const auto own = [&](GizmoItem id, unsigned text) { return item(static_cast<unsigned>(id), text); };
        // A curve has a single direction, so the three items that tell directions apart are
        // disabled for it.
        const bool isSurface = m_held.hasSeveralDirections();
        QnHostMenu menu;
        menu.createContextMenu();
        menu.appendItem(item(Point, Message::BarMovesPoint));
        menu.appendItem(item(Direction, Message::BarTurnsDirection));
        menu.appendItem(QnHostMenuSeparator());
        menu.appendItem(item(First, Message::BarFirstDirection, isSurface));
        menu.appendItem(item(Second, Message::BarSecondDirection, isSurface));
        menu.appendItem(item(Normal, Message::BarNormal, isSurface));
        menu.appendItem(QnHostMenuSeparator());
        within(menu, Message::GizmoConstraint,
               {own(GizmoItem::X, Message::GizmoX), own(GizmoItem::Y, Message::GizmoY),
                own(GizmoItem::Z, Message::GizmoZ), own(GizmoItem::XY, Message::GizmoXY),
                own(GizmoItem::YZ, Message::GizmoYZ), own(GizmoItem::ZX, Message::GizmoZX)});
        menu.appendItem(QnHostMenuSeparator());
        menu.appendItem(item(Base, Message::BarHoldsElsewhere));
        within(menu, Message::GizmoAlignment,
               {own(GizmoItem::AlignWithWorld, Message::GizmoAsWorld),
                own(GizmoItem::AlignWithUcs, Message::GizmoAsUcs), item(AlongObject, Message::BarAsObject)});
        choose(static_cast<unsigned>(showMenuAtPointer(menu)));
        return true;
    }

    void choose(unsigned item)
    {
        switch (item) {
        case 0:
        case Point: return;
        case Direction: return answer(L"_Tangent\n");
        // The first line answers the question for the place, the second the one that turn asks
        // next.
        case First: return answer(L"_Tangent\n_First\n");
        case Second: return answer(L"_Tangent\n_Second\n");
        case Normal: return answer(L"_Tangent\n_Normal\n");
        case Base: return answer(L"_Base\n");
        // Changes nothing but how the arrows stand, so no words are sent to the command.
        case AlongObject: return alignWithObject();
        default: chooseForGizmo(*m_gizmo, static_cast<GizmoItem>(item));
        }
    }

    void alignWithObject()
    {
        const auto [first, second] = m_held.directions();
        ZrGeVector3d normal = first.crossProduct(second);
        // A curve gives the same direction twice, and their product is null. Any direction at
        // right angles will do then.
        if (normal.isZeroLength())
            normal = first.perpVector();
        const ZrGeVector3d x = first.normal(), z = normal.normal();
        // The y axis is made from z and x, not taken from the second direction: the tangents of a
        // surface needn't be at right angles, but the axes must be.
        m_gizmo->setOrientation(ZrGeMatrix3d().setCoordSystem({}, x, z.crossProduct(x), z));
        m_gizmo->redraw();
    }

    const Held& m_held;
    ZrGzTransform* m_gizmo = nullptr; // while it is shown
};

// Stands along the direction, or against it, and is pulled to make that count for more or for less.
class TangentArrow
{
public:
    // length is how long the arrow stands at first and means a factor of 1. Pulled from 5 to 7.5,
    // it asks for 1.5 times the strength.
    TangentArrow(ZrDbObjectId object, const Held& held, const ZrGeVector3d& way, double length)
        : m_held(held), m_length(length),
          m_arrow(
              object, {held.point(), way.normal()}, length, [this](double size) { return show(size), size; },
              [this](double size) {
                  // 17 digits bring a double back exactly, so the number that strengthen reads is
                  // the one that was shown.
                  answer(ZrString::format(L"_Strength\n%.17g\n", size / m_length).c_str());
              })
    {
    }
    ~TangentArrow() { hide(); }
    // The functions given to the arrow hold this object's address, which a copy wouldn't change.
    TangentArrow(const TangentArrow&) = delete;
    TangentArrow& operator=(const TangentArrow&) = delete;

private:
    void show(double size)
    {
        hide();
        // Reckoned from the unchanged object at each pull, so the factors don't multiply while the
        // arrow is dragged.
        m_shown = m_held.strengthened(size / m_length);
        if (m_shown)
            AddTransient(m_shown.get(), kTransientFeedback);
    }
    void hide()
    {
        // The display has to let go of the copy before it is destroyed.
        if (m_shown)
            EraseTransient(m_shown.get());
        m_shown.reset();
    }

    const Held& m_held;
    const double m_length; // of the direction as it is
    Entity m_shown;
    SizeArrow m_arrow;
};

class EditBar
{
public:
    explicit EditBar(ZrDbObjectId id) : m_id(id), m_held(hold(id)), m_arrows(*m_held) {}

    void run()
    {
        if (!hold())
            return;
        for (bool isLed = false;;) {
            LocalPoint local;
            const auto shown = [&] { return m_held->moved(inWorld(local)); };
            const Answer answer = askPlace(local, shown);
            // A click on an arrow only chooses the axis. isLed makes the next click count as the
            // place, even if the pointer is still over an arrow.
            if (answer.isGiven() && !isLed && m_arrows.isLeading()) {
                isLed = true; // the click was on an arrow: the next one says how far
                continue;
            }
            isLed = false;
            // Made anew for the place just clicked, by the same function as the preview.
            if (answer.isGiven())
                apply(shown());
            else if (answer.is(L"Tangent"))
                turn();
            else if (answer.is(L"Strength"))
                strengthen();
            else if (answer.is(L"Base"))
                hold();
            else if (answer.is(L"Undo"))
                takeBack();
            else
                return;
        }
    }

private:
    Answer askPlace(LocalPoint& local, const CurveMaker& shown) const
    {
        constexpr double pixels = 100;
        const ZrViewport* const viewport = GetCurVP();
        const ZrGeVector3d way = m_held->directions()[0];
        // Where one of the gizmo's arrows already lies along the direction, this one stands on the
        // opposite side. It lives for one question only, so the next begins with the direction as
        // it is by then.
        const TangentArrow arrow(m_id, *m_held, m_arrows.pointAlong(way) ? -way : way,
                                 pixels * (viewport ? viewport->scale().displayPerPixel : 0));
        return askPoint(Message::AskBentTo, local,
                        {.from = LocalPoint::fromWorld(m_held->point()),
                         .preview = shown,
                         .height = ClickedHeight::OfFromIfFree});
    }

    static std::unique_ptr<Held> hold(ZrDbObjectId id)
    {
        if (isSplineSurface(id))
            return std::make_unique<HeldSurface>(id);
        return std::make_unique<HeldSpline>(id);
    }

    bool hold()
    {
        // The arrows belong to the former place and would be in the way while a new one is asked
        // for.
        m_arrows.hide();
        for (;;) {
            LocalPoint local;
            // At the start this ends the command. After the option Base, run goes on with its
            // questions.
            if (!askPoint(Message::AskBentPlace, local).isGiven())
                return false;
            if (m_held->holdAt(local.numbers())) {
                m_arrows.show();
                return true;
            }
            refuseAnswer(Message::NoSurfaceThere);
        }
    }

    void turn()
    {
        auto which = Held::First;
        // A curve isn't asked, and which of them is passed on makes no difference to it.
        if (m_held->hasSeveralDirections()) {
            constexpr const wchar_t* directions[] = {L"First", L"Second", L"Normal"};
            const Answer answer = askWord(Message::AskWhichTangent, {.byDefault = L"First"});
            if (!answer.isOption())
                return;
            // The place of the word in the list is the value of the enum: Normal is at 2.
            which = static_cast<Held::Direction>(answer.placeIn(directions));
        }
        LocalPoint local;
        // The direction runs from the held point to the click. A click on the held point itself
        // gives none; null goes to apply then, which refuses it.
        const auto shown = [&] { return m_held->turned(inWorld(local) - m_held->point(), which); };
        if (askPoint(Message::AskTangentEnd, local,
                     {.from = LocalPoint::fromWorld(m_held->point()),
                      .preview = shown,
                      .height = ClickedHeight::OfFromIfFree})
                .isGiven())
            apply(inWorld(local).isEqualTo(m_held->point()) ? nullptr : shown());
    }

    void strengthen()
    {
        double factor = 1;
        // 1 leaves the tangent as it is, 2 doubles it. 0 would take its direction away and a
        // negative number would reverse it, so neither is accepted. A pulled TangentArrow types
        // its number here.
        if (askNumber(Message::AskTangentStrength, factor,
                      {.byDefault = 1, .notZero = true, .notNegative = true})
                .isGiven())
            apply(m_held->strengthened(factor));
    }

    void apply(const Entity& changed)
    {
        // Begun before the drawing changes, so that Undo takes back one bend at a time. Without a
        // changed copy no step is begun.
        if (changed)
            m_steps.begin();
        if (!changed || !reshape(m_id, *changed))
            refuseAnswer(Message::CantBend);
        // The held point may have moved, and show puts the arrows where it is now.
        m_arrows.show();
    }

    void takeBack()
    {
        if (!m_steps.takeBack())
            say(Message::NothingToUndo);
        m_arrows.show();
    }

    ZrDbObjectId m_id;
    // Has to stand before m_arrows, which is made with a reference to it and must be gone before
    // it is.
    const std::unique_ptr<Held> m_held;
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
