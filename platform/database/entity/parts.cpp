#include "database/entity/parts.h"

#include "database/open_objects.h"
#include "database/polylines/vertex_data.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDwgFiler.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbImpEntity.h"
#include "database/ZrDbSequenceEnd.h"

namespace zr
{

Parts::~Parts()
{
    dropLoose();
}

void Parts::dropLoose()
{
    for (const Part& part : m_parts)
        delete part.loose;
    m_parts.clear();
}

ZrDbEntity* Parts::at(std::size_t i) const
{
    const Part& part = m_parts[i];
    if (!part.id)
        return part.loose;
    return part.id->isErased() ? nullptr : ZrDbEntity::cast(part.id->slowObject());
}

std::size_t Parts::indexOf(const ZrDbEntity* part) const
{
    std::size_t i = 0;
    while (i < count() && at(i) != part)
        ++i;
    return i;
}

void Parts::add(ZrDbEntity* owner, Part& part) const
{
    ZrDbStub*& layer = part.loose->impEntity()->layer;
    if (!layer)
        layer = owner->impEntity()->layer;
    if (owner->imp()->database()->add(part.loose, owner->objectId()) != Zorv::eOk)
        return;
    part.id = part.loose->objectId();
    part.loose = nullptr;
}

Zorv::ErrorStatus Parts::insert(ZrDbEntity* owner, std::size_t index, ZrDbEntity* part)
{
    if (!part)
        return Zorv::eNullObject;
    if (index > count())
        return Zorv::eBadIndex;
    if (part->imp()->stub())
        return Zorv::eAlreadyInDb;
    if (ZrDbVertex* const vertex = ZrDbVertex::cast(part))
        dataOf(vertex).looseOwner = owner;
    Part added{part, nullptr};
    if (owner->imp()->database()) {
        add(owner, added);
        if (!added.id)
            return Zorv::eNotMade;
    }
    m_parts.insert(m_parts.begin() + static_cast<std::ptrdiff_t>(index), added);
    return Zorv::eOk;
}

void Parts::remove(std::size_t index)
{
    const Part part = m_parts[index];
    if (part.id) { // it stays in the list, so that it can come back
        ZrDbEntity* open = nullptr;
        if (zrdbForceOpenObjectOnLockedLayer(open, part.id) == Zorv::eOk) {
            open->erase();
            open->close();
        }
        return;
    }
    delete part.loose;
    m_parts.erase(m_parts.begin() + static_cast<std::ptrdiff_t>(index));
}

void Parts::clear()
{
    for (std::size_t i = count(); i-- > 0;)
        remove(i);
}

void Parts::enterDrawing(ZrDbEntity* owner)
{
    for (Part& part : m_parts)
        if (ZrDbEntity* const entity = part.loose) {
            add(owner, part);
            entity->close();
        }
    addEnd(owner);
}

void Parts::addEnd(ZrDbEntity* owner)
{
    Part end{new ZrDbSequenceEnd, nullptr};
    ZrDbEntity* const entity = end.loose;
    add(owner, end);
    m_end = end.id;
    entity->close();
}

void Parts::copyFrom(ZrDbEntity* owner, const Parts& other)
{
    dropLoose();
    for (std::size_t i = 0; i < other.count(); ++i)
        if (const ZrDbEntity* const part = other.at(i)) {
            ZrDbEntity* const copy = ZrDbEntity::cast(part->clone());
            if (insert(owner, count(), copy) == Zorv::eOk && copy->database())
                copy->close();
        }
    if (owner->imp()->database() && !m_end)
        addEnd(owner);
}

void Parts::out(ZrDbDwgFiler* filer) const
{
    const bool none = filer->filerType() == ZrDbDwgFiler::kCopy;
    std::size_t living = 0;
    for (const Part& part : m_parts)
        living += part.id && !(part.id->flags & ZrDbStubFlag::Gone);
    filer->writeUInt(none ? 0 : living);
    if (none)
        return;
    for (const Part& part : m_parts)
        if (part.id && !(part.id->flags & ZrDbStubFlag::Gone))
            filer->writeHardOwnershipId(part.id);
    filer->writeHardOwnershipId(m_end);
}

void Parts::in(ZrDbDwgFiler* filer)
{
    dropLoose();
    const std::uint64_t count = filer->readUInt();
    if (filer->filerType() == ZrDbDwgFiler::kCopy)
        return; // its own end still serves
    m_end = nullptr;
    if (count > filer->bytesLeft()) {
        filer->setFilerStatus(Zorv::eUnreadable);
        return;
    }
    for (std::uint64_t i = 0; i < count; ++i)
        if (ZrDbStub* const id = filer->readHardOwnershipId())
            m_parts.push_back({nullptr, id});
    m_end = filer->readHardOwnershipId();
}

void Parts::keepThoseOf(const ZrDbStub* owner)
{
    std::erase_if(m_parts, [=](const Part& part) { return part.id && part.id->owner != owner; });
    if (m_end && m_end->owner != owner)
        m_end = nullptr;
}

} // namespace zr
