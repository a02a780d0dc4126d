// Programs may refuse objects whose groups aren't all there, or stand in another order than their own.
#pragma once

#include <string>
#include <string_view>

#include "database/exchange/others/originals.h"

namespace zr
{

// As a binary file: what `write` writes, without the names of others.
template <class Write> std::string binaryOf(const FieldWriter& f, const Write& write)
{
    GroupWriter groups(true, 16);
    FieldWriter own(groups);
    own.leftOut = f.leftOut;
    groups.text(0, "");
    write(own);
    return std::string(groups.written());
}

// What was written, as it is read again.
struct WrittenGroups : ObjectGroups {
    explicit WrittenGroups(std::string binaryFile);
    WrittenGroups(const WrittenGroups&) = delete; // texts lie in `file`
    WrittenGroups& operator=(const WrittenGroups&) = delete;

    const std::string file;
};

// As others_forms.inc tells. `came`: what the object had when it came from another program, if it did.
void writeInForm(GroupWriter& out, std::string_view form, const ObjectGroups& held, const ObjectGroups& came);
template <class Object, class Write>
void writeInForm(FieldWriter& f, std::string_view form, const Object& object, const Write& write)
{
    const WrittenGroups held(binaryOf(f, [&](FieldWriter&own) { write(own, object); })),
        came(numbersOfOriginal(object));
    writeInForm(f.out, form, held, came);
}

} // namespace zr
