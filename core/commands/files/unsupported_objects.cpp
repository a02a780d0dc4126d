/*
 * Counts the objects of the current drawing that the program doesn't know, class by class, and
 * tells the user by a dialog or by a plain message. disp_zombie_msg() chooses between the two and
 * stays silent when there are none. The dialog's answer goes into PROXYSHOW, and its texts come
 * from the listing function, which also records each listing as usage.
 */
#include "files/unsupported_objects.h"

#include "application/current_drawing.h"
#include "application/say.h"
#include "database/classic_print.h"
#include "documents/message_names.h"
#include "pal/View.h"
#include "reporting/usage_record.h"
#include "settings/product_texts.h"
#include "throat/command_state.h"
#include "ui/QnHostTaskDialog.h"
#include "variables/system_variables.h"

namespace
{
const wchar_t* const proxyShow = L"PROXYSHOW";

void record(const ZrDbZombieArray& objects, int total)
{
    UsageRecord record(L"WayPoint.Purge", L"State.Purge");
    for (const ZrDbUnknownObjects& each : objects) {
        record.add(L"Attribute.NameOfProductPromptProxyWarning", each.className);
        record.add(L"Attribute.CountOfProductPromptProxyWarning", ZrString::format(L"%d", each.count));
    }
    record.add(L"Attribute.TotalCountOfProductPromptProxyWarning", ZrString::format(L"%d", total));
    record.add(L"Attribute.CountOfProxyDialogPopUp", L"1");
}
} // namespace

int getUnsupportedObjectsListAndCount(ZrString& list)
{
    // The list is rebuilt from nothing on each call: two classes with 3 and 4 objects give two
    // lines and the result 7. Without a drawing the result is 0, and that is recorded as well.
    list.clear();
    int total = 0;
    const ZrDbZombieArray objects = curDwg ? zrdbUnknownObjects(curDwg) : ZrDbZombieArray();
    for (const ZrDbUnknownObjects& each : objects) {
        list += ZrString::format(L"%s: %d\n", each.className, each.count);
        total += each.count;
    }
    record(objects, total);
    return total;
}

void zrdbShowProxyInfoDbox(const ZrDbZombieArray& objects)
{
    // Each button with what it sets; the one that holds now comes first.
    static constexpr struct {
        int button, value;
    } choices[] = {{1001, 1}, {1002, 2}, {1003, 0}};
    if (objects.empty())
        return;
    ZrString list;
    // This call also fills the list, so it has to come before the values are gathered. It reads
    // the current drawing, not the argument: callers pass the objects of that same drawing.
    const ZrString count = ZrString::format(L"%d", getUnsupportedObjectsListAndCount(list));
    const QnHostTaskDialogKeyValue values[] = {
        {L"ProductName", thisProduct()}, {L"UnSupportedObjectsCount", count}, {L"ObjectNameList", list}};
    QnHostTaskDialog dialog;
    if (!dialog.loadFromFile(QnHostTaskDialog::getTaskDialogSource(), L"Zorvexa.UnsupportedObjects", values,
                             static_cast<int>(std::size(values))))
        return;
    const int now = getSysVarInt(proxyShow, 1);
    for (const auto& choice : choices)
        if (choice.value == now)
            dialog.setUnanswered(choice.button);
    const int button = dialog.showDialog({});
    // An answer that matches no button of the table leaves PROXYSHOW as it was.
    for (const auto& choice : choices)
        if (choice.button == button)
            setSysVarInt(proxyShow, choice.value);
}

void disp_zombie_msg(bool dialog)
{
    const ZrDbZombieArray objects = curDwg ? zrdbUnknownObjects(curDwg) : ZrDbZombieArray();
    if (objects.empty())
        return;
    if (dialog && zredIsModalUiAllowed())
        zrdbShowProxyInfoDbox(objects);
    else
        say(Message::HasUnsupportedObjects);
}
