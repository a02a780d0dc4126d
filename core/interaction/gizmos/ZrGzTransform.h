// Arrows, rings or cubes at a selection: who clicks one moves, turns or scales objects along an axis or in a
// plane. They keep their size on the screen. The document's ZrGzManager shows one at a time.
#pragma once

#include <optional>

#include "base/listeners.h"
#include "geometry/matrices.h"
#include "runtime/ZrPoint.h"
#include "transients/ZrTransient.h"

class GizmoPen;
class ZrDbUcsPlane;
class ZrEdInputPoint;
class ZrEdInputPointFilterResult;
class ZrViewport;

// What a manager shows; modules may have gizmos of their own.
class ZrGzGizmo : public ZrTransient
{
    ZR_RX_MEMBERS(ZrGzGizmo)

public:
    virtual const wchar_t* name() const = 0;
    // The manager asks it about each point that the user is about to give.
    virtual void inputPointFilter(const ZrEdInputPoint&, ZrEdInputPointFilterResult&) {}
    virtual void onDisplay() {}
    virtual void onHide() {}

    const ZrGeMatrix3d& frame() const { return m_frame; }
    ZrGePoint3d position() const; // world
    void setPosition(const ZrGePoint3d& position);
    void setOrientation(const ZrGeMatrix3d& axes); // unit vectors; the position stays
    void setFrame(const ZrGeMatrix3d& frame);      // both
    ZrGeVector3d axis(int number) const;           // 0 to 2
    void redraw();

private:
    ZrGeMatrix3d m_frame;
};

// What the user may choose in the menu of a gizmo.
enum class GizmoItem {
    None = -1,
    X = 1,
    Y,
    Z,
    XY,
    YZ,
    ZX,
    All,
    Move,
    Rotate,
    Scale,
    Relocate,
    AlignWithWorld,
    AlignWithUcs,
    AlignWithFace,
    Realign,
    FollowFaces
};

class ZrGzTransformReactor
{
public:
    virtual ~ZrGzTransformReactor() = default;
    virtual void constraintModified(int) {}
    virtual void contextMenuItemInvoked(GizmoItem) {}
    virtual bool buildCustomizeContextMenu() { return false; } // true: it has shown a menu of its own
};

class ZrGzTransform : public ZrGzGizmo
{
    ZR_RX_MEMBERS(ZrGzTransform)

public:
    // Axes as bits.
    enum ConstraintType : int { kNone = 0, kX = 1, kY = 2, kXY = 3, kZ = 4, kZX = 5, kYZ = 6, kAll = 7 };

    ZrGzTransform();

    // What the pointer is on shows in another colour. A press on it, or a program, makes it hot: objects
    // follow the pointer along it, and it stays whatever the pointer passes over.
    ConstraintType constraint() const { return m_constraint; }
    virtual void setConstraint(ConstraintType constraint);
    bool isHot() const { return m_isHot; }
    bool isCentreHot() const { return m_isHot && m_constraint == kNone; }
    void makeHot(ConstraintType constraint); // kNone: the grip in the middle
    void reset();                            // nothing is chosen

    // Where the user shows the way: a single axis is X of the plane, or Y, and the plane faces him as far as
    // it can.
    virtual ZrDbUcsPlane workingPlane(const ZrGeVector3d& viewDirection) const;
    static double unitInPixels();                        // an axis is one unit long
    double axisLength(const ZrViewport& viewport) const; // in the world, while it looks as long

    void enableContextMenu(bool on) { m_hasMenu = on; }
    void enableTransfer(bool on) { m_isReplaceable = on; } // by a gizmo of another kind, while objects follow
    void enableReposition(bool on) { m_isMovable = on; }   // by its grip
    bool isContextMenuEnabled() const { return m_hasMenu; }
    bool isTransferEnabled() const { return m_isReplaceable; }
    bool isRepositionEnabled() const { return m_isMovable; }

    void addReactor(ZrGzTransformReactor* reactor) { m_reactors.add(reactor); }
    void removeReactor(ZrGzTransformReactor* reactor) { m_reactors.remove(reactor); }
    void menuItemWasChosen(GizmoItem item);
    bool isMenuReplaced(); // by one that a reactor shows now

