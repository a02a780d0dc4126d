/*
 * Names an object by its handle and the fingerprint of its drawing, with a space between, and
 * finds it again only where both fit.
 */
#include "database/clone/origins.h"

#include "database/fields/field_code.h"
#include "database/ZrDbDatabase.h"

ZrString zr::originOf(ZrDbObjectId object, const ZrDbDatabase& drawing)
{
    return object.handle().toString() + L" " + drawing.getFingerprintGuid();
}

ZrDbObjectId zr::objectAt(const ZrString& origin, const ZrDbDatabase& here)
{
    const ZrDbObjectId object = FieldCode::objectsOf(&here)(ZrDbHandle(origin.substr(0, origin.find(L' '))));
    return !object.isErased() && originOf(object, here) == origin ? object : ZrDbObjectId();
}
