#include "database/field_versions.h"

#include <algorithm>

#include "database/ZrDbDwgFiler.h"
#include "runtime/ZrRxClass.h"

namespace zr
{

static FieldVersions& present()
{
    static FieldVersions versions; // sources fill it in any order
    return versions;
}

bool setFieldVersion(const wchar_t* className, int version)
{
    std::erase_if(present(), [=](const FieldVersion& known) { return known.className == className; });
    if (version > 1)
        present().push_back({className, version});
    return true;
}

int versionIn(const FieldVersions& versions, const ZrString& className)
{
    for (const FieldVersion& each : versions)
        if (each.className == className)
            return each.version;
    return 1;
}

int fieldVersion(const ZrString& className)
{
    return versionIn(present(), className);
}

FieldVersions fieldVersions(const ZrRxClass* aClass)
{
    FieldVersions found;
    for (; aClass; aClass = aClass->myParent())
        if (const int version = fieldVersion(aClass->name()); version > 1)
            found.push_back({aClass->name(), version});
    return found;
}

} // namespace zr

bool ZrDbDwgFiler::hadFields(const ZrRxClass* level, int version) const
{
    return zr::versionIn(*m_otherFields, level->name()) >= version;
}
