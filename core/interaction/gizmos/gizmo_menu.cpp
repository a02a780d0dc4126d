/*
 * Builds the menu of a gizmo and carries out what is chosen in it. Ticks and grey rows follow from
 * the kind of gizmo, its constraint and the manager's alignment. Some choices are done at once;
 * others are left with the manager, and then a drag is started at a quiet prompt or the running
 * question is answered, so that whoever asked can fetch the choice with followGizmoChoice.
 * chooseForGizmo goes the same way without a menu.
 */
#include "gizmos/gizmo_menu.h"

#include "application/current_drawing.h"
#include "application/messages.h"
#include "documents/ZrApDocManager.h"
#include "gizmos/message_names.h"
#include "gizmos/private/gizmo_input.h"
#include "gizmos/ZrGzManager.h"
#include "hostui/menu_at_pointer.h"
#include "settings/preference_block.h"
#include "throat/CCmdThroat.h"
#include "ui/QnHostMenu.h"
#include "variables/system_variables.h"

namespace
{
using Gizmo = ZrGzTransform;
using Item = GizmoItem;

// The order must be that of the items, because constraintOf uses the distance from Item::X as the
// index: X gives 0 and kX, Y gives 1 and kY.
constexpr Gizmo::ConstraintType constraints[] = {Gizmo::kX,  Gizmo::kY,  Gizmo::kZ,  Gizmo::kXY,
                                                 Gizmo::kYZ, Gizmo::kZX, Gizmo::kAll}; // from Item::X on

Gizmo::ConstraintType constraintOf(Item item)
{
    // Valid only for items that have an entry in the table; others would reach outside it.
    return constraints[static_cast<int>(item) - static_cast<int>(Item::X)];
}

// A row whose item is None becomes a separator, and its text isn't read.
struct Row {
    Item item;
    unsigned text;
};
constexpr Row kinds[] = {{Item::Move, Message::MoveGizmo},
                         {Item::Rotate, Message::RotateGizmo},
                         {Item::Scale, Message::ScaleGizmo}};
constexpr Row ways[] = {{Item::X, Message::GizmoX},    {Item::Y, Message::GizmoY},
                        {Item::Z, Message::GizmoZ},    {Item::None, 0},
                        {Item::XY, Message::GizmoXY},  {Item::YZ, Message::GizmoYZ},
                        {Item::ZX, Message::GizmoZX},  {Item::None, 0},
                        {Item::All, Message::GizmoXYZ}};
constexpr Row alignments[] = {{Item::AlignWithWorld, Message::GizmoAsWorld},
                              {Item::AlignWithUcs, Message::GizmoAsUcs},
                              {Item::AlignWithFace, Message::GizmoAsFace}};

class Menu
{
public:
    Menu(const Gizmo& gizmo, ZrGzManager& manager)
        : m_gizmo(gizmo), m_manager(manager), m_turns(gizmo.isKindOf(ZrGzRotate::desc())),
          m_scales(gizmo.isKindOf(ZrGzScale::desc())), m_isBarred(m_scales && !manager.canScaleNonUniform())
    {
    }

    Item ask() const
    {
        QnHostMenu menu;
        menu.createContextMenu();
        add(menu, kinds);
        menu.appendItem(QnHostMenuSeparator());
        addWithin(menu, ways, Message::GizmoConstraint);
        menu.appendItem(QnHostMenuSeparator());
        add(menu, Row{Item::Relocate, Message::RelocateGizmo});
        addWithin(menu, alignments, Message::GizmoAlignment);
        add(menu, Row{Item::Realign, Message::RealignGizmo});
        menu.appendItem(QnHostMenuSeparator());
        add(menu, Row{Item::FollowFaces, Message::GizmoFollowsFaces});
        const int chosen = showMenuAtPointer(menu);
        // Zero means that nothing was chosen; other numbers are the item values that add gave to
        // the rows.
        return chosen ? static_cast<Item>(chosen) : Item::None;
    }

private:
    void add(QnHostMenu& menu, const Row& row) const
    {
        if (row.item == Item::None)
            return menu.appendItem(QnHostMenuSeparator());
        menu.appendItem(QnHostMenuItem(static_cast<unsigned>(row.item), rcCoreMsg(row.text),
                                       isChecked(row.item), isEnabled(row.item)));
    }
    template <std::size_t count> void add(QnHostMenu& menu, const Row (&rows)[count]) const
    {
        for (const Row& row : rows)
            add(menu, row);
    }
    template <std::size_t count>
    void addWithin(QnHostMenu& menu, const Row (&rows)[count], unsigned title) const
    {
        QnHostMenu within;
        within.createContextMenu();
        add(within, rows);
        menu.appendItem(QnHostSubMenu(within.handle(), rcCoreMsg(title)));
    }

