// -ATTEXT, and the export of attribute lists.
#include "blocks/extract_attributes.h"

#include <cmath>

#include "application/current_drawing.h"
#include "application/CZrUiPathname.h"
#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "base/text_file.h"
#include "blocks/attribute_dialogs.h"
#include "blocks/message_names.h"
#include "blocks/private/extraction.h"
#include "database/classic_lists.h"
#include "database/classic_print.h"
#include "database/group_lists.h"
#include "database/open_objects.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbLayoutManager.h"
#include "database/ZrDbSpace.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "hostui/file_requests.h"
#include "input/refusals.h"
#include "pal/FileSystem.h"
#include "questions/questions.h"
#include "runtime/utf8.h"
#include "selected/document_selections.h"
#include "selection/ZrEidSelHandler.h"
#include "settings/search_path.h"
#include "settings/small_services.h"
#include "throat/machine.h"

namespace
{
enum class Format { Delimited = 1, Columns, Exchange };

constexpr const wchar_t* lastTemplate = L"ATTEXTTemplate";

ZrDbObjectIdArray objectsIn(ZrDbObjectId space)
{
    ZrDbObjectIdArray objects;
    ZrDbQuickSpaceIterator walk;
    for (walk.setSpace(space); walk.currentStub(); walk.nextStub())
        objects.append(walk.currentStub());
    return objects;
}

// Of the model, then of the sheets, so that a parts list is whole.
ZrDbObjectIdArray allObjects()
{
    ZrDbObjectIdArray objects = objectsIn(curDwg->modelSpaceId());
    for (const ZrDbObjectId sheet : zrdbSheetsInTabOrder(*curDwg))
        objects.append(objectsIn(sheet));
    return objects;
}

bool askFormat(Format& format, ZrDbObjectIdArray& objects)
{
    Answer answer = askWord(Message::AskExtraction, {.byDefault = L"Cdf"});
    if (answer.is(L"Objects")) {
        if (ZrEidSelHandler().MakeEntitySelection(ZrEidSelHandler::Editing, RejectBit::ForReading) < 1)
            return false;
        objects = documentSelections()->previous.ids();
        answer = askWord(Message::AskExtractionFormat, {.byDefault = L"Cdf"});
    }
    format = answer.is(L"Sdf") ? Format::Columns : answer.is(L"Dxf") ? Format::Exchange : Format::Delimited;
    return answer.isOption();
}

std::optional<ExtractionTemplate> askTemplate(ZrString& path)
{
    const wchar_t* const before = agetenv(lastTemplate);
    ZrString name, text;
    for (;;) {
        const int status =
            askFileName(rcCoreMsg(Message::TemplateTitle), before ? before : L"", L"txt",
                        FileRequest::ForOpening, rcCoreMsg(Message::AskTemplate), nullptr, name);
        if (status == FileRequest::Default && before)
            name = before;
        else if (status != FileRequest::Given)
            return {};
        if (MainSearchPath::FindOnly(MainSearchPath::kAlternateExtension, name, L"txt", &path, 0) &&
            readTextFile(path, text))
            break;
        if (status == FileRequest::Default) {
            say(Message::NoSuchTemplate, name);
            return {};
        }
        if (!refuseAndAskAgain(Message::NoSuchTemplate, name))
            return {};
    }
    asetenv(lastTemplate, path);
    return ExtractionTemplate::read(text);
}

bool isSameFile(const ZrString& file, const ZrString& other)
{
    CZrUiPathname one, two;
    return !other.empty() && one.Parse(file) == 0 && two.Parse(other) == 0 && one.PathMatch(two);
}

// Beside the drawing, under its name. Empty: there stands the template.
ZrString proposedOutput(const wchar_t* extensions, const ZrString& templatePath)
{
    const ZrString all(extensions);
    CZrUiPathname proposed(ZrApDocImpManager::zrDocMgrObj()->curDocumentImp()->fileName());
    proposed.ReplaceExtensionAlways(all.substr(0, all.find(L';')).c_str());
    return isSameFile(proposed.GetFullPath(), templatePath) ? ZrString() : proposed.GetFullPath();
}

bool askOutput(const wchar_t* extensions, const ZrString& templatePath, ZrString& path)
{
    const ZrString proposed = proposedOutput(extensions, templatePath);
    for (;;) {
        ZrString name;
        const int answer =
            askFileName(rcCoreMsg(Message::ExtractionTitle), proposed, extensions, FileRequest::ForSaving,
                        rcCoreMsg(Message::AskExtractionFile), nullptr, name);
        if (answer != FileRequest::Given && answer != FileRequest::Default)
            return false;
        CZrUiPathname file;
        file.Parse(answer == FileRequest::Default ? proposed : name);
        path = file.GetFullPath();
        if (!isSameFile(path, templatePath))
            return true;
        refuseAnswer(Message::TemplateIsNoOutput);
    }
}

// ---- As groups of the exchange format

ZrString groupText(const resbuf& item)
{
    constexpr int firstAngle = 50, lastAngle = 58;
    const int code = item.restype;
    const auto group = [](int number, const ZrString& value) {
        return ZrString::format(L"%3d\n%s\n", number, value);
    };
    const auto real = [&](int number, double value) {
        return group(number, ZrString::format(L"%.6f", value));
    };
    switch (zrutValueKind(code)) {
    case ValueKind::Text: return group(code, item.value.stringValue);
    case ValueKind::Short: return group(code, ZrString::format(L"%6d", item.value.shortValue));
    case ValueKind::Long: return group(code, ZrString::format(L"%6d", item.value.longValue));
    case ValueKind::Int64:
        return group(code, ZrString::format(L"%6lld", static_cast<long long>(item.value.int64Value)));
    case ValueKind::Real:
        return real(code, item.value.realValue * (code >= firstAngle && code <= lastAngle ? 180 / M_PI : 1));
    case ValueKind::Point:
        return real(code, item.value.pointValue[0]) + real(code + 10, item.value.pointValue[1]) +
               real(code + 20, item.value.pointValue[2]);
    default: return {}; // names of this run
    }
}

ZrString entityText(const ZrDbObject& entity)
{
    const std::unique_ptr<BagOutFiler> filer = BagOutFiler::make_unique();
    entity.dxfOut(filer.get());
    const ValueList list(filer->getResBufChain());
    ZrString text;
    for (const resbuf* item = list.get(); item; item = item->next)
        text += groupText(*item);
    return text;
}

ZrString exchangeText(const ExtractedReference& found, int& count)
{
    const ZrDbObjectPointer<ZrDbBlockReference> reference(found.id);
    if (!reference)
        return {};
    ZrString text = entityText(*reference);
    for (int i = 0; i < reference->numAttributes(); ++i)
        if (const ZrDbAttribute* const attribute = reference->attributeAt(i))
            text += entityText(*attribute);
    count += 1 + reference->numAttributes();
    return text + L"  0\nSEQEND\n";
}

ZrString inOneLine(const std::set<ZrString>& names)
{
    ZrString line;
    for (const ZrString& name : names)
        line += (line.empty() ? L"" : L", ") + name;
    return line;
}

// Of the drawing when nothing is selected. Without a layout as groups.
void extract(const ZrDbObjectIdArray& selected, std::optional<ExtractionTemplate> layout, Format format,
             const ZrString& path)
{
    int count = 0;
    std::string rows;
    const auto take = [&](const ExtractedReference& found) {
        using Layout = ExtractionTemplate::Layout;
        if (!layout) {
            rows += zr::toUtf8(exchangeText(found, count));
        } else if (const ZrString row = layout->write(
                       found, format == Format::Columns ? Layout::Columns : Layout::Delimited, count + 1);
                   !row.empty()) {
            rows += zr::toUtf8(row);
            ++count;
        }
        return !usrbrk();
    };
    const std::set<ZrString> notLoaded =
        extractReferences(selected.isEmpty() ? allObjects() : selected, take);
    if (!notLoaded.empty())
        sayShortfall(Message::ReferencesAreLeftOut, inOneLine(notLoaded));
    if (selected.isEmpty() && curDwg->isPartiallyOpened())
        sayShortfall(Message::DrawingIsOpenInPart);
    if (!layout)
        rows += "  0\nEOF\n";
    else
        layout->tellLosses();
    zr::replaceFile(path, rows) ? say(Message::ExtractedRows, count, path)
                                : say(Message::ExtractionFailed, count, path);
}
} // namespace

