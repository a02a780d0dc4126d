// How drawings, undo and copies write and read what objects hold.
#pragma once

#include "database/filer/field_values.h"
#include "database/held_fields.h"
#include "database/ZrDbImpEntity.h"

namespace zr
{

class DrawingFields : public FieldsOneByOne<DrawingFields>
{
public:
    DrawingFields(ZrDbDwgFiler& filer, bool reads) : FieldsOneByOne(&filer, reads) {}

    template <class T> void one(const FieldMark&, T& value)
    {
        reads() ? read(*filer(), value) : write(*filer(), value);
    }
    void one(const FieldMark&, std::uint8_t& value)
    {
        reads() ? void(value = filer()->readByte()) : filer()->writeByte(value);
    }
    void one(const FieldMark&, std::uint64_t& value)
    {
        reads() ? void(value = filer()->readUInt()) : filer()->writeUInt(value);
    }
    void one(const FieldMark&, ZrDbExtrusion& value) { reads() ? value.in(filer()) : value.out(filer()); }
    void one(const FieldMark& mark, ZrDbObjectId& value)
    {
        if (reads())
            value = filer()->readHardPointerId(); // as all kinds of ids are read
        else if (mark.is == Is::Owned)
            filer()->writeHardOwnershipId(value);
        else if (mark.is == Is::Watched)
            filer()->writeSoftPointerId(value);
        else
            filer()->writeHardPointerId(value);
    }
    void one(const FieldMark& mark, ZrDbObjectIdArray& value)
    {
        if (reads())
            return read(*filer(), value); // without those that are gone
        filer()->writeUInt(static_cast<std::uint64_t>(value.length()));
        for (ZrDbObjectId& each : value)
            one(mark, each);
    }
};

} // namespace zr
