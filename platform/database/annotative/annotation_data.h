// What an annotative object keeps, beside its own fields.
#pragma once

#include <functional>

#include "database/annotative_objects.h"

class ZrDbImpObject;

namespace zr
{

struct AnnotationData {
    bool isAnnotative = false;
    bool followsPaper = false;
    ZrDbObjectId shown; // the scale that its own fields are for; null: it has none
    double factor = 1;  // the model is so many times larger than the sheet at that scale
    std::vector<ZrDbObjectContextData> contexts;

    bool isUsual() const { return !isAnnotative && !followsPaper && contexts.empty(); }
    std::size_t indexOf(ZrDbObjectId scale) const; // contexts.size() when it hasn't got it

    void out(ZrDbDwgFiler& filer) const;
    void in(ZrDbDwgFiler& filer);
};

const AnnotationData& annotationOf(const ZrDbObject& object);
// Puts it in the place of what the object has; it must be open for writing.
void setAnnotation(ZrDbObject& object, AnnotationData data);

// Sheets have no scale: what lies on them is as large as it is.
bool liesOnSheet(const ZrDbDatabase& drawing, ZrDbObjectId owner);

// Which of its own scales an object shows where this one is in use. Null: it has none.
ZrDbObjectId scaleSeenAt(const ZrDbEntity& entity, ZrDbObjectId scale);

// Before the object itself is changed: the places that wait in its contexts, after the same change. False:
// one stays as it is.
std::vector<ZrDbObjectContextData> changedContexts(const ZrDbEntity& entity,
                                                   const std::function<bool(ZrDbEntity&)>& change);
// The object and these places.
Zorv::ErrorStatus changeAtAllScales(ZrDbEntity& entity,
                                    const std::function<Zorv::ErrorStatus(ZrDbEntity&)>& change);

} // namespace zr
