/*
 * Keeps a document embedded in a drawing's frame beside the data that its image base class holds,
 * and hands both on when the fields are walked. The path of the document's source file is no such
 * field: it stands in the frame's extended data, where reading and writing find it by the same
 * search through the list.
 */
#include "database/ZrDbOle2Frame.h"

#include "database/classic_lists.h"
#include "database/entity/listing.h"
#include "database/entity/setters.h"
#include "database/group_lists.h"
#include "database/held_fields.h"
#include "database/images/image_data.h"
#include "database/message_names.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbImpDatabase.h"

ZR_RX_CLASS(ZrDbOle2Frame, L"ZrDbImage", zrrxInstantiateClass<ZrDbOle2Frame>, 0, L"OLE2FRAME")

// Drawings that are read have to find it.
[[maybe_unused]] static const bool registered = (ZrDbOle2Frame::rxInit(), true);

namespace
{
struct Data : zr::ImageData {
    void fields(zr::Fields& f) override
    {
        ImageData::fields(f);
        f(0, document.name);
        for (int* const number : {&document.version, &document.kind, &document.space})
            f(0, *number);
        f.bytes(document.bytes);
    }

    ZrDbOle2Frame::Document document;
};
} // namespace

ZrDbOle2Frame::ZrDbOle2Frame() : ZrDbImage(new Data) {}

const ZrDbOle2Frame::Document& ZrDbOle2Frame::document() const
{
    return static_cast<const Data*>(imp())->document;
}
Zorv::ErrorStatus ZrDbOle2Frame::setDocument(Document document)
{
    return zr::change(this, true, [&] { static_cast<Data*>(imp())->document = std::move(document); });
}

namespace
{
constexpr wchar_t program[] = L"ZORV", section[] = L"OLEITEM_SOURCEFILEPATH";
constexpr int nameCode = 1001, textCode = 1000, braceCode = 1002;

// In the frame's extended data stands the name of the section, then its path in braces.
resbuf* pathIn(resbuf* list)
{
    // The path is two entries behind the section's name, past the opening brace, so a list that
    // ends sooner has none. The first entry with that name decides: if no text stands in the
    // path's place, the result is null. The result points into the list and must not outlive it.
    for (; list && list->next && list->next->next; list = list->next)
        if (list->restype == textCode && ZrString(list->value.stringValue) == section)
            return list->next->next->restype == textCode ? list->next->next : nullptr;
    return nullptr;
}
} // namespace

Zorv::ErrorStatus ZrDbOle2Frame::setSourceFilePath(const wchar_t* path)
{
    ValueList data(xData(program));
    if (resbuf* const known = pathIn(data.get())) {
        // The entry belongs to data, so the whole list goes back with its other entries as they
        // were.
        zrutUpdString(known->value.stringValue, path);
        return setXData(data.get());
    }
    if (database())
        database()->registerApp(program);
    ValueListBuilder list;
    // Entries already there stay in front; without them the list has to begin with the
    // application's name. The four new ones follow in the order that pathIn expects.
    data ? list.add(data.release()) : void(list.add(nameCode).stringValue = strsave(program));
    for (const auto& [code, text] :
         {std::pair(textCode, section), {braceCode, L"{"}, {textCode, path}, {braceCode, L"}"}})
        list.add(code).stringValue = strsave(text);
    return setXData(list.take().get());
}

ZrString ZrDbOle2Frame::getSourceFilePath() const
{
    const ValueList data(xData(program));
    const resbuf* const path = pathIn(data.get());
    return path ? path->value.stringValue : L"";
}

int ZrDbOle2Frame::frameIn(const ZrDbHeader& header) const
{
    return header.oleFrame();
}

ZrString ZrDbOle2Frame::caption() const
{
    return document().name;
}

void ZrDbOle2Frame::subList() const
{
    zr::listText(Message::ListedDocument, document().name);
    ZrDbImage::subList();
}
