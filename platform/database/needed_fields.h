// Programs that are older than a field don't understand the objects that have it: see field_versions.h. So
// whoever adds what most objects lack says which ones have it, and the others do without:
//   ZR_FIELD_VERSION(ZrDbCircle, 2)
//   ZR_FIELDS_OF_SOME(ZrDbCircle, 2, hasMark)    of bool hasMark(const ZrDbCircle&)
#pragma once

#include "database/field_versions.h"

class ZrDbObject;

namespace zr
{

// The lowest ones whose fields hold all that an object has, and those that every object of the class needs.
FieldVersions neededVersions(const ZrDbObject& object);
FieldVersions leastVersions(const ZrRxClass* aClass);
bool setFieldsOfSome(const wchar_t* className, int version, bool (*has)(const ZrDbObject&));

} // namespace zr

#define ZR_FIELDS_OF_SOME(ClassName, version, has)                                                           \
    [[maybe_unused]] static const bool zr##ClassName##Fields##version =                                      \
        zr::setFieldsOfSome(L"" #ClassName, version, [](const ZrDbObject& object) {                          \
            return has(static_cast<const ClassName&>(object));                                               \
        });
