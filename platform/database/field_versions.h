// What objects write of themselves changes over the years, and old drawings must open for ever. Whoever adds
// a field to a class that drawings hold
//   raises its version, in the class's source:  ZR_FIELD_VERSION(ZrDbCircle, 2)
//   takes it only where it was written:         if (f.since(ZrDbCircle::desc(), 2)) f(90, centreMark);
// as held_fields.h tells. The few that file by themselves ask filer->hasFields(desc(), 2).
// Programs that are older keep such objects without understanding them: needed_fields.h spares the others.
#pragma once

#include <vector>

#include "runtime/ZrString.h"

class ZrRxClass;

namespace zr
{

struct FieldVersion {
    ZrString className;
    int version;
    bool operator==(const FieldVersion&) const = default;
};
using FieldVersions = std::vector<FieldVersion>; // of a class and those above it; what isn't listed has 1

bool setFieldVersion(const wchar_t* className, int version);
int fieldVersion(const ZrString& className);
FieldVersions fieldVersions(const ZrRxClass* aClass);
int versionIn(const FieldVersions& versions, const ZrString& className);

} // namespace zr

#define ZR_FIELD_VERSION(ClassName, version)                                                                 \
    [[maybe_unused]] static const bool zr##ClassName##Fields = zr::setFieldVersion(L"" #ClassName, version);
