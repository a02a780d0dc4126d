// Backups of a drawing that got its password after they were written.
#include "database/file/output.h"
#include "database/file/source.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbImpDatabase.h"

namespace zr
{
namespace
{

std::shared_ptr<DrawingFile> openUnprotected(const ZrString& path)
{
    Zorv::ErrorStatus status = Zorv::eOk;
    const std::shared_ptr<DrawingFile> file = DrawingFile::open(path, true, status);
    return file && !file->isEncrypted() ? file : nullptr;
}

// What is damaged in the file is missing in the copy, as in the drawing that it would open to.
void copySections(const DrawingFile& from, DrawingOutput& to)
{
    to.addTwice(SectionKind::Lock, 0, to.secret->lock());
    for (const Section& section : from.sections()) {
        std::optional<Bytes> contents = from.read(section);
        if (contents && section.twin)
            to.addTwice(section.kind, section.key, std::move(*contents));
        else if (contents)
            to.add(section.kind, section.key, std::move(*contents));
    }
}

} // namespace
} // namespace zr

Zorv::ErrorStatus zrdbProtectCopy(const ZrDbDatabase* drawing, const wchar_t* from, const wchar_t* to)
{
    const auto& secret = drawing->imp()->source().secret;
    const auto file = secret ? zr::openUnprotected(from) : nullptr;
    if (!file)
        return Zorv::eNotApplicable;
    const zr::FileHead& head = file->state().head;
    const ZrDwgVersion* const version = zrdbFindDwgVersion(static_cast<int>(head.version));
    zr::DrawingOutput output;
    output.version = version ? version : zrdbFindDwgVersion(zrdbCurrentDwgVersion);
    output.fingerprint = head.fingerprint;
    output.secret = secret;
    if (output.create(to) != Zorv::eOk)
        return output.status;
    zr::copySections(*file, output);
    output.finish();
    return output.status;
}