    void pointerIsOn(long long part);
    void comeToSquare(const ZrGePoint3d& place); // of an object, on which the pointer rests
    // False: the click is also an answer to the command that runs.
    bool press(long long part);

    void inputPointFilter(const ZrEdInputPoint& point, ZrEdInputPointFilterResult& result) override;
    void onHide() override { reset(); }

protected:
    void subViewportDraw(ZrGiViewportDraw* draw) override;
    virtual ZrGePoint3d placeMeant(const ZrEdInputPoint& point); // before it is led along an axis
    virtual void drawParts(GizmoPen& pen) const = 0;
    virtual ConstraintType axisShown() const; // through the whole drawing; kNone: none

private:
    static constexpr long long kCentre = 100; // its part; those of axes and planes are their bits

    ConstraintType m_constraint = kNone;
    bool m_isCentreLit = false, m_isHot = false;
    std::optional<ZrGePoint3d> m_square; // to which it has come last
    bool m_hasMenu = true, m_isReplaceable = true, m_isMovable = true;
    ListenerList<ZrGzTransformReactor*> m_reactors;

    void drawCentre(GizmoPen& pen) const;
    void drawLineThroughAll(GizmoPen& pen) const;
};

class ZrGzMove : public ZrGzTransform
{
    ZR_RX_MEMBERS(ZrGzMove)

public:
    static const wchar_t* GizmoName() { return L"Quenlark.Zorvexa.Gizmo.Move"; }
    const wchar_t* name() const override { return GizmoName(); }
    void setConstraint(ConstraintType constraint) override; // kAll means nothing to it: X
    void inputPointFilter(const ZrEdInputPoint& point, ZrEdInputPointFilterResult& result) override;

protected:
    ZrGePoint3d placeMeant(const ZrEdInputPoint& point) override;
    void drawParts(GizmoPen& pen) const override;

private:
    // The pointer takes hold beside the middle of the gizmo, and objects begin to move from where they are.
    std::optional<ZrPoint<int>> m_heldAt;
    ZrGePoint3d m_start; // where it was then: it follows them
};

class ZrGzRotate : public ZrGzTransform
{
    ZR_RX_MEMBERS(ZrGzRotate)

public:
    static const wchar_t* GizmoName() { return L"Quenlark.Zorvexa.Gizmo.Rotate"; }
    const wchar_t* name() const override { return GizmoName(); }
    void setConstraint(ConstraintType constraint) override; // a plane stands for the ring in it
    ZrDbUcsPlane workingPlane(const ZrGeVector3d& viewDirection) const override; // of the ring
    void inputPointFilter(const ZrEdInputPoint&, ZrEdInputPointFilterResult&) override {}
    void onHide() override;

    // What has been turned is filled, the shorter way round. Radians in the working plane.
    void setStartAngle(double angle);
    void setEndAngle(double angle);
    void drawAngMask(bool show);

protected:
    void drawParts(GizmoPen& pen) const override;

private:
    double m_start = 0, m_end = 0;
    bool m_showsAngle = false;
};

class ZrGzScale : public ZrGzTransform
{
    ZR_RX_MEMBERS(ZrGzScale)

public:
    static const wchar_t* GizmoName() { return L"Quenlark.Zorvexa.Gizmo.Scale"; }
    const wchar_t* name() const override { return GizmoName(); }
    // Objects that can't be stretched are scaled as a whole, whatever was asked for.
    void setConstraint(ConstraintType constraint) override;
    void inputPointFilter(const ZrEdInputPoint& point, ZrEdInputPointFilterResult& result) override;
    void onHide() override;

    void setScaleFactor(double factor); // chosen axes are drawn as long
    double scaleFactor() const { return m_factor; }
    ZrGeMatrix3d scaling(double factor) const; // along the chosen axes, about its position

protected:
    void drawParts(GizmoPen& pen) const override;

private:
    double m_factor = 1;
};
