/*
 * Implements named views and viewport tiles, with most of their fields taken from lists in .inc
 * files. The lists are included several times, each time with another meaning of ZR_FIELD: to
 * declare the members, to file them, and to define the public getters and setters. One entry thus
 * keeps these in step. View holds what both kinds share; NamedView and Viewport add their own
 * fields and give View the group codes in which they differ.
 */
#include "database/ZrDbViewportTableRecord.h"

#include "database/field_versions.h"
#include "database/filer/field_values.h"
#include "database/held_fields.h"
#include "database/tables/symbol_data.h"

// The null pointer stands where the other two classes name their creating function: the abstract
// base isn't made by itself.
ZR_RX_CLASS(ZrDbAbstractViewTableRecord, L"ZrDbSymbolTableRecord", nullptr)
ZR_RX_CLASS(ZrDbViewTableRecord, L"ZrDbAbstractViewTableRecord", zrrxInstantiateClass<ZrDbViewTableRecord>)
ZR_RX_CLASS(ZrDbViewportTableRecord, L"ZrDbAbstractViewTableRecord",
            zrrxInstantiateClass<ZrDbViewportTableRecord>)
ZR_FIELD_VERSION(ZrDbAbstractViewTableRecord, 2)
ZR_FIELD_VERSION(ZrDbViewTableRecord, 5)
ZR_FIELD_VERSION(ZrDbViewportTableRecord, 2)

namespace
{

// Makes each entry a member that is called like its getter and starts with the initial value; the
// filing arguments are left out. View and Viewport both need this meaning, so the #undef comes
// after them.
#define ZR_FIELD(type, getter, setter, initial, ...) type getter = initial;
class View : public ZrDbImpSymbolTableRecord
{
public:
    // In exchange files tiles and views with a name have some values in other places.
    struct Groups {
        int center, direction, target, twist, width, ownUcs;
    };
    explicit View(const Groups& groups) : groups(groups) {}
    void fields(zr::Fields& f) override;

    // Only a reference, so the table must outlive the View. The derived classes pass static ones.
    const Groups& groups;
#include "database/later_view_fields.inc"
#include "database/view_fields.inc"
};

class NamedView : public View
{
public:
    static constexpr Groups groups{
        .center = 10, .direction = 11, .target = 12, .twist = 50, .width = 41, .ownUcs = 72};
    // This is NamedView's static table, which hides the member of the same name in View. That
    // member isn't set yet at this point.
    NamedView() : View(groups) {}
    void fields(zr::Fields& f) override;

    bool isPaperspace = false;
    ZrDbObjectId layout;
    ZrString category, layerState, annotationScale;
    std::string thumbnail;
};

class Viewport : public View
{
public:
    static constexpr Groups groups{
        .center = 12, .direction = 16, .target = 17, .twist = 51, .width = 0, .ownUcs = 66};
    Viewport() : View(groups) {}
    void fields(zr::Fields& f) override;

#include "database/later_viewport_fields.inc"
#include "database/viewport_fields.inc"
};
#undef ZR_FIELD

using namespace zr;
// The same entries as filing calls: the arguments after initial come first, then the member. The
// order of the entries is therefore the layout of the record, and moving one would misread what is
// already filed.
#define ZR_FIELD(type, getter, setter, initial, ...) f(__VA_ARGS__, getter);
// The later fields have a list of their own because records before version 2 end without them. A
// further field needs a new version and a new check, not a place in these lists.
void View::fields(Fields& f)
{
    ZrDbImpSymbolTableRecord::fields(f);
#include "database/view_fields.inc"
    if (f.since(ZrDbAbstractViewTableRecord::desc(), 2)) {
#include "database/later_view_fields.inc"
    }
}

// Each step stands behind the version that brought it, in rising order as in the record. A version
// 3 record has the paper space flag and the layout but no names and no thumbnail.
void NamedView::fields(Fields& f)
{
    View::fields(f);
    // Asks for the version of ZrDbViewTableRecord, which counts apart from that of the abstract
    // base in View::fields().
    const auto since = [&](int version) { return f.since(ZrDbViewTableRecord::desc(), version); };
    if (since(2))
        f(70, isPaperspace);
    if (since(3))
        f(watched(340), layout);
    if (since(4)) {
        f(rareAt(300), category);
        f(rareAt(301), layerState);
        f(rareAt(302), annotationScale);
    }
    if (since(5))
        f.bytes(thumbnail);
}

// The shared fields come first, with their own version check inside View::fields(); the check here
// is for the tile's version alone.
void Viewport::fields(Fields& f)
{
    View::fields(f);
#include "database/viewport_fields.inc"
    if (f.since(ZrDbViewportTableRecord::desc(), 2)) {
#include "database/later_viewport_fields.inc"
    }
}
#undef ZR_FIELD

// This and the two accessors below rely on the constructors, which give each kind of record its
// matching implementation. The reference is writable even for a const record.
View& view(const ZrDbAbstractViewTableRecord* record)
{
    return static_cast<View&>(*record->imp());
}
NamedView& namedView(const ZrDbViewTableRecord* record)
{
    return static_cast<NamedView&>(*record->imp());
}
Viewport& viewport(const ZrDbViewportTableRecord* record)
{
    return static_cast<Viewport&>(*record->imp());
}

} // namespace