void attextCommand(const ZrString& path)
{
    if (curDwg && ZrEidSelHandler().MakeEntitySelection(ZrEidSelHandler::Editing, RejectBit::ForReading) > 0)
        extract(documentSelections()->previous.ids(), {}, Format::Exchange, path);
}

void cchATTEXT()
{
    Format format;
    ZrDbObjectIdArray objects;
    ZrString templatePath, path;
    std::optional<ExtractionTemplate> layout;
    if (!curDwg || !askFormat(format, objects))
        return;
    if (format != Format::Exchange && !(layout = askTemplate(templatePath)))
        return;
    if (!askOutput(layout ? L"txt;csv" : L"dxx", templatePath, path))
        return;
    extract(objects, layout, format, path);
}

void DialogAttributeExtract()
{
    using Dialog = bool(ZrString & templatePath, ZrString & path, int& format, ZrDbObjectIdArray& selected);
    Dialog* const dialog = attributeDialog<Dialog>("MFCAttributeExtract");
    if (!dialog || !curDwg)
        return cchATTEXT();
    ZrString templatePath, path, text;
    int format = 0;
    ZrDbObjectIdArray objects;
    if (!dialog(templatePath, path, format, objects))
        return;
    const Format wanted = format == 2 ? Format::Exchange : format == 1 ? Format::Columns : Format::Delimited;
    std::optional<ExtractionTemplate> layout;
    if (wanted != Format::Exchange) {
        if (!readTextFile(templatePath, text))
            say(Message::NoSuchTemplate, templatePath);
        else
            layout = ExtractionTemplate::read(text);
        if (!layout)
            return;
    }
    extract(objects, layout, wanted, path);
}
