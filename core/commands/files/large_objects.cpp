/*
 * Decides with the user what happens to a save when objects outgrow the format, and warns when
 * some come near to that. Both entry points take their facts from the database's list of large
 * objects and put the question in a task dialog from the program's resources. The first turns the
 * answer into stop or go on, leaving usage records on the way and printing the list in the text
 * window if that is asked for. The second changes nothing about the save; it just remembers in
 * LARGEOBJECTSUPPORT that the user wants no more warnings.
 */
#include "files/large_objects.h"

#include <algorithm>

#include "application/host_hooks.h"
#include "application/say.h"
#include "application/ZrApAppImp.h"
#include "commandline/text_window.h"
#include "database/classic_print.h"
#include "database/drawing_files.h"
#include "database/open_objects.h"
#include "database/ZrDbObject.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "files/message_names.h"
#include "files/save_formats.h"
#include "pal/View.h"
#include "reporting/usage_record.h"
#include "requests/prompts.h"
#include "settings/product_texts.h"
#include "throat/CCmdThroat.h"
#include "throat/script_stack.h"
#include "ui/QnHostTaskDialog.h"
#include "variables/system_variables.h"

namespace
{

struct NamedSize {
    ZrString className;
    std::uint64_t size;
};

// Objects that can't be opened are left out, so neither the list nor its total includes them.
std::vector<NamedSize> largeObjectsOf(const ZrDbDatabase& drawing)
{
    std::vector<NamedSize> found;
    for (const ZrDbLargeObject& large : zrdbLargeObjects(&drawing))
        if (const ZrDbObjectPointer<ZrDbObject> object(large.id); object)
            found.push_back({object->isA()->name(), large.size});
    return found;
}

// Cuts off instead of rounding: 3145727 bytes, one short of 3 MB, show as 3071KB, 3145728 as 3MB,
// and anything below 1024 as 0KB.
ZrString shown(std::uint64_t size)
{
    constexpr std::uint64_t kilobyte = 1024, megabyte = 1024 * 1024, inMegabytes = 3 * megabyte;
    return size < inMegabytes ? ZrString::format(L"%dKB", static_cast<int>(size / kilobyte))
                              : ZrString::format(L"%dMB", static_cast<int>(size / megabyte));
}

void list(const std::vector<NamedSize>& objects)
{
    std::uint64_t total = 0;
    for (const NamedSize& object : objects)
        total += object.size;
    openTextWindow();
    // One message serves for the total and for each object: it takes a caption or a class name,
    // then a size.
    const ZrString line = rcCoreMsg(Message::LargeObject);
    aprintf(line, rcCoreMsg(Message::LargeObjectsTogether), shown(total));
    for (const NamedSize& object : objects)
        aprintf(line, object.className, shown(object.size));
}

// Class names go under the same attribute as the text, once per object, so a class with three
// large objects is named three times. Sizes aren't recorded.
void record(const wchar_t* state, const wchar_t* attribute, const ZrString& text,
            const std::vector<NamedSize>& objects = {})
{
    UsageRecord record(L"WLargeObjectSupport", state);
    record.add(attribute, text);
    for (const NamedSize& object : objects)
        record.add(attribute, object.className);
}

ZrString formatOfCurrentDocument()
{
    // Without a current document, or with a format that has no description, the text for the 2018
    // format is used.
    const ZrApDocImpDocument* const document = ZrApDocImpManager::zrDocMgrObj()->curDocumentImp();
    const SaveFormatInfo* const format = document ? SaveCpp::findFormat(document->formatForSave()) : nullptr;
    return rcCoreMsg(format ? format->description : Message::Drawing2018Format);
}

} // namespace

bool AbortWhenExceedSizeLimit(ZrDbDatabase* drawing)
{
    enum Choice { ShowList = 1001, SaveInPresentFormat = 1002 };
    const std::vector<NamedSize> objects = largeObjectsOf(*drawing);
    const CCmdThroat* const throat = GetActiveCmdThroat();
    // A dialog would hold up a running script, so the save stops with a message, and no usage
    // record is made.
    if (throat && throat->scriptControl()->isScriptActive()) {
        say(Message::ObjectTooLargeForFormat);
        return true;
    }
    record(L"SObjectExceedSizeLimit", L"AObjectExceedSizeLimit", L"Save - Object Size Limit Exceeded",
           objects);
    const ZrString format = formatOfCurrentDocument();
    const QnHostTaskDialogKeyValue values[] = {{L"ProductName", thisProduct()}, {L"FullProductName", format}};
    QnHostTaskDialog dialog;
    // A dialog that can't be loaded stops the save, since nobody has agreed to the other format.
    if (!dialog.loadFromFile(QnHostTaskDialog::getTaskDialogSource(), L"Zorvexa.ExceededSizeLimit", values,
                             static_cast<int>(std::size(values))))
        return true;
    switch (dialog.showDialog({})) {
    case SaveInPresentFormat:
        record(L"SExceedSizeLimitDialog", L"ADialogChoice", L"Save the drawing to the latest file format");
        return false;
    case ShowList:
        record(L"SExceedSizeLimitDialog", L"ADialogChoice", L"Show a detailed list of all large objects");
        list(objects);
        return true;
    // Closing the dialog without a choice counts as stopping.
    default: return true;
    }
}

void NearingSizeLimit(ZrDbDatabase* drawing)
{
    constexpr int neverAgain = 1002;
    constexpr const wchar_t* variable = L"LARGEOBJECTSUPPORT";
    const std::vector<ZrDbLargeObject>& objects = zrdbLargeObjects(drawing);
    if (std::none_of(objects.begin(), objects.end(), [](const auto& each) { return each.isNearLimit; }) ||
        !isModalUiAllowed() || getSysVarInt(variable, 1) == 1)
        return;
    QnHostTaskDialog dialog;
    const QnHostTaskDialogKeyValue product{L"ProductName", thisProduct()};
    // Any other answer leaves the variable as it was, so the question comes again after the next
    // save that is near the limit.
    if (dialog.loadFromFile(QnHostTaskDialog::getTaskDialogSource(), L"Zorvexa.NearingSizeLimit", &product,
                            1) &&
        dialog.showDialog({}) == neverAgain)
        setSysVarInt(variable, 1);
}