// NamedView and Viewport both derive from View, so view() works for the abstract base whichever of
// the two records it belongs to.
ZrDbViewTableRecord::ZrDbViewTableRecord() : ZrDbAbstractViewTableRecord(new NamedView) {}
ZrDbViewportTableRecord::ZrDbViewportTableRecord() : ZrDbAbstractViewTableRecord(new Viewport) {}

bool ZrDbViewTableRecord::isPaperspaceView() const
{
    return namedView(this).isPaperspace;
}
Zorv::ErrorStatus ZrDbViewTableRecord::setIsPaperspaceView(bool isPaperspace)
{
    // The setters pass the record and the member to changeField() and return its status; they
    // don't assign the field themselves.
    return zr::changeField(this, namedView(this).isPaperspace, isPaperspace);
}
ZrDbObjectId ZrDbViewTableRecord::layout() const
{
    return namedView(this).layout;
}
Zorv::ErrorStatus ZrDbViewTableRecord::setLayout(ZrDbObjectId layout)
{
    return zr::changeField(this, namedView(this).layout, layout);
}
const ZrString& ZrDbViewTableRecord::category() const
{
    return namedView(this).category;
}
Zorv::ErrorStatus ZrDbViewTableRecord::setCategory(const ZrString& category)
{
    return zr::changeField(this, namedView(this).category, category);
}
const ZrString& ZrDbViewTableRecord::layerState() const
{
    return namedView(this).layerState;
}
Zorv::ErrorStatus ZrDbViewTableRecord::setLayerState(const ZrString& name)
{
    return zr::changeField(this, namedView(this).layerState, name);
}
const ZrString& ZrDbViewTableRecord::annotationScale() const
{
    return namedView(this).annotationScale;
}
Zorv::ErrorStatus ZrDbViewTableRecord::setAnnotationScale(const ZrString& name)
{
    return zr::changeField(this, namedView(this).annotationScale, name);
}

// Bytes, not text: there may be zeros among them, so take the length from size().
const std::string& ZrDbViewTableRecord::thumbnail() const
{
    return namedView(this).thumbnail;
}
Zorv::ErrorStatus ZrDbViewTableRecord::setThumbnail(const std::string& png)
{
    return zr::changeField(this, namedView(this).thumbnail, png);
}

// Defines a getter and a setter for each entry of the shared lists. Both names have to be declared
// in the class as well, or the definition won't compile. The getter returns a reference to the
// member, so a later change shows through it.
#define ZR_FIELD(type, getter, setter, initial, ...)                                                         \
    const type& ZrDbAbstractViewTableRecord::getter() const                                                  \
    {                                                                                                        \
        return view(this).getter;                                                                            \
    }                                                                                                        \
    Zorv::ErrorStatus ZrDbAbstractViewTableRecord::setter(const type& value)                                 \
    {                                                                                                        \
        return zr::changeField(this, view(this).getter, value);                                              \
    }
#include "database/later_view_fields.inc"
#include "database/view_fields.inc"
#undef ZR_FIELD

// The same for the tile's own lists, but by way of viewport(), as these members are in Viewport
// and not in View. The order of the includes doesn't matter here, just in fields().
#define ZR_FIELD(type, getter, setter, initial, ...)                                                         \
    const type& ZrDbViewportTableRecord::getter() const                                                      \
    {                                                                                                        \
        return viewport(this).getter;                                                                        \
    }                                                                                                        \
    Zorv::ErrorStatus ZrDbViewportTableRecord::setter(const type& value)                                     \
    {                                                                                                        \
        return zr::changeField(this, viewport(this).getter, value);                                          \
    }
#include "database/later_viewport_fields.inc"
#include "database/viewport_fields.inc"
#undef ZR_FIELD
