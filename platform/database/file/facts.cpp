// What a drawing file says of itself, for whoever doesn't want the drawing.
#include "database/drawing_files.h"
#include "database/file/drawing_file.h"
#include "database/header_methods.h"
#include "database/ZrDbDwgUndoFiler.h"

namespace
{

// Ids are there, but lead nowhere without their drawing.
class HeaderFiler : public ZrDbDwgUndoFiler
{
protected:
    // The number is still read, so that whatever follows it in the stream is found at its right
    // place.
    ZrDbObjectId readId() override
    {
        readUInt();
        return {};
    }
};

// The fields lie in a fixed order and carry no marks, so even those that nobody wants have to be
// read. Both loops also end when the filer fails; a damaged count can't keep them running.
void readFacts(HeaderFiler& filer, ZrDwgFacts& facts)
{
    filer.readUInt(); // the next handle
    filer.readText(); // comments
    for (std::uint64_t left = filer.readUInt(); left && filer.filerStatus() == Zorv::eOk; --left) {
        filer.readText();
        filer.readHardPointerId();
    }
    for (std::uint64_t left = filer.readUInt(); left && filer.filerStatus() == Zorv::eOk; --left) {
        const ZrString name = filer.readText();
        const std::uint8_t kind = filer.readByte();
        // The length comes from the file and may be wrong: if it says 1000000 and 20 bytes are
        // left, room is made for 20.
        std::vector<unsigned char> bytes(std::min<std::uint64_t>(filer.readUInt(), filer.bytesLeft()));
        filer.readBytes(bytes.data(), bytes.size());
        ZrString* const fact = kind != ZrHdrMethod::kText ? nullptr
                               : name == L"VERSIONGUID"   ? &facts.versionGuid
                               : name == L"LASTSAVEDBY"   ? &facts.lastSavedBy
                                                          : nullptr;
        if (!fact)
            continue;
        // The value is a small stream of its own. A failure inside it doesn't reach the status
        // that zrdbReadFacts judges by.
        HeaderFiler value;
        value.beginReading(bytes.data(), bytes.size());
        *fact = value.readText();
    }
}

} // namespace

// The first header section that can be read decides the result. On false, some facts may already
// be filled in.
bool zrdbReadFacts(const wchar_t* path, ZrDwgFacts& facts)
{
    facts = {};
    Zorv::ErrorStatus status = Zorv::eOk;
    const auto file = zr::DrawingFile::open(path, false, status);
    if (!file)
        return false;
    for (const zr::Section& section : file->sections())
        if (section.kind == zr::SectionKind::Header)
            if (const std::optional<zr::Bytes> contents = file->read(section)) {
                HeaderFiler filer;
                filer.beginReading(contents->data(), contents->size());
                readFacts(filer, facts);
                return filer.filerStatus() == Zorv::eOk;
            }
    return false;
}
