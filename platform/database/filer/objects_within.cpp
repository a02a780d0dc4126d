#include "database/filer/objects_within.h"

#include <vector>

#include "database/field_versions.h"
#include "database/hatch/curve_filing.h"
#include "database/ZrDbDwgUndoFiler.h"
#include "database/ZrDbEntity.h"
#include "runtime/ZrRxClass.h"

namespace
{

// What it refers to is kept apart: the filer around it may know that by other names.
class FilerWithin : public ZrDbDwgUndoFiler
{
public:
    FilerWithin() : ZrDbDwgUndoFiler(kCopy) {}

    ZrDbObjectIdArray references;

protected:
    void writeId(ZrDbObjectId id) override { references.append(id); }
    ZrDbObjectId readId() override
    {
        return m_read < references.length() ? references[m_read++] : ZrDbObjectId();
    }

private:
    int m_read = 0;
};

} // namespace

void zr::writeWithin(ZrDbDwgFiler& filer, const ZrDbEntity& entity)
{
    FilerWithin within;
    within.beginWriting();
    entity.dwgOutFields(&within);
    const FieldVersions versions = fieldVersions(entity.isA());
    filer.writeText(entity.isA()->name());
    filer.writeUInt(versions.size());
    for (const FieldVersion& each : versions) {
        filer.writeText(each.className);
        filer.writeInt(each.version);
    }
    filer.writeUInt(within.size());
    filer.writeBytes(within.data(), within.size());
    filer.writeUInt(static_cast<std::uint64_t>(within.references.length()));
    for (const ZrDbObjectId id : within.references)
        filer.writeHardPointerId(id);
}

std::shared_ptr<const ZrDbEntity> zr::readWithin(ZrDbDwgFiler& filer)
{
    const std::shared_ptr<ZrRxObject> made(zrrxCreate(filer.readText()));
    FieldVersions versions(countIn(filer, 2));
    for (FieldVersion& each : versions) {
        each.className = filer.readText();
        each.version = static_cast<int>(filer.readInt());
    }
    std::vector<unsigned char> bytes(countIn(filer, 1));
    filer.readBytes(bytes.data(), bytes.size());
    FilerWithin within;
    for (std::size_t left = countIn(filer, 1); left > 0; --left)
        within.references.append(filer.readHardPointerId());
    within.beginReading(bytes.data(), bytes.size());
    within.setOtherFields(&versions);
    ZrDbEntity* const entity = ZrDbEntity::cast(made.get());
    if (filer.filerStatus() != Zorv::eOk || !entity || entity->dwgInFields(&within) != Zorv::eOk)
        return nullptr;
    return {made, entity};
}
