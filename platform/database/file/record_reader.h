// The records of one section of objects, one after the other.
#pragma once

#include <optional>
#include <span>

#include "database/ZrDbDwgUndoFiler.h"

namespace zr
{

namespace StubNote // what the index notes of an entity
{
inline constexpr std::uint8_t HasReactors = 1, HasXData = 2, HasScales = 4;
}

class RecordReader
{
public:
    struct Record {
        std::uint64_t handle = 0;
        std::uint32_t classNumber = 0;
        std::uint64_t owner = 0; // of objects outside of blocks
        std::uint8_t notes = 0;  // in an index
        std::span<const unsigned char> data;
    };

    enum Form { Entities, Index, Objects };
    RecordReader(std::span<const unsigned char> contents, Form form) : m_form(form)
    {
        m_filer.beginReading(contents.data(), contents.size());
        m_block = form == Objects ? 0 : m_filer.readUInt();
        m_left = m_filer.readUInt();
    }

    std::uint64_t block() const { return m_block; }
    std::uint64_t left() const { return m_left; } // as it says; it may lie
    // None at the end, and where the rest makes no sense.
    std::optional<Record> next()
    {
        if (m_left == 0)
            return {};
        Record record;
        record.classNumber = static_cast<std::uint32_t>(m_filer.readUInt());
        record.handle = m_handle += static_cast<std::uint64_t>(m_filer.readInt());
        if (m_form == Objects)
            record.owner = m_filer.readUInt();
        if (m_form == Index)
            record.notes = m_filer.readByte();
        else
            record.data = m_filer.readSpan(m_filer.readUInt());
        if (m_filer.filerStatus() != Zorv::eOk)
            return {};
        --m_left;
        return record;
    }
    bool isComplete() const { return m_left == 0; }

private:
    ZrDbDwgUndoFiler m_filer;
    Form m_form;
    std::uint64_t m_block = 0, m_left = 0, m_handle = 0;
};

} // namespace zr
