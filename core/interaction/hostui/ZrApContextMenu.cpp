#include "hostui/ZrApContextMenu.h"

#include <algorithm>
#include <vector>

#include "database/ZrDbGripMenuContext.h"
#include "pal/View.h"
#include "runtime/ZrRxMember.h"
#include "ui/QnHostMenu.h"

namespace
{

template <class T> bool isOfType(const ZrRxMember& member)
{
    return &member.type() == ZrRxValueType::Desc<T>::value();
}

} // namespace

// What an item does to the object.
struct ContextMenuItemHandler {
    const ZrRxMember* member;
    ZrDbGripMenuContext* context;
    ZrRxValue value;
};

class ZrApContextMenuImp
{
public:
    explicit ZrApContextMenuImp(ZrRxObject* object) : m_object(object) {}

    void show(int x, int y, const QnHostMenu::WindowHandle& owner);

private:
    bool createContextMenu(ZrRxObject* object, QnHostMenu& menu);
    void addMembers(ZrDbGripMenuContext& context, ZrRxMemberIterator& members, QnHostMenu& menu);
    void addMenuItem(const ZrRxProperty& property, ZrDbGripMenuContext& context, QnHostMenu& menu);
    void addMenuItem(const ZrRxMethod& method, ZrDbGripMenuContext& context, QnHostMenu& menu);
    void addReferredObject(const ZrRxProperty& property, ZrRxObject* object, QnHostMenu& menu);
    void addChoices(const ZrRxProperty& property, const ZrRxValue& current, ZrDbGripMenuContext& context,
                    QnHostMenu& menu);
    unsigned addHandler(const ZrRxMember& member, ZrDbGripMenuContext& context, const ZrRxValue& value);
    static void handleMenuItem(ContextMenuItemHandler& handler);

    ZrRxObject* const m_object;
    QnHostMenu m_menu;
    std::vector<ContextMenuItemHandler> m_handlers; // of the items 1, 2, 3 ...
    std::vector<const ZrDbGripMenuContext*> m_open; // whose members are being added, outermost first
};

ZrApContextMenu::ZrApContextMenu(ZrRxObject* object) : m_imp(std::make_unique<ZrApContextMenuImp>(object)) {}

ZrApContextMenu::~ZrApContextMenu() = default;

void ZrApContextMenu::show(int x, int y, const WindowHandle& owner)
{
    m_imp->show(x, y, owner);
}

void ZrApContextMenuImp::show(int x, int y, const QnHostMenu::WindowHandle& owner)
{
    if (!createContextMenu(m_object, m_menu))
        return;
    const int chosen = m_menu.show(x, y, owner, true);
    if (chosen >= 1 && static_cast<std::size_t>(chosen) <= m_handlers.size())
        handleMenuItem(m_handlers[static_cast<std::size_t>(chosen) - 1]);
}

// False when the object describes no menu.
bool ZrApContextMenuImp::createContextMenu(ZrRxObject* object, QnHostMenu& menu)
{
    ZrDbGripMenuContext* const context = ZrDbGripMenuContext::cast(object);
    const auto members = context ? context->newMemberIterator() : nullptr;
    if (!members || !menu.createContextMenu())
        return false;
    addMembers(*context, *members, menu);
    return true;
}

void ZrApContextMenuImp::addMembers(ZrDbGripMenuContext& context, ZrRxMemberIterator& members,
                                    QnHostMenu& menu)
{
    m_open.push_back(&context);
    for (; !members.done(); members.next()) {
        const ZrRxMember* const member = members.current();
        if (member->owner() == ZrRxObject::desc())
            continue;
        if (const auto* property = ZrRxProperty::cast(member))
            addMenuItem(*property, context, menu);
        else if (const auto* method = ZrRxMethod::cast(member))
            addMenuItem(*method, context, menu);
    }
    m_open.pop_back();
}

void ZrApContextMenuImp::addMenuItem(const ZrRxProperty& property, ZrDbGripMenuContext& context,
                                     QnHostMenu& menu)
{
    if (isOfType<void>(property))
        return menu.appendItem(QnHostMenuSeparator());
    if (isOfType<ZrString>(property)) { // a heading
        const unsigned id = addHandler(property, context, ZrRxValue());
        return menu.appendItem(QnHostMenuItem(id, property.localName(), false, false));
    }

    ZrRxValue value;
    if (context.getValue(property, value) != Zorv::eOk)
        return;
    if (isOfType<ZrRxObject*>(property)) {
        if (ZrRxObject* const* object = value.get<ZrRxObject*>())
            addReferredObject(property, *object, menu);
    } else if (isOfType<bool>(property)) {
        if (const bool* isOn = value.get<bool>()) {
            const unsigned id = addHandler(property, context, value);
            menu.appendItem(QnHostMenuItem(id, property.localName(), *isOn, !context.isDisabled(property)));
        }
    } else if (property.type().enumeration() && !property.type().attributes().get<ZrRxFlagsAttribute>())
        addChoices(property, value, context, menu);
}

// In a menu of its own, or among the others when it has no name.
void ZrApContextMenuImp::addReferredObject(const ZrRxProperty& property, ZrRxObject* object, QnHostMenu& menu)
{
    ZrDbGripMenuContext* const context = ZrDbGripMenuContext::cast(object);
    if (!context || std::find(m_open.begin(), m_open.end(), context) != m_open.end())
        return; // nothing to show, or it refers back to itself
    const ZrString name = property.localName();
    if (name == L" ") {
        if (const auto members = context->newMemberIterator())
            addMembers(*context, *members, menu);
        return;
    }
    QnHostMenu within;
    if (createContextMenu(object, within))
        menu.appendItem(QnHostSubMenu(within.handle(), name, property.attributes().count() > 0));
}

void ZrApContextMenuImp::addChoices(const ZrRxProperty& property, const ZrRxValue& current,
                                    ZrDbGripMenuContext& context, QnHostMenu& menu)
{
    const IZrRxEnumeration& choices = *property.type().enumeration();
    const ZrString chosen = current.toString(); // the number, also of a value that is no int
    const bool isEnabled = !context.isDisabled(property);
    for (int i = 0; i < choices.count(); ++i) {
        const ZrRxEnumTag& choice = choices.getAt(i);
        const unsigned id = addHandler(property, context, choice.value());
        menu.appendItem(
            QnHostMenuItem(id, choice.localName(), choice.value().toString() == chosen, isEnabled));
    }
}

void ZrApContextMenuImp::addMenuItem(const ZrRxMethod& method, ZrDbGripMenuContext& context, QnHostMenu& menu)
{
    const unsigned id = addHandler(method, context, ZrRxValue());
    menu.appendItem(QnHostMenuItem(id, method.localName(), false, !context.isDisabled(method, ZrRxValue())));
}

unsigned ZrApContextMenuImp::addHandler(const ZrRxMember& member, ZrDbGripMenuContext& context,
                                        const ZrRxValue& value)
{
    m_handlers.push_back({&member, &context, value});
    return static_cast<unsigned>(m_handlers.size());
}

void ZrApContextMenuImp::handleMenuItem(ContextMenuItemHandler& handler)
{
    if (const auto* method = ZrRxMethod::cast(handler.member)) {
        handler.context->invoke(*method, handler.value);
        return;
    }
    const bool* const isOn = handler.value.get<bool>();
    handler.context->setValue(*ZrRxProperty::cast(handler.member), isOn ? ZrRxValue(!*isOn) : handler.value);
}