    bool isChecked(Item item) const
    {
        const auto isAlignedBy = [this](GizmoAlignment::Kind kind) {
            // With GTLOCATION at 0 no alignment is ticked, whatever kind is stored.
            return prefs().GTLOCATION && m_manager.alignment().kind() == kind;
        };
        switch (item) {
        case Item::Move: return !m_turns && !m_scales;
        case Item::Rotate: return m_turns;
        case Item::Scale: return m_scales;
        case Item::AlignWithWorld: return isAlignedBy(GizmoAlignment::World);
        case Item::AlignWithUcs: return isAlignedBy(GizmoAlignment::Ucs);
        case Item::AlignWithFace: return isAlignedBy(GizmoAlignment::Face);
        case Item::FollowFaces: return m_manager.alignment().followsFaces();
        case Item::Relocate:
        case Item::Realign: return false;
        // Where scaling must be even, the gizmo is shown as scaling all axes, whatever its own
        // constraint says.
        case Item::All: return m_isBarred || m_gizmo.constraint() == Gizmo::kAll;
        // Separators have left in add already, so what gets here is an axis or a plane, which
        // constraintOf can look up.
        default: return m_gizmo.constraint() == constraintOf(item);
        }
    }
    bool isEnabled(Item item) const
    {
        // Moving and turning have no constraint to all three axes.
        if (item == Item::All)
            return m_scales;
        const bool isPlane = item >= Item::XY && item <= Item::ZX;
        // Items numbered after All are no constraints and stay enabled. Axes and planes are grey
        // where scaling must be even, and planes also for a gizmo that turns, as it needs a single
        // axis.
        return item > Item::All || (!m_isBarred && !(isPlane && m_turns));
    }

    const Gizmo& m_gizmo;
    ZrGzManager& m_manager;
    // Keep this order: m_isBarred is computed from m_scales, and members are initialized as they
    // are declared.
    const bool m_turns, m_scales, m_isBarred;
};

// The command that runs has nothing more to do with the new gizmo.
void cancelCommand()
{
    zrDocManagerPtr()->sendStringToExecute(zrDocManagerPtr()->curDocument(), L"\x03", true, false, false);
}

void choose(Gizmo& gizmo, ZrGzManager& manager, Item item)
{
    // Both are read before anything is done, since the steps below can change them.
    const bool isAtPrompt = CCmdThroat::IsQuiescent(), wasHot = gizmo.isHot();
    // At a quiet prompt nobody is asking, so a drag has to begin; otherwise the question that
    // stands is answered, and its asker goes on with the choice.
    const auto goOn = [=] { isAtPrompt ? GizmoInput::startDrag() : GizmoInput::answer(); };
    switch (item) {
    case Item::None: break;
    case Item::Move:
    case Item::Rotate:
    case Item::Scale:
        if (!isAtPrompt)
            cancelCommand();
        // The variable counts from Move, so Move is stored as 0 and the others by their distance
        // from it.
        setSysVarInt(L"DEFAULTGIZMO", static_cast<int>(item) - static_cast<int>(Item::Move));
        break;
    case Item::FollowFaces: manager.alignment().followFaces(!manager.alignment().followsFaces()); break;
    case Item::AlignWithWorld:
    case Item::AlignWithUcs:
    case Item::AlignWithFace:
        // AlignWithWorld gives 0 + 1 = 1. The three items must stand in the same order as the
        // kinds they are cast to.
        manager.alignment().set(static_cast<GizmoAlignment::Kind>(
            static_cast<int>(item) - static_cast<int>(Item::AlignWithWorld) + 1));
        // Nothing follows a gizmo that isn't hot, so it can be turned at once.
        if (!wasHot)
            return manager.turn(gizmo);
        [[fallthrough]]; // objects follow in another plane: that ends first
    case Item::Relocate:
    case Item::Realign:
        // Stored before goOn, so that the choice is there when the question returns.
        manager.setChoice(item);
        goOn();
        break;
    default:
        gizmo.makeHot(constraintOf(item));
        // If the gizmo was hot before, what is under way simply continues with the new constraint;
        // a cold one needs a drag or an answer first.
        if (!wasHot)
            goOn();
    }
}
} // namespace

void showGizmoMenu(Gizmo& gizmo)
{
    ZrGzManager* const manager = currentGizmos();
    if (!manager || gizmo.isMenuReplaced())
        return;
    const Item item = Menu(gizmo, *manager).ask();
    // The gizmo hears of the choice before it is carried out, and hears nothing if the menu was
    // closed without one.
    if (item != Item::None)
        gizmo.menuItemWasChosen(item);
    choose(gizmo, *manager, item);
}

void chooseForGizmo(Gizmo& gizmo, GizmoItem item)
{
    // Neither the grey state of the rows nor menuItemWasChosen plays a part here, so the caller
    // must pick an item that suits this kind of gizmo.
    if (ZrGzManager* const manager = currentGizmos())
        choose(gizmo, *manager, item);
}
