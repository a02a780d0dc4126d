#include "database/needed_fields.h"

#include <algorithm>

#include "database/ZrDbDwgFiler.h"
#include "database/ZrDbObject.h"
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

template <class VersionOf>
static FieldVersions versionsOf(const ZrRxClass* aClass, const VersionOf& versionOf)
{
    FieldVersions found;
    for (; aClass; aClass = aClass->myParent())
        if (const int version = versionOf(aClass->name()); version > 1)
            found.push_back({aClass->name(), version});
    return found;
}

FieldVersions fieldVersions(const ZrRxClass* aClass)
{
    return versionsOf(aClass, fieldVersion);
}

namespace
{

struct FieldsOfSome {
    ZrString className;
    int version;
    bool (*has)(const ZrDbObject&);
};

std::vector<FieldsOfSome>& fieldsOfSome()
{
    static std::vector<FieldsOfSome> fields;
    return fields;
}

int neededVersion(const ZrString& className, const ZrDbObject* object)
{
    const auto isSpare = [&](int version) {
        return std::ranges::any_of(fieldsOfSome(), [&](const FieldsOfSome& each) {
            return each.version == version && each.className == className && !(object && each.has(*object));
        });
    };
    int version = fieldVersion(className);
    while (version > 1 && isSpare(version))
        --version;
    return version;
}

} // namespace

bool setFieldsOfSome(const wchar_t* className, int version, bool (*has)(const ZrDbObject&))
{
    fieldsOfSome().push_back({className, version, has});
    return true;
}

FieldVersions neededVersions(const ZrDbObject& object)
{
    return versionsOf(object.isA(), [&](const ZrString& name) { return neededVersion(name, &object); });
}

FieldVersions leastVersions(const ZrRxClass* aClass)
{
    return versionsOf(aClass, [](const ZrString& name) { return neededVersion(name, nullptr); });
}

} // namespace zr

bool ZrDbDwgFiler::hadFields(const ZrRxClass* level, int version) const
{
    return zr::versionIn(*m_otherFields, level->name()) >= version;
}
