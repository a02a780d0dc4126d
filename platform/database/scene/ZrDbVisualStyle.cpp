/*
 * Stores how views draw faces and edges as named styles in a dictionary of the drawing, and knows
 * a fixed table of usual ones. Adding the usual styles compares the table with the names present
 * and hands the missing ones to keepVisualStyle, which creates a style or replaces the look of one
 * that exists. Names that begin with an asterisk are left out of the list of names, and
 * eraseLeftVisualStyles clears away those that purge lets go.
 */
#include "database/ZrDbVisualStyle.h"

#include <algorithm>

#include "database/field_versions.h"
#include "database/filer/field_values.h"
#include "database/held_fields.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbImpObject.h"

ZR_RX_CLASS(ZrDbVisualStyle, L"ZrDbObject", zrrxInstantiateClass<ZrDbVisualStyle>)
ZR_FIELD_VERSION(ZrDbVisualStyle, 2)

using Status = Zorv::ErrorStatus;

namespace
{
struct Data : ZrDbImpObject {
    void fields(zr::Fields& f) override
    {
// Each entry of the list becomes one call, so the order of the list is the order of the fields in
// the data.
#define ZR_FIELD(type, name, initial) f(0, look.name);
#include "database/visual_style_fields.inc"
#undef ZR_FIELD
        // Data of version 1 ends before the description, which therefore has to come last.
        if (f.since(ZrDbVisualStyle::desc(), 2))
            f(0, description);
    }

    ZrGiVisualStyle look;
    ZrString description;
};

Data& dataOf(const ZrDbVisualStyle* style)
{
    return static_cast<Data&>(*style->imp());
}
ZrGiVisualStyle& lookOf(const ZrDbVisualStyle* style)
{
    return dataOf(style).look;
}

struct UsualStyle {
    const wchar_t* name;
    ZrGiVisualStyle look;
};

const std::vector<UsualStyle>& usualStyles()
{
    // Built once and never changed, so pointers into it stay good. What an entry doesn't name
    // keeps the default of ZrGiVisualStyle.
    static const std::vector<UsualStyle> styles{
        {L"2dWireframe", {.obscuredEdges = 1}},
        {L"Wireframe", {.obscuredEdges = 1}},
        {L"Hidden", {.edges = 2}},
        {L"Realistic", {.faceStyle = 1, .edges = 0, .materialMode = 2}},
        {L"Conceptual", {.faceStyle = 2, .edges = 2}},
        {L"Shaded", {.faceStyle = 1, .edges = 0}},
        {L"Shaded with edges", {.faceStyle = 1}},
        {L"Shades of Gray", {.faceStyle = 1, .faceColorMode = 1}},
        {L"Sketchy", {.edges = 2, .edgeOverhang = 6, .edgeJitter = 2}},
        {L"X-Ray", {.faceStyle = 1, .faceOpacity = 50, .obscuredEdges = 1}},
    };
    return styles;
}
} // namespace

bool ZrGiVisualStyle::hidesLines() const
{
    // Obscured edges drawn just like the others hide nothing. With another colour or linetype they
    // can be told apart, and that counts as hiding.
    const bool showsAll = obscuredEdges && obscuredLinetype == 1 && obscuredColor == edgeColor;
    return !faceStyle && edges && !showsAll;
}

ZrDbVisualStyle::ZrDbVisualStyle() : ZrDbObject(new Data) {}

const ZrGiVisualStyle& ZrDbVisualStyle::look() const
{
    return lookOf(this);
}

Status ZrDbVisualStyle::setLook(const ZrGiVisualStyle& look)
{
    return zr::changeField(this, lookOf(this), look);
}

const ZrString& ZrDbVisualStyle::description() const
{
    return dataOf(this).description;
}

Status ZrDbVisualStyle::setDescription(const wchar_t* text)
{
    return zr::changeField(this, dataOf(this).description, ZrString(text));
}

// Styles of a drawing

void addUsualVisualStyles(ZrDbDatabase& drawing)
{
    // A style already there under such a name, in whatever case, must be skipped: keepVisualStyle
    // would overwrite the look the user gave it.
    const std::vector<ZrString> names = visualStyleNames(drawing);
    for (const UsualStyle& each : usualStyles())
        if (std::ranges::none_of(names, [&](const ZrString& name) { return name.equalsNoCase(each.name); }))
            keepVisualStyle(drawing, each.name, each.look);
}

static const UsualStyle* findUsualStyle(const wchar_t* name)
{
    const auto found = std::ranges::find_if(
        usualStyles(), [=](const UsualStyle& each) { return ZrString(each.name).equalsNoCase(name); });
    return found == usualStyles().end() ? nullptr : &*found;
}

bool isUsualVisualStyle(const wchar_t* name)
{
    return findUsualStyle(name);
}

// An unknown name gets the default look; isUsualVisualStyle tells the two cases apart.
ZrGiVisualStyle usualVisualStyle(const wchar_t* name)
{
    const UsualStyle* const usual = findUsualStyle(name);
    return usual ? usual->look : ZrGiVisualStyle();
}

// Also empty when the dictionary can't be opened.
std::vector<ZrString> visualStyleNames(const ZrDbDatabase& drawing)
{
    std::vector<ZrString> names;
    const ZrDbObjectPointer<ZrDbDictionary> styles(drawing.visualStyleDictionaryId());
    if (!styles)
        return names;
    for (ZrDbDictionaryIterator each(styles); !each.done(); each.next())
        if (each.name()[0] != L'*')
            names.push_back(each.name());
    return names;
}

// Gives a null id when anything fails.
ZrDbObjectId keepVisualStyle(ZrDbDatabase& drawing, const wchar_t* name, const ZrGiVisualStyle& look)
{
    ZrDbObjectId id;
    const ZrDbObjectPointer<ZrDbDictionary> styles(drawing.visualStyleDictionaryId());
    if (!styles)
        return id;
    // An existing style keeps its id and description, so whatever refers to it shows the new look.
    // The dictionary stays open for reading, as only the style changes.
    if (styles->getAt(name, id) == Zorv::eOk) {
        const ZrDbObjectPointer<ZrDbVisualStyle> there(id, ZrDb::kForWrite);
        return there && there->setLook(look) == Zorv::eOk ? id : ZrDbObjectId();
    }
    auto* const made = new ZrDbVisualStyle;
    made->setLook(look);
    made->setDescription(name);
    // Only a new entry needs the dictionary for writing. Until setAt succeeds the style belongs to
    // nobody else and is deleted here.
    if (styles->upgradeOpen() != Zorv::eOk || styles->setAt(name, made, id) != Zorv::eOk) {
        delete made;
        return {};
    }
    made->close();
    return id;
}

void eraseLeftVisualStyles(ZrDbDatabase& drawing)
{
    // Gathered first and erased later, so that the dictionary is closed again and nothing is
    // erased under the iterator.
    ZrDbObjectIdArray left;
    if (const ZrDbObjectPointer<ZrDbDictionary> styles(drawing.visualStyleDictionaryId()); styles)
        for (ZrDbDictionaryIterator each(styles); !each.done(); each.next())
            if (each.name()[0] == L'*')
                left.append(each.objectId());
    // Only ids still in the array after purge are erased below.
    if (left.isEmpty() || drawing.purge(left) != Zorv::eOk)
        return;
    for (const ZrDbObjectId id : left)
        if (const ZrDbObjectPointer<ZrDbVisualStyle> style(id, ZrDb::kForWrite); style)
            style->erase();
}
