#include "database/ZrDbOle2Frame.h"

#include "database/entity/listing.h"
#include "database/entity/setters.h"
#include "database/images/image_data.h"
#include "database/message_names.h"
#include "database/ZrDbDwgFiler.h"
#include "database/ZrDbImpDatabase.h"

ZR_RX_CLASS(ZrDbOle2Frame, L"ZrDbImage", zrrxInstantiateClass<ZrDbOle2Frame>, 0, L"OLE2FRAME")

// Drawings that are read have to find it.
[[maybe_unused]] static const bool registered = (ZrDbOle2Frame::rxInit(), true);

namespace
{
struct Data : zr::ImageData {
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

void ZrDbOle2Frame::dwgOutFields(ZrDbDwgFiler* filer) const
{
    ZrDbImage::dwgOutFields(filer);
    const Document& own = document();
    filer->writeText(own.name);
    for (const int number : {own.version, own.kind, own.space})
        filer->writeInt(number);
    filer->writeUInt(own.bytes.size());
    filer->writeBytes(own.bytes.data(), own.bytes.size());
}

Zorv::ErrorStatus ZrDbOle2Frame::dwgInFields(ZrDbDwgFiler* filer)
{
    ZrDbImage::dwgInFields(filer);
    Document& own = static_cast<Data*>(imp())->document;
    own.name = filer->readText();
    for (int* const number : {&own.version, &own.kind, &own.space})
        *number = static_cast<int>(filer->readInt());
    const std::uint64_t size = filer->readUInt();
    if (size > filer->bytesLeft()) {
        filer->setFilerStatus(Zorv::eUnreadable);
        return filer->filerStatus();
    }
    own.bytes.resize(size);
    filer->readBytes(own.bytes.data(), size);
    return filer->filerStatus();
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
