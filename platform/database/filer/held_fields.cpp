#include "database/filer/drawing_fields.h"

namespace zr
{

bool Fields::since(const ZrRxClass* level, int version) const
{
    return !m_filer || m_filer->hasFields(level, version);
}

bool Fields::isSound() const
{
    return m_filer->filerStatus() == Zorv::eOk;
}

std::uint64_t Fields::enoughFor(std::uint64_t count, std::size_t size)
{
    if (count > m_filer->bytesLeft() / size)
        refuse();
    return isSound() ? count : 0;
}

void Fields::raw(void* bytes, std::uint64_t size)
{
    if (isSound())
        m_reads ? m_filer->readBytes(bytes, size) : m_filer->writeBytes(bytes, size);
}

void Fields::refuse()
{
    if (m_filer)
        m_filer->setFilerStatus(Zorv::eUnreadable);
}

} // namespace zr

void ZrDbObject::dwgOutFields(ZrDbDwgFiler* filer) const
{
    zr::DrawingFields fields(*filer, false);
    m_imp->fields(fields);
}

Zorv::ErrorStatus ZrDbObject::dwgInFields(ZrDbDwgFiler* filer)
{
    zr::DrawingFields fields(*filer, true);
    m_imp->fields(fields);
    return filer->filerStatus();
}
